/*
 * Shows a piece's destruction once, as a view result of 200 milliseconds; an empty cell gives one
 * with no components.
 */
#include "puzzle/core/matching/destruction.h"

namespace lumora::puzzle {

void DestructViewResultsComponent::ProcessEvent(GameBoardResults& results, const ChipDestroyedEvent&) {
  if (isActivated) return;
  const Match3Chip* chip = Slot()->Chip();
  auto components = chip ? results.Keep(chip->Components()) : std::span<Component* const>();
  results.AddViewResult(DestroyChipResult{Slot()->Pos, components}, 0, 200);
  isActivated = true;
}

}  // namespace lumora::puzzle
