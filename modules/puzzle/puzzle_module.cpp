/*
 * Registers the puzzle with the framework. Two project installers fill the container, one with
 * what shows a level and one with the level data, and two functions pack them into libraries. The
 * data has a library of its own, so it can be used without the scene and its popups.
 */
#include "framework/config/checked_repository.h"
#include "framework/module_frame/bindings.h"
#include "modules/puzzle/buy_booster_popup.h"
#include "modules/puzzle/config_checks.h"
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
#include "modules/puzzle/star_tray.h"
#include "modules/puzzle/win_popup.h"
#include "puzzle/pieces/animation_factory.h"

namespace lumora {
namespace {

struct ZudaDerViewProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<ZudaDerViewProjectInstaller> FullName =
      "Modules.ZudaDerView.Installer.ZudaDerViewProjectInstaller";
  void InstallBindings(Container& project) override {
    // Replaces any earlier level view manager. The loader subscribes to level start requests while
    // it is injected, and Single keeps it to one instance, so a request is not prepared twice.
    project.Rebind<ILevelViewManager>().To<ZudaDerSceneLoaderViewManager>().Single();
    // The command class is declared right here, inside the template argument; it serves as a type
    // name and needs no definition at this point.
    InstallConfig<class ZudaDerInstallScriptableObjectCommand>(project, "ZudaDerPopupsConfig", ZudaDerBundle);
    // The mapper turns a config group into a booster, the next line binds the groups of the
    // boosters' node, and CheckBoosters is registered for the result.
    project.Rebind<IMapper<QVConfigGroup, BoosterConfigEntity>>().To<BoosterPriceConfigEntityMapper>().Single();
    BindGroups<BoosterConfigEntity>(project, BoostersNode);
    CheckConfig(project, CheckBoosters);
    project.Bind<IZudaDerPregameBoostersManager>().To<ZudaDerPregameBoostersManager>().Single();
  }
};

// After the module that knows the player's progress, whose levels these are.
struct ZudaDerGameProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<ZudaDerGameProjectInstaller> FullName = "Modules.ZudaDerGame.ZudaDerGameProjectInstaller";
  // Sets this installer's place among the others; it matters because Rebind below is to replace a
  // mapper that is already bound.
  static constexpr int Order = 100;
  void InstallBindings(Container& project) override {
    using OutOfMoves = ZudaDerOutOfMovesConfigEntity;
    project.Rebind<IMapper<QVConfigGroup, BaseLevelConfigEntity>>().To<ZudaDerLevelConfigEntityMapper>().Single();
    // Levels are bound under their base type, so code that needs the puzzle's own fields has to
    // cast them down, as PuzzleLevel does.
    BindGroups<BaseLevelConfigEntity>(project, LevelsNode);
    BindGroups<OutOfMoves>(project, OutOfMovesNode);
    CheckConfig(project, CheckLevels);
    CheckConfig(project, CheckOutOfMoves);
  }
};

}  // namespace

// The levels, also for a game that plays them in its own way.
ModuleLibrary PuzzleLevelsModule() { return Library<ZudaDerGameProjectInstaller>("Zembla-Modules-ZudaDerGame"); }

// Plays them on a screen of their own: the scene, and the popups around it.
ModuleLibrary PuzzleModule() {
  // Besides the installers, the list names the components and popups, down to parts such as
  // StarTray and PregameBoosterButtonView. ZudaDerGameProjectInstaller is not among them; it comes
  // with PuzzleLevelsModule.
  return Library<ZudaDerViewProjectInstaller, ZudaDerViewSceneInstaller, AnimationFactory,
                 ZudaDerEventsHandlerComponent, PlayerController, ZudaDerWinPopupView, StarTray, ZudaDerLosePopupView,
                 ZudaDerOutOfMovesPopup, ZudaDerQuitPopupView, NotEnoughHardCurrencyPopupView,
                 ZudaDerPregameBoosterPopupView, PregameBoosterButtonView, ZudaDerBuyPregameBoosterPopupView>(
      "Zembla-Modules-ZudaDer");
}

}  // namespace lumora
