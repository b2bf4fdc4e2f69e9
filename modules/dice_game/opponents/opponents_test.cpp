/*
 * Lets the opponents play whole games by the real rules and compares the outcome with what they
 * promise. PlayWholeGame checks any opponent turn by turn, while the other tests look at the
 * planned scores and at the dice invented for them.
 */
#include <gmock/gmock.h>

#include <cstdlib>
#include <set>

#include "modules/dice_game/opponents/intelligent_enemy_ai.h"
#include "modules/dice_game/opponents/population.h"
#include "modules/dice_game/rules/player.h"

namespace lumora::yatzy {
namespace {

// Plays all turns by the rules. No pattern comes twice.
int PlayWholeGame(EnemyAI& opponent, IRandomManager& random) {
  Player player;
  int turns = 0;
  while (std::optional<EnemyTurn> turn = opponent.GetNextTurn()) {
    turn->ShuffleDice(random);
    for (const Die die : turn->dice) EXPECT_TRUE(die.Score >= 1 && die.Score <= 6);
    EXPECT_FALSE(player.Table().HasRecordWithId(turn->pattern->Id));
    player.SetScore(*turn->pattern, turn->pattern->GetScore(turn->dice, player.Table()));
    ++turns;
  }
  EXPECT_EQ(turns, Pattern::Count);
  // An opponent that has finished must go on answering with nothing.
  EXPECT_FALSE(opponent.GetNextTurn());
  return player.TotalScore();
}

TEST(DiceOpponents, PlayWholeGames) {
  const Patterns patterns = GetPatterns();
  std::set<int> totals;
  for (int seed = 0; seed < 50; ++seed) {
    YatzyRandom random(seed);
    HardcodedEnemyAI hardcoded(patterns, random);
    EXPECT_EQ(PlayWholeGame(hardcoded, random), 299);
    RandomEnemyAI any(patterns, random);
    totals.insert(PlayWholeGame(any, random));
  }
  EXPECT_GT(totals.size(), 20u);
}

// The plan wants a total near the target, and each planned score must be what the rules give for the invented dice.
TEST(DiceOpponents, ThePlannedDiceScoreAsPlanned) {
  const Patterns patterns = GetPatterns();
  int nearTheTarget = 0;
  for (int seed = 0; seed < 500; ++seed) {
    PlanRandom random(seed);
    // The opponent below begins with the same seed and the same calls, so it arrives at this same
    // plan. FindBest returns a reference into the temporary population, so the person is copied
    // here.
    const Person plan = Population(230, 10, random).FindBest();
    IntelligentEnemyAI opponent(230, 10, patterns, seed);
    Player player;
    while (const auto turn = opponent.GetNextTurn()) {
      const int planned = plan.ScoreOf(turn->pattern->Id), scored = turn->pattern->GetScore(turn->dice, player.Table());
      // The invented dice may happen to be five of a kind, for which the rules add 50 once that
      // pattern has its record. The plan does not count this, so the planned score is recorded and
      // the totals can be compared.
      const bool isJoker = scored == planned + 50 && player.Table().HasRecordWithId(Pattern::FiveOfAKind);
      EXPECT_TRUE(scored == planned || isJoker) << "seed " << seed << ", pattern " << turn->pattern->Id;
      player.SetScore(*turn->pattern, planned);
    }
    EXPECT_EQ(player.TotalScore(), plan.Score);
    nearTheTarget += std::abs(plan.Score - 230) <= 10;
  }
  EXPECT_GT(nearTheTarget, 430);
}

TEST(DiceOpponents, InventDiceForEachScoreThatAPlanCanWant) {
  struct Case {
    size_t pattern;
    int least, most;
  };
  const Patterns patterns = GetPatterns();
  PlanRandom random(1);
  // The limits follow from the dice: 7 is 1+1+1+2+2, 6 is 1+1+1+1+2, 5 is five ones and 30 is five
  // sixes.
  for (const auto& [pattern, least, most] : {Case{6, 7, 30}, {7, 6, 30}, {12, 5, 30}})
    for (int score = least; score <= most; ++score) {
      Dice dice;
      patterns[pattern]->TryFillDice(score, dice, random);
      EXPECT_EQ(patterns[pattern]->GetScore(dice, {}), score) << pattern;
    }
  Dice dice;
  patterns[6]->TryFillDice(7, dice, random);
  // A sum of 7 is either 1+1+1+2+2, with three ones, or 1+1+1+1+3, with four.
  EXPECT_EQ(CountFaces(dice)[1], 3 + (CountFaces(dice)[2] ? 0 : 1)) << "ones, and two more dice that make four";
  // Five dice make 30 at most, so 31 has no solution.
  EXPECT_THAT([&] { patterns[7]->TryFillDice(31, dice, random); },
              testing::ThrowsMessage<std::invalid_argument>("Could not find solution for: targetScore: 31, count: 4"));
}

}  // namespace
}  // namespace lumora::yatzy
