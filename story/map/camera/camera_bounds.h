#pragma once
#include <array>

#include "engine/geometry/vec3int.h"

namespace lumora {

class TileMap;

// Where a camera's centre may be, so that all it sees lies within a diamond of cells. What is larger stays in the
// middle. Where a sky lies behind the top corner, a wide view may look as high as a square one.
struct CameraBounds {
  CameraBounds(const TileMap& map, Vec3Int min, Vec3Int max, float size, float aspect, bool hasSky = false);
  bool HasRoom() const;            // false: the view is larger than the diamond
  Vec2 Nearest(Vec2 point) const;  // itself when it lies within

  std::array<Vec2, 4> polygon;  // bottom, left, top, right
};

}  // namespace lumora
