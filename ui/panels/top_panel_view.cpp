#include "ui/panels/top_panel_view.h"

#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "engine/widgets/canvas.h"
#include "framework/contracts/views.h"
#include "ui/hud/hud_group.h"

namespace lumora {

void TopPanelView::Describe(Fields& fields) {
  fields("goldText", goldText);
  fields("gemText", gemText);
  fields("settingsMovableButton", settingsMovableButton);
  fields("settingsPopupButton", settingsPopupButton);
  fields("settingIconsContainer", settingIconsContainer);
  fields("musicToggle", musicToggle);
  fields("fxToggle", fxToggle);
  fields.Operation("ChangeSettingsIconsContainerEnabled", &TopPanelView::ChangeSettingsIconsContainerEnabled);
  fields.Operation("OnOpenSettingsButtonClick", &TopPanelView::OnOpenSettingsButtonClick);
}

void TopPanelView::Inject(Injector& needs) {
  needs(audioManager);
  needs(signalBus);
}

void TopPanelView::Start() {
  Keep(musicToggle->OnValueChanged.On([this](bool isOn) { OnMusicChanged(isOn); }));
  Keep(fxToggle->OnValueChanged.On([this](bool isOn) { OnFxChanged(isOn); }));
  FollowSettings();
}

// The switches stand beside the panel, so that levels can show them, but go with it when a mission begins.
void TopPanelView::LateUpdate() {
  if (const auto* const group = Owner().Get<HudGroup>(); group && !group->isShown)
    settingIconsContainer->SetActive(false);
  if (settingIconsContainer->IsActive()) FollowSettings();
}

void TopPanelView::FollowSettings() {
  fxToggle->Initialize(audioManager->IsFxEnabled());
  musicToggle->Initialize(audioManager->IsMusicEnabled());
}

void TopPanelView::OnMusicChanged(bool isOn) {
  audioManager->ChangeMusicVolumeAndSave(isOn ? AudioVolume::Enabled : AudioVolume::Disabled);
}
void TopPanelView::OnFxChanged(bool isOn) {
  audioManager->ChangeFxVolumeAndSave(isOn ? AudioVolume::Enabled : AudioVolume::Disabled);
}

void TopPanelView::SetItemsAmount(int gold, int gem) {
  goldText->text = std::to_string(gold);
  gemText->text = std::to_string(gem);
}

void TopPanelView::ShowMovableSettingsButton() { ShowWay(true); }
void TopPanelView::ShowSettingsPopupIcon() { ShowWay(false); }

void TopPanelView::ShowWay(bool inLevel) {
  if (settingsMovableButton->IsActiveSelf() != inLevel) settingIconsContainer->SetActive(false);
  settingsMovableButton->SetActive(inLevel);
  settingsPopupButton->SetActive(!inLevel);
}

void TopPanelView::ChangeSettingsIconsContainerEnabled() {
  settingIconsContainer->SetActive(!settingIconsContainer->IsActive());
  FollowSettings();
}

void TopPanelView::OnOpenSettingsButtonClick() { signalBus->Fire(OpenSettingsButtonClickedSignal{}); }

void TopPanelDouble::LateUpdate() {
  if (!panel) panel = GetWorld().First<TopPanelView>();
  Canvas& canvas = *Owner().Get<Canvas>();
  const HudGroup* const group = panel ? panel->Owner().Get<HudGroup>() : nullptr;
  canvas.SetEnabled(canvas.overridesSorting || !(group && group->Owner().IsActive() && group->isShown));
}

}  // namespace lumora
