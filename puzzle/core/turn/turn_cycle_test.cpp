/*
 * Plays small boards through whole turns and checks what is shown and where the pieces end up.
 * Boards are written from the top row down, while the coordinates of Tap and Chip count from the
 * bottom left. The cases cover the end of a level, shuffling, falling pieces, the tutorial's
 * shorter turn and long random games.
 */
#include "puzzle/core/turn/turn_cycle.h"

#include <gmock/gmock.h>

#include "puzzle/core/board/immovable.h"
#include "puzzle/core/matching/groups_creator.h"
#include "puzzle/core/matching/groups_manager.h"
#include "puzzle/core/testing.h"
#include "puzzle/core/turn/end_game.h"
#include "puzzle/core/turn/settling.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;
using Targets = std::vector<std::shared_ptr<QuestTargetBase>>;

// The tap takes the two reds in the top row, so the goal of 2 is reached just as the moves drop
// from 1 to 0. The win has to take precedence over the popup for running out.
TEST(EndOfGame, AllGoalsReachedWithTheLastMoveIsAWin) {
  TestGame game({"RRG", "GBY"},
                {.moves = 1, .targets = Targets{std::make_shared<ColorPieceCollectedTarget>(2, ChipMatching::Red)}});
  game.Tap(0, 1);
  EXPECT_EQ(game.Shown("VictoryAnimationResult").size(), 1u);
  EXPECT_TRUE(game.Shown("EndGamePopupViewResult").empty());
}

// The goal of 99 reds is far out of reach on a board with two, so the victory can come only from
// the action.
TEST(EndOfGame, AWinMayBeGivenInTheMiddleOfALevel) {
  TestGame game({"RRG", "GBB", "YYG"},
                {.moves = 9, .targets = Targets{std::make_shared<ColorPieceCollectedTarget>(99, ChipMatching::Red)}});
  WinLevelAction win;
  game.Do(win);
  EXPECT_EQ(game.Shown("VictoryAnimationResult").size(), 1u);
}

TEST(EndOfGame, MovesRunOutAndBoughtOnesReopenTheGame) {
  TestGame game({"RRG", "GBB", "YYG"}, {.moves = 1});
  game.Tap(0, 2);
  auto popup = game.Shown("EndGamePopupViewResult");
  ASSERT_EQ(popup.size(), 1u);
  EXPECT_EQ(popup[0].start, 1750);
  IncreaseMovesAction buy(1);
  game.Do(buy);
  // Shown covers the latest step only: the popup seen after the first tap no longer counts here.
  EXPECT_TRUE(game.Shown("EndGamePopupViewResult").empty());
  // The yellow pair in the bottom row was untouched by the first tap, so it can use up the bought
  // move and bring the popup back.
  game.Tap(0, 0);
  EXPECT_EQ(game.Shown("EndGamePopupViewResult").size(), 1u);
}

// No two neighbours share a colour at the start, but five reds and four greens can easily be dealt
// into a pair.
TEST(Shuffle, GivesABoardWithoutAMoveANewOne) {
  TestGame game({"RGR", "GRG", "RGR"});
  game.Start();
  EXPECT_EQ(game.Shown("ShufflePopup").size(), 1u);
  EXPECT_FALSE(game.Shown("ShuffleMoveResult").empty());
  EXPECT_TRUE(game.Shown("LoseGameResult").empty());
}

// Six different colours can't form a pair in any arrangement, so all hundred attempts must fail.
TEST(Shuffle, ThatNeverHelpsLosesAndPutsEverythingBack) {
  TestGame game({"RGB", "YPW"});
  game.Start();
  EXPECT_THAT(game.Rows(), ElementsAre("RGB", "YPW"));
  EXPECT_THAT(game.warnings, ElementsAre("Cant reshuffle field in 100 attempts"));
  ASSERT_EQ(game.Shown("LoseGameResult").size(), 1u);
  EXPECT_EQ(game.Shown("LoseGameResult")[0].start, 750);
  EXPECT_TRUE(game.core.Manager<EndGameState>().GameFinished());
}

TEST(Shuffle, TellsPiecesApartThatShareAnId) {
  TestGame game({"RGB", "YPW"});
  // With one id for all six pieces, positions kept by id would collapse into a single entry and
  // the board could not be restored.
  for (int x = 0; x < 3; ++x) game.Chip(x, 0).ChipId = game.Chip(x, 1).ChipId = 7;
  game.Start();
  EXPECT_THAT(game.Rows(), ElementsAre("RGB", "YPW"));
  EXPECT_EQ(game.Shown("LoseGameResult").size(), 1u);
}

// The tap clears the bottom three reds and the one above them. On the left, the fixed B holds up Y
// and G. In the middle, G drops through the hole to the bottom. On the right, Y passes the
// transparent B and lands below it, and G follows into the cell just above B.
TEST(Gravity, PassesHolesAndTransparentPiecesButNoOthers) {
  TestGame game({"GGGP",  //
                 "Y#YP",  //
                 "BRBP",  //
                 "RRRP"});
  game.Chip(0, 1).AddComponent<ImmovableChipComponent>();
  game.Chip(2, 1).AddComponent<ImmovableChipComponent>();
  game.Chip(2, 1).AddComponent<TransparentBodyComponent>();
  game.Tap(0, 0);
  EXPECT_THAT(game.Rows(), ElementsAre("G..P",  //
                                       "Y#GP",  //
                                       "B.BP",  //
                                       ".GYP"));
}

TEST(Turn, OfATutorialIsNeverShuffled) {
  // Neither HintAndShuffleState nor a shuffle manager is registered; GameStateTutorialManager goes
  // from the groups straight to the end of the game.
  const auto managers = [](Match3Core& core) {
    core.Services().Add<GroupsCreator>();
    core.RegisterManager<GroupsManager>();
    core.RegisterManager<MovesCounterManager>();
    core.RegisterManager<QuestManager>();
    core.RegisterManager<GravityAndGenerationManagerZudaDer>();
    core.RegisterManager<EndGameState>();
    core.RegisterManager<GameStateTutorialManager>();
  };
  const Targets targets{std::make_shared<ColorPieceCollectedTarget>(2, ChipMatching::Red)};
  TestGame game({"RRG", "GBY"}, {.moves = 1, .targets = targets, .managers = managers});
  game.Tap(0, 1);
  EXPECT_THAT(game.Rows(), ElementsAre("..G", "GBY"));  // no move is left, and the goal is reached
  EXPECT_TRUE(game.Shown("ShufflePopup").empty());
  EXPECT_EQ(game.Shown("VictoryAnimationResult").size(), 1u);
}

// Every kind of board must come to rest, whatever is tapped.
TEST(Turn, RandomGamesNeverGetStuck) {
  // The board and the player share a seed, so a failing game can be repeated. Taps cover the full
  // 5 by 4 board, holes included, and the 100 moves are enough for all 100 taps.
  for (int seed = 0; seed < 50; ++seed) {
    TestGame game({"RRBG#", "GRBGY", "#YBRY", "GYYRP"}, {.moves = 100, .seed = seed, .refill = true});
    Match3Random player(seed);
    for (int i = 0; i < 100; ++i) {
      int x = player.NextInt(5), y = player.NextInt(4);
      game.Tap(x, y);
      ASSERT_EQ(game.core.State(), CoreState::WaitForInput);
      ASSERT_TRUE(game.errors.empty()) << game.errors[0];
    }
  }
}

}  // namespace
}  // namespace lumora::puzzle
