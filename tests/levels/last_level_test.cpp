#include "framework/contracts/levels.h"
#include "game/testing.h"
#include "tests/players/story_player.h"

namespace lumora {
namespace {

using LastLevel = GameTest;

TEST_F(LastLevel, IsReachedThroughAllOthersAndStartsFromTheMap) {
  Launch();
  Player(*game).See("Let's go!");
  for (int number = 1; number < 60; ++number) {
    const auto levels = Get<ILevelManager>();
    ASSERT_EQ(levels->GetCurrentLevelIndex(), number);
    levels->CompleteLevel(levels->GetCurrentLevel());
  }
  game->Quit();
  Kill();

  Launch();
  Player player(*game);
  StoryPlayer(player, game->world).Arrive();
  player.Tap("Level 60");
  player.SeeMovesLeft(34);
}

}  // namespace
}  // namespace lumora
