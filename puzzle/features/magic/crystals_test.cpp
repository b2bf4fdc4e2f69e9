/*
 * Checks when crystals and balls react and what they leave behind. The delays expected here come
 * from the two CalculateDelay methods and change with the width of the board, so a redrawn board
 * needs new numbers.
 */
#include <gmock/gmock.h>

#include "puzzle/core/turn/quests.h"
#include "puzzle/features/magic/buried_crystal.h"
#include "puzzle/features/magic/crystal_ball.h"
#include "puzzle/features/obstacles/testing.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// The destructible components are there from the start, but the crystal locks them until it has
// turned blue.
void PutCrystal(ObstacleGame& game, int x, int y) {
  game.Put<BuriedCrystalComponent, BuriedCrystalRemover, DestructibleChipComponent, DestructChipFinalizerComponent,
           DestructImmediatelyChipComponent, GravityApplierZudaDer, MovesAccumulator>(x, y);
}

TEST(BuriedCrystal, BecomesABluePieceWithTheFirstMatchBesideItsNewCell) {
  auto blue = std::make_shared<ColorPieceCollectedTarget>(10, ChipMatching::Blue);
  ObstacleGame game({"RGW",  //
                     "YYW",  //
                     "GPW"},
                    {.targets = {blue}});
  PutCrystal(game, 0, 2);
  // Removes the two yellow pieces, so the crystal falls from y 2 to y 1 and has to lay its
  // triggers anew.
  game.Tap(0, 1);
  EXPECT_THAT(game.Rows(), ElementsAre("..W", "?GW", "GPW"));
  game.Match({{2, 2}});  // where its old neighbour was
  EXPECT_THAT(game.Shown("ExplodeBuriedCrystalResult"), IsEmpty());
  game.Match({{1, 1}});
  EXPECT_EQ(game.Shown("ExplodeBuriedCrystalResult").at(0).duration, 1000);
  EXPECT_EQ(game.Rows()[1][0], 'B');
  // The goal collects blue, so the new piece must count for it like any other blue one.
  EXPECT_TRUE(game.Chip(0, 1).HasComponent<CollectableFlagComponent>());
}

TEST(BuriedCrystal, FeelsALineOfLightWhenItComesBy) {
  ObstacleGame game({"WWGRG"});
  PutCrystal(game, 2, 0);
  game.EnchantTwice(3, 0);
  // Two cells lie between the crystal and the right edge: 0.25 * 860 / 2, cut to 107.
  EXPECT_EQ(game.Shown("ExplodeBuriedCrystalResult").at(0).start, 107);
}

void PutBall(ObstacleGame& game, int x, int y, int stage) {
  game.Put<CrystalBallComponent, DestructibleChipComponent, DestructibleChipComponentLocker, ImmovableChipComponent,
           DestructChipFinalizerComponent>(x, y, stage);
}

TEST(CrystalBall, BurstsAtTheFourthHitAndEnchantsItsNeighbours) {
  auto balls = std::make_shared<CrystalBallCollectedTarget>(1);
  ObstacleGame game({"RGB",  //
                     "WRG"},
                    {.targets = {balls}});
  // Starts at stage 2: the first hit brings stage 3, the second the burst.
  PutBall(game, 0, 0, 2);
  game.Chip(1, 0).AddComponent<EnchantedComponent>();
  game.Hit(0, 0);
  EXPECT_EQ(game.Shown("CrystalBallNextStageViewResult").size(), 1u);
  game.Hit(0, 0);
  // Only the cells above, to the right and to the upper right exist, which are bits 3, 1 and 0.
  // Both positions are the ball's own because a hit has no other source.
  EXPECT_THAT(game.Shown("CrystalBallRemoveViewResult").at(0).text,
              HasSubstr("(x:0, y:0) (x:0, y:0) " + std::to_string(0b00001011)));
  EXPECT_TRUE(game.Chip(1, 0).GetComponent<EnchantedComponent>()->Enchanted);
  EXPECT_EQ(balls->CurrentAmount(), 1);
  // The piece from above has fallen into this cell by now.
  EXPECT_FALSE(game.Chip(0, 0).HasComponent<CrystalBallComponent>());
}

TEST(CrystalBall, BurstsWhenTheLineReachesIt) {
  ObstacleGame game({"WWGRGRGRG"});
  PutBall(game, 5, 0, 3);
  game.Chip(6, 0).AddComponent<EnchantedComponent>();
  game.Happen([](Match3GameBoard& board, GameBoardResults& results) {
    // Goes straight to the ball, with the far left cell as its source: 4.25 * 0.86 / 8 gives 456
    // ms.
    results.AddEvent<EnchantedEvent>(board(5, 0), 0, board(0, 0));
  });
  EXPECT_EQ(game.Shown("EnchantedSlots").at(0).start, 456);
}

}  // namespace
}  // namespace lumora::puzzle
