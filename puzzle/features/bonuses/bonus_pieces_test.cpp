/*
 * Sets off bonuses on small boards and compares the times at which the cells lose their pieces.
 * Waves gives these times in the layout of the board, top row first, with __ where no plain piece
 * is destroyed; the cells of the bonuses read __ too. y counts from the bottom, so the last row is
 * y 0. When one bonus sets off another, the times of the second are added to the moment it was
 * hit.
 */
#include "puzzle/features/bonuses/bonus_pieces.h"

#include <gmock/gmock.h>

#include "puzzle/features/testing.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using enum RocketBonusComponent::Orientation;
using Rows = std::vector<std::vector<int>>;

// A cell goes after 250 ms plus 50 for each step from the rocket at x 1: 300 for x 0 and 2, 350
// for x 3 and 400 for x 4.
TEST(Rocket, ClearsItsRowFromNearToFar) {
  BonusGame game({"RGRGR",  //
                  "GRGRG",  //
                  "RGRGR"});
  game.Put<RocketBonusComponent>(1, 1, Horizontal);
  game.Tap(1, 1);
  EXPECT_EQ(game.Waves(), (Rows{{__, __, __, __, __},  //
                                {300, __, 300, 350, 400},
                                {__, __, __, __, __}}));
  EXPECT_EQ(game.MovesLeft(), 19);
}

// The hole at (0, 2) does not stop the rocket: (0, 3) is three steps away and goes at 250 + 3 * 50
// = 400.
TEST(Rocket, ClearsItsColumnAcrossHoles) {
  BonusGame game({"RG",  //
                  "#R",  //
                  "RG",  //
                  "GR"});
  game.Put<RocketBonusComponent>(0, 0, Vertical);
  game.Tap(0, 0);
  EXPECT_EQ(game.Waves(), (Rows{{400, __}, {__, __}, {300, __}, {__, __}}));
}

// The second rocket is three steps away, so it is hit and turned at 400. It then clears its
// column, and the neighbours go at 400 + 300 = 700.
TEST(Rocket, HitByAParallelOneTurnsAndFliesAcross) {
  BonusGame game({"RGRG",  //
                  "GRGR",  //
                  "RGRG"});
  game.Put<RocketBonusComponent>(0, 1, Horizontal);
  game.Put<RocketBonusComponent>(3, 1, Horizontal);
  game.Tap(0, 1);
  EXPECT_EQ(game.Waves(), (Rows{{__, __, __, 700},  //
                                {__, 300, 350, __},
                                {__, __, __, 700}}));
  ASSERT_EQ(game.Times("RotateRocketViewResult"), std::vector{400});
}

// The vertical rocket is hit at 350 and already points across the line, so no turn is shown and
// its neighbours go at 350 + 300 = 650.
TEST(Rocket, HitByACrossingOneKeepsItsWay) {
  BonusGame game({"RGR",  //
                  "GRG",  //
                  "RGR"});
  game.Put<RocketBonusComponent>(0, 1, Horizontal);
  game.Put<RocketBonusComponent>(2, 1, Vertical);
  game.Tap(0, 1);
  EXPECT_EQ(game.Waves(), (Rows{{__, __, 650}, {__, 300, __}, {__, __, 650}}));
  EXPECT_TRUE(game.Shown("RotateRocketViewResult").empty());
}

// The reach is cut to 3, the longer side of this board. One and two steps away give 300 + 40 and
// 300 + 80.
TEST(Bomb, IsAsBigAsTheBoardAtMost) {
  BonusGame game({"RGR"});
  game.Put<BombBonusComponent>(0, 0, INT32_MAX);
  game.Tap(0, 0);
  EXPECT_EQ(game.Waves(), (Rows{{__, 340, 380}}));
}

// A step costs 40 ms and a diagonal counts as two, so the cell at (1, 1) from the bomb goes at
// 380, together with the one at (2, 0).
TEST(Bomb, ClearsADisc) {
  BonusGame game({"RGRGRGR",  //
                  "GRGRGRG",  //
                  "RGRGRGR",  //
                  "GRGRGRG",  //
                  "RGRGRGR"});
  game.Put<BombBonusComponent>(3, 2, 2);
  game.Tap(3, 2);
  EXPECT_EQ(game.Waves(), (Rows{{__, __, __, 380, __, __, __},
                                {__, __, 380, 340, 380, __, __},
                                {__, 380, 340, __, 340, 380, __},
                                {__, __, 380, 340, 380, __, __},
                                {__, __, __, 380, __, __, __}}));
  EXPECT_EQ(game.Shown("ActivateBonusViewResult").size(), 1u);
}

// The four reds go at the same moment and score as one group: a single result for 4 pieces instead
// of four results.
TEST(Bulb, DestroysItsColourTogetherAsOneGroup) {
  BonusGame game({"RGR",  //
                  "GBG",  //
                  "RGR"});
  game.Put<BulbBonusComponent>(1, 1, ChipMatching::Red);
  game.Tap(1, 1);
  EXPECT_EQ(game.Waves(), (Rows{{2100, __, 2100}, {__, __, __}, {2100, __, 2100}}));
  auto bolts = game.Shown("ActivateBulbBonusResult");
  ASSERT_EQ(bolts.size(), 1u);
  EXPECT_THAT(bolts[0].text, HasSubstr("(x:1, y:1) 4 (x:0, y:0) (x:0, y:2) (x:2, y:0) (x:2, y:2) BulbBonusComponent"));
  auto score = game.Shown("ScoreIncreasedResult");
  ASSERT_EQ(score.size(), 1u);
  EXPECT_THAT(score[0].text, HasSubstr(" 4 (startTime: 2100"));
}

// The hit on the red piece comes first, so its destruction has begun when the bulb looks for
// targets. The piece goes at 0 because of the hit, and the bulb shows 0 targets.
TEST(Bulb, LeavesPiecesAloneThatAreBeingDestroyed) {
  BonusGame game({"GB",  //
                  "RG"});
  game.Put<BulbBonusComponent>(1, 1, ChipMatching::Red);
  CombinedAction both;
  both.AddAction(std::make_shared<DestroyChipAction>(Vec2Int{0, 0}));
  both.AddAction(std::make_shared<ChipClickAction>(Vec2Int{1, 1}));
  game.Do(both);
  EXPECT_EQ(game.Waves(), (Rows{{__, __}, {0, __}}));
  auto bolts = game.Shown("ActivateBulbBonusResult");
  ASSERT_EQ(bolts.size(), 1u);
  EXPECT_THAT(bolts[0].text, HasSubstr("(x:1, y:1) 0 BulbBonusComponent"));
}

// The rocket reaches the bulb at 350, while the red piece at (3, 0) is still there, so that piece
// joins the bulb's group before the rocket takes it at 400. The other two reds go at 350 + 2100 =
// 2450. The goal must reach 3, with the shared piece counted once.
TEST(Bulb, CountsAllOfItsColourAlsoWhenTheRocketThatSetItOffTakesOneFirst) {
  auto reds = std::make_shared<ColorPieceCollectedTarget>(99, ChipMatching::Red);
  BonusGame game({"RGRG",  //
                  "BGBR"},
                 {.targets = {reds}});
  game.Put<RocketBonusComponent>(0, 0, Horizontal);
  game.Put<BulbBonusComponent>(2, 0, ChipMatching::Red);
  game.Tap(0, 0);
  EXPECT_EQ(game.Waves(), (Rows{{2450, __, 2450, __}, {__, 300, __, 400}}));
  EXPECT_EQ(reds->CurrentAmount(), 3);
}

// The bomb is hit at 400, and the cells above and below it go at 400 + 340 = 740. The rocket gets
// to the cells beside it sooner, at 350 and 450.
TEST(Bonus, HitByAnotherGoesOffInItsTurnAndOnce) {
  BonusGame game({"RGRGR",  //
                  "GRGRG",  //
                  "RGRGR"});
  game.Put<RocketBonusComponent>(0, 1, Horizontal);
  game.Put<BombBonusComponent>(3, 1, 1);
  game.Tap(0, 1);
  EXPECT_EQ(game.Waves(), (Rows{{__, __, __, 740, __},  //
                                {__, 300, 350, __, 450},
                                {__, __, __, 740, __}}));
  EXPECT_EQ(game.Times("ActivateBonusViewResult"), (std::vector{0, 400}));
}

}  // namespace
}  // namespace lumora::puzzle
