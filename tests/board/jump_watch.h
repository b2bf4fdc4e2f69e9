#pragma once
#include <map>
#include <string>
#include <vector>

#include "puzzle/pieces/testing.h"

namespace lumora {

// Sees each frame of a board that everything on it goes where it goes: nothing that stands or has just come up is a
// cell further on in the next frame.
class JumpWatch {
 public:
  explicit JumpWatch(TestBoard& board);
  std::vector<std::string> faults;

 private:
  struct Seen {
    Vec2 place;
    float way;  // since the frame before
  };
  void Look();

  TestBoard& board;
  std::map<int, Seen> pictures;  // by the id of their object
  Subscription frames;
};

}  // namespace lumora
