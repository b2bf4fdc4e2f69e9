#include "puzzle/features/harvest/bean_plot.h"

#include <gmock/gmock.h>

#include "puzzle/features/boosters/super_glint_flags.h"
#include "puzzle/features/obstacles/testing.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {
namespace {

using testing::IsEmpty;

struct BeanPlot : testing::Test {
  std::shared_ptr<SproutCollectedTarget> sprouts = std::make_shared<SproutCollectedTarget>(10);
  ObstacleGame game{{"GGR"}, {.targets = {sprouts}}};
  void SetUp() override {
    for (int x : {1, 2}) game.Slot(x, 0).AddComponent<BeanPlotComponent>();
  }
};

TEST_F(BeanPlot, GrowsASproutOfAGreenPiece) {
  game.Chip(1, 0).AddComponent<EnchantedComponent>(true);
  game.Tap(0, 0);
  EXPECT_EQ(sprouts->CurrentAmount(), 2);
  EXPECT_EQ(game.Shown("GrowSproutViewResult").size(), 1u);
  EXPECT_EQ(game.Shown("DestroyChipResult").size(), 1u);  // that of the other piece
  game.Hit(2, 0);
  EXPECT_THAT(game.Shown("GrowSproutViewResult"), IsEmpty());
}

TEST_F(BeanPlot, GrowsOneSproutOfAMatch) {
  game.Match({{0, 0}, {1, 0}});
  EXPECT_EQ(sprouts->CurrentAmount(), 1);
  EXPECT_FALSE(game.Slot(1, 0).Chip());
}

TEST_F(BeanPlot, GrowsNothingUnderTheBombOfTheStarMeter) {
  game.Chip(1, 0).AddComponent<ChipWasDestroyedBySuperGlintBombFlagComponent>();
  game.Hit(1, 0);
  EXPECT_EQ(sprouts->CurrentAmount(), 0);
}

}  // namespace
}  // namespace lumora::puzzle
