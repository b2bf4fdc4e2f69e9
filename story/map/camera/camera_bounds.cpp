/*
 * Builds the polygon in which a camera's centre may move over a diamond of cells, and finds the
 * nearest allowed point to a given one. The constructor does all the work that depends on zoom and
 * aspect, so a change of either needs a new object.
 */
#include "story/map/camera/camera_bounds.h"

#include "engine/tiles/tile_map.h"

namespace lumora {

CameraBounds::CameraBounds(const TileMap& map, Vec3Int min, Vec3Int max, float size, float aspect, bool hasSky) {
  const auto corner = [&](int x, int y) { return map.CellToWorld({x, y}).XY(); };
  const Vec2 bottom = corner(min.x, min.y), toRight = corner(max.x, min.y) - bottom,
             toLeft = corner(min.x, max.y) - bottom;
  const auto point = [&](float x, float y) { return bottom + toRight * x + toLeft * y; };
  // Each corner moves in until the view around it touches both of its edges, but not beyond the middle.
  const auto inward = [&](float width) {
    // At the bottom corner the view's lower corners meet the edges when the centre is this high
    // above it. With size 5, width 1.6 and a slope of 0.5 that is 5 + 4 = 9. Both axes climb, so
    // each gives half.
    const float up = size + size * width * toRight.y / toRight.x;
    return Vec2{std::min(up / toRight.y / 2, 0.5f), std::min(up / toLeft.y / 2, 0.5f)};
  };
  const auto [x, y] = inward(aspect);
  const auto [topX, topY] = inward(hasSky ? std::min(aspect, 1.0f) : aspect);
  polygon = {point(x, y), point(x, 1 - y), point(1 - topX, 1 - topY), point(1 - x, y)};
}

Vec2 CameraBounds::Nearest(Vec2 point) const {
  Vec2 nearest = polygon[0];
  bool inside = false;
  for (size_t i = 0; i < polygon.size(); ++i) {
    const Vec2 from = polygon[i], to = polygon[(i + 1) % polygon.size()];
    const Vec2 edge = to - from, way = point - from;
    // Edges shrink to nothing when the view is too large; skipping them avoids a division by zero.
    if (Dot(edge, edge) < 1e-10f) continue;
    const Vec2 onEdge = from + edge * Clamp01(Dot(way, edge) / Dot(edge, edge));
    if ((point - onEdge).Length() < (point - nearest).Length()) nearest = onEdge;
    const bool above = point.y >= from.y, below = to.y > point.y, leftOf = edge.x * way.y > edge.y * way.x;
    // Counts the edges crossed by a ray to the right; an odd number means inside. Comparing with
    // >= at one end and > at the other counts a shared corner once.
    if (above == below && below == leftOf) inside = !inside;
  }
  return inside ? point : nearest;
}

bool CameraBounds::HasRoom() const { return polygon[1].y > polygon[0].y && polygon[3].y > polygon[0].y; }

}  // namespace lumora
