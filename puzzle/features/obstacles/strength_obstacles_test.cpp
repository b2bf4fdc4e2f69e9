#include "puzzle/features/obstacles/strength_obstacles.h"

#include <gmock/gmock.h>

#include "puzzle/features/obstacles/testing.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// As the levels make them.
template <class Obstacle>
Obstacle& Put(ObstacleGame& game, int x, int y, int strength) {
  return game.Put<Obstacle, ImmovableChipComponent, DestructibleChipComponent, DestructChipFinalizerComponent,
                  DestructImmediatelyChipComponent>(x, y, strength);
}

TEST(StrengthObstacles, LoseOneStrengthForAGroupThatTouchesThemOnSeveralSides) {
  ObstacleGame game({"RRB",  //
                     "RGB",  //
                     "YYP"});
  auto& crate = Put<CrateComponent>(game, 1, 1, 3);
  game.Tap(0, 2);
  EXPECT_EQ(crate.CurrentStrength(), 2);
  game.Tap(0, 0);
  EXPECT_EQ(crate.CurrentStrength(), 1);
  EXPECT_EQ(game.Shown("CrateStrengthDecreaseResult").size(), 1u);
  EXPECT_THAT(game.Rows(), ElementsAre("..B", ".?B", "..P"));
}

TEST(StrengthObstacles, HoldWhatIsAboveThemUntilTheyHaveGone) {
  ObstacleGame game({"R",  //
                     "G",  //
                     "."});
  Put<GoldenOreComponent>(game, 0, 1, 2);
  game.Hit(0, 1);
  EXPECT_THAT(game.Rows(), ElementsAre("R", "?", "."));
  game.Hit(0, 1);
  EXPECT_THAT(game.Rows(), ElementsAre(".", ".", "R"));
}

TEST(StrengthObstacles, CountEveryHitOfOneMomentAndEndOnce) {
  ObstacleGame game({"RG"});
  Put<CrateComponent>(game, 0, 0, 3);
  game.Happen([](Match3GameBoard& board, GameBoardResults& results) {
    for (int i = 0; i < 5; ++i) results.AddEvent<ChipDestroyAttempt>(board(0, 0), 100);
    results.AddEvent<ChipDestroyAttempt>(board(0, 0), 250);  // too early to destroy it
  });
  auto shown = game.Shown("CrateStrengthDecreaseResult");
  ASSERT_EQ(shown.size(), 3u);
  EXPECT_THAT(shown[2].text, HasSubstr("(x:0, y:0) 0 100"));
  EXPECT_EQ(shown[2].start, 100);
  EXPECT_EQ(shown[2].duration, 200);
  EXPECT_THAT(game.Rows(), ElementsAre(".G"));
}

TEST(StrengthObstacles, ChestsOpenSlowly) {
  ObstacleGame game({"RG"});
  Put<ChestComponent>(game, 0, 0, 3);
  std::vector<int> durations;
  for (int i = 0; i < 3; ++i) {
    game.Hit(0, 0);
    durations.push_back(game.Shown("ChestStrenghtDecreaseResult").at(0).duration);
  }
  EXPECT_THAT(durations, ElementsAre(1000, 1500, 1000));
  EXPECT_THAT(game.Rows(), ElementsAre(".G"));
}

TEST(StrengthObstacles, AreCollectedByTheirGoal) {
  auto crates = std::make_shared<CrateCollectedTarget>(1);
  ObstacleGame game({"RGG"}, {.targets = {crates}});
  Put<CrateComponent>(game, 0, 0, 1);
  game.Tap(1, 0);
  EXPECT_EQ(crates->CurrentAmount(), 1);
  EXPECT_TRUE(crates->IsComplete());
}

TEST(StrengthObstacles, AreCopiedAsTheyAre) {
  ObstacleGame game({"RG"});
  auto& ore = Put<GoldenOreComponent>(game, 0, 0, 4);
  game.Hit(0, 0);
  game.Hit(0, 0);
  auto copy = ore.Clone();
  EXPECT_EQ(static_cast<GoldenOreComponent&>(*copy).CurrentStrength(), 2);
  EXPECT_EQ(copy->ToString(), "Current strenght: 2");
}

}  // namespace
}  // namespace lumora::puzzle
