#pragma once

#include <string>
#include <vector>

#include "puzzle/core/board/vec2int.h"

namespace lumora::puzzle {

// A shape of equal pieces that counts as a match in swap-and-match levels.
struct MatchPattern {
  std::vector<Vec2Int> Deltas;  // its cells, from its origin
  int Width = 0;
  int Height = 0;
  std::string Name = "No Name Pattern";
  int MatchMeterPoints = 0;
  int Priority = 0;
};

}  // namespace lumora::puzzle
