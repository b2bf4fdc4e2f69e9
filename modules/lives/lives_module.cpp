#include "framework/config/checked_repository.h"
#include "framework/config/config_check.h"
#include "framework/contracts/levels.h"
#include "framework/module_frame/bindings.h"
#include "modules/lives/lives_view_manager.h"
#include "ui/hud/hud_element.h"

namespace lumora {
namespace {

class LivesCheckPlayerProfileNotificationsCommand : public BaseCommand {
 public:
  void Inject(Injector& needs) { needs(notifications); }
  std::string Description() const override { return "LivesCheckPlayerProfileNotificationsCommand"; }
  Routine Execute() override {
    co_await NextFrame();
    notifications->CheckPlayerProfileNotifications();
    FireOnCompleteEvent();
  }

 private:
  std::shared_ptr<LivesNotificationManager> notifications;
};

struct LivesProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = 2;  // hears each signal behind the top panel, whose counter it feeds
  void InstallModuleBindings(Container& module, Container& project) override {
    LoadFrom(module, "lives_module");
    InstallConfig<class LivesInstallScriptableObjectCommand>(module, "LivesPopupsInstaller");
    BindGroups<LivesConfigEntity>(module, "lives_module_config");
    project.Bind<LivesNotificationManager>().ToSelf();
    Provide<LivesManager, ILivesManager>(module);
    project.Bind<LivesManager>().From<LivesManager>(module).Single();  // for LivesLeftView, which others' popups have
    Provide<LivesViewManager, ILivesViewManager>(module);
    AddCommand<LivesCheckPlayerProfileNotificationsCommand>(module);
    CheckConfig(module, [](Container&) {
      CheckEach(QVConfig::GetNode("lives_module_config").value(), [](const QVConfigGroup& lives) {
        for (const char* const number : {"max_values", "time_to_get_new_life"}) ExpectAtLeast(1, lives, number);
      });
    });

    const auto updateView = [](Container& module, const auto&) { module.Get<LivesViewManager>()->UpdateView(); };
    Handle<OnLivesUpdatedSignal>(module, updateView);
    Handle<PreloaderExitFlowParametrizedSignal>(module, updateView);  // a new player sees it before the map
    Handle<OnMapEnteredSignal>(module, updateView);
    Handle<OnRegionsEnteredSignal>(module, updateView);
  }
};

struct HudLivesProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom<IAssetBundlesAssetsManagerAsyncSync>(module, "lives_module");
    AddToHud(module, "PlayGroup", "HudLives");
  }
};

}  // namespace

ModuleLibrary LivesModule() {
  return Library<LivesProjectInstaller, LivesPlayerProfile, TimerView, LivesContainerView, LivesLeftView,
                 NotEnoughLivesPopupView>("Zembla-Modules-Lives");
}

// Their counter beside the play button, for games without a top panel: only one counter is fed.
ModuleLibrary HudLivesModule() { return Library<HudLivesProjectInstaller>("Lumora-HudLives"); }

}  // namespace lumora
