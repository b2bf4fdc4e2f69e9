#include "puzzle/view/classes.h"

#include "framework/module_frame/module.h"
#include "framework/views/sounds.h"
#include "puzzle/view/banners.h"
#include "puzzle/view/bonus_views.h"
#include "puzzle/view/chest_view.h"
#include "puzzle/view/effects.h"
#include "puzzle/view/feature_views.h"
#include "puzzle/view/field_view.h"
#include "puzzle/view/hud.h"
#include "puzzle/view/jar_view.h"
#include "puzzle/view/level_resources.h"
#include "puzzle/view/lightning_view.h"
#include "puzzle/view/magic_views.h"
#include "puzzle/view/match3_controller.h"
#include "puzzle/view/obstacle_views.h"
#include "puzzle/view/path_movement.h"
#include "puzzle/view/plant_views.h"
#include "puzzle/view/score_items.h"
#include "puzzle/view/slot_view.h"
#include "puzzle/view/star_meter.h"

namespace lumora {

void AddBoardViewClasses(ClassTable& classes) {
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

  classes.Add<RegularPieceView>();
  classes.Add<BarrelPieceView>();
  classes.Add<EnchancedPieceView>();
  classes.Add<MultiplierChipView>();
  classes.Add<SolidBodyView>();
  classes.Add<PartOfSolidBodyView>();

  classes.Add<RocketView>();
  classes.Add<BombView>();
  classes.Add<BulbView>();
  classes.Add<BulbSprites>();
  classes.Add<RocketPlusRocketView>();
  classes.Add<BombPlusBombView>();
  classes.Add<BombPlusRocketView>();
  classes.Add<BulbPlusRocketView>();
  classes.Add<BulbPlusBombView>();
  classes.Add<BulbPlusBulbView>();
  classes.Add<BombPlusBombViewTarget>();
  classes.Add<BombPlusRocketViewTarget>();
  classes.Add<BulbPlusBombViewTarget>();
  classes.Add<BulbPlusBulbViewTarget>();
  classes.Add<BulbPlusRocketViewTarget>();
  classes.Add<RocketPlusRocketViewTarget>();
  classes.Add<RocketPlusRocketPlusBombViewTarget>();
  classes.Add<SimpleLightningView>();

  classes.Add<CrateChipView>();
  classes.Add<CrateObstacleTier>();
  classes.Add<GoldenOreChipView>();
  classes.Add<GoldenOreTier>();
  classes.Add<GoldenOreTargetTag>();

  classes.Add<RadioChipView>();
  classes.Add<NoteView>();
  classes.Add<BubbleGeneratorView>();
  classes.Add<BubbleView>();
  classes.Add<TicketGeneratorView>();
  classes.Add<TicketBlockerChipView>();
  classes.Add<DropPieceView>();
  classes.Add<DropPieceReceiverView>();
  classes.Add<Net>();
  classes.Add<BuriedCrystalView>();

  classes.Add<RainbowJarChipView>();
  classes.Add<ChestChipView>();
  classes.Add<ChestObstacleTier>();

  classes.Add<BushView>();
  classes.Add<BeanPlotView>();
  classes.Add<SproutChipView>();
  classes.Add<FlowerView>();
  classes.Add<FlowerBeeView>();

  classes.Add<DragonView>();
  classes.Add<DragonCoinView>();
  classes.Add<TorchView>();
  classes.Add<WishingWellView>();
  classes.Add<WishingWellDropView>();
  classes.Add<MagicCarpetView>();
  classes.Add<CrystalBallView>();
  classes.Add<RunestoneView>();
  classes.Add<RunestoneCollectAnimationView>();
  classes.Add<MagicMirrorView>();
  classes.Add<MagicMirrorEnergyBoltView>();

  AddEffectClasses(classes);

  classes.Add<ScoresPanel>();
  classes.Add<ScoreItem>();
  classes.Add<ScoreItemZudaDer>();
  classes.Add<ScoreItemZudaDerWithTotalAndCurrent>();
  classes.Add<LevelLabel>();
  classes.Add<LevelCaption>();
  classes.Add<MovesCounter>();
  classes.Add<GlintStarMeterView>();
  classes.Add<BonusStar>();
  classes.Add<FPSCounter>();
  classes.Add<BoostOverlay>();
  classes.Add<BoostsButtons>();
  classes.Add<SuperGlintButton>();

  classes.Add<GameOverWindow>();
  classes.Add<NoMatchesText>();
  classes.Add<VictoryAnimation>();
}

ModuleLibrary BoardViewModule() {
  ModuleLibrary library = Library<OnZudaDerLevelInitedSignal>("Zembla-Modules-ZudaDer-View");
  ClassTable classes;
  AddBoardViewClasses(classes);
  library.classes = classes.DerivedFrom<Described>();
  return library;
}

}  // namespace lumora
