#pragma once

#include <string>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"

namespace lumora::puzzle {

// A light that runs from a cell to the edge of the board and enchants every piece on its way.
struct EnchantedLine {
  enum class Direction { Top, Bottom, Left, Right };
  static constexpr int kDuration = 860;
  Vec2Int Slot;
  Direction To;
  std::string ToString(const ViewResult& timed) const;
};
void SendEnchantedLine(GameBoardResults& results, Match3Slot& from, EnchantedLine::Direction to);

// Swap-and-match levels: this cell sends such lines when it is at an end of a match of four or more.
class EnchantedAfterMatchComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Enchanted.EnchantedAfterMatchComponent");
    is.Priority(1100);
    is.Handles<&EnchantedAfterMatchComponent::ProcessSuccessMatch>();
  }

 private:
  void ProcessSuccessMatch(GameBoardResults& results, const SuccessMatchEvent& event);
};

}  // namespace lumora::puzzle
