#include "puzzle/core/events/action.h"

#include "puzzle/core/events/events.h"
#include "puzzle/core/events/turn_events.h"

namespace lumora::puzzle {

namespace {
// The cell there, if it holds a piece and lets the action through.
Match3Slot* Accepting(Match3GameBoard& board, Vec2Int coord, const IAction* action) {
  Match3Slot* slot = board[coord];
  return slot && slot->Chip() && slot->CanApplyAction(action) ? slot : nullptr;
}
}  // namespace

bool ChipClickAction::Do(Match3GameBoard& board, GameBoardResults& results) {
  Match3Slot* slot = Accepting(board, Coord, this);
  if (slot) results.AddEvent<ChipClickEvent>(slot, 0);
  return slot;
}

bool DestroyChipAction::Do(Match3GameBoard& board, GameBoardResults& results) {
  Match3Slot* slot = Accepting(board, Coord, this);
  if (slot) results.AddEvent<ChipDestroyAttempt>(slot, 0);
  return slot;
}

bool DestroyDirectChipsAction::Do(Match3GameBoard& board, GameBoardResults& results) {
  bool any = false;
  for (Vec2Int coord : Coords) any |= DestroyChipAction(coord).Do(board, results);
  return any;
}

bool SwipeAction::Do(Match3GameBoard& board, GameBoardResults& results) {
  if (!Accepting(board, firstSlot, this) || !Accepting(board, secondSlot, this)) return false;
  return Swap(board, results, false);
}

void SwipeAction::Undo(Match3GameBoard& board, GameBoardResults& results) { Swap(board, results, true); }

bool SwipeAction::Swap(Match3GameBoard& board, GameBoardResults& results, bool isUndo) {
  Match3Slot* both[] = {board[firstSlot], board[secondSlot]};
  if (!both[0] || !both[1] || !both[0]->Chip() || !both[1]->Chip()) return false;
  results.AddViewResult(SwapResult{firstSlot, secondSlot}, 0, SWIPE_TIME);
  results.AddEvent<SwapEvent>(both, SWIPE_TIME, isUndo);
  Match3Slot::SwapChips(*both[0], *both[1]);
  return true;
}

bool AddMovesAction::Do(Match3GameBoard& board, GameBoardResults& results) {
  results.AddEvent<MovesAmountChangedEvent>(board.FirstComponentContainer(), 0, delta);
  return true;
}

bool SetMovesAction::Do(Match3GameBoard& board, GameBoardResults& results) {
  results.AddEvent<SetMovesAmountEvent>(board.FirstComponentContainer(), 0, movesAmount);
  return true;
}

bool ClearFieldAction::Do(Match3GameBoard& board, GameBoardResults& results) {
  for (Match3Slot* slot : board.AllSlots()) {
    if (slot->Chip()) results.AddEvent<ChipDestroyAttempt>(slot, 0);
  }
  return true;
}

bool WinLevelAction::Do(Match3GameBoard& board, GameBoardResults& results) {
  results.AddEvent<AllTargetsAchievedGameBoardEvent>(board.FirstComponentContainer(), 0);
  return true;
}

bool CombinedAction::Do(Match3GameBoard& board, GameBoardResults& results) {
  for (const auto& action : innerActions) action->Do(board, results);
  return true;
}

}  // namespace lumora::puzzle
