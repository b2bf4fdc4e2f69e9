/*
 * Tests how barrels become fruits by taps, matches, swaps and hits, and what is left of them
 * afterwards. BarrelGame puts barrels over chosen pieces of a small board; the tests then act on
 * it and compare the rows, the view results shown and the amounts of the goals.
 */
#include "puzzle/features/harvest/barrel.h"

#include <gmock/gmock.h>

#include "puzzle/core/turn/quests.h"
#include "puzzle/features/obstacles/testing.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Fruits are F, barrels B.
struct BarrelGame : ObstacleGame {
  BarrelGame(const std::vector<std::string>& rows, const std::vector<Vec2Int>& barrels, Options options = {})
      : ObstacleGame(rows, options) {
    for (Vec2Int at : barrels) {
      // The colour given here replaces the letter of the row, so the letters at the barrels'
      // places do not matter.
      Put<ColorPieceMatchingComponent, BarrelComponent, BarrelRemoverComponent, DestructibleChipComponent,
          DestructChipFinalizerComponent, GravityApplierZudaDer, MovesAccumulator>(at.X, at.Y, ChipMatching::Barrel);
    }
  }
};

TEST(Barrel, ATappedGroupTurnsIntoFruitsWhereItIsAndOwesNoBonus) {
  // Five in a group, yet no generator may be left behind, as the pieces stay on the board.
  BarrelGame game({"RRRRRG"}, {{0, 0}, {1, 0}, {2, 0}, {3, 0}, {4, 0}});
  game.Tap(0, 0);
  EXPECT_THAT(game.Rows(), ElementsAre("FFFFFG"));
  EXPECT_TRUE(game.Shown("DestroyGroupViewResult").empty());
  EXPECT_FALSE(game.Slot(0, 0).HasComponent<BonusGeneratorComponent>());
}

TEST(Barrel, MatchesMergeIntoOneFruitAtTheTopLeft) {
  BarrelGame game({"GGG",  //
                   "RYR",  //
                   "YRR"},
                  {{1, 2}, {2, 2}, {2, 1}});
  // The top left slot is given last, so the choice cannot rest on the order of the slots.
  game.Match({{2, 1}, {2, 2}, {1, 2}});
  EXPECT_THAT(game.Rows(), ElementsAre("GF.", "RY.", "YRR"));
  auto shown = game.Shown("BarrelMathedResult");
  ASSERT_EQ(shown.size(), 3u);
  // The fruit and the two barrels that fly to it all name the same cell.
  for (const auto& result : shown) EXPECT_THAT(result.text, HasSubstr("(x:1, y:2)"));
  EXPECT_FALSE(game.Chip(1, 2).HasComponent<BarrelComponent>());
  // No goal asks for fruits here, so the new one gets no score.
  EXPECT_FALSE(game.Chip(1, 2).HasComponent<ScoreComponent>());
}

TEST(Barrel, TheOneSwappedIntoTheMatchBecomesTheFruit) {
  BarrelGame game({"RGY",  //
                   "GRR"},
                  {{0, 1}, {1, 1}, {2, 0}});
  // Brings the third barrel up from the bottom row, which completes a row of three. Without the
  // swap time the fruit would be at (0, 1).
  SwipeAction swipe({2, 0}, {2, 1});
  game.Do(swipe);
  game.Match({{0, 1}, {1, 1}, {2, 1}});
  EXPECT_THAT(game.Shown("BarrelMathedResult").at(0).text, HasSubstr("(x:2, y:1)"));
  EXPECT_EQ(game.Rows()[0], "..F");
}

TEST(Barrel, TurnsIntoACollectableFruitWhenHitAndThenIsAPlainPiece) {
  auto fruits = std::make_shared<ColorPieceCollectedTarget>(1, ChipMatching::Fruit);
  BarrelGame game({"RG"}, {{0, 0}}, {.targets = {fruits}});
  game.Hit(0, 0);
  EXPECT_THAT(game.Rows(), ElementsAre("FG"));
  // The first hit only made the fruit; this one finds a plain piece, destroys it and counts it for
  // the goal.
  game.Hit(0, 0);
  EXPECT_THAT(game.Rows(), ElementsAre(".G"));
  EXPECT_EQ(fruits->CurrentAmount(), 1);
}

TEST(Barrel, StaysAsAFruitAlsoWhereHitsDestroyAtOnce) {
  BarrelGame game({"RG"}, {{0, 0}});
  // This component must be locked too while the barrel turns, or the first hit would already empty
  // the cell.
  game.Chip(0, 0).AddComponent<DestructImmediatelyChipComponent>();
  game.Hit(0, 0);
  EXPECT_THAT(game.Rows(), ElementsAre("FG"));
  game.Hit(0, 0);
  EXPECT_THAT(game.Rows(), ElementsAre(".G"));
}

TEST(Barrel, TappedFruitCountsAndIsSeenToGo) {
  // The goal of 10 is more than the three fruits, so the level is not won during the test.
  auto fruits = std::make_shared<ColorPieceCollectedTarget>(10, ChipMatching::Fruit);
  BarrelGame game({"RRRG"}, {{0, 0}, {1, 0}, {2, 0}}, {.targets = {fruits}});
  for (int x = 0; x < 3; ++x) {
    game.Chip(x, 0).AddComponent<DestructImmediatelyChipComponent>();
    game.Chip(x, 0).AddComponent<DestructViewResultsComponent>();
  }
  game.Tap(0, 0);
  // Turning into fruits collects nothing yet; only the second tap does.
  EXPECT_EQ(fruits->CurrentAmount(), 0);
  game.Tap(0, 0);
  EXPECT_EQ(fruits->CurrentAmount(), 3);
  EXPECT_EQ(game.Shown("DestroyChipResult").size(), 3u);
}

}  // namespace
}  // namespace lumora::puzzle
