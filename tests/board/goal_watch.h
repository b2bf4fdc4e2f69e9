#pragma once
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "puzzle/pieces/testing.h"

namespace lumora {

class SpriteRenderer;

// Sees each frame how the goals of a board count. They may only when something has just flown there, unless it counts
// where it stands.
class GoalWatch {
 public:
  explicit GoalWatch(TestBoard& board);
  std::vector<std::string> faults;

 private:
  void Look();

  TestBoard& board;
  using Goal = const puzzle::GameBoardCollectableTarget*;
  std::map<Goal, int> counts;
  std::vector<std::pair<Goal, Ref<SpriteRenderer>>> arriving;  // what was over a goal when the last frame ended
  Subscription frames;
};

}  // namespace lumora
