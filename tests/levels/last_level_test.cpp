#include "base/files.h"
#include "framework/contracts/levels.h"
#include "game/testing.h"
#include "puzzle/level/sources/level_source.h"
#include "tests/players/story_player.h"

namespace lumora {
namespace {

using LastLevel = GameTest;

TEST_F(LastLevel, IsReachedThroughAllOthersAndStartsFromTheMap) {
  Launch();
  Player(*game).See("Let's go!");
  const std::vector<std::filesystem::path> files = puzzle::LevelsOfGame();
  const int last = static_cast<int>(files.size());
  for (int number = 1; number < last; ++number) {
    const auto levels = Get<ILevelManager>();
    ASSERT_EQ(levels->GetCurrentLevelIndex(), number);
    levels->CompleteLevel(levels->GetCurrentLevel());
  }
  game->Quit();
  Kill();

  Launch();
  Player player(*game);
  StoryPlayer(player, game->world).Arrive();
  player.Tap("Level " + std::to_string(last));
  player.SeeMovesLeft(Json::Parse(*ReadFile(files.back())).At("moves").Int());
}

}  // namespace
}  // namespace lumora
