/*
 * Turns areas into whole pixels and intersects them.
 */
#include "engine/geometry/pixel_box.h"

#include <algorithm>
#include <cmath>

namespace lumora {

PixelBox PixelBox::Of(const Rect& area) {
  // Clamping first keeps the rounded edges, and the differences between them, within int.
  const auto whole = [](float at) { return static_cast<int>(std::lround(std::clamp(at, -1e8f, 1e8f))); };
  const int x = whole(area.x), y = whole(area.y);
  // The size comes from the rounded edges, so neighbors still meet: 0.4 to 1.6 becomes 0 to 2,
  // though its width of 1.2 alone would round to 1.
  return {x, y, whole(area.Max().x) - x, whole(area.Max().y) - y};
}

PixelBox PixelBox::Within(const PixelBox& other) const {
  const int left = std::max(x, other.x), bottom = std::max(y, other.y);
  // Boxes that lie apart get a size of zero or less, which Empty() reports: 0 to 4 within 6 to 8
  // has a width of -2.
  return {left, bottom, std::min(x + width, other.x + other.width) - left,
          std::min(y + height, other.y + other.height) - bottom};
}

}  // namespace lumora
