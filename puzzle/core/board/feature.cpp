#include "puzzle/core/board/feature.h"

namespace lumora::puzzle {

namespace {
template <class... T>
void Register() {
  (ClassOf<T>(), ...);
}
}  // namespace

void RegisterCoreComponents() {
  // Of cells.
  Register<ChipSetter, CreatingBonusFlagComponent, GeneratorComponent, GravityAttractorComponent,
           GravityChipSetterComponent, GravityDistributorComponent, GravityFallFinishedHandlerComponent,
           GravityHitDetectorComponent, GravityNotifierZudaDer, GravityProcessorComponent, GravityShadowComponent,
           GravityTestFlagComponent, MatchingGroupComponent>();
  // Of pieces.
  Register<BombScoreCounterComponent, BombScoreWasCountedFlag, BonusActivatorComponent, ChipStorageComponent,
           CollectableFlagComponent, CollectableViewResultComponent, CollectibleBonusViewResultComponent,
           ColorPieceMatchingComponent, DestructChipFinalizerComponent, DestructImmediatelyChipComponent,
           DestructViewResultsComponent, DestructViewResultsLockerComponent, DestructibleChipComponent,
           DestructibleChipComponentLocker, GravityApplierLocker, GravityApplierZudaDer, GravityShadowCanceller,
           ImmovableChipComponent, MovesAccumulator, MultimatchingChipComponent, PartOfSolidBodyComponent,
           ScoreComponent, ScoreCounterBlockerComponent, ScoreTotalCounterComponent, ScoreTotalCounterComponentLocker,
           TransparentBodyComponent>();
}

}  // namespace lumora::puzzle
