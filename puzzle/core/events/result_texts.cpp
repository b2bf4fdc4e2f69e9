// How logs tell of the core's view results.
#include <fmt/format.h>

#include "puzzle/core/events/action.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/turn/end_game.h"
#include "puzzle/core/turn/generator_component.h"
#include "puzzle/core/turn/gravity.h"
#include "puzzle/core/turn/moves_counter.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/core/turn/shuffle.h"

namespace lumora::puzzle {

std::string MovesAmountResult::ToString(const ViewResult&) const {
  return fmt::format("TurnsAmount turnsAmount {}: ", MovesAmount);
}

std::string SwapResult::ToString(const ViewResult&) const {
  return fmt::format("Swap x {}: y {} - x {}: y {}", Slot1.X, Slot1.Y, Slot2.X, Slot2.Y);
}

std::string VictoryAnimationResult::ToString(const ViewResult&) const { return "Victory animation"; }
std::string LoseGameResult::ToString(const ViewResult&) const { return "Lose game popup"; }
std::string EndGamePopupViewResult::ToString(const ViewResult&) const { return "End game popup"; }

std::string ShufflePopup::ToString(const ViewResult&) const { return "Shuffle popup"; }

std::string ShuffleMoveResult::ToString(const ViewResult&) const {
  return fmt::format("Shuffle Move x {}: y {} -  x {}: y {}", FromSlot.X, FromSlot.Y, ToSlot.X, ToSlot.Y);
}

std::string HintResult::ToString(const ViewResult&) const {
  std::string text = HintSlots.empty() ? "No hint slots" : "Hint slots: ";
  for (Vec2Int slot : HintSlots) text += slot.ToString();
  return text;
}

std::string DestroyChipResult::ToString(const ViewResult& timed) const {
  return fmt::format("Destroy X {}: Y {}   {}", Slot.X, Slot.Y, timed.NameAndTimes());
}

std::string MoveResult::ToString(const ViewResult& timed) const {
  return fmt::format("Move x {}: y {} -  x {}: y {}  {}", FromSlot.X, FromSlot.Y, ToSlot.X, ToSlot.Y,
                     timed.NameAndTimes());
}

std::string FallResult::ToString(const ViewResult& timed) const {
  return fmt::format("Fall complete x {}: y {}  {}", Slot.X, Slot.Y, timed.NameAndTimes());
}

std::string GenerationResult::ToString(const ViewResult& timed) const {
  return fmt::format("Generate x {}: y {} {}", Coords.X, Coords.Y, timed.NameAndTimes());
}

std::string ChipCollectedResult::ToString(const ViewResult&) const {
  return "Chip collected (" + slot.ToString() + ")";
}

}  // namespace lumora::puzzle
