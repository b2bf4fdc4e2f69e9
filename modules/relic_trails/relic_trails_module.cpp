#include "framework/config/checked_repository.h"
#include "framework/config/config_check.h"
#include "framework/module_frame/bindings.h"
#include "modules/relic_trails/game_event_manager.h"
#include "modules/relic_trails/season_check.h"
#include "modules/relic_trails/season_popups.h"

namespace lumora {
namespace {

class InitializeGameEventManagerCommand : public SimpleCommand {
 public:
  void Inject(Injector& needs) { needs(module); }
  int Order() const override { return 1; }
  std::string Description() const override { return "Initialize RT Game Event Manager"; }
  void Run() override {
    module->Get<RelicTrailsGameEventManager>()->Initialize();  // it needs what other commands install
  }

 private:
  std::shared_ptr<Container> module;
};

struct RelicTrailsProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    LoadFrom<IAssetBundlesAssetsManagerAsyncSync>(module, "relic_trails");
    InstallConfig<class RTNoEventPopupInstallScriptableObjectCommand>(module, "RelicTrailsPopupsConfig");
    using Seasons = SeasonEntityWithThresholds;
    module.Bind<IMapper<QVConfigGroup, Seasons>>().To<SeasonEntityWithThresholdsMapper>();
    BindNode<Seasons>(module, "relic_trails_ftue");
    module.Bind<SeasonDataMapper>().ToSelf();
    module.Bind<RelicTrailsRewardManager>().ToSelf().Single();
    module.Bind<RelicTrailsGameEventManager>().ToSelf().Single();
    Provide<RelicTrailsManager, IRelicTrailsManager>(module);
    module.Bind<RelicTrailsHudMeterManager>().ToSelf().Single();
    project.Bind<IHudElement>().From<RelicTrailsHudMeterManager>(module).Single();
    AddCommand<InitializeGameEventManagerCommand>(module);
    CheckConfig(module, [](Container& module) { CheckSeason(module, QVConfig::GetNode("relic_trails_ftue").value()); });
    CheckEvents(module, "RelicTrails", CheckSeasonOfEvent);
  }
};

}  // namespace

// Seasons: a track of rewards along which the player's coins lead.
ModuleLibrary RelicTrailsModule() {
  return Library<RelicTrailsProjectInstaller, RelicTrailsPlayerProfile, RelicTrailsHudMeterView, NoEventPopup,
                 RelicTrailsSkipTierPopup, RelicTrailsScreenPopupView, PrizeTrailView, RelicTrailsIconView>(
      "Zembla-Modules-RelicTrails");
}

}  // namespace lumora
