#pragma once

#include <memory>
#include <string>
#include <vector>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/results.h"

namespace lumora::puzzle {

// One thing done to the board from outside: a tap, a swap, a booster. It checks that its cells accept it and queues the
// events that start the real work.
class IAction {
 public:
  virtual ~IAction() = default;
  // False when it could not be applied; the turn then does not begin.
  virtual bool Do(Match3GameBoard& board, GameBoardResults& results) = 0;
};

// The player's tap.
struct ChipClickAction : IAction {
  explicit ChipClickAction(Vec2Int coord) : Coord(coord) {}
  Vec2Int Coord;
  bool Do(Match3GameBoard& board, GameBoardResults& results) override;
};

struct DestroyChipAction : IAction {
  explicit DestroyChipAction(Vec2Int coord) : Coord(coord) {}
  Vec2Int Coord;
  bool Do(Match3GameBoard& board, GameBoardResults& results) override;
};

// Hits several pieces at once, for cheats.
struct DestroyDirectChipsAction : IAction {
  std::vector<Vec2Int> Coords;
  bool Do(Match3GameBoard& board, GameBoardResults& results) override;  // false when none of them lets it through
};

// Exchanges the pieces of two cells; components may refuse it.
struct SwipeAction : IAction {
  static constexpr int SWIPE_TIME = 250;
  SwipeAction(Vec2Int first, Vec2Int second) : firstSlot(first), secondSlot(second) {}
  Vec2Int firstSlot, secondSlot;
  bool Do(Match3GameBoard& board, GameBoardResults& results) override;
  void Undo(Match3GameBoard& board, GameBoardResults& results);  // when the swap matched nothing

 private:
  bool Swap(Match3GameBoard& board, GameBoardResults& results, bool isUndo);
};

struct AddMovesAction : IAction {
  explicit AddMovesAction(int32_t delta) : delta(delta) {}
  int32_t delta;
  bool Do(Match3GameBoard& board, GameBoardResults& results) override;
};

// The same under another name, which recorded games may hold.
struct IncreaseMovesAction : AddMovesAction {
  using AddMovesAction::AddMovesAction;
};

struct SetMovesAction : IAction {
  explicit SetMovesAction(int32_t amount) : movesAmount(amount) {}
  int32_t movesAmount;
  bool Do(Match3GameBoard& board, GameBoardResults& results) override;
};

// Hits every piece on the board.
struct ClearFieldAction : IAction {
  bool Do(Match3GameBoard& board, GameBoardResults& results) override;
};

struct WinLevelAction : IAction {
  bool Do(Match3GameBoard& board, GameBoardResults& results) override;
};

// Several actions as one. It always counts as applied, even when each of them was refused.
struct CombinedAction : IAction {
  CombinedAction() = default;
  explicit CombinedAction(std::vector<std::shared_ptr<IAction>> actions) : innerActions(std::move(actions)) {}
  void AddAction(std::shared_ptr<IAction> action) { innerActions.push_back(std::move(action)); }
  std::vector<std::shared_ptr<IAction>> innerActions;
  bool Do(Match3GameBoard& board, GameBoardResults& results) override;
};

// Two pieces change places.
struct SwapResult {
  Vec2Int Slot1, Slot2;
  std::string ToString(const ViewResult& timed) const;
};

}  // namespace lumora::puzzle
