#pragma once
#include <algorithm>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/objects/world.h"

namespace lumora {

// Moves all animators and clip players of a world on, once a frame.
class Animations {
 public:
  explicit Animations(World& world);

  void Add(Animator& animator) { animators.push_back(&animator); }
  void Add(ClipPlayer& player) { players.push_back(&player); }
  // Leaves a gap, since the list may be on its way.
  void Remove(Animator& animator) { std::ranges::replace(animators, &animator, nullptr); }
  void Remove(ClipPlayer& player) { std::ranges::replace(players, &player, nullptr); }

 private:
  void Step();

  const Clock& clock;
  std::vector<Animator*> animators;
  std::vector<ClipPlayer*> players;
  Subscription frames;
};

}  // namespace lumora
