#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/action.h"
#include "puzzle/core/events/events.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/turn/gravity.h"
#include "puzzle/features/trigger.h"

namespace lumora::puzzle {

struct ExplodeBuriedCrystalResult {
  const Match3Chip* Chip;
  Vec2Int SlotPos;
};

// A colourless piece that falls with the others. A hit makes a blue piece of it, and in swap-and-match levels a match
// beside it.
class BuriedCrystalComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is);
  bool GetLockedComponents(ComponentTypes& locked) const override {
    return Lock<DestructibleChipComponent, DestructImmediatelyChipComponent>(locked);
  }

 private:
  void ProcessInit(GameBoardResults&, const InitEvent&) { triggers.Spread(*this); }
  void ProcessChipArrived(GameBoardResults&, const ChipArrived&) { triggers.Spread(*this); }
  void ProcessChipShuffled(GameBoardResults&, const ChipShuffled&) { triggers.Spread(*this); }
  void ProcessSwap(GameBoardResults&, const SwapEvent&) { triggers.Spread(*this); }
  void ProcessChipDestroyAttempt(GameBoardResults&, const ChipDestroyAttempt&) { triggers.Clear(); }
  void ProcessSuccessMatch(GameBoardResults& results, const SuccessMatchTriggeredEvent& event);
  void ProcessDoubleEnchanted(GameBoardResults& results, const DoubleEnchantedTriggeredEvent& event);
  int CalculateDelay(Vec2Int sender) const;  // milliseconds

  MatchDoubleEnchantedSpreader triggers;
};

// Makes the blue piece, once everybody else has seen the hit.
class BuriedCrystalRemover : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.BuriedCrystal.BuriedCrystalRemover");
    is.Priority(-1);
    is.Handles<&BuriedCrystalRemover::ProcessChipDestroyAttempt>();
  }

 private:
  void ProcessChipDestroyAttempt(GameBoardResults& results, const ChipDestroyAttempt& event);
  void TurnIntoBluePiece();
};

}  // namespace lumora::puzzle
