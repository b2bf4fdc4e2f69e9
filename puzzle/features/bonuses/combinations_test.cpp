/*
 * Plays combinations of touching bonuses on small boards and checks which cells they hit and when.
 * A board test puts down the pieces, taps once and compares the grid from Waves, which holds the
 * hit time of each cell. The top row of a grid has the highest y, so on the seven by seven board
 * (3, 4) is found in row index 2. The last test plays nothing and asks BonusRules which
 * combination a group makes.
 */
#include "puzzle/features/bonuses/combinations.h"

#include <gmock/gmock.h>

#include "puzzle/features/testing.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using enum RocketBonusComponent::Orientation;
using Rows = std::vector<std::vector<int>>;

const std::vector<std::string> kBoard = {"RGRGRGR",  //
                                         "GRGRGRG",  //
                                         "RGRGRGR",  //
                                         "GRGRGRG",  //
                                         "RGRGRGR",  //
                                         "GRGRGRG",  //
                                         "RGRGRGR"};

// In all of these the combination stands at (3, 3), and the second bonus was at (3, 4).

TEST(Combination, TwoBombsMakeALargerBlast) {
  // Times are 1000 + 28.57 for each step, counting steps across plus steps up or down and dropping
  // fractions. The cell (2, 6) is one across and three up, so it is hit at 1114; (1, 6) would take
  // five steps and is left alone.
  BonusGame game(kBoard);
  game.Put<BombBonusComponent>(3, 3, 2);
  game.Put<BombBonusComponent>(3, 4, 2);
  game.Tap(3, 3);
  EXPECT_EQ(game.Waves(), (Rows{{__, __, 1114, 1085, 1114, __, __},
                                {__, 1114, 1085, 1057, 1085, 1114, __},
                                {1114, 1085, 1057, __, 1057, 1085, 1114},
                                {1085, 1057, 1028, __, 1028, 1057, 1085},
                                {1114, 1085, 1057, 1028, 1057, 1085, 1114},
                                {__, 1114, 1085, 1057, 1085, 1114, __},
                                {__, __, 1114, 1085, 1114, __, __}}));
  // The pair costs one move of the default 20 and shows one activation, not one for each bomb.
  EXPECT_EQ(game.MovesLeft(), 19);
  EXPECT_EQ(game.Times("ActivateBonusViewResult"), std::vector{0});
}

// Both rockets are vertical, yet the cross has a horizontal arm too. A step takes 50: 830, 880,
// 930.
TEST(Combination, TwoRocketsMakeACross) {
  BonusGame game(kBoard);
  game.Put<RocketBonusComponent>(3, 3, Vertical);
  game.Put<RocketBonusComponent>(3, 4, Vertical);
  game.Tap(3, 3);
  EXPECT_EQ(game.Waves(), (Rows{{__, __, __, 930, __, __, __},
                                {__, __, __, 880, __, __, __},
                                {__, __, __, __, __, __, __},
                                {930, 880, 830, __, 830, 880, 930},
                                {__, __, __, 830, __, __, __},
                                {__, __, __, 880, __, __, __},
                                {__, __, __, 930, __, __, __}}));
}

// The band lies around the tapped bomb at y = 3, not around the rocket at y = 4. Time counts only
// the steps along the row, so (3, 2) is hit at 1000 and (0, 2) at 1150.
TEST(Combination, ABombAndARocketClearThreeLinesTheRocketsWay) {
  BonusGame game(kBoard);
  game.Put<BombBonusComponent>(3, 3, 2);
  game.Put<RocketBonusComponent>(3, 4, Horizontal);
  game.Tap(3, 3);
  EXPECT_EQ(game.Waves(), (Rows{{__, __, __, __, __, __, __},
                                {__, __, __, __, __, __, __},
                                {1150, 1100, 1050, __, 1050, 1100, 1150},
                                {1150, 1100, 1050, __, 1050, 1100, 1150},
                                {1150, 1100, 1050, 1000, 1050, 1100, 1150},
                                {__, __, __, __, __, __, __},
                                {__, __, __, __, __, __, __}}));
  auto shown = game.Shown("ActivateBombPlusRocketBonusViewResult");
  ASSERT_EQ(shown.size(), 1u);
  EXPECT_THAT(shown[0].text, HasSubstr("BombPlusRocketBonusComponent 1 (x:3, y:3) 1 "));
}

// Both rockets are horizontal, and still a vertical band is added. Where the bands overlap the
// earlier time counts: (2, 3) would be hit at 1050 along its row, but the vertical band reaches it
// at 1000.
TEST(Combination, ABombAndTwoRocketsClearThreeLinesBothWays) {
  BonusGame game(kBoard);
  game.Put<BombBonusComponent>(3, 3, 2);
  game.Put<RocketBonusComponent>(3, 4, Horizontal);
  game.Put<RocketBonusComponent>(4, 3, Horizontal);
  game.Tap(3, 3);
  EXPECT_EQ(game.Waves(), (Rows{{__, __, 1150, 1150, 1150, __, __},
                                {__, __, 1100, 1100, 1100, __, __},
                                {1150, 1100, 1050, __, 1050, 1100, 1150},
                                {1150, 1100, 1000, __, __, 1100, 1150},
                                {1150, 1100, 1050, 1000, 1050, 1100, 1150},
                                {__, __, 1100, 1100, 1100, __, __},
                                {__, __, 1150, 1150, 1150, __, __}}));
}

// The wave is round: 1700 + 20 for each cell of straight distance. A corner is 4.24 cells away,
// which gives 1784.
TEST(Combination, TwoLightBulbsHitTheWholeBoard) {
  BonusGame game(kBoard);
  game.Put<BulbBonusComponent>(3, 3, ChipMatching::Red);
  game.Put<BulbBonusComponent>(3, 4, ChipMatching::Blue);
  game.Tap(3, 3);
  EXPECT_EQ(game.Waves(), (Rows{{1784, 1772, 1763, 1760, 1763, 1772, 1784},
                                {1772, 1756, 1744, 1740, 1744, 1756, 1772},
                                {1763, 1744, 1728, __, 1728, 1744, 1763},
                                {1760, 1740, 1720, __, 1720, 1740, 1760},
                                {1763, 1744, 1728, 1720, 1728, 1744, 1763},
                                {1772, 1756, 1744, 1740, 1744, 1756, 1772},
                                {1784, 1772, 1763, 1760, 1763, 1772, 1784}}));
}

// The red pieces are hit at 2000 and 2020, and the bombs that replace them go off 2000 later. The
// cell (3, 1) is two steps from both bombs and takes the earlier time, 4380 instead of 4400.
TEST(Combination, ALightBulbAndABombTurnAColourIntoBombs) {
  BonusGame game({"GBGBGBG",  //
                  "BGBGBGB",  //
                  "GRBGGRG",  //
                  "BGBGBGB"});
  game.Put<BulbBonusComponent>(3, 3, ChipMatching::Red);
  game.Put<BombBonusComponent>(3, 2, 2);
  game.Tap(3, 3);
  EXPECT_EQ(game.Waves(), (Rows{{__, 4380, __, __, __, 4400, __},
                                {4380, 4340, 4380, __, 4400, 4360, 4400},
                                {4340, 2000, 4340, 4380, 4360, 2020, 4360},
                                {4380, 4340, 4380, __, 4400, 4360, 4400}}));
  EXPECT_EQ(game.Times("ActivateBonusViewResult"), (std::vector{4000, 4020}));
  auto bolts = game.Shown("ActivateBulbBonusResult");
  ASSERT_EQ(bolts.size(), 1u);
  EXPECT_THAT(bolts[0].text, HasSubstr("(x:3, y:3) 2 (x:1, y:1) (x:5, y:1) BulbPlusBombComponent"));
}

// The rocket put down is horizontal, but the new one gets a random way. The bounds accept 4 to 16
// horizontal ones out of 20, so they leave room for chance and still fail when one way is rare or
// missing.
TEST(Combination, ALightBulbAndARocketTurnAColourIntoRocketsOfAnyWay) {
  int horizontal = 0;
  for (int seed = 0; seed < 20; ++seed) {
    BonusGame game({"GBG",  //
                    "BRB",  //
                    "GBG",  //
                    "BGB"},
                   {.seed = seed});
    game.Put<BulbBonusComponent>(0, 0, ChipMatching::Red);
    game.Put<RocketBonusComponent>(1, 0, Horizontal);
    game.Tap(0, 0);
    auto waves = game.Waves();
    EXPECT_EQ(waves[1][1], 2000);
    bool isHorizontal = waves[1] == std::vector{4300, 2000, 4300};
    bool isVertical = waves[0][1] == 4300 && waves[2][1] == 4300;
    EXPECT_NE(isHorizontal, isVertical);
    horizontal += isHorizontal;
  }
  EXPECT_GT(horizontal, 3);
  EXPECT_LT(horizontal, 17);
}

// The left rocket is horizontal on the horizontal arm and the lower one vertical on the vertical
// arm, so both are turned when the cross arrives at 930. The right one already stands across its
// arm, hence two rotations and not three. Neighbours are hit 300 later.
TEST(Combination, TurnsRocketsThatLieAlongItsArms) {
  BonusGame game(kBoard);
  game.Put<RocketBonusComponent>(3, 3, Vertical);
  game.Put<RocketBonusComponent>(3, 4, Vertical);
  game.Put<RocketBonusComponent>(0, 3, Horizontal);
  game.Put<RocketBonusComponent>(6, 3, Vertical);
  game.Put<RocketBonusComponent>(3, 0, Vertical);
  game.Tap(3, 3);
  EXPECT_EQ(game.Times("RotateRocketViewResult"), (std::vector{930, 930}));
  auto waves = game.Waves();
  EXPECT_EQ(waves[2][0], 1230);  // the left rocket went up
  EXPECT_EQ(waves[2][6], 1230);  // as did the right one
  EXPECT_EQ(waves[6][2], 1230);  // the lower one went sideways
}

// ---- which combination a group makes ----

TEST(BonusRules, ChooseTheStrongestCombination) {
  BonusGame game({"R"});
  game.Start();
  BonusRules rules(game.core.GameBoard());
  auto rocket = Make<RocketBonusComponent>(Vertical), flat = Make<RocketBonusComponent>(Horizontal);
  auto bomb = Make<BombBonusComponent>(2);
  auto red = Make<BulbBonusComponent>(ChipMatching::Red), blue = Make<BulbBonusComponent>(ChipMatching::Blue);

  struct Case {
    std::vector<BonusComponent*> pieces;
    std::string combination;
  };
  // A pair of bulbs wins over a bulb with a bomb, which in turn wins over a bulb with a rocket and
  // over two bombs. The same bomb may stand in a group several times and counts each time. A lone
  // rocket makes no combination, which shows as an empty name.
  for (const Case& c : std::vector<Case>{{{red.get(), bomb.get(), blue.get()}, "BulbPlusBulbComponent"},
                                         {{rocket.get(), bomb.get(), red.get()}, "BulbPlusBombComponent"},
                                         {{bomb.get(), bomb.get(), red.get()}, "BulbPlusBombComponent"},
                                         {{rocket.get(), red.get()}, "BulbPlusRocketComponent"},
                                         {{rocket.get(), bomb.get(), flat.get()}, "BombPlusRocketBonusComponent"},
                                         {{bomb.get(), rocket.get()}, "BombPlusRocketBonusComponent"},
                                         {{bomb.get(), bomb.get(), bomb.get()}, "BombPlusBombBonusComponent"},
                                         {{rocket.get(), flat.get()}, "RocketPlusRocketBonusComponent"},
                                         {{rocket.get()}, ""}}) {
    auto combination = rules.MakeComboComponent(c.pieces);
    EXPECT_EQ(combination ? ShortName(combination->Class().fullName) : "", c.combination);
  }
}

}  // namespace
}  // namespace lumora::puzzle
