#include "game/testing.h"
#include "modules/level_tools/level_tools.h"
#include "puzzle/view/board/field_view.h"
#include "tests/players/story_player.h"

namespace lumora {
namespace {

using ReplayedGame = GameTest;

TEST_F(ReplayedGame, HasItsBoardAtFullSizeWhenItsBoughtMovesCome) {
  Launch();
  Player player(*game);
  StoryPlayer(player, game->world).Arrive();
  player.Tap("Level 1");
  player.Play(Player::Skill::Hopeless);
  player.Tap("Play on");
  player.SeeMovesLeft(5);
  game->Quit();
  game.reset();

  Launch(GameModules(), "tools");
  game->world.PersistentScene().container->Bind<LevelTool>().Value({.kind = LevelTool::Kind::Replay});
  Player viewer(*game);
  viewer.LookAtBoard();  // when the replay is over
  EXPECT_FLOAT_EQ(game->world.First<FieldScaler>()->Owner().LocalScale().x, 1);
  viewer.SeeMovesLeft(5);
}

}  // namespace
}  // namespace lumora
