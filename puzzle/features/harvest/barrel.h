#pragma once

#include <span>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/action.h"
#include "puzzle/core/events/events.h"
#include "puzzle/core/turn/gravity.h"

namespace lumora::puzzle {

// What became of a barrel: it flew to FruitSlot, or turned into the fruit itself.
struct BarrelMathedResult {
  const Match3Chip* FruitChip;  // null for the barrels that flew there
  Vec2Int FruitSlot;
  Vec2Int TargetSlot;
};

// Goes together only with other barrels. A tap on such a group, a hit or an enchantment makes a fruit of each on the
// spot. In swap-and-match levels one barrel of a match becomes a fruit and stays, and the others go.
class BarrelComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is);
  bool GetLockedComponents(ComponentTypes& locked) const override;

  // Milliseconds since the level began, or -1.
  Fresh<int32_t> LastArriveTime = -1;
  Fresh<int32_t> LastSwipeTime = -1;
  Fresh<bool> IsTurnedIntoFruit = false;

 private:
  void ProcessSwap(GameBoardResults& results, const SwapEvent& event) {
    LastSwipeTime = event.IsUndo ? -1 : results.TotalTime();
  }
  void ProcessChipArrived(GameBoardResults& results, const ChipArrived&) { LastArriveTime = results.TotalTime(); }
  void ProcessSuccessMatch(GameBoardResults& results, const SuccessMatchEvent& event);
  void ProcessEnchanted(GameBoardResults& results, const EnchantedEvent&) { TurnBarrelIntoFruit(results); }
  void ProcessChipDestroyAttempt(GameBoardResults& results, const ChipDestroyAttempt&) { TurnBarrelIntoFruit(results); }

  void DestroyBarrel(GameBoardResults& results, Vec2Int fruit);
  void TurnBarrelIntoFruit(GameBoardResults& results);
  static Vec2Int FindTopAndLeftMatchSlot(std::span<Match3Slot* const> slots);
};

// Makes a plain piece of a barrel that has turned into a fruit, once everybody else has seen it.
class BarrelRemoverComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is);

 private:
  void ProcessChipDestroyAttempt(GameBoardResults&, const ChipDestroyAttempt&) { RemoveComponents(); }
  void ProcessEnchanted(GameBoardResults&, const EnchantedEvent&) { RemoveComponents(); }
  void ProcessChipMatched(GameBoardResults&, const ChipMatched&) { RemoveComponents(); }
  void RemoveComponents();
};

// Stands in level documents; the barrels see to swaps themselves.
class SwapHandlerComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) { is.Named("M3C.GameplayFeatures.Barrel.SwapHandlerComponent"); }
};

}  // namespace lumora::puzzle
