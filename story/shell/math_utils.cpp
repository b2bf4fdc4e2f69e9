/*
 * Finds the limits of cells, converts points between a map's picture and its ground, and
 * intersects segments. The functions keep no state. The two conversions take the same steps in
 * opposite order, so a change to one needs its counterpart in the other.
 */
#include "story/shell/math_utils.h"

#include <numbers>

namespace lumora {

CellLimits SimpleMathUtils::CalculateBoundingMinMax(const std::vector<Vec3Int>& points) {
  if (points.empty()) return {};
  const auto [left, right] = std::ranges::minmax(points, {}, &Vec3Int::x);
  const auto [low, high] = std::ranges::minmax(points, {}, &Vec3Int::y);
  return {{left.x, low.y}, {right.x, high.y}};
}

Vec3Int SimpleMathUtils::CalculateIsometricBoundsBoxSize(const std::vector<Vec3Int>& points) {
  const auto [min, max] = CalculateBoundingMinMax(points);
  // The zeros bring in the origin: x from 2 to 5 gives 5 - 0 = 5, and x from -3 to -1 gives 0 -
  // (-3) = 3.
  return {std::max(max.x, 0) - std::min(min.x, 0), std::max(max.y, 0) - std::min(min.y, 0)};
}

// Needs a normal of length one. With factor 2, heights 3 and -3 both become 6.
static Vec3 StretchedAlong(Vec3 normal, Vec3 point, float factor) {
  const float height = Dot(point, normal);
  return point + normal * (std::abs(height) * factor - height);
}

Vec3 SimpleMathUtils::IsometricToCartesian(Vec3 point, Vec3 normal, float degrees) {
  const Vec3 upright = Quaternion::AroundZ(-45) * StretchedAlong(normal, point, 2) / std::numbers::sqrt2_v<float>;
  return Quaternion::FromEuler({degrees, 0, 0}) * upright;
}

Vec3 SimpleMathUtils::CartesianToIsometric(Vec3 point, Vec3 normal, float degrees) {
  const Vec3 upright = Quaternion::FromEuler({-degrees, 0, 0}) * point * std::numbers::sqrt2_v<float>;
  return StretchedAlong(normal, Quaternion::AroundZ(45) * upright, 0.5f);
}

std::optional<Vec2> SimpleMathUtils::LineSegmentsIntersection(Vec2 p1, Vec2 p2, Vec2 p3, Vec2 p4) {
  const auto cross = [](Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; };
  const Vec2 first = p2 - p1, second = p4 - p3;
  const float turn = cross(first, second);
  // Also zero when a segment has no length; the divisions below rely on this exit.
  if (turn == 0) return std::nullopt;
  // Shares of each segment's length: (0,0)-(4,0) and (1,-1)-(1,1) give turn 8, onFirst 2/8 and
  // onSecond 4/8, so they meet at (1,0).
  const float onFirst = cross(p3 - p1, second) / turn, onSecond = cross(p3 - p1, first) / turn;
  if (onFirst != Clamp01(onFirst) || onSecond != Clamp01(onSecond)) return std::nullopt;
  return p1 + first * onFirst;
}

Quaternion QuaternionExtensions::GetBasisRotation3dTo2d(float horizontalDegrees, float verticalDegrees) {
  return Quaternion::FromEuler({horizontalDegrees, 0, 0}) * Quaternion::FromEuler({0, verticalDegrees, 0});
}

}  // namespace lumora
