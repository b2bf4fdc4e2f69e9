/*
 * Checks the rows with dice written as text, first against an empty table, then with five of a
 * kind filled, and last through a player's total. Rows are picked by their position in
 * GetPatterns, so the constants here depend on its order.
 */
#include "modules/dice_game/rules/patterns.h"

#include <gmock/gmock.h>

#include "framework/contracts/views.h"
#include "modules/dice_game/rules/player.h"

namespace lumora::yatzy {
namespace {

constexpr int Threes = 2, ThreeOfAKind = 6, FourOfAKind = 7, FullHouse = 8, FourStraight = 9, FiveStraight = 10,
              Chance = 12;

// Reads five characters without looking for the end, so the text must have at least that many.
Dice Faces(const char* faces) {
  Dice dice;
  for (Die& die : dice) die.Score = *faces++ - '0';
  return dice;
}

TEST(DicePatterns, ScoreTheirDiceAndNoOthers) {
  struct Case {
    const char* dice;
    int pattern, score;
  };
  const Case cases[] = {
      {"12346", FourStraight, 30}, {"12346", FiveStraight, 0},  {"12345", FourStraight, 30},
      {"12345", FiveStraight, 40}, {"22345", FourStraight, 30}, {"53264", FiveStraight, 40},
      {"12456", FourStraight, 0},  {"33333", FullHouse, 0},     {"33333", ThreeOfAKind, 15},
      {"33333", Threes, 15},       {"33333", Chance, 15},       {"33333", Pattern::FiveOfAKind, 50},
      {"22255", FullHouse, 25},    {"52525", FullHouse, 25},    {"22225", FullHouse, 0},
      {"22225", FourOfAKind, 13},  {"22255", FourOfAKind, 0},   {"22155", ThreeOfAKind, 0},
      {"12456", Threes, 0},        {"13436", Threes, 6},        {"66665", Pattern::FiveOfAKind, 0},
      {"66665", Chance, 29},
  };
  const Patterns patterns = GetPatterns();
  for (const auto& [dice, pattern, score] : cases)
    EXPECT_EQ(patterns[static_cast<size_t>(pattern)]->GetScore(Faces(dice), {}), score) << dice << " as " << pattern;
}

TEST(DicePatterns, FiveAlikeAreAJokerOnceFiveOfAKindIsFilled) {
  const Patterns patterns = GetPatterns();
  PatternsTable table;
  // A record of 0 points is enough to turn later fives into jokers.
  table.UpdateScore(*patterns[Pattern::FiveOfAKind], 0);
  std::vector<int> scores;
  for (const auto& pattern : patterns) scores.push_back(pattern->GetScore(Faces("33333"), table));
  // Only threes and chance get the joker, 15 + 50 = 65. Three and four of a kind stay at 15, and
  // the rows that do not fit at 0.
  EXPECT_THAT(scores, testing::ElementsAre(0, 0, 65, 0, 0, 0, 15, 15, 0, 0, 0, 50, 65));
  EXPECT_EQ(patterns[Chance]->GetScore(Faces("33334"), table), 16);
}

TEST(DicePatterns, SixtyThreeInTheUpperRowsBringABonus) {
  const Patterns patterns = GetPatterns();
  Player player;
  // These add up to 62, one short of the bonus, so with 20 for chance the total is 82.
  const int scores[] = {3, 6, 9, 12, 15, 17};
  for (size_t face = 0; face < 6; ++face) player.SetScore(*patterns[face], scores[face]);
  player.SetScore(*patterns[Chance], 20);
  EXPECT_EQ(player.TotalScore(), 82);
  EXPECT_EQ(player.UpperBonus.Label(), "62");
  // Replaces the 17, so the upper rows reach 63 and the total is 63 + 20 + 35 = 118.
  player.SetScore(*patterns[5], 18);
  EXPECT_EQ(player.TotalScore(), 118);
  EXPECT_FLOAT_EQ(player.UpperBonus.CompletionProgress(), 1);
}

}  // namespace
}  // namespace lumora::yatzy
