/*
 * Has a population of plans bred towards the target score, then turns the best plan into turns
 * with dice that give the planned scores. One generator serves both steps in a fixed order, so a
 * seed always leads to the same game.
 */
#include "modules/dice_game/opponents/intelligent_enemy_ai.h"

#include <algorithm>

#include "modules/dice_game/opponents/population.h"

namespace lumora::yatzy {

IntelligentEnemyAI::IntelligentEnemyAI(int targetScore, int maxError, const Patterns& patterns, int seed) {
  PlanRandom random(seed);
  Population population(targetScore, maxError, random);
  const Person& plan = population.FindBest();

  std::vector<const Pattern*> sequence;
  for (const auto& pattern : patterns) sequence.push_back(pattern.get());
  // The plan's order values decide when a pattern is played; equal ones keep the order of the
  // patterns.
  std::ranges::stable_sort(
      sequence, {}, [&](const Pattern* pattern) { return plan.records[static_cast<size_t>(pattern->Id)].order; });
  for (const Pattern* pattern : sequence) {
    EnemyTurn& turn = turns.emplace_back(EnemyTurn{{}, pattern});
    pattern->TryFillDice(plan.ScoreOf(pattern->Id), turn.dice, random);
  }
}

std::optional<EnemyTurn> IntelligentEnemyAI::GetNextTurn() {
  if (currentTurnIndex == turns.size()) return {};
  return turns[currentTurnIndex++];
}

}  // namespace lumora::yatzy
