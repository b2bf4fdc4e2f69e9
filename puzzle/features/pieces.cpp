#include "puzzle/features/pieces.h"

#include <algorithm>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/board/immovable.h"
#include "puzzle/core/board/level.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/matching/matching_group.h"
#include "puzzle/core/turn/generator_component.h"
#include "puzzle/core/turn/gravity.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/core/turn/score.h"
#include "puzzle/features/boosters/super_glint_flags.h"
#include "puzzle/features/enchanted.h"
#include "puzzle/features/obstacles/mobile_blocker.h"

namespace lumora::puzzle {

ChipMatching ColourAt(const Match3Slot* slot) {
  const auto* colour = OnPiece<ColorPieceMatchingComponent>(slot);
  return colour ? colour->MatchingType : ChipMatching::None;
}

bool IsColourCollected(const Match3Level& level, ChipMatching colour) {
  return std::ranges::any_of(level.QuestTargets,
                             [&](const auto& target) { return target->CollectedColour() == colour; });
}

void MakeCollectable(Match3Chip& chip) {
  chip.GetOrAddComponent<CollectableFlagComponent>();
  chip.GetOrAddComponent<EnchantedComponent>();
  chip.GetOrAddComponent<ScoreComponent>();
  chip.GetOrAddComponent<ScoreTotalCounterComponent>();
}

void MakeUncollectable(Match3Chip& chip) {
  chip.RemoveComponent<CollectableFlagComponent>();
  chip.RemoveComponent<EnchantedComponent>();
  chip.RemoveComponent<ScoreComponent>();
  chip.RemoveComponent<ScoreTotalCounterComponent>();
}

void DestroyLockedPiece(GameBoardResults& results, Match3Chip& chip) {
  chip.RemoveComponent<DestructibleChipComponentLocker>();
  chip.GetOrAddComponent<DestructImmediatelyChipComponent>();
  Match3Slot* slot = chip.Slot();
  slot->InvalidateLockedComponentsCache();
  // A net that shields it from this very hit is gone a moment later.
  const bool isShielded = slot->IsComponentLocked<DestructImmediatelyChipComponent>();
  results.AddEvent<ChipDestroyAttempt>(slot, isShielded ? 1 : 0);
}

ComponentList Destruction() {
  return Parts<DestructibleChipComponent, DestructChipFinalizerComponent, DestructViewResultsComponent,
               DestructImmediatelyChipComponent>();
}

ComponentList FallingPiece() {
  return Parts<MovesAccumulator, GravityApplierZudaDer, CollectableViewResultComponent, DestructibleChipComponent,
               DestructChipFinalizerComponent, DestructViewResultsComponent, DestructImmediatelyChipComponent,
               PressInteractionFlagComponent>();
}

ComponentList LockedPiece() {
  return Parts<ImmovableChipComponent, DestructibleChipComponent, DestructChipFinalizerComponent,
               DestructibleChipComponentLocker>();
}

void DefinePlainPieces(PieceDefinitions& pieces) {
  const auto define = [&](ChipMatching colour) {
    pieces.Feature(std::string("Chip").append(ToString(colour)))
        .With(Make<ColorPieceMatchingComponent>(colour))
        .With<CanBeAffectedBySuperGlintBombFlagComponent>()
        .With(FallingPiece());
  };
  std::ranges::for_each(kPlainColours, define);
  define(ChipMatching::Fruit);
  pieces.Goal<ColorPieceCollectedTarget>();

  pieces.Feature("Score").With<ScoreComponent, ScoreTotalCounterComponent>();
  pieces.Feature("ScoreVisualOff").With<ScoreComponent>().With(Make<ScoreTotalCounterComponent>(false));
  pieces.Feature("CollectableFlagComponent").With<CollectableFlagComponent>();
  pieces.Feature("GravityZudaDer").With<GravityApplierZudaDer>();
  pieces.Feature("MovableChip").With<MovesAccumulator, GravityApplierZudaDer>();
  pieces.Feature("Generator").With<GeneratorComponent>();
  pieces.Feature("ZudaDerSlot")
      .With<MatchingGroupComponent, GravityNotifierZudaDer, GravityTestFlagComponent, ChipSetter,
            GravityHitDetectorComponent>();
}

}  // namespace lumora::puzzle
