#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/event.h"

namespace lumora::puzzle {

struct Group;
struct MatchPattern;

// ---- board events of the core ----

// A cell starts: at the beginning of the level, and whenever something new was put into it.
struct InitEvent : GameBoardBaseEvent {};

// The player tapped this cell.
struct ChipClickEvent : GameBoardBaseEvent {};

// Two cells have exchanged their pieces; the first one swiped comes first.
struct SwapEvent : GameBoardBaseEvent {
  bool IsUndo;
};

// Adds to the moves left; a used move is -1.
struct MovesAmountChangedEvent : GameBoardBaseEvent {
  int32_t Amount;
};
struct SetMovesAmountEvent : GameBoardBaseEvent {
  int32_t Amount;
};

// The pieces of these cells were rearranged.
struct ChipShuffled : GameBoardBaseEvent {};

// Something hits the pieces of these cells.
struct ChipDestroyAttempt : GameBoardBaseEvent {};

// The piece is destroyed; it is still in its cell while this is handled.
struct ChipDestroyedEvent : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
  Match3Chip* DestroyedChip = nullptr;
  void OnQueued() { DestroyedChip = slot ? slot->Chip() : nullptr; }
};

// A destruction has emptied the cell.
struct ChipCompletelyDestroyed : GameBoardBaseEvent {};

// The cell's piece went with its whole group.
struct GroupDestroyedEvent : GameBoardBaseEvent {
  puzzle::Group* Group;
};

// Enchants the piece of its cell, from another cell; the second is for a piece that was enchanted already.
struct EnchantedEvent : GameBoardBaseEvent {
  Match3Slot* ComponentContainerFrom;
};
struct ChipDoubleEnchantedEvent : GameBoardBaseEvent {
  Match3Slot* FromComponentContainer;
};

struct DropPieceCollectedEvent : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
  int32_t ChipId = 0;
};

struct GrowSproutEvent : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
  bool IsEnchanted;
  int32_t Score;
  Match3Chip* DestroyedChip;
};

// Swap-and-match levels: one matched pattern, and all cells matched in one step.
struct SuccessMatchEvent : GameBoardBaseEvent {
  const MatchPattern* Pattern;
  int32_t MatchID;  // grows through the level
};
struct ChipMatched : GameBoardBaseEvent {};

struct BombExplosionComplete : GameBoardBaseEvent {};
// Unused in this game.
struct BombExplodedEvent : GameBoardBaseEvent {};

// ---- manager events of the core ----

struct CurrentMovesAmountChangedEvent : ManagerBaseEvent {
  int32_t CurrentMovesAmount;
};

// The player's action was applied.
struct ActionAppliedEvent : ManagerBaseEvent {
  IAction* Action;
};

// The view has played everything: the next turn phase may begin.
struct GameBoardProcessFinishedEvent : ManagerBaseEvent {};

}  // namespace lumora::puzzle
