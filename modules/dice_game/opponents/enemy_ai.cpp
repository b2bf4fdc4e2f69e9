/*
 * Two opponents that settle all their turns in the constructor and then hand them out one by one
 * until none is left. One takes its dice from a table, the other draws them at random. Their turns
 * point to the patterns without owning them, so the patterns must outlive them.
 */
#include "modules/dice_game/opponents/enemy_ai.h"

#include <utility>

namespace lumora::yatzy {
namespace {

template <class Items>
void Shuffle(Items& items, IRandomManager& random) {
  for (auto& item : items)
    std::swap(item, items[static_cast<size_t>(random.NextInt(0, static_cast<int>(items.size())))]);
}

// Indexed by the pattern's id; the first six rows are for the faces one to six. Those give 3 + 6 +
// 9 + 16 + 15 + 18 = 67, enough for the bonus of 35, and the others 197, which makes 299.
constexpr Dice HardcodedDice[Pattern::Count] = {
    {{{1}, {1}, {1}, {4}, {6}}}, {{{1}, {2}, {2}, {2}, {6}}}, {{{1}, {3}, {3}, {3}, {5}}}, {{{4}, {4}, {4}, {4}, {5}}},
    {{{5}, {5}, {5}, {2}, {4}}}, {{{6}, {6}, {6}, {2}, {5}}}, {{{4}, {4}, {4}, {2}, {1}}},  // three of a kind
    {{{3}, {3}, {3}, {3}, {5}}},                                                            // four of a kind
    {{{3}, {3}, {3}, {6}, {6}}},                                                            // full house
    {{{2}, {3}, {4}, {5}, {2}}},                                                            // straights
    {{{1}, {2}, {3}, {4}, {5}}}, {{{2}, {2}, {2}, {2}, {2}}},                               // five of a kind
    {{{1}, {4}, {4}, {5}, {6}}},                                                            // chance
};

}  // namespace

void EnemyTurn::ShuffleDice(IRandomManager& random) { Shuffle(dice, random); }

// --- hardcoded

HardcodedEnemyAI::HardcodedEnemyAI(const Patterns& patterns, IRandomManager& random) {
  for (const auto& pattern : patterns) {
    availableTurns.push_back({HardcodedDice[pattern->Id], pattern.get()});
    availableTurns.back().ShuffleDice(random);
  }
  Shuffle(availableTurns, random);
}

std::optional<EnemyTurn> HardcodedEnemyAI::GetNextTurn() {
  if (availableTurns.empty()) return {};
  // Copied, because pop_back destroys the element that back refers to.
  const EnemyTurn turn = availableTurns.back();
  availableTurns.pop_back();
  return turn;
}

// --- random

RandomEnemyAI::RandomEnemyAI(const Patterns& patterns, IRandomManager& random) {
  for (const auto& pattern : patterns) {
    turns.push_back({{}, pattern.get()});
    // The upper limit is exclusive, so this gives 1 to 6.
    for (Die& die : turns.back().dice) die.Score = random.NextInt(1, 7);
  }
}

std::optional<EnemyTurn> RandomEnemyAI::GetNextTurn() {
  if (nextTurn == turns.size()) return {};
  return turns[nextTurn++];
}

}  // namespace lumora::yatzy
