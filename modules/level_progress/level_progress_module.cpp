#include "framework/config/checked_repository.h"
#include "framework/module_frame/bindings.h"
#include "modules/level_progress/game_level_manager.h"

namespace lumora {
namespace {

// Reads the levels during start-up, so that the first level need not wait for it.
class CacheLevelsCommand : public SimpleCommand {
 public:
  std::string Description() const override { return "Caching game levels"; }
  void Inject(Injector& needs) { needs(items); }
  void Run() override { items->UpdateOrderedLevelCache(); }

 private:
  std::shared_ptr<GameLevelManager> items;
};

struct GameFieldProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    Provide<GameLevelManager, ILevelManager>(module);
    project.Bind<ILevelSource>().From<GameLevelManager>(module);
    // The module that plays the levels puts its own in their place.
    BindGroups<BaseLevelConfigEntity>(project, "levels_module_config");
    AddCommand<CacheLevelsCommand>(module);
  }
};

}  // namespace

// Knows which level the player is on, and rewards a level once.
ModuleLibrary LevelProgressModule() {
  return Library<GameFieldProjectInstaller, GameFieldPlayerProfile>("Zembla-Modules-GameField");
}

}  // namespace lumora
