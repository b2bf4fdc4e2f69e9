#pragma once

#include <vector>

#include "puzzle/core/board/immovable.h"
#include "puzzle/core/matching/match_pattern.h"
#include "puzzle/features/enchanted.h"
#include "puzzle/features/pieces.h"
#include "puzzle/features/testing.h"

namespace lumora::puzzle {

// The part of swap-and-match levels that special pieces rely on: what was matched or hit goes one turn phase later, and
// once nothing goes any more the managers hear that the move has settled.
class SwapCycle : public ManagerComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("Test.SwapCycle");
    is.Priority(100500);
    is.Handles<&SwapCycle::Process>();
  }
  enum { Quiet, Begins, Settles } move = Quiet;

 private:
  void Process(const GameBoardProcessFinishedEvent&) {
    if (move == Begins) {
      Queue<SwipeProcessed>(true);
      move = Settles;
    }
    bool isAnyMarked = false;
    for (Match3Slot* slot : GameBoard().AllSlots()) {
      const auto* piece = OnPiece<DestructibleChipComponent>(slot);
      if (!piece || !piece->IsMarkedForDestroyed) continue;
      Results().AddEvent<ChipDestroyedEvent>(slot, 0);
      isAnyMarked = true;
    }
    if (isAnyMarked || move == Quiet) return;
    Queue<GameBoardStableEvent>();
    move = Quiet;
  }
};

// Any board events, as one action.
template <class Queue>
struct EventsAction : IAction {
  explicit EventsAction(Queue queue) : queue(std::move(queue)) {}
  Queue queue;
  bool Do(Match3GameBoard& board, GameBoardResults& results) override { return queue(board, results), true; }
};

// A game with special pieces, which may also be matched as in swap-and-match levels:
//
//   ObstacleGame game({"RRB",  //
//                      "GBR"});
//   game.Put<TorchComponent, ImmovableChipComponent>(1, 0);
//   game.Match({{0, 1}, {1, 1}});
struct ObstacleGame : BonusGame {
  explicit ObstacleGame(const std::vector<std::string>& rows) : ObstacleGame(rows, Options()) {}
  ObstacleGame(const std::vector<std::string>& rows, Options options) : BonusGame(rows, WithMatches(options)) {}

  // Replaces a piece by one of these components; the first gets the arguments.
  template <class T, class... Others, class... Args>
  T& Put(int x, int y, Args&&... args) {
    auto chip = std::make_unique<Match3Chip>(100 + 10 * x + y);
    T& first = chip->AddComponent<T>(std::forward<Args>(args)...);
    (chip->AddComponent<Others>(), ...);
    Slot(x, y).SetChip(std::move(chip));
    return first;
  }

  void Hit(int x, int y) {
    DestroyChipAction hit({x, y});
    Do(hit);
  }
  template <class Queue>
  void Happen(Queue queue) {
    EventsAction<Queue> action(std::move(queue));
    Do(action);
  }
  // The same as a successful move of the player.
  template <class Queue>
  void Move(Queue queue) {
    Start();
    core.Manager<SwapCycle>().move = SwapCycle::Begins;
    Happen(std::move(queue));
  }
  void Move() {
    Move([](Match3GameBoard& board, GameBoardResults& results) { results.AddEvent<ChipGone>(board(0, 0), 0); });
  }
  void Match(const std::vector<Vec2Int>& cells, std::string shape = "") {
    Happen([&](Match3GameBoard& board, GameBoardResults& results) { QueueMatch(board, results, cells, shape); });
  }
  // Enchants a piece that is enchanted already.
  void EnchantTwice(int x, int y) {
    Happen([&](Match3GameBoard& board, GameBoardResults& results) {
      board(x, y)->Chip()->GetOrAddComponent<EnchantedComponent>().SetEnchanted();
      results.AddEvent<EnchantedEvent>(board(x, y), 0, board(x, y));
    });
  }
  void QueueMatch(Match3GameBoard& board, GameBoardResults& results, const std::vector<Vec2Int>& cells,
                  std::string shape = "") {
    std::vector<Match3Slot*> slots;
    for (Vec2Int cell : cells) slots.push_back(board[cell]);
    pattern.Name = std::move(shape);
    results.AddEvent<SuccessMatchEvent>(slots, 0, &pattern, ++matchId);
    results.AddEvent<ChipMatched>(slots, 0);
  }

 private:
  static Options WithMatches(Options options) {
    options.prepare = [more = options.prepare](Match3Core& core) {
      core.RegisterManager<SwapCycle>();
      if (more) more(core);
    };
    return options;
  }
  MatchPattern pattern;
  int32_t matchId = 0;
};

}  // namespace lumora::puzzle
