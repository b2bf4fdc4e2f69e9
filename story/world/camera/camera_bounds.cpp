#include "story/world/camera/camera_bounds.h"

#include "engine/tiles/tile_map.h"

namespace lumora {

CameraBounds::CameraBounds(const TileMap& map, Vec3Int min, Vec3Int max, float size, float aspect) {
  const auto corner = [&](int x, int y) { return map.CellToWorld({x, y}).XY(); };
  const Vec2 bottom = corner(min.x, min.y), left = corner(min.x, max.y), top = corner(max.x, max.y),
             right = corner(max.x, min.y), edge = right - bottom;
  // Each corner moves in until the view around it touches both of its edges.
  const Vec2 up{0, size + size * aspect * edge.y / edge.x}, across{size * aspect + size * edge.x / edge.y, 0};
  polygon = {bottom + up, left + across, top - up, right - across};
}

Vec2 CameraBounds::Nearest(Vec2 point) const {
  Vec2 nearest = polygon[0];
  bool inside = false;
  for (size_t i = 0; i < polygon.size(); ++i) {
    const Vec2 from = polygon[i], to = polygon[(i + 1) % polygon.size()];
    const Vec2 edge = to - from, way = point - from;
    if (Dot(edge, edge) < 1e-10f) continue;
    const Vec2 onEdge = from + edge * Clamp01(Dot(way, edge) / Dot(edge, edge));
    if ((point - onEdge).Length() < (point - nearest).Length()) nearest = onEdge;
    const bool above = point.y >= from.y, below = to.y > point.y, leftOf = edge.x * way.y > edge.y * way.x;
    if (above == below && below == leftOf) inside = !inside;
  }
  return inside ? point : nearest;
}

bool CameraBounds::HasRoom() const {
  // The diamond's edges rise from the bottom corner; those of one that is inside out fall.
  return polygon[1].y > polygon[0].y && polygon[3].y > polygon[0].y;
}

}  // namespace lumora
