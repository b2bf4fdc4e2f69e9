#pragma once
#include <vector>

#include "modules/dice_game/opponents/enemy_ai.h"

namespace lumora::yatzy {

// Plans a whole game that comes near a target, so that it is a fair match for anybody, and invents the dice for it.
class IntelligentEnemyAI : public EnemyAI {
 public:
  IntelligentEnemyAI(int targetScore, int maxError, const Patterns& patterns, int seed);
  std::optional<EnemyTurn> GetNextTurn() override;

 private:
  std::vector<EnemyTurn> turns;
  size_t currentTurnIndex = 0;
};

}  // namespace lumora::yatzy
