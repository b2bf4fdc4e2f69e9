#include "framework/config/checked_repository.h"
#include "framework/module_frame/bindings.h"
#include "modules/simple_field/game_field_popups.h"
#include "modules/simple_field/game_field_view.h"
#include "modules/simple_field/game_field_view_manager.h"

namespace lumora {
namespace {

// The player's progress reads the same entries, and needs their ids.
struct SimpleLevelsForProgress : IMapper<QVConfigGroup, BaseLevelConfigEntity> {
  Level Map(const QVConfigGroup& group) override { return GameLevelConfigMapper().Map(group); }
};

struct GameFieldViewInstaller : BaseProjectInstaller {
  static constexpr NameOf<GameFieldViewInstaller> FullName = "GameFieldViewInstaller";
  void InstallModuleBindings(Container& module, Container& project) override {
    using Config = GameLevelConfigEntity;
    Provide<GameFieldViewManager, ILevelViewManager>(module);
    project.Bind<IMapper<QVConfigGroup, Config>>().To<GameLevelConfigMapper>();
    project.Rebind<IMapper<QVConfigGroup, BaseLevelConfigEntity>>().To<SimpleLevelsForProgress>();
    BindGroups<Config>(project, GameFieldViewManager::ConfigNode);
    project.Bind<IGameFieldManager<GameFieldEntity, Config>>().To<GameFieldManager>();
    project.Bind<IGenerator<GameFieldEntity, Config>>().To<GameFieldGenerator>();
    LoadFrom(module, GameFieldBundle);
    InstallConfig<class GameFieldInstallScriptableObjectCommand>(module, "GameFieldPopupsConfigInstaller");
  }
};

}  // namespace

// A game of numbers that stands in for the puzzle. A profile has one of the two.
ModuleLibrary SimpleFieldModule() {
  return Library<GameFieldViewInstaller, GameFieldSceneInstaller, GameFieldPoolInstaller, GameLevelViewManager,
                 GameFieldComponent, GameCellComponent, LevelCompletedPopupView, LevelFailedPopupView>(
      "Zembla-Modules-GameFieldView");
}

}  // namespace lumora
