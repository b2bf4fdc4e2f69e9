/*
 * Keeps the five dice in two forms: holders with a face and its shown and held flags, and a plain
 * array of faces for scoring. A roll writes both for each die not held. Resetting or holding
 * changes only flags, so the old faces stay until the next roll.
 */
#include "modules/dice_game/rules/dice.h"

#include <algorithm>
#include <utility>

#include "modules/dice_game/rules/random.h"

namespace lumora::yatzy {

std::array<int, 7> CountFaces(const Dice& dice) {
  // The face is the index: 22255 gives 3 at index 2 and 2 at index 5.
  std::array<int, 7> counts{};
  for (const Die die : dice) ++counts.at(static_cast<size_t>(die.Score));
  return counts;
}

DiceController::DiceController(std::shared_ptr<IRandomManager> random) : random(std::move(random)) {
  for (int i = 0; i < 5; ++i) (*this)[i].Die.Score = i + 1;
}

bool DiceController::AreAllDiceLocked() const { return std::ranges::all_of(CurrentDice, &DieHolder::IsLocked); }

void DiceController::GenerateNewDices() {
  for (size_t i = 0; i < CurrentDice.size(); ++i) {
    DieHolder& holder = CurrentDice[i];
    if (holder.IsLocked) continue;
    Dice[i] = holder.Die = {random->NextInt(1, 7)};
    holder.Inited = true;
  }
}

void DiceController::ResetDice(bool inited, bool isHold) {
  for (DieHolder& holder : CurrentDice) {
    holder.Inited = inited;
    holder.IsLocked = isHold;
  }
}

void DiceController::InvertDice(int index) {
  DieHolder& holder = (*this)[index];
  if (holder.Inited) holder.IsLocked = !holder.IsLocked;
}

}  // namespace lumora::yatzy
