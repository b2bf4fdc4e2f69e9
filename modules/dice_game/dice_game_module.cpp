#include "framework/module_frame/bindings.h"
#include "modules/dice_game/scene/quit_flow.h"
#include "modules/dice_game/scene/scene_installer.h"
#include "modules/dice_game/view/board_view.h"
#include "modules/dice_game/view/player_views.h"
#include "modules/dice_game/view/sheet_layout.h"
#include "modules/dice_game/view/sounds.h"
#include "modules/dice_game/view/tooltips.h"

namespace lumora {
namespace yatzy {
namespace {

// Named to come after the puzzle, so that this game opens the levels where a profile has both.
struct YatzyGameFieldProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<YatzyGameFieldProjectInstaller> FullName = "YatzyGameFieldProjectInstaller";
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom(module, DiceGameBundle);
    InstallConfig<class DiceGameInstallScriptableObjectCommand>(module, "DiceGamePopupsConfig");
    Provide<YatzySceneLoaderViewManager, ILevelViewManager>(module);
  }
};

}  // namespace
}  // namespace yatzy

// A game of dice against the computer that stands in for the puzzle.
ModuleLibrary DiceGameModule() {
  using namespace yatzy;
  return Library<YatzyGameFieldProjectInstaller, YatzySceneInstaller, YatzyGameplayManager, YatzyPlayerController,
                 YatzyQuitPopupView, YatzyLosePopupView, SettingsViewManager, StateButton, YatzyGameViewManager,
                 DieHolderView, DiceHolderViewManager, RollsIndicator, RollButton, BonusRollButton, RestartTurnButton,
                 SubmitButton, ScoreButton, PatternView, PatternsViewManager, SheetLayout, TooltipPattern,
                 TooltipsPatternsManager, PlayerView, PlayersViewManager, BonusView, BonusViewsManager, EnemyTurnView,
                 DiceGameSounds>("Zembla-Modules-YatzyGameFieldView");
}

}  // namespace lumora
