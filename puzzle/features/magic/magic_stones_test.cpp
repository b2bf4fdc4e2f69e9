/*
 * Checks the runestone, the torch, the wishing well and the lines an enchanted cell sends after a
 * match. A test adds the component by hand, lets a match, tap or hit happen, then compares the
 * component's state, the goal's count or the view results of that step. The last test builds a new
 * board for each cell of a shape, so that the lines it reads come from that cell alone.
 */
#include <gmock/gmock.h>

#include "puzzle/features/boosters/super_glint_flags.h"
#include "puzzle/features/magic/enchant_lines.h"
#include "puzzle/features/magic/runestone.h"
#include "puzzle/features/magic/torch.h"
#include "puzzle/features/magic/wishing_well.h"
#include "puzzle/features/obstacles/testing.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {
namespace {

using testing::IsEmpty;

RunestoneComponent& PutStone(ObstacleGame& game, int x, int y, ChipMatching colour, int stage) {
  return game.Put<RunestoneComponent, ImmovableChipComponent, DestructibleChipComponent, DestructChipFinalizerComponent,
                  DestructibleChipComponentLocker>(x, y, colour, stage);
}

TEST(Runestone, SendsLinesForItsColourAndIsCollectedAfterStageThree) {
  auto stones = std::make_shared<RunestoneCollectedTarget>(1);
  ObstacleGame game({"GPOWW",  //
                     "RGRGR"},
                    {.targets = {stones}});
  auto& stone = PutStone(game, 1, 0, ChipMatching::Purple, 2);
  // (2, 0) is red and changes nothing; (1, 1) above the stone is purple and moves it from 2 to 3.
  game.Match({{2, 0}});
  EXPECT_EQ(stone.Stage, 2);
  game.Match({{1, 1}});
  EXPECT_EQ(stone.Stage, 3);
  EXPECT_EQ(game.Shown("EnchantedLine").size(), 3u);  // it lies on the bottom
  // The step from 3 to 4 collects the stone; a direct hit needs no colour.
  game.Hit(1, 0);
  EXPECT_EQ(stones->CurrentAmount(), 1);
  EXPECT_EQ(game.Shown("CollectRunestoneViewResult").size(), 1u);
  EXPECT_FALSE(game.Slot(1, 0).Chip());
}

TEST(Runestone, OfAWrongColourIsPurple) {
  ObstacleGame game({"RRG"});
  auto& stone = PutStone(game, 2, 0, ChipMatching::Green, 0);
  game.Start();
  EXPECT_EQ(stone.MatchingType, ChipMatching::Purple);
  EXPECT_EQ(game.errors.size(), 1u);
}

TEST(Torch, IsLitOnceAndStays) {
  auto torches = std::make_shared<TorchCollectedTarget>(2);
  ObstacleGame game({"RGWW"}, {.targets = {torches}});
  auto& torch = game.Put<TorchComponent, DestructibleChipComponent, ImmovableChipComponent>(1, 0);
  // A match beside it lights the torch. The hit that follows finds it lit, so the goal stays at 1
  // of 2.
  game.Match({{0, 0}});
  EXPECT_TRUE(torch.IsActivated);
  game.Hit(1, 0);
  EXPECT_EQ(torches->CurrentAmount(), 1);
  EXPECT_TRUE(game.Slot(1, 0).Chip());
}

TEST(WishingWell, TurnsPiecesIntoDropsByTheirScore) {
  struct Case {
    std::function<void(ObstacleGame&)> destroy;
    int drops;
  };
  // A plain piece is worth 1 and a twice enchanted one 3. A piece with the bomb's flag or of the
  // Bonus colour gives no drop, though it is destroyed all the same.
  Case cases[] = {
      {[](ObstacleGame& game) { game.Hit(0, 0); }, 1},
      {[](ObstacleGame& game) { game.EnchantTwice(0, 0); }, 3},
      {[](ObstacleGame& game) {
         game.Chip(0, 0).AddComponent<ChipWasDestroyedBySuperGlintBombFlagComponent>();
         game.Hit(0, 0);
       },
       0},
      {[](ObstacleGame& game) {
         game.Chip(0, 0).GetComponent<ColorPieceMatchingComponent>()->MatchingType = ChipMatching::Bonus;
         game.Hit(0, 0);
       },
       0},
  };
  for (const Case& one : cases) {
    auto drops = std::make_shared<WishingWellDropCollectedTarget>(10);
    ObstacleGame game({"RWW"}, {.targets = {drops}});
    game.Slot(0, 0).AddComponent<WishingWellComponent>();
    one.destroy(game);
    EXPECT_EQ(drops->CurrentAmount(), one.drops);
    // The comparison yields 0 or 1: three drops still make one view result.
    EXPECT_EQ(game.Shown("DropCollectedViewResult").size(), one.drops > 0);
    EXPECT_FALSE(game.Slot(0, 0).Chip());
  }
}

TEST(WishingWell, DunksThePieceThatGivesADropAndLetsEveryOtherBurst) {
  ObstacleGame game({"G",  //
                     "R",  // on the well
                     "B"});
  game.Slot(0, 1).AddComponent<WishingWellComponent>();
  game.Hit(0, 0);
  game.Hit(0, 1);  // green has fallen onto it
  EXPECT_EQ(game.Shown("DropCollectedViewResult").size(), 1u);
  EXPECT_EQ(game.Shown("DestroyChipResult").size(), 0u);
  game.Hit(0, 0);  // red has fallen off it
  EXPECT_EQ(game.Shown("DropCollectedViewResult").size(), 0u);
  EXPECT_EQ(game.Shown("DestroyChipResult").size(), 1u);
}

TEST(WishingWell, KeepsItsPieceWhenTheRestOfTheGroupMerges) {
  // Five reds form the group and the last of them lies on the well. It becomes a drop, so the
  // group's view result must leave (4, 0) out.
  ObstacleGame game({"RRRRRG"});
  game.Slot(4, 0).AddComponent<WishingWellComponent>();
  game.Tap(0, 0);
  EXPECT_EQ(game.Shown("DropCollectedViewResult").size(), 1u);
  EXPECT_EQ(game.Shown("DestroyGroupViewResult").at(0).text.find("(x:4, y:0)"), std::string::npos);
}

// The lines that a match of this shape sends, in the middle of a big board.
TEST(EnchantedAfterMatch, SendsLinesFromTheEndsOfTheShape) {
  struct Case {
    std::string shape;
    std::vector<Vec2Int> cells;
    std::vector<std::string> lines;  // of each cell: to the top, bottom, left or right
  };
  // Ends mostly send lines away from the shape: the angle's corner (4, 2) sends right and down,
  // its ends (2, 2) and (4, 4) left and up. The vertical five sends from its three middle cells
  // instead, and a line of three sends none.
  const Case cases[] = {
      {"4LineHorizontal", {{1, 2}, {2, 2}, {3, 2}, {4, 2}}, {"L", "", "", "R"}},
      {"5LineVertical", {{3, 1}, {3, 2}, {3, 3}, {3, 4}, {3, 5}}, {"", "LR", "LR", "LR", ""}},
      {"AngleLeftTop", {{2, 2}, {3, 2}, {4, 2}, {4, 3}, {4, 4}}, {"L", "", "RB", "", "T"}},
      {"T-1", {{2, 4}, {3, 4}, {4, 4}, {3, 3}, {3, 2}}, {"L", "T", "R", "", "B"}},
      {"3LineHorizontal", {{2, 2}, {3, 2}, {4, 2}}, {"", "", ""}},
  };
  for (const Case& one : cases) {
    std::vector<std::string> lines;
    for (Vec2Int cell : one.cells) {
      ObstacleGame game(std::vector<std::string>(7, "RRRRRRR"));
      game.Slot(cell.X, cell.Y).AddComponent<EnchantedAfterMatchComponent>();
      game.Match(one.cells, one.shape);
      std::string& fromHere = lines.emplace_back();
      for (const auto& line : game.Shown("EnchantedLine")) {
        // The digit after the closing bracket and a space picks the letter: "(x:3, y:2) 1" gives
        // B. Letters follow the order in which the lines are shown, so RB and BR differ.
        fromHere += "TBLR"[line.text[line.text.find(')') + 2] - '0'];
      }
    }
    EXPECT_EQ(lines, one.lines) << one.shape;
  }
}

}  // namespace
}  // namespace lumora::puzzle
