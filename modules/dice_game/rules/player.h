#pragma once
#include <string>

#include "base/event.h"
#include "modules/dice_game/rules/patterns.h"

namespace lumora::yatzy {

// More points for whoever has collected enough in the six rows of single faces.
class UpperSectionBonus {
 public:
  static constexpr int ScoresRequired = 63, BonusScore = 35;

  Event<const UpperSectionBonus&> CompletedChanged;  // at every update

  void UpdateState(int score);
  bool IsCompleted() const { return currentScore >= ScoresRequired; }
  int GetScore() const { return IsCompleted() ? BonusScore : 0; }
  float CompletionProgress() const { return static_cast<float>(currentScore) / ScoresRequired; }  // may pass 1
  std::string Label() const { return std::to_string(currentScore); }

 private:
  int currentScore = 0;
};

class Player {
 public:
  UpperSectionBonus UpperBonus;

  const PatternsTable& Table() const { return table; }
  int TotalScore() const { return table.TotalScore() + UpperBonus.GetScore(); }
  void SetScore(const Pattern& pattern, int score);

 private:
  PatternsTable table;
  int upperScore = 0;
};

}  // namespace lumora::yatzy
