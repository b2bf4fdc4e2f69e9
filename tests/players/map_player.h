#pragma once
#include <string>

#include "tests/players/player.h"

namespace lumora {

class LevelView;
class World;

// The player on a map of regions and levels, in whichever way it is shown.
class MapPlayer {
 public:
  MapPlayer(Player& player, World& world) : player(player), world(world) {}

  void SeeLevel(int number, const std::string& status);  // "locked", "open", "new" or "passed"
  void TapLevel(int number);

 private:
  LevelView* Find(int number) const;  // null: it is not on the screen
  static Vec2 MiddleOf(const LevelView& level);

  Player& player;
  World& world;
};

}  // namespace lumora
