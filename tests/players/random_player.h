#pragma once
#include <cstdint>
#include <deque>
#include <random>
#include <string>

#include "tests/runs/game_run.h"

namespace lumora {

// Somebody who taps, drags, types, waits, leaves, returns and kills at random. He knows how to play a board, or he
// would never get anywhere. All that he does are lines of a journey, which can repeat it.
class RandomPlayer {
 public:
  RandomPlayer(GameRun& run, uint32_t seed);
  virtual ~RandomPlayer() = default;

  virtual std::string NextLine();  // of this run; the last one ends it

 protected:
  int Roll(int below) { return static_cast<int>(dice() % static_cast<uint32_t>(below)); }
  bool OneIn(int count) { return Roll(count) == 0; }
  template <class List>
  const auto& Choose(const List& list) {
    return list[Roll(static_cast<int>(std::size(list)))];
  }
  std::string TakePlanned();
  void PlanAnything();
  std::string MoveOnBoard();  // empty when none waits for a move
  std::string GoOrCome();     // of the server, or of its economy alone
  std::string LateAnswers();

  GameRun& run;
  std::deque<std::string> planned{"see the progress"};  // comes first

 private:
  Vec2 AnyPoint();
  std::string Tap();
  std::string Gesture();
  std::string Event();  // that is none of his fingers' doing
  void PlanTheEnd();

  std::mt19937 dice;
  int linesLeft = 80, movesLeft = 120;  // in this run; the latter on boards
};

// Taps, and nothing else, from wherever the player is, until a level starts, or he is told that none or no life is
// left. Each time he tries what he has tried least, but he buys nothing, and closes popups more readily. Only where
// levels stand on a map does he also scroll it.
void FindALevel(GameRun& run);

}  // namespace lumora
