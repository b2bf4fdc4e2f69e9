#include "puzzle/features/harvest/flower_bed.h"

#include <gmock/gmock.h>

#include "puzzle/core/turn/quests.h"
#include "puzzle/features/obstacles/testing.h"

namespace lumora::puzzle {
namespace {

using testing::IsEmpty;

FlowerBedComponent& PutBed(ObstacleGame& game, int x, int y, bool hasBee) {
  return game.Put<FlowerBedComponent, ImmovableChipComponent>(x, y, hasBee, 2,
                                                              std::vector{ChipMatching::Red, ChipMatching::Green});
}
int CountYellow(ObstacleGame& game) {
  int count = 0;
  for (const auto& row : game.Rows()) count += int(std::ranges::count(row, 'Y'));
  return count;
}

TEST(FlowerBed, SendsItsBeeToAnotherBedAndDropsHoney) {
  auto yellow = std::make_shared<ColorPieceCollectedTarget>(10, ChipMatching::Yellow);
  ObstacleGame game({"BRRG",  //
                     "GBPP"},
                    {.targets = {yellow}});
  auto& first = PutBed(game, 0, 0, true);
  auto& second = PutBed(game, 3, 1, false);
  game.Start();
  game.Happen([](Match3GameBoard& board, GameBoardResults& results) {
    for (int x : {0, 0, 3}) results.AddEvent<ChipDestroyAttempt>(board(x, x / 3), 0);  // it rests on the second
  });
  EXPECT_FALSE(first.HasBee);
  EXPECT_TRUE(second.HasBee);
  EXPECT_EQ(game.Shown("MoveBeeResult").size(), 1u);
  EXPECT_EQ(CountYellow(game), 2);
  EXPECT_TRUE(game.Chip(1, 1).HasComponent<CollectableFlagComponent>());
  game.Match({{2, 1}});  // beside the second: now it flies back
  EXPECT_TRUE(first.HasBee);
  EXPECT_EQ(game.Shown("MoveBeeResult").size(), 1u);
}

TEST(FlowerBed, KeepsItsBeeWhenThereIsNoOtherPlace) {
  ObstacleGame game({"RRG"});
  PutBed(game, 2, 0, true);
  game.Hit(2, 0);
  EXPECT_THAT(game.Shown("MoveBeeResult"), IsEmpty());
  EXPECT_EQ(CountYellow(game), 0);
}

}  // namespace
}  // namespace lumora::puzzle
