#include "puzzle/features/obstacles/dragon.h"

#include <gmock/gmock.h>

#include "puzzle/features/obstacles/testing.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;

struct Dragon : testing::Test {
  std::shared_ptr<DragonCoinCollectedTarget> coins = std::make_shared<DragonCoinCollectedTarget>(100);
  ObstacleGame game{{"RGBY",  //
                     "GRGB",  //
                     "BGRW",  //
                     "RBGW"},
                    {.targets = {coins}, .prepare = [](Match3Core& core) { core.RegisterManager<DragonManager>(); }}};
  DragonComponent& dragon = game.Put<DragonComponent>(1, 2);  // and the three cells to the right and below
};

TEST_F(Dragon, FliesUpAtTheFirstMatchAndThenGivesCoinsUntilItLands) {
  game.Happen([&](Match3GameBoard& board, GameBoardResults& results) {
    game.QueueMatch(board, results, {{1, 3}, {2, 3}});  // touches it twice
  });
  EXPECT_FALSE(dragon.IsGuarded);
  EXPECT_EQ(game.Shown("DragonTakeoffAnimationResult").size(), 1u);
  EXPECT_EQ(coins->CurrentAmount(), 0);
  game.Match({{0, 2}});
  EXPECT_EQ(coins->CurrentAmount(), 1);
  game.Move();
  EXPECT_FALSE(dragon.IsGuarded);
  game.Move();
  EXPECT_TRUE(dragon.IsGuarded);
  EXPECT_EQ(game.Shown("DragonLandingAnimationResult").size(), 1u);
}

TEST_F(Dragon, CountsABombOnceWhenItMakesItFlyAndOnEveryCellLater) {
  auto bomb = [](Match3GameBoard& board, GameBoardResults& results) {
    for (Vec2Int cell : {Vec2Int{1, 1}, {1, 2}, {2, 1}, {2, 2}}) results.AddEvent<ChipDestroyAttempt>(board[cell], 0);
  };
  game.Happen(bomb);
  EXPECT_FALSE(dragon.IsGuarded);
  EXPECT_EQ(coins->CurrentAmount(), 0);
  game.Happen(bomb);
  EXPECT_EQ(coins->CurrentAmount(), 4);
  game.Move();  // a booster keeps it up for one move only
  EXPECT_TRUE(dragon.IsGuarded);
}

TEST_F(Dragon, KeepsItsFourPiecesWhateverHitsThem) {
  MakeColourPiece(game.Chip(1, 2), ChipMatching::Red);
  for (Vec2Int cell : {Vec2Int{1, 2}, {2, 2}, {1, 1}, {2, 1}}) {
    const int32_t id = game.Chip(cell.X, cell.Y).ChipId;
    game.Hit(cell.X, cell.Y);
    const Match3Chip* after = game.Slot(cell.X, cell.Y).Chip();
    EXPECT_TRUE(after && after->ChipId == id) << cell.ToString();
  }
}

TEST(DragonAtTheEdge, ReportsTheCellsItLacks) {
  ObstacleGame game({"RG",  //
                     "RG",  //
                     ".G"});
  game.Put<DragonComponent>(0, 1);
  game.Slot(1, 0).SetChip(nullptr);
  game.Start();
  EXPECT_THAT(game.errors, ElementsAre("no chip on slot (x:0, y:0) new chip with id -1 will be created",
                                       "no chip on slot (x:1, y:0) new chip with id -1 will be created"));
  ObstacleGame corner({"RRG"});
  corner.Put<DragonComponent>(2, 0);
  corner.Start();
  EXPECT_EQ(corner.errors.size(), 3u);
  EXPECT_EQ(corner.errors.at(0),
            "no enough space for dragon feature on gameboard. Slot (x:3, y:0) is null. Slot will be skipped");
}

}  // namespace
}  // namespace lumora::puzzle
