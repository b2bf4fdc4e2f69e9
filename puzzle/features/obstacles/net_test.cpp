#include "puzzle/features/obstacles/net.h"

#include <gmock/gmock.h>

#include "puzzle/features/boosters/star_boosters.h"
#include "puzzle/features/boosters/super_glint_flags.h"
#include "puzzle/features/magic/crystal_ball.h"
#include "puzzle/features/obstacles/strength_obstacles.h"
#include "puzzle/features/obstacles/testing.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;

void PutNet(ObstacleGame& game, int x, int y) { game.Slot(x, y).AddComponent<NetComponent>(); }
bool HasNet(ObstacleGame& game, int x, int y) { return game.Slot(x, y).HasComponent<NetComponent>(); }

TEST(Net, HoldsItsPieceAboveAnEmptyCell) {
  ObstacleGame game({"YB",  //
                     "RB",  //
                     "GG"});
  PutNet(game, 0, 1);
  game.Tap(0, 0);
  EXPECT_THAT(game.Rows(), ElementsAre("Y.", "RB", ".B"));
  game.Hit(0, 1);
  EXPECT_FALSE(HasNet(game, 0, 1));
  EXPECT_EQ(game.Shown("NetAnimationResult").size(), 1u);
  EXPECT_THAT(game.Rows(), ElementsAre("..", ".B", "YB"));
}

TEST(Net, LetsTheHitThroughExceptAnArrow) {
  for (const auto& [isArrow, isTileTap] : {std::pair(false, false), {false, true}, {true, false}, {true, true}}) {
    ObstacleGame game({"R",  //
                       "."});
    PutNet(game, 0, 1);
    // Pieces of swap-and-match levels go only when they are marked.
    if (!isTileTap) game.Chip(0, 1).RemoveComponent<DestructImmediatelyChipComponent>();
    if (isArrow) game.Chip(0, 1).AddComponent<SuperGlintArrowFlagComponent>();
    game.Hit(0, 1);
    EXPECT_FALSE(HasNet(game, 0, 1));
    EXPECT_THAT(game.Rows(), ElementsAre(".", isArrow ? "R" : "."));  // nothing holds it there any more
    if (!isArrow) continue;
    game.Hit(0, 0);
    EXPECT_TRUE(game.Shown("NetAnimationResult").empty());
    EXPECT_FALSE(game.Slot(0, 0).Chip());
  }
}

TEST(Net, LeavesAnObstacleStandingAndWhatLiesAboveItFalls) {
  ObstacleGame game({"G",  //
                     "R",  //
                     "B",  //
                     "."});
  game.Put<CrateComponent, ImmovableChipComponent>(0, 1, 2);
  PutNet(game, 0, 1);
  DestroyDirectChipsAction hits;
  hits.Coords = {{0, 1}, {0, 2}};
  game.Do(hits);
  EXPECT_FALSE(HasNet(game, 0, 1));
  EXPECT_THAT(game.Rows(), ElementsAre(".", "G", "?", "."));
}

TEST(Net, DoesNotKeepAnObstacleThatTheArrowHasBroken) {
  ObstacleGame game({"R"});
  game.Put<CrystalBallComponent, ImmovableChipComponent, DestructibleChipComponent, DestructChipFinalizerComponent,
           DestructibleChipComponentLocker, SuperGlintArrowFlagComponent>(0, 0, 3);
  PutNet(game, 0, 0);
  game.Hit(0, 0);
  EXPECT_EQ(game.Shown("CrystalBallRemoveViewResult").size(), 1u);
  EXPECT_THAT(game.Rows(), ElementsAre("."));
}

TEST(Net, TearsWithAMatch) {
  ObstacleGame game({"RR"});
  PutNet(game, 0, 0);
  game.Match({{0, 0}, {1, 0}});
  EXPECT_FALSE(HasNet(game, 0, 0));
  EXPECT_THAT(game.Rows(), ElementsAre(".."));
}

TEST(Net, APieceThatItHoldsAgainstTheArrowDoesNotMergeWithItsGroupAndIsSeenToGo) {
  BonusGame game({"RRRRRG"});
  game.Slot(0, 0).AddComponent<NetComponent>();
  SuperGlintArrowActivateAction arm;
  game.Do(arm);
  game.Tap(0, 0);
  EXPECT_THAT(game.Times("DestroyChipResult"), testing::ElementsAre(1000));
  EXPECT_EQ(game.Shown("BonusGenerationResult").size(), 1u);
}

}  // namespace
}  // namespace lumora::puzzle
