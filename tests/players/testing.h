#pragma once
#include <memory>

#include "game/testing.h"
#include "tests/players/story_player.h"

namespace lumora {

// A game whose player has come to the map.
class OnMapTest : public GameTest {
 protected:
  OnMapTest() {
    Launch();
    player = std::make_unique<Player>(*game);
    StoryPlayer(*player, game->world).Arrive();
  }

  std::unique_ptr<Player> player;
};

}  // namespace lumora
