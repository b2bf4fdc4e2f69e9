/*
 * Turns a coloured piece destroyed on the well into a drop that carries its score to the goal, and
 * registers the cell and that goal.
 */
#include "puzzle/features/magic/wishing_well.h"

#include <utility>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/features/boosters/super_glint_flags.h"
#include "puzzle/features/enchanted.h"
#include "puzzle/features/features.h"
#include "puzzle/features/pieces.h"

namespace lumora::puzzle {

void WishingWellComponent::ProcessChipDestroyed(GameBoardResults& results, const ChipDestroyedEvent&) {
  Match3Chip* chip = Chip();
  if (!chip || chip->HasComponent<ChipWasDestroyedBySuperGlintBombFlagComponent>()) return;
  ChipMatching colour = ColourAt(Slot());
  if (colour == ChipMatching::None || colour == ChipMatching::Bonus) return;
  const auto* enchantment = chip->GetComponent<EnchantedComponent>();
  bool isEnchanted = enchantment && (enchantment->Enchanted || enchantment->DoubleEnchanted);
  // Counts only for a piece without a ScoreComponent; otherwise the score taken below replaces it.
  int32_t value = enchantment ? enchantment->PieceScore() : 1;
  if (auto* score = chip->GetComponent<ScoreComponent>()) {
    // Takes the score away from the piece, leaving 0, so that the drop alone carries it: a 3
    // becomes a drop worth 3.
    value = std::exchange(*score->Score, 0);
    score->RemoveSlotFromMatch();
  }
  // The colour was read above, so it can go now.
  chip->RemoveComponent<ColorPieceMatchingComponent>();
  chip->GetOrAddComponent<DestructViewResultsLockerComponent>();  // it is dunked instead
  results.AddEvent<DropCollectedEvent>(Slot(), 0, value);
  results.AddViewResult(DropCollectedViewResult{Slot()->Pos, isEnchanted});
}

void DefineWishingWell(PieceDefinitions& pieces) {
  pieces.Components<WishingWellComponent>();
  pieces.Feature("WishingWell").With<WishingWellComponent>();
  pieces.Goal<WishingWellDropCollectedTarget>().Needs<WishingWellComponent>();
}

}  // namespace lumora::puzzle
