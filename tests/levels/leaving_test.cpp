#include "framework/contracts/levels.h"
#include "puzzle/play/game.h"
#include "puzzle/view/match3_controller.h"
#include "tests/players/testing.h"
#include "tests/runs/game_run.h"

namespace lumora {
namespace {

class LeavingInAChain : public OnMapTest {
 protected:
  LeavingInAChain() {
    player->Tap("Level 1");
    player->Play(Player::Skill::Attentive, 1);
  }
  // Up to the one that wins: its pieces still fall.
  void MakeMoves() {
    Match3Controller& board = *Match3Controller::Find(game->world);
    while (!board.IsBeingWon()) {
      player->Until([&] { return board.CoreIsBusy() ? "the board does not come to rest" : ""; });
      ASSERT_FALSE(board.LevelHasEnded());
      board.ApplyAction(std::make_shared<puzzle::ChipClickAction>(puzzle::GreedyPlayer(board.GetCore().GameBoard())));
    }
  }
  void ExpectWinAfterAKill() {
    Kill();
    Launch();
    Player(*game).See("Let's go!");
    EXPECT_EQ(Get<ILevelManager>()->GetCurrentLevelIndex(), 2);
  }
};

TEST_F(LeavingInAChain, NobodyGivesUpWhatHisLastMoveWins) {
  player->Tap("Leave");
  player->SeePopup("QuitGamePopup");
  const Vec2 leave = player->PlaceToTap("Leave");
  MakeMoves();
  player->Touch(leave);
  player->SeePopup("WinPopup");
}

TEST_F(LeavingInAChain, WhoClosesTheWindowKeepsWhatHisLastMoveWins) {
  MakeMoves();
  game->Quit();
  ExpectWinAfterAKill();
}

// A phone may end the game from then on.
TEST_F(LeavingInAChain, WhoPutsTheGameAwayKeepsWhatHisLastMoveWins) {
  MakeMoves();
  game->world.SetFocus(false);
  ExpectWinAfterAKill();
}

TEST_F(LeavingInAChain, WhoComesBackIsPaidOnce) {
  MakeMoves();
  int wins = 0;
  const Subscription listening = Get<SignalBus>()->On<OnLevelCompletedSignal>([&](const auto&) { ++wins; });
  for (const bool isInFront : {false, true, false, true}) game->world.SetFocus(isInFront);
  player->SeePopup("WinPopup");
  EXPECT_EQ(wins, 1);
}

// The last move leaves none on this small board, so the pieces are still shuffled.
TEST(LeavingInAShuffle, PaysTheWinOnce) {
  const TestFolder folder;
  GameRun run(folder.path, DateTime(2026, 1, 1));
  run.Desk().Write("levels/level_02.json", R"({"name": "Few", "moves": 15, "goals": {"Blue": 1},
      "colours": ["Purple", "Blue", "Yellow", "White", "Red"], "board": ["oooo", "oooo", "oooo"]})");
  run.Desk().Publish(run.Now());
  run.WinLevelsUpTo(1);
  run.Quit();

  run.OnMap().Listen();
  int wins = 0;
  const Subscription listening =
      run.GetGame().world.PersistentScene().container->Get<SignalBus>()->On<OnLevelCompletedSignal>(
          [&](const auto&) { ++wins; });
  run.GetPlayer().Tap("Level 2");
  run.OnMap().EnterLevel();
  run.GetPlayer().Play(Player::Skill::Attentive, 1);
  run.GetPlayer().Wait(0.5);
  EXPECT_EQ(wins, 1);
  run.Quit();
  EXPECT_EQ(wins, 1);
}

}  // namespace
}  // namespace lumora
