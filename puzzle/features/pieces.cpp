#include "puzzle/features/pieces.h"

#include <algorithm>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/board/level.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/turn/score.h"
#include "puzzle/features/enchanted.h"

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
  chip.Slot()->InvalidateLockedComponentsCache();
  results.AddEvent<ChipDestroyAttempt>(chip.Slot(), 0);
}

}  // namespace lumora::puzzle
