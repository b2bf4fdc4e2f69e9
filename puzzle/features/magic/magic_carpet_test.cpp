/*
 * Checks the carpet's life on tiny boards: the first hit sends it to another cell, the second
 * collects it, and it stays put when no cell may take it. Each test lays the components on a fresh
 * game by hand, hits a cell, then reads the slots, the shown results or the goal. Cells count from
 * the bottom left, so y 0 is the last string of a board.
 */
#include "puzzle/features/magic/magic_carpet.h"

#include <gmock/gmock.h>

#include "puzzle/features/boosters/super_glint_flags.h"
#include "puzzle/features/obstacles/testing.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {
namespace {

using testing::HasSubstr;

bool HasCarpet(ObstacleGame& game, int x, int y) { return game.Slot(x, y).HasComponent<MagicCarpetComponent>(); }

TEST(MagicCarpet, FliesOnceAndIsCollectedTheSecondTime) {
  auto carpets = std::make_shared<MagicCarpetCollectedTarget>(1);
  ObstacleGame game({"RGB"}, {.targets = {carpets}});
  game.Slot(0, 0).AddComponent<MagicCarpetComponent>();
  game.Slot(2, 0).AddComponent<MagicCarpetInitialLandingSpaceFlagComponent>();
  game.Hit(0, 0);
  EXPECT_FALSE(HasCarpet(game, 0, 0));
  EXPECT_TRUE(HasCarpet(game, 2, 0));
  EXPECT_FALSE(game.Slot(2, 0).HasComponent<MagicCarpetInitialLandingSpaceFlagComponent>());
  EXPECT_THAT(game.Shown("MoveMagicCarpetViewResult").at(0).text, HasSubstr("(x:0, y:0) (x:2, y:0)"));
  game.Hit(2, 0);
  EXPECT_FALSE(HasCarpet(game, 2, 0));
  EXPECT_EQ(game.Shown("CollectMagicCarpetViewResult").size(), 1u);
  EXPECT_EQ(carpets->CurrentAmount(), 1);
}

TEST(MagicCarpet, LandsOnlyWhereItMay) {
  for (int seed = 1; seed < 20; ++seed) {
    // Only (1, 1) is left to land on: (1, 0) is ruled out by its slot flag, (2, 0) by its
    // immovable piece, (0, 1) by its own carpet and (2, 1) by the #. The nineteen seeds must all
    // find it.
    ObstacleGame game({"RG#",  //
                       "BYP"},
                      {.seed = seed});
    game.Slot(0, 0).AddComponent<MagicCarpetComponent>();
    game.Slot(1, 0).AddComponent<MagicCarpetNonLandingSpaceFlagComponent>();
    game.Chip(2, 0).AddComponent<ImmovableChipComponent>();
    game.Slot(0, 1).AddComponent<MagicCarpetComponent>();
    game.Hit(0, 0);
    EXPECT_TRUE(HasCarpet(game, 1, 1));
  }
}

TEST(MagicCarpet, StaysWhereItIsWhenThereIsNoOtherPlace) {
  ObstacleGame game({"RG"});
  game.Slot(0, 0).AddComponent<MagicCarpetComponent>();
  game.Chip(1, 0).AddComponent<MagicCarpetNonLandingSpaceChipFlagComponent>();
  game.Hit(0, 0);
  // ASSERT ends the test here if the carpet is gone, as the next line would follow a null pointer.
  ASSERT_TRUE(HasCarpet(game, 0, 0));
  EXPECT_EQ(game.Slot(0, 0).GetComponent<MagicCarpetComponent>()->ToString(), "isActivated: True");
}

TEST(MagicCarpet, IsNotMovedByTheBombOfTheStarMeter) {
  ObstacleGame game({"RG"});
  game.Slot(0, 0).AddComponent<MagicCarpetComponent>();
  game.Chip(0, 0).AddComponent<ChipWasDestroyedBySuperGlintBombFlagComponent>();
  game.Hit(0, 0);
  EXPECT_FALSE(game.Slot(0, 0).Chip());
  EXPECT_EQ(game.Slot(0, 0).GetComponent<MagicCarpetComponent>()->ToString(), "isActivated: False");
}

}  // namespace
}  // namespace lumora::puzzle
