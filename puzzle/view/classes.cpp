#include "puzzle/view/classes.h"

#include "framework/views/sounds.h"
#include "puzzle/view/board/field_view.h"
#include "puzzle/view/board/slot_view.h"
#include "puzzle/view/effects/effects.h"
#include "puzzle/view/effects/path_movement.h"
#include "puzzle/view/level_resources.h"
#include "puzzle/view/match3_controller.h"
#include "puzzle/view/panels/banners.h"
#include "puzzle/view/panels/hud.h"
#include "puzzle/view/panels/score_items.h"

namespace lumora {

void AddBoardClasses(ClassTable& classes) {
  classes.Add<Match3Controller>();
  classes.Add<Match3FieldView>();
  classes.Add<FieldScaler>();
  classes.Add<ZudaDerViewSettings>();
  classes.Add<BehaviourPool>();
  classes.Add<Match3SlotView>();
  classes.Add<ChipViewContainer>();
  classes.Add<ShotSound>();
  classes.Add<PathMovementView>();

  classes.Add<FeaturesManagerAsset>();
  classes.Add<AppearanceManagerForEditor>();
  classes.Add<MatchPatternsProvider>();
  classes.Add<LevelLoaderFromDisk>();

  classes.Add<ScoreIncreaseEffect>();
  classes.Add<SuperGlintPlus3MovesEffect>();
  classes.Add<ChipFXcolorSwapper>();
  classes.Add<ChipFXmaterialSwapper>();
  classes.Add<AnimationStateInfoHelper>();
  classes.Add<CustomTransparentSortingAxis>();
  classes.Add<AnimatorFixer>();
  classes.Add<SetTriggerOnEnable>();
  classes.Add<SimpleSceneObjectActivator>();

  classes.Add<ScoresPanel>();
  classes.Add<ScoreItem>();
  classes.Add<ScoreItemZudaDer>();
  classes.Add<ScoreItemZudaDerWithTotalAndCurrent>();
  classes.Add<LevelLabel>();
  classes.Add<LevelCaption>();
  classes.Add<MovesCounter>();
  classes.Add<FPSCounter>();
  classes.Add<BoostOverlay>();
  classes.Add<BoostsButtons>();
  classes.Add<SuperGlintButton>();

  classes.Add<GameOverWindow>();
  classes.Add<NoMatchesText>();
  classes.Add<VictoryAnimation>();
}

}  // namespace lumora
