/*
 * Keeps a running sum of the upper rows and passes it to the bonus whenever a score is set.
 */
#include "modules/dice_game/rules/player.h"

namespace lumora::yatzy {

void UpperSectionBonus::UpdateState(int score) {
  currentScore = score;
  CompletedChanged.Fire(*this);
}

void Player::SetScore(const Pattern& pattern, int score) {
  // Adds only the change, so the old score must be read before the table is updated.
  if (pattern.Id < Pattern::FaceCount) upperScore += score - table.GetScore(pattern);
  table.UpdateScore(pattern, score);
  UpperBonus.UpdateState(upperScore);
}

}  // namespace lumora::yatzy
