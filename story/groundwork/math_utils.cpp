/*
 * Collects the geometry of maps: boxes around cells, conversion between isometric and Cartesian
 * points, crossing segments, splines and rotations. The functions keep no state and depend only on
 * their arguments. The box functions for cells all grow a box through BoxAround, and the two
 * conversions share StretchedFromPlane and undo each other's steps in reverse order.
 */
#include "story/groundwork/math_utils.h"

#include <algorithm>
#include <numbers>

namespace lumora {

// The given box always stays inside the result, so the starting box matters as much as the cells.
static CellLimits BoxAround(CellLimits box, std::span<const Vec3Int> cells) {
  for (const Vec3Int cell : cells)
    box = {{std::min(box.min.x, cell.x), std::min(box.min.y, cell.y)},
           {std::max(box.max.x, cell.x), std::max(box.max.y, cell.y)}};
  return box;
}

// Multiplies the point's distance from the plane through the origin, and puts it on the normal's side.
static Vec3 StretchedFromPlane(Vec3 point, Vec3 normal, float factor) {
  const float height = Dot(point, normal);
  // The normal must have length 1. With a factor of 2, a height of -1 gets 2 + 1 added and ends at
  // 2.
  return point + normal * (factor * std::abs(height) - height);
}

CellLimits SimpleMathUtils::CalculateBoundingMinMax(std::span<const Vec3Int> cells) {
  // Starts from the first cell, so that nothing but the cells themselves shapes the box.
  return cells.empty() ? CellLimits() : BoxAround({cells[0], cells[0]}, cells);
}

Vec3Int SimpleMathUtils::CalculateIsometricBoundsBoxSize(std::span<const Vec3Int> cells) {
  // Starts from a default CellLimits, not from the first cell, so its corners count too. The
  // result is the distance between corners, not a number of cells.
  const CellLimits box = BoxAround({}, cells);
  return box.max - box.min;
}

SimpleMathUtils::Bounds SimpleMathUtils::CalculateBoundsBoxXZ(std::span<const Vec3> points, Vec3 center) {
  Rect area;
  for (const Vec3 point : points) area = area.With({point.x, point.z});
  return {center, {area.width, 0, area.height}};
}

CellLimits SimpleMathUtils::CalculateMinMaxBox(Vec3Int size, Vec3Int pivot) {
  // Both ends belong to the box, so the reach is one cell shorter than the size: from pivot 4, a
  // size of 3 covers 4 to 6 and a size of -3 covers 2 to 4.
  const auto reach = [](int cells) { return cells < 0 ? cells + 1 : cells - 1; };
  const Vec3Int ends[] = {pivot, pivot + Vec3Int{reach(size.x), reach(size.y)}};
  return CalculateBoundingMinMax(ends);
}

bool SimpleMathUtils::IsLocalBoxContainsPoint(Vec3Int size, Vec3Int pivot, Vec3Int cell) {
  const CellLimits box = CalculateMinMaxBox(size, pivot);
  // A cell is inside when adding it does not make the box grow; its z plays no part.
  return BoxAround(box, {&cell, 1}) == box;
}

bool SimpleMathUtils::IsLocalBoxesContainPoint(std::span<const Vec3Int> sizes, Vec3Int pivot, Vec3Int cell) {
  return std::ranges::any_of(sizes, [=](Vec3Int size) { return IsLocalBoxContainsPoint(size, pivot, cell); });
}

Vec3 SimpleMathUtils::IsometricToCartesian(Vec3 point, Vec3 normal, float angleBetweenWorlds) {
  // With an angle of 0 and the normal (0, 1, 0), the point (1, 0.5, 0) is stretched to (1, 1, 0),
  // turned to (1.414, 0, 0) and scaled to (1, 0, 0).
  const Vec3 upright = Quaternion::AroundZ(-45) * StretchedFromPlane(point, normal, 2) / std::numbers::sqrt2_v<float>;
  return Quaternion::FromEuler({angleBetweenWorlds, 0, 0}) * upright;
}

Vec3 SimpleMathUtils::CartesianToIsometric(Vec3 point, Vec3 normal, float angleBetweenWorlds) {
  const Vec3 upright = Quaternion::FromEuler({-angleBetweenWorlds, 0, 0}) * point * std::numbers::sqrt2_v<float>;
  // Gives back the original point only if that lay on the normal's side, because the stretching
  // loses the sign of the height.
  return StretchedFromPlane(Quaternion::AroundZ(45) * upright, normal, 0.5f);
}

std::optional<Vec2> SimpleMathUtils::LineSegmentsIntersection(Vec2 p1, Vec2 p2, Vec2 p3, Vec2 p4) {
  const Vec2 first = p2 - p1, second = p4 - p3;
  const float slant = Cross(first, second).z;
  // Parallel segments have no single crossing point, even where they overlap, and would divide by
  // zero below.
  if (slant == 0) return std::nullopt;
  const float alongFirst = Cross(p3 - p1, second).z / slant, alongSecond = Cross(p3 - p1, first).z / slant;
  // Both fractions must lie from 0 to 1, so touching at an end counts. For (0, 0)-(2, 2) and (0,
  // 2)-(2, 0) both are 0.5, and the answer is (1, 1).
  if (alongFirst != Clamp01(alongFirst) || alongSecond != Clamp01(alongSecond)) return std::nullopt;
  return p1 + first * alongFirst;
}

// --- splines

Vec3 SplineUtils::Interpolate(Vec3 a, Vec3 b, Vec3 c, Vec3 d, float u) {
  // A Catmull-Rom curve: it runs from b at u = 0 to c at u = 1, while a and d only shape the
  // slopes at those ends.
  return 0.5f * ((((-a + 3 * b - 3 * c + d) * u + (2 * a - 5 * b + 4 * c - d)) * u + (c - a)) * u + 2 * b);
}

void SplineUtils::Flatten(std::span<Vec3> points) {
  for (Vec3& point : points) point.z = 0;
}

void SplineUtils::CenterAroundOrigin(std::span<Vec3> points) {
  Vec3 sum;
  for (const Vec3 point : points) sum += point;
  // The sum is complete before any point moves. With no points this loop does not run, so nothing
  // is divided by 0.
  for (Vec3& point : points) point -= sum / static_cast<float>(points.size());
}

// --- rotations

static Quaternion ClampedAround(float Quaternion::*axis, Quaternion q, float minimum, float maximum) {
  // With w scaled to 1, each component is the tangent of half an angle, so w must not be 0 on
  // entry. The result keeps w at 1 and is not of unit length.
  q = {q.x / q.w, q.y / q.w, q.z / q.w, 1};
  const float angle = 2 * std::atan(q.*axis) / DegreesToRadians;
  // For 90 degrees and a maximum of 60, the component goes from 1 to tan 30, about 0.577.
  q.*axis = std::tan((angle < minimum ? minimum : std::min(angle, maximum)) * DegreesToRadians / 2);
  return q;
}

Quaternion QuaternionUtils::ClampRotationAroundXAxis(Quaternion q, float minimum, float maximum) {
  return ClampedAround(&Quaternion::x, q, minimum, maximum);
}
Quaternion QuaternionUtils::ClampRotationAroundYAxis(Quaternion q, float minimum, float maximum) {
  return ClampedAround(&Quaternion::y, q, minimum, maximum);
}
Quaternion QuaternionUtils::ClampRotationAroundZAxis(Quaternion q, float minimum, float maximum) {
  return ClampedAround(&Quaternion::z, q, minimum, maximum);
}

Matrix QuaternionExtensions::FormRotationMatrixByAngles(float aroundX, float aroundY) {
  // The turn around y acts first, then the one around x; there is no shift or scaling.
  return Matrix::Make({}, Quaternion::FromEuler({aroundX, 0, 0}) * Quaternion::FromEuler({0, aroundY, 0}), {1, 1, 1});
}

Quaternion QuaternionExtensions::FromMatrix4x4(const Matrix& m) {
  // The diagonal gives the size of each component and the difference of two mirrored elements its
  // sign. The max keeps a rounding error from reaching the square root as a negative number. The
  // identity gives w = sqrt(1 + 3) / 2 = 1 and 0 for the others.
  const auto part = [](float trace, float sign) { return std::sqrt(std::max(0.0f, 1 + trace)) / (sign < 0 ? -2 : 2); };
  return {part(m.x.x - m.y.y - m.z.z, m.y.z - m.z.y), part(m.y.y - m.x.x - m.z.z, m.z.x - m.x.z),
          part(m.z.z - m.x.x - m.y.y, m.x.y - m.y.x), part(m.x.x + m.y.y + m.z.z, 1)};
}

}  // namespace lumora
