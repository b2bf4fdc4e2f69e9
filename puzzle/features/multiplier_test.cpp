/*
 * Plays small tap boards with multipliers on them and checks the scores and view results of each
 * action. A game is built from rows of letters with the top row first, while y counts from the
 * bottom; the multipliers then replace pieces of that board. Taps go through the ordinary play,
 * and Scores reads what the last action reported.
 */
#include "puzzle/features/multiplier.h"

#include <gmock/gmock.h>

#include "puzzle/features/enchanted.h"
#include "puzzle/features/testing.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;

struct Walls {
  bool left = false, top = false, right = false, bottom = false;
};

struct MultiplierGame : BonusGame {
  using BonusGame::BonusGame;
  // Replaces the piece at the cell. The id comes from the cell, 210 for (1, 0) and 201 for (0, 1),
  // so ids stay distinct while y is below 10.
  void PutMultiplier(int x, int y, Walls walls = {}) {
    auto chip = std::make_unique<Match3Chip>(200 + 10 * x + y);
    chip->AddComponent<MultiplierComponent>(walls.left, walls.top, walls.right, walls.bottom);
    chip->AddComponent<ImmovableChipComponent>();
    chip->AddComponent<TransparentBodyComponent>();
    Slot(x, y).SetChip(std::move(chip));
  }
  // The scores that were reported by the last action.
  std::vector<int> Scores() const {
    std::vector<int> scores;
    for (const Result& result : Shown("ScoreIncreasedResult")) {
      // The score is the last number before the " (startTime" mark. The cut at rfind keeps the
      // leading space, which stoi skips; a text without a space or number would throw.
      std::string before = result.text.substr(0, result.text.find(" (startTime"));
      scores.push_back(std::stoi(before.substr(before.rfind(' '))));
    }
    return scores;
  }
};

TEST(Multiplier, DoublesAWholeGroupThatTouchesIt) {
  MultiplierGame game({"RRB",  //
                       "RGB",  //
                       "YYG"});
  game.PutMultiplier(1, 1);
  // The three R at (0, 2), (1, 2) and (0, 1) go as one group: 3 * 2 = 6, although only two of them
  // touch the multiplier.
  game.Tap(0, 2);
  EXPECT_THAT(game.Scores(), ElementsAre(6));
  EXPECT_EQ(game.Shown("ApplyMultiplierResult").size(), 3u);
  EXPECT_EQ(game.Shown("MultiplierAnimationResult").size(), 1u);
  EXPECT_TRUE(game.Shown("ClonePiecesToTargetAreaViewResult").empty());
  game.Tap(2, 1);
  EXPECT_THAT(game.Scores(), ElementsAre(4));
}

TEST(Multiplier, DoesNothingThroughAWall) {
  MultiplierGame game({"RRB",  //
                       "GGB"});
  game.PutMultiplier(1, 0, {.left = true, .top = true});
  game.Tap(0, 1);
  EXPECT_THAT(game.Scores(), ElementsAre(2));
  EXPECT_TRUE(game.Shown("ApplyMultiplierResult").empty());
  // The B at (2, 0) stands at the open right side, so the pair scores 2 * 2.
  game.Tap(2, 1);
  EXPECT_THAT(game.Scores(), ElementsAre(4));
}

TEST(Multiplier, DoublesTheSinglePiecesThatABonusDestroysBesideIt) {
  MultiplierGame game({"RGBG",  //
                       "GYRB"});
  game.PutMultiplier(1, 0);
  game.Put<RocketBonusComponent>(3, 1);
  game.Tap(3, 1);
  EXPECT_THAT(game.Scores(), ElementsAre(1, 2, 1));  // only the second one stands above it
}

TEST(Multiplier, TwoOfThemMakeFourTimesTheScore) {
  MultiplierGame game({"GRG",  //
                       "YBB"});
  game.PutMultiplier(0, 1);
  game.PutMultiplier(2, 1);
  game.Chip(1, 1).AddComponent<EnchantedComponent>(true);
  DestroyChipAction hit({1, 1});
  game.Do(hit);
  // Two multipliers give a counter of 2, and GetFinalScore makes that base * 2 * 2; 8 therefore
  // means a base of 2 for the enchanted piece.
  EXPECT_THAT(game.Scores(), ElementsAre(8));
}

TEST(Multiplier, NeitherFallsNorGoes) {
  MultiplierGame game({"GBG",  //
                       "RRB"});
  game.PutMultiplier(1, 1);
  game.Put<BombBonusComponent>(2, 1, 2);
  game.Tap(0, 0);
  // The G on the left falls to the bottom, but the cell under the multiplier stays empty because
  // nothing above it can come down.
  EXPECT_THAT(game.Rows(), ElementsAre(".?B",  //
                                       "G.B"));
  game.Tap(2, 1);
  EXPECT_THAT(game.Rows(), ElementsAre(".?.",  //
                                       "G.."));
}

// The group of a light bulb counts as one, each time.
TEST(Multiplier, DoublesWhatEveryLightBulbDestroys) {
  MultiplierGame game({"RGRBB",  //
                       "YYGYB"});
  game.PutMultiplier(1, 0);
  game.Put<BulbBonusComponent>(0, 0, ChipMatching::Green);
  game.Put<BulbBonusComponent>(3, 0, ChipMatching::Red);
  game.Tap(0, 0);
  EXPECT_THAT(game.Scores(), ElementsAre(4));
  // The R pieces have fallen to (0, 0) and (2, 0) by now, on both sides of the multiplier, and
  // again two pieces score 4.
  game.Tap(3, 0);
  EXPECT_THAT(game.Scores(), ElementsAre(4));
}

TEST(Multiplier, DoublesWhatALightBulbDestroysAlsoWhenAnotherBonusTakesOneFirst) {
  MultiplierGame game({"RGGRG",  //
                       "GYBGR"});
  game.PutMultiplier(1, 1);
  game.Put<RocketBonusComponent>(0, 0);
  game.Put<BulbBonusComponent>(2, 0, ChipMatching::Red);
  game.Tap(0, 0);
  // The rocket runs along the bottom row, where it meets the bulb and the R at (4, 0). The R at
  // (0, 1) and (3, 1) are left for the bulb's group, which touches the multiplier: 2 * 2 = 4.
  EXPECT_THAT(game.Scores(), testing::Contains(4));
}

}  // namespace
}  // namespace lumora::puzzle
