#pragma once
#include <functional>
#include <utility>
#include <vector>

#include "engine/geometry/math.h"

namespace lumora {

class Player;
class World;

// The player at the shell game: he sees where the pearls are, and follows them with his eyes.
class ShellPlayer {
 public:
  ShellPlayer(Player& player, World& world, std::function<void()> onMoment = {})
      : player(player), world(world), onMoment(std::move(onMoment)) {}

  void Win() { Play(true); }
  void Lose() { Play(false); }

 private:
  void Play(bool wantsPearls);
  void Begin();                      // closes the callout, and sees what is in the chests
  void Follow();                     // until they have come to rest
  std::vector<Vec2> Places() const;  // of all chests, on the screen
  bool IsOver() const;
  void Watch(double seconds);

  Player& player;
  World& world;
  std::function<void()> onMoment;  // worth a picture
  std::vector<Vec2> pearls;
};

}  // namespace lumora
