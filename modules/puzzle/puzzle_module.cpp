#include "modules/puzzle/puzzle_module.h"

#include "framework/commands/command_sequence.h"
#include "framework/commands/install_scriptable_object_command.h"
#include "framework/config/qv_config_repository.h"
#include "modules/puzzle/buy_booster_popup.h"
#include "modules/puzzle/events_handler.h"
#include "modules/puzzle/level_configuration.h"
#include "modules/puzzle/lose_popup.h"
#include "modules/puzzle/not_enough_crystals_popup.h"
#include "modules/puzzle/out_of_moves_popup.h"
#include "modules/puzzle/player_controller.h"
#include "modules/puzzle/pregame_boosters_popup.h"
#include "modules/puzzle/quit_popup.h"
#include "modules/puzzle/scene_installer.h"
#include "modules/puzzle/scene_loader.h"
#include "modules/puzzle/win_popup.h"

namespace lumora {
namespace {

struct ZudaDerInstallScriptableObjectCommand : BaseInstallScriptableObjectCommand {
  std::string Name() const override { return "ZudaDerPopupsConfig"; }
  std::string AssetBundlePath() const override { return ZudaDerBundle; }
};

struct ZudaDerViewProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<ZudaDerViewProjectInstaller> FullName = "Zembla.Modules.ZudaDer.ZudaDerViewProjectInstaller";
  void InstallBindings(Container& project) override {
    project.Rebind<ILevelViewManager>().To<ZudaDerSceneLoaderViewManager>().Single();
    project.Bind<ICommand>().To<ZudaDerInstallScriptableObjectCommand>().Into<PreloaderCommandSequence>();
    project.Rebind<IMapper<QVConfigGroup, BoosterConfigEntity>>().To<BoosterPriceConfigEntityMapper>().Single();
    project.Rebind<IRepository<BoosterConfigEntity>>()
        .By(FromConfig<BoosterConfigEntity>("gameplay.boosters"))
        .Single();
    project.Bind<IZudaDerPregameBoostersManager>().To<ZudaDerPregameBoostersManager>().Single();
  }
};

// After the module that knows the player's progress, whose levels these are.
struct ZudaDerGameProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<ZudaDerGameProjectInstaller> FullName = "Zembla.Modules.ZudaDer.ZudaDerGameProjectInstaller";
  static constexpr int Order = 100;
  void InstallBindings(Container& project) override {
    using OutOfMoves = ZudaDerOutOfMovesConfigEntity;
    project.Rebind<IMapper<QVConfigGroup, BaseLevelConfigEntity>>().To<ZudaDerLevelConfigEntityMapper>().Single();
    project.Rebind<IRepository<BaseLevelConfigEntity>>()
        .By(FromConfig<BaseLevelConfigEntity>("gameplay.levels.zudader"))
        .Single();
    project.Rebind<IRepository<OutOfMoves>>().By(FromConfig<OutOfMoves>("gameplay.out_of_moves")).Single();
  }
};

}  // namespace

ModuleLibrary PuzzleModule() {
  return {"Zembla-Modules-ZudaDer",
          Installers<ZudaDerViewProjectInstaller, ZudaDerGameProjectInstaller>(),
          {},
          [](ClassTable& classes) {
            classes.Add<ZudaDerViewSceneInstaller>();
            classes.Add<ZudaDerEventsHandlerComponent>();
            classes.Add<PlayerController>();
            classes.Add<ZudaDerWinPopupView>();
            classes.Add<ZudaDerLosePopupView>();
            classes.Add<ZudaDerOutOfMovesPopup>();
            classes.Add<ZudaDerQuitPopupView>();
            classes.Add<NotEnoughHardCurrencyPopupView>();
            classes.Add<ZudaDerPregameBoosterPopupView>();
            classes.Add<PregameBoosterButtonView>();
            classes.Add<ZudaDerBuyPregameBoosterPopupView>();
          }};
}

}  // namespace lumora
