#pragma once
#include <optional>
#include <vector>

#include "modules/dice_game/rules/patterns.h"

namespace lumora::yatzy {

// A turn of the computer, which does not roll: it says at once which dice it has, and where they go.
struct EnemyTurn {
  yatzy::Dice dice;
  const Pattern* pattern = nullptr;
  int Score = 0;  // known once it is played

  void ShuffleDice(IRandomManager& random);
};

class EnemyAI {
 public:
  virtual ~EnemyAI() = default;
  virtual std::optional<EnemyTurn> GetNextTurn() = 0;  // none after the last
};

// Always the same good dice, in an order that differs; they make 299 points. Unused in this game.
class HardcodedEnemyAI : public EnemyAI {
 public:
  HardcodedEnemyAI(const Patterns& patterns, IRandomManager& random);
  std::optional<EnemyTurn> GetNextTurn() override;

 private:
  std::vector<EnemyTurn> availableTurns;
};

// Whatever falls, row by row. Unused in this game.
class RandomEnemyAI : public EnemyAI {
 public:
  RandomEnemyAI(const Patterns& patterns, IRandomManager& random);
  std::optional<EnemyTurn> GetNextTurn() override;

 private:
  std::vector<EnemyTurn> turns;
  size_t nextTurn = 0;
};

}  // namespace lumora::yatzy
