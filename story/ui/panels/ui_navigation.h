#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/assets/asset.h"
#include "story/ui/views/base_view.h"

namespace lumora {

class Container;
class DialogView;
class HudPanel;
class NotificationPanel;
class UIManager;
class UINavigationService;
class UpgradableMapObject;
class UpgradeViewModel;
struct ITasksViewManager;
struct ITextViewManager;
struct ScreenFadeActionModel;
struct ShowNotificationActionModel;
struct TextActionModel;

// What a tap on a map object or a notification may open.
struct BaseOpenUiCommand : Asset {
  virtual void Execute(UINavigationService& navigation) = 0;
};
struct OpenMissionsUiCommand final : BaseOpenUiCommand {
  void Execute(UINavigationService& navigation) override;
};

struct OpenUiData {
  std::string uiAlias;
  std::shared_ptr<BaseOpenUiCommand> uiCommand;
  void Describe(Fields& fields);
};

class OpenUiConfigModel final : public Asset {
 public:
  static constexpr std::string_view RESOURCE_PATH = "Configs/OpenUiConfig/OpenUiConfig";

  std::vector<OpenUiData> openUiDataList;
  BaseOpenUiCommand* GetUiCommand(const std::string& uiAlias) const;  // of two the last; none is logged
  void Describe(Fields& fields) override;
};

// A map scene's one way to its user interface. Whatever needs the HUD panel opens it.
class UINavigationService : public Alive {
 public:
  UINavigationService(std::shared_ptr<Container> module, ViewServices services);

  Event<Object&> OnPanelOpen;  // with each panel that was opened or used

  // --- on the HUD panel
  void OpenHudPanel();
  void SetHudBarVisibility(bool top, bool left, bool right);
  HudPanel& ShowScreenFade(const ScreenFadeActionModel& fade, Callback onComplete);
  void CompleteFade();
  HudPanel& HudShowLetterBox(float seconds, Vec2 size, Callback onFinish);
  HudPanel& HudHideLetterBox(float seconds, Vec2 size, Callback onFinish);
  DialogView& GetIDialogView();

  // --- panels of their own, which close themselves
  NotificationPanel& ShowNotification(const ShowNotificationActionModel& note, Callback onComplete);
  // What it answers closes the panel at once.
  Callback ShowUpgradePanel(const UpgradeViewModel& offer, OnSuccess<int> onSelect, Callback onConfirm,
                            Callback onDiscard);
  void ClosePanel(BaseView& panel);
  void CloseAll();  // the HUD panel, too

  // --- of other modules
  void HudShowText(const TextActionModel& action, Callback onAnimationComplete = {});
  void HudHideText(const TextActionModel& action, Callback onAnimationComplete = {});
  void OpenMissionPanel();

  // --- by the aliases of OpenUiConfigModel; an empty one opens nothing
  void OpenUiWithAlias(const std::string& uiAlias);
  void ProcessClickOnObject(const UpgradableMapObject* mapObject);
  void ProcessClickOnPanel(const ShowNotificationActionModel& note);

 private:
  HudPanel& UseHud(const std::function<void(HudPanel&)>& work = {});

  UIManager& uiManager;
  const std::shared_ptr<ITasksViewManager> tasksViewManager;
  const std::shared_ptr<ITextViewManager> textViewManager;
  const std::shared_ptr<OpenUiConfigModel> openUiConfig;
};

}  // namespace lumora
