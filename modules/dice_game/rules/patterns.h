#pragma once
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "modules/dice_game/rules/dice.h"

namespace lumora {
struct ILocalizationManager;
}

namespace lumora::yatzy {

class Pattern;
class PlanRandom;

// What a player has, or would have, for each pattern.
class PatternsTable {
 public:
  void UpdateScore(const Pattern& pattern, int score);
  int GetScore(const Pattern& pattern) const;  // 0 without a record
  bool HasRecordWithId(int id) const;
  size_t TotalRecords() const { return records.size(); }
  int TotalScore() const;
  void Clear() { records.clear(); }

 private:
  std::vector<std::pair<const Pattern*, int>> records;
};

// One of the thirteen rows: which dice it wants, and what they are worth there.
class Pattern {
 public:
  static constexpr int Count = 13, FaceCount = 6;  // the first six want single faces
  static constexpr int FiveOfAKind = 11;

  explicit Pattern(int id) : Id(id) {}
  virtual ~Pattern() = default;

  const int Id;

  virtual std::string Name(ILocalizationManager& texts) const = 0;
  // The table is that of whoever scores: once it has five of a kind, further ones are jokers.
  int GetScore(const Dice& dice, const PatternsTable& table) const {
    return IsEligible(dice) ? GetScoreInternal(dice, table) : 0;
  }
  // Dice that score exactly the target here, or for 0 dice that do not fit. Throws for a score that no dice have.
  virtual void TryFillDice(int targetScore, Dice& dice, PlanRandom& random) const = 0;

 protected:
  virtual bool IsEligible(const Dice& dice) const = 0;
  virtual int GetScoreInternal(const Dice& dice, const PatternsTable& table) const = 0;
  void RollUntilUnfit(Dice& dice, PlanRandom& random) const;
};
using Patterns = std::vector<std::unique_ptr<const Pattern>>;

// In the order in which the game lists them everywhere.
Patterns GetPatterns();

}  // namespace lumora::yatzy
