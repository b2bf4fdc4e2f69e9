#include "modules/level_progress/level_progress_module.h"

#include "framework/commands/command_sequence.h"
#include "framework/config/qv_config_repository.h"
#include "modules/level_progress/game_level_manager.h"

namespace lumora {
namespace {

// Reads the levels during start-up, so that the first level need not wait for it.
class CacheLevelsCommand : public BaseCommand {
 public:
  std::string Description() const override { return "Caching game levels"; }
  void Inject(Injector& needs) { needs(items); }
  Routine Execute() override {
    items->UpdateOrderedLevelCache();
    FireOnCompleteEvent();
    co_await NextFrame();
  }

 private:
  std::shared_ptr<GameLevelManager> items;
};

struct GameFieldProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<GameFieldProjectInstaller> FullName = "Zembla.Modules.GameField.GameFieldProjectInstaller";
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<GameLevelManager>().ToSelf().Single();
    module.Bind<CacheLevelsCommand>().ToSelf();
    project.Rebind<ILevelManager>().From<GameLevelManager>(module).Single();
    // The module that plays the levels puts its own in their place.
    project.Rebind<IRepository<BaseLevelConfigEntity>>()
        .By(FromConfig<BaseLevelConfigEntity>("levels_module_config"))
        .Single();
    project.Bind<ICommand>().From<CacheLevelsCommand>(module).Into<PreloaderCommandSequence>();
  }
};

}  // namespace

ModuleLibrary LevelProgressModule() {
  return {"Zembla-Modules-GameField", Installers<GameFieldProjectInstaller>(), {}, [](ClassTable& classes) {
            classes.Add<GameFieldPlayerProfile>();
          }};
}

}  // namespace lumora
