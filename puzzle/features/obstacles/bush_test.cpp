/*
 * Checks where bushes grow, when they go and when growth ends. The fixture runs the manager over a
 * row of four spawner cells and writes that row as letters after simulated moves; the last test
 * does without the manager and sends the spawn event itself.
 */
#include "puzzle/features/obstacles/bush.h"

#include <gmock/gmock.h>

#include "puzzle/features/obstacles/testing.h"
#include "puzzle/features/pieces.h"

namespace lumora::puzzle {
namespace {

using testing::IsEmpty;

// One bush on the left of a row of cells where bushes grow.
struct Bush : testing::Test {
  ObstacleGame game{{"RGBY",  //
                     "WWPP"},
                    {.prepare = [](Match3Core& core) { core.RegisterManager<BushManager>(); }}};
  void SetUp() override {
    // The cell under the first bush needs a spawner too, since the manager overlooks bushes that
    // stand elsewhere.
    for (int x = 0; x < 4; ++x) game.Slot(x, 1).AddComponent<BushSpawner>();
    game.Put<BushComponent, ImmovableChipComponent, DestructibleChipComponent, DestructChipFinalizerComponent,
             BushDestructionViewResultsComponent>(0, 1);
    game.Start();
  }
  std::string Row() {
    std::string row;
    for (int x = 0; x < 4; ++x) row += OnPiece<BushComponent>(&game.Slot(x, 1)) ? 'b' : '-';
    return row;
  }
};

TEST_F(Bush, GrowsBesideTheYoungestAfterEachMove) {
  game.Move();
  EXPECT_EQ(Row(), "bb--");
  EXPECT_EQ(game.Shown("SpawnNewBushViewResult").size(), 1u);
  EXPECT_EQ(game.Chip(1, 1).ChipId, 13000);
  game.Move();
  EXPECT_EQ(Row(), "bbb-");
  game.Move();
  // The third move fills the last cell; the fourth finds none free and must change nothing.
  game.Move();
  EXPECT_EQ(Row(), "bbbb");
}

TEST_F(Bush, GoesWithAMatchBesideItAndGrowsNoneInThatMove) {
  game.Move();
  // The match at (0, 0) lies right under the first bush. The second one at (1, 1) is only diagonal
  // to it and survives.
  game.Move([&](Match3GameBoard& board, GameBoardResults& results) { game.QueueMatch(board, results, {{0, 0}}); });
  EXPECT_EQ(Row(), "-b--");
  EXPECT_EQ(game.Shown("RemoveBushViewResult").size(), 1u);
  EXPECT_THAT(game.Shown("SpawnNewBushViewResult"), IsEmpty());
}

TEST_F(Bush, NeverComesBackOnceAllAreGone) {
  game.Move(
      [](Match3GameBoard& board, GameBoardResults& results) { results.AddEvent<ChipDestroyAttempt>(board(0, 1), 0); });
  EXPECT_EQ(Row(), "----");
  // The first of these moves finds no bush and disables the manager; the later swipes are then
  // ignored.
  for (int i = 0; i < 3; ++i) game.Move();
  EXPECT_EQ(Row(), "----");
}

// As in tile-tap levels, where nobody clears away pieces that are only marked.
TEST(GrownBush, GoesWithAHit) {
  BonusGame game({"RWW"});
  game.Slot(0, 0).AddComponent<BushSpawner>();
  EventsAction grow(
      [](Match3GameBoard& board, GameBoardResults& results) { results.AddEvent<SpawnNewBushEvent>(board(0, 0), 0); });
  // This bush gets its parts from MakeBush, not from a list written out in the test, so one hit
  // must empty the cell.
  game.Do(grow);
  ASSERT_TRUE(OnPiece<BushComponent>(&game.Slot(0, 0)));
  DestroyChipAction hit({0, 0});
  game.Do(hit);
  EXPECT_FALSE(game.Slot(0, 0).Chip());
  EXPECT_EQ(game.Shown("RemoveBushViewResult").size(), 1u);
}

}  // namespace
}  // namespace lumora::puzzle
