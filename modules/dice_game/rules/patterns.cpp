/*
 * Scores dice for the thirteen rows and, the other way round, builds dice that give a wanted
 * score. Scoring asks first whether the dice fit and only then for a sum or a fixed value, so a
 * joker cannot rescue dice that do not fit. The table finds its records by the address of the
 * pattern, so a score must be looked up with the same objects it was stored with.
 */
#include "modules/dice_game/rules/patterns.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <stdexcept>

#include "base/text.h"
#include "framework/contracts/views.h"
#include "modules/dice_game/rules/random.h"

namespace lumora::yatzy {
namespace {

int SumOf(const Dice& dice) {
  return std::accumulate(dice.begin(), dice.end(), 0, [](int sum, Die die) { return sum + die.Score; });
}

// Adds single points to dice below six, here and there.
void RaiseBy(int points, Dice& dice, size_t first, PlanRandom& random) {
  // A six is passed over without spending a point, so the loop ends only if the dice from `first`
  // on have room for all the points: two ones can take 10 at most. Zero or fewer points change
  // nothing.
  while (points > 0) {
    Die& die = dice[static_cast<size_t>(random.NextInt(static_cast<int>(first), 5))];
    if (die.Score == 6) continue;
    ++die.Score;
    --points;
  }
}

// It is enough that the row of five of a kind has a record, even one of 0 points.
int JokerBonus(const Dice& dice, const PatternsTable& table) {
  const bool areAllSame = std::ranges::count(dice, dice[0]) == 5;
  return areAllSame && table.HasRecordWithId(Pattern::FiveOfAKind) ? 50 : 0;
}

// The id sets the face: id 2 wants threes and gives 3 for each. Without a single three the row
// gives 0, even for five alike that would be a joker elsewhere.
class SimpleSumOfSameDice : public Pattern {
 public:
  explicit SimpleSumOfSameDice(int id) : Pattern(id), face(id + 1) {}
  std::string Name(ILocalizationManager& texts) const override {
    return Compose(texts.GetTranslation("sum of {0}'s"), {std::to_string(face)});
  }
  void TryFillDice(int targetScore, Dice& dice, PlanRandom& random) const override {
    // The target is taken to be a multiple of the face, up to five times it: 9 in the row of
    // threes makes three dice.
    const int wanted = targetScore / face;
    std::array<bool, 7> isTaken{};
    isTaken[static_cast<size_t>(face)] = true;
    // The first `wanted` dice show the face, and each of the others a different one of the
    // remaining five. Even with none wanted there are just enough faces for five dice, so the draw
    // below ends.
    for (int i = 0; i < 5; ++i) {
      int shown = face;
      if (i >= wanted) do
          shown = random.Face();
        while (std::exchange(isTaken[static_cast<size_t>(shown)], true));
      dice[static_cast<size_t>(i)].Score = shown;
    }
  }

 protected:
  bool IsEligible(const Dice& dice) const override { return std::ranges::count(dice, Die{face}) > 0; }
  int GetScoreInternal(const Dice& dice, const PatternsTable& table) const override {
    return static_cast<int>(std::ranges::count(dice, Die{face})) * face + JokerBonus(dice, table);
  }

 private:
  const int face;
};

// Fits when at least `count` dice are alike, but the score is the sum of all five: 22225 gives 13
// as four of a kind.
class XofAKind : public Pattern {
 public:
  XofAKind(int id, int count) : Pattern(id), count(count) {}
  std::string Name(ILocalizationManager& texts) const override {
    return Compose(texts.GetTranslation("{0} of a kind"), {std::to_string(count)});
  }
  void TryFillDice(int targetScore, Dice& dice, PlanRandom& random) const override {
    if (targetScore == 0) return RollUntilUnfit(dice, random);
    const int face = FaceFor(targetScore);
    // The free dice start at one and get what is missing. For 18 with three alike the face is 4,
    // so 4, 4, 4, 1, 1 makes 14 and the last two dice share 4 points. Raising starts after the
    // matching dice, which must stay alike.
    dice.fill({1});
    std::fill_n(dice.begin(), count, Die{face});
    RaiseBy(targetScore - SumOf(dice), dice, static_cast<size_t>(count), random);
  }

 protected:
  bool IsEligible(const Dice& dice) const override {
    return std::ranges::any_of(CountFaces(dice), [&](int dicesWithFace) { return dicesWithFace >= count; });
  }
  int GetScoreInternal(const Dice& dice, const PatternsTable&) const override { return SumOf(dice); }

 private:
  // The one that leaves the free dice the most ordinary faces.
  int FaceFor(int targetScore) const {
    int best = 0;
    float bestDistance = 0;
    for (int face = 1; face <= 6; ++face) {
      // What each free die would have to show on average. For 18 with three alike, face 3 leaves
      // 4.5, face 4 leaves 3 and face 5 leaves 1.5; 4 wins as the nearest to 3.5. Beyond 1 to 6
      // the free dice could not reach the sum.
      const float mean = static_cast<float>(targetScore - count * face) / static_cast<float>(5 - count);
      if (mean < 1 || mean > 6) continue;
      const float distance = std::abs(mean - 3.5f);
      if (best && distance >= bestDistance) continue;
      best = face;
      bestDistance = distance;
    }
    // Faces begin at 1, so 0 means that none fits, as for a target of 4 or 31.
    if (!best)
      throw std::invalid_argument(
          Compose("Could not find solution for: {0}: {1}, {2}: {3}",
                  {"targetScore", std::to_string(targetScore), "count", std::to_string(count)}));
    return best;
  }

  const int count;
};

// Takes the test for five alike from its base but gives a fixed score. Its own TryFillDice also
// keeps a count of 5 away from FaceFor, which would divide by zero free dice.
class EurekaPattern : public XofAKind {
 public:
  EurekaPattern(int id, int score) : XofAKind(id, 5), score(score) {}
  void TryFillDice(int targetScore, Dice& dice, PlanRandom& random) const override {
    if (targetScore == 0) return RollUntilUnfit(dice, random);
    // The face is drawn once and copied to all five dice.
    dice.fill({random.Face()});
  }

 protected:
  int GetScoreInternal(const Dice&, const PatternsTable&) const override { return score; }

 private:
  const int score;
};

class FullHousePattern : public Pattern {
 public:
  FullHousePattern(int id, int score) : Pattern(id), score(score) {}
  std::string Name(ILocalizationManager& texts) const override { return texts.GetTranslation("Full house"); }
  void TryFillDice(int targetScore, Dice& dice, PlanRandom& random) const override {
    if (targetScore == 0) return RollUntilUnfit(dice, random);
    const Die three{random.Face()};
    // Drawn again until it differs from the three, since five alike do not count as a full house.
    Die two = three;
    while (two == three) two.Score = random.Face();
    dice = {three, three, three, two, two};
  }

 protected:
  bool IsEligible(const Dice& dice) const override {
    const auto counts = CountFaces(dice);
    // The counts must be exactly 3 and 2, so 22225 and 33333 both fail.
    return std::ranges::count(counts, 3) == 1 && std::ranges::count(counts, 2) == 1;
  }
  int GetScoreInternal(const Dice&, const PatternsTable&) const override { return score; }

 private:
  const int score;
};

class StraightPattern : public Pattern {
 public:
  StraightPattern(int id, int count, int score) : Pattern(id), count(count), score(score) {}
  std::string Name(ILocalizationManager& texts) const override {
    return Compose(texts.GetTranslation("{0} straight"), {std::to_string(count)});
  }
  void TryFillDice(int targetScore, Dice& dice, PlanRandom& random) const override {
    if (targetScore == 0) return RollUntilUnfit(dice, random);
    // The upper end is excluded: a run of four starts at 1 to 3 and a run of five at 1 or 2, so it
    // never goes past 6.
    const int start = random.NextInt(1, 8 - count);
    for (int i = 0; i < 5; ++i) {
      int face = start + i;
      // After 2, 3, 4, 5 the last die may be neither 1 nor 6 and repeats a face. After 1, 2, 3, 4
      // only 5 is barred, so 6 may still come.
      if (i >= count)  // the run must not become longer
        do face = random.Face();
        while (face == start - 1 || face == start + count);
      dice[static_cast<size_t>(i)].Score = face;
    }
  }

 protected:
  bool IsEligible(const Dice& dice) const override {
    int run = 0, longest = 0;
    // Goes over faces, not dice, so order and pairs do not matter: 22345 has a run of 4. In 12346
    // the missing 5 sets the run back to 0 and the longest stays 4.
    for (const int dicesWithFace : CountFaces(dice)) longest = std::max(longest, run = dicesWithFace ? run + 1 : 0);
    return longest >= count;
  }
  int GetScoreInternal(const Dice&, const PatternsTable&) const override { return score; }

 private:
  const int count, score;
};

class ChancePattern : public Pattern {
 public:
  using Pattern::Pattern;
  std::string Name(ILocalizationManager& texts) const override { return texts.GetTranslation("Chance"); }
  void TryFillDice(int targetScore, Dice& dice, PlanRandom& random) const override {
    dice.fill({1});
    // Five ones already make 5, so a target of 20 leaves 15 points to spread over all the dice.
    RaiseBy(targetScore - 5, dice, 0, random);
  }

 protected:
  bool IsEligible(const Dice&) const override { return true; }
  int GetScoreInternal(const Dice& dice, const PatternsTable& table) const override {
    return SumOf(dice) + JokerBonus(dice, table);
  }
};

}  // namespace

// Rolls all five again until they fail the row's own test. It would never end for a row that any
// dice fit, and ChancePattern does not call it.
void Pattern::RollUntilUnfit(Dice& dice, PlanRandom& random) const {
  do
    for (Die& die : dice) die.Score = random.Face();
  while (IsEligible(dice));
}

// Each id equals its position in the list, so a row can be found by its id; a new order must keep
// both in step.
Patterns GetPatterns() {
  Patterns patterns;
  const auto add = [&]<class P>(std::unique_ptr<P> pattern) { patterns.push_back(std::move(pattern)); };
  for (int id = 0; id < Pattern::FaceCount; ++id) add(std::make_unique<SimpleSumOfSameDice>(id));
  add(std::make_unique<XofAKind>(6, 3));
  add(std::make_unique<XofAKind>(7, 4));
  add(std::make_unique<FullHousePattern>(8, 25));
  add(std::make_unique<StraightPattern>(9, 4, 30));
  add(std::make_unique<StraightPattern>(10, 5, 40));
  add(std::make_unique<EurekaPattern>(Pattern::FiveOfAKind, 50));
  add(std::make_unique<ChancePattern>(12));
  return patterns;
}

// --- the table

void PatternsTable::UpdateScore(const Pattern& pattern, int score) {
  const auto record = std::ranges::find(records, &pattern, &std::pair<const Pattern*, int>::first);
  // One record for each pattern: a second score replaces the first. TotalRecords therefore counts
  // filled rows, which is how the game knows that it is over. The `void()` drops the reference
  // that emplace_back returns.
  if (record == records.end()) return records.emplace_back(&pattern, score), void();
  record->second = score;
}

int PatternsTable::GetScore(const Pattern& pattern) const {
  const auto record = std::ranges::find(records, &pattern, &std::pair<const Pattern*, int>::first);
  // A 0 may also be a row filled for nothing; HasRecordWithId tells the two apart.
  return record == records.end() ? 0 : record->second;
}

bool PatternsTable::HasRecordWithId(int id) const {
  return std::ranges::any_of(records, [=](const auto& record) { return record.first->Id == id; });
}

int PatternsTable::TotalScore() const {
  int total = 0;
  for (const auto& [pattern, score] : records) total += score;
  return total;
}

}  // namespace lumora::yatzy
