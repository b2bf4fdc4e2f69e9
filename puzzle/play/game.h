#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "puzzle/core/core.h"

namespace lumora::puzzle {

enum class Outcome { Playing, Won, OutOfMoves, Stuck };  // stuck: no shuffle gives a move
std::string_view ToString(Outcome outcome);

// Gives a core the rules of this game. They are the same on the screen and without one, or bots would misjudge levels.
void AddRules(Match3Core& core);

// One level played without a screen: tap, and the board comes to rest before the call returns. For tests, bots and
// level designers.
//
//   Game game(GenerateTestLevel("PlainLevel_5x5"), 7);
//   while (!game.IsOver()) game.Tap(GreedyPlayer(game));
class Game {
 public:
  // Hears the results of every phase while they are valid.
  using Watcher = std::function<void(const GameBoardResults& phase)>;

  Game(std::shared_ptr<Match3Level> level, int32_t seed, Watcher watcher = {}, ILoger* loger = nullptr);

  // False when the cell refuses the tap or the game is over.
  bool Tap(Vec2Int cell);
  bool Do(IAction& action);

  Outcome GetOutcome() const { return outcome; }
  bool IsOver() const { return outcome != Outcome::Playing; }
  Match3GameBoard& Board() const { return core.GameBoard(); }
  int MovesLeft();
  int MovesTaken();
  int Taps() const { return taps; }
  int Shuffles() const { return shuffles; }
  // Everything shown so far, and board and chance as they are now: two equal games have one hash on every machine.
  uint64_t Hash() const;

  Match3Core& Core() { return core; }

 private:
  void Play(const GameBoardResults* phase);

  mutable Match3Core core;
  Watcher watcher;
  Outcome outcome = Outcome::Playing;
  int taps = 0;
  int shuffles = 0;
  uint64_t hash = 0;
};

// What a player may tap: a cell of every group of two or more, and every bonus piece; in the order of the board.
struct Move {
  Vec2Int cell;
  int size;  // of the group; 0 for a bonus
  ChipMatching colour;
};
std::vector<Move> Moves(const Match3GameBoard& board);

// Each answers the cell it would tap next; (-1, -1) when there is nothing to tap.
Vec2Int RandomPlayer(const Game& game, Match3Random& random);
// The biggest group, rather one that a goal collects; bonuses before small ones.
Vec2Int GreedyPlayer(const Match3GameBoard& board);
inline Vec2Int GreedyPlayer(const Game& game) { return GreedyPlayer(game.Board()); }

// The nearest to a person: also sees what a tap hits and which pieces it brings together, and keeps its bonuses.
Vec2Int AttentivePlayer(const Match3GameBoard& board);

}  // namespace lumora::puzzle
