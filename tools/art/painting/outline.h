#pragma once
#include <optional>
#include <string_view>
#include <vector>

#include "engine/geometry/math.h"

namespace lumora::art {

// A flat figure as a run of points: what is painted on a shape, or what a slab is cut out by.
class Outline {
 public:
  explicit Outline(std::vector<Vec2> points, bool closed = true);
  static Outline Rectangle(const Rect& place, float round);
  static Outline Ellipse(Vec2 middle, Vec2 radii);
  // One run of M, L, Q, C and Z as SVG has them, in capitals. Nothing when the text is no such run.
  static std::optional<Outline> Path(std::string_view text);
  static Outline Around(std::vector<Vec2> points);  // the smallest without dents, counter-clockwise

  const std::vector<Vec2>& Points() const { return points; }
  Rect Bounds() const { return {least.x, least.y, most.x - least.x, most.y - least.y}; }
  bool IsNear(Vec2 point, float reach) const {
    return point.x > least.x - reach && point.x < most.x + reach && point.y > least.y - reach &&
           point.y < most.y + reach;
  }
  float Distance(Vec2 point) const;  // to its line; below 0 inside a closed one
  float Area() const;                // below 0 when it runs clockwise
  // Three points for each triangle that fills it, counter-clockwise.
  std::vector<uint32_t> Fill() const;

 private:
  std::vector<Vec2> points;
  bool closed;
  Vec2 least, most;
};

}  // namespace lumora::art
