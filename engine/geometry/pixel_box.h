#pragma once
#include "engine/geometry/math.h"

namespace lumora {

// Whole pixels of a texture or a screen.
struct PixelBox {
  int x = 0, y = 0, width = 0, height = 0;

  static PixelBox Of(const Rect& area);  // each edge goes to the nearest
  PixelBox Within(const PixelBox& other) const;
  PixelBox Grown(int by) const { return {x - by, y - by, width + 2 * by, height + 2 * by}; }
  bool Empty() const { return width <= 0 || height <= 0; }
  bool operator==(const PixelBox&) const = default;
};

}  // namespace lumora
