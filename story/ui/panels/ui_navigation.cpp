/*
 * Connects story actions and clicks with the panels, texts and journal they open. Calls for the
 * HUD go through UseHud, while notifications and the upgrade panel are opened through the UI
 * manager, initialized and then announced by OnPanelOpen. A click on a map object or a note
 * becomes an alias, which the config turns into a command that is run on this same service.
 */
#include "story/ui/panels/ui_navigation.h"

#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "story/ui/panels/hud_panel.h"
#include "story/ui/panels/notification_panel.h"
#include "story/ui/panels/upgrade_panel.h"
#include "story/ui/views/ui_manager.h"

namespace lumora {

void OpenMissionsUiCommand::Execute(UINavigationService& navigation) { navigation.OpenMissionPanel(); }

void OpenUiData::Describe(Fields& fields) {
  fields("uiAlias", uiAlias);
  fields("uiCommand", uiCommand);
}

void OpenUiConfigModel::Describe(Fields& fields) { fields("openUiDataList", openUiDataList); }

// Searches from the back, so of two entries with the same alias the later one wins. The command
// stays owned by the config; an unknown alias is logged and gives null.
BaseOpenUiCommand* OpenUiConfigModel::GetUiCommand(const std::string& uiAlias) const {
  for (auto entry = openUiDataList.rbegin(); entry != openUiDataList.rend(); ++entry)
    if (entry->uiAlias == uiAlias) return entry->uiCommand.get();
  ZemblaLogger::LogError("Trying to get command for alias " + uiAlias +
                         ", but alias doesn't exist. Please be sure that alias exist.");
  return nullptr;
}

UINavigationService::UINavigationService(std::shared_ptr<Container> module, ViewServices services)
    : uiManager(module->Get<World>()->Use<UIManager>()),
      tasksViewManager(module->Get<ITasksViewManager>()),
      textViewManager(module->Get<ITextViewManager>()),
      openUiConfig(module->Get<World>()->Use<Assets>().Load<OpenUiConfigModel>(OpenUiConfigModel::RESOURCE_PATH)) {
  // The module is moved here in the body, after the initializers above have read from it.
  uiManager.Initialize(std::move(module), std::move(services));
}

// Gets the HUD, gives it this service, does the work and then tells the listeners. The event fires
// at each use, not just when the panel is new. A fade or letterbox of no time therefore calls back
// before the event fires.
HudPanel& UINavigationService::UseHud(const std::function<void(HudPanel&)>& work) {
  HudPanel& hud = uiManager.OpenPanelIfExist<HudPanel>();
  hud.Initialize(*this);
  Call(work, hud);
  OnPanelOpen.Fire(hud.Owner());
  return hud;
}

void UINavigationService::OpenHudPanel() { UseHud(); }

void UINavigationService::SetHudBarVisibility(bool top, bool left, bool right) {
  UseHud([&](HudPanel& hud) { hud.SetBarVisibility(top, left, right); });
}

HudPanel& UINavigationService::ShowScreenFade(const ScreenFadeActionModel& fade, Callback onComplete) {
  return UseHud([&](HudPanel& hud) { hud.ShowScreenFade(fade, onComplete); });
}

// Goes through UseHud as well, so it fires OnPanelOpen even when no fade is under way.
void UINavigationService::CompleteFade() { UseHud(&HudPanel::CompleteFade); }

HudPanel& UINavigationService::HudShowLetterBox(float seconds, Vec2 size, Callback onFinish) {
  return UseHud([&](HudPanel& hud) { hud.ShowLetterBox(seconds, size, onFinish); });
}

HudPanel& UINavigationService::HudHideLetterBox(float seconds, Vec2 size, Callback onFinish) {
  return UseHud([&](HudPanel& hud) { hud.HideLetterBox(seconds, size, onFinish); });
}

// The dialog is a child of the HUD, so the HUD has to be open first.
DialogView& UINavigationService::GetIDialogView() { return UseHud().GetDialogView(); }

NotificationPanel& UINavigationService::ShowNotification(const ShowNotificationActionModel& note, Callback onComplete) {
  // Checked before a panel is opened, so a refused note leaves nothing on the screen.
  if (!note.NotificationTemplate) throw std::invalid_argument("The notification has no template");
  auto& panel = uiManager.OpenPanelFromTemplate<NotificationPanel>(*note.NotificationTemplate);
  panel.Initialize(*this, note, std::move(onComplete));
  OnPanelOpen.Fire(panel.Owner());
  return panel;
}

Callback UINavigationService::ShowUpgradePanel(const UpgradeViewModel& offer, OnSuccess<int> onSelect,
                                               Callback onConfirm, Callback onDiscard) {
  auto& panel = uiManager.OpenPanel<UpgradePanel>();
  panel.Initialize(*this, offer, {std::move(onSelect), std::move(onConfirm), std::move(onDiscard)});
  OnPanelOpen.Fire(panel.Owner());
  // The callback may outlive the panel, so it holds a reference that it can test; once the panel
  // is gone, calling it does nothing.
  return [open = Ref(panel)] {
    if (open) open->Close();
  };
}

void UINavigationService::ClosePanel(BaseView& panel) { uiManager.ClosePanel(panel); }
void UINavigationService::CloseAll() { uiManager.CloseAll(); }

// Texts go straight to their own view manager; this neither opens the HUD nor fires OnPanelOpen.
void UINavigationService::HudShowText(const TextActionModel& action, Callback onAnimationComplete) {
  textViewManager->ShowText(action.TextEntity, std::move(onAnimationComplete));
}

void UINavigationService::HudHideText(const TextActionModel& action, Callback onAnimationComplete) {
  textViewManager->HideText(action.TextEntity, std::move(onAnimationComplete));
}

void UINavigationService::OpenMissionPanel() { tasksViewManager->Open(); }

void UINavigationService::OpenUiWithAlias(const std::string& uiAlias) {
  // An empty alias means that nothing is to be opened, so it returns before the lookup, which
  // would log an error.
  if (uiAlias.empty() || !openUiConfig) return;
  if (BaseOpenUiCommand* command = openUiConfig->GetUiCommand(uiAlias)) command->Execute(*this);
}

void UINavigationService::ProcessClickOnObject(const UpgradableMapObject* mapObject) {
  // The click may have hit no object, and then nothing opens.
  if (mapObject) OpenUiWithAlias(mapObject->model.openUiAlias);
}

// NotificationPanel calls this for a tap that ended its wait, not when its time runs out.
void UINavigationService::ProcessClickOnPanel(const ShowNotificationActionModel& note) {
  OpenUiWithAlias(note.OpenUiAlias);
}

}  // namespace lumora
