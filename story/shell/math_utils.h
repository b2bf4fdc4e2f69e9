#pragma once
#include <optional>
#include <vector>

#include "engine/geometry/vec3int.h"

namespace lumora {

// Cells from one corner to the other.
struct CellLimits {
  Vec3Int min, max;
  bool operator==(const CellLimits&) const = default;
};

namespace SimpleMathUtils {

CellLimits CalculateBoundingMinMax(const std::vector<Vec3Int>& points);       // zero without any
Vec3Int CalculateIsometricBoundsBoxSize(const std::vector<Vec3Int>& points);  // of a box that holds the origin, too

// Between a map's picture and its ground. What lies along the normal loses its sign.
Vec3 IsometricToCartesian(Vec3 point, Vec3 normal, float degreesBetweenWorlds);
Vec3 CartesianToIsometric(Vec3 point, Vec3 normal, float degreesBetweenWorlds);

// Of the segments from p1 to p2 and from p3 to p4, their ends included; parallel ones have none.
std::optional<Vec2> LineSegmentsIntersection(Vec2 p1, Vec2 p2, Vec2 p3, Vec2 p4);

}  // namespace SimpleMathUtils

namespace QuaternionExtensions {
Quaternion GetBasisRotation3dTo2d(float horizontalDegrees, float verticalDegrees);  // around y, then around x
}

}  // namespace lumora
