#pragma once
#include <limits>
#include <optional>
#include <span>

#include "engine/geometry/vec3int.h"

// The arithmetic of maps. Angles are in degrees; of a cell or a size only x and y count.
namespace lumora {

// Both ends belong to it.
struct CellLimits {
  Vec3Int min, max;
  bool operator==(const CellLimits&) const = default;
};

namespace SimpleMathUtils {

CellLimits CalculateBoundingMinMax(std::span<const Vec3Int> cells);       // of none: the origin
Vec3Int CalculateIsometricBoundsBoxSize(std::span<const Vec3Int> cells);  // of a box that holds the origin, too

// So many cells from the pivot on, in the direction of the size's sign. A size of 0 counts as -2.
CellLimits CalculateMinMaxBox(Vec3Int size, Vec3Int pivot);
bool IsLocalBoxContainsPoint(Vec3Int size, Vec3Int pivot, Vec3Int cell);

// Between the picture and the ground that people walk on. What lies along the normal, a unit vector, loses its sign.
Vec3 IsometricToCartesian(Vec3 point, Vec3 normal, float angleBetweenWorlds);
Vec3 CartesianToIsometric(Vec3 point, Vec3 normal, float angleBetweenWorlds);

inline bool FuzzyEqual(float a, float epsilon) { return std::abs(a) < epsilon; }
inline bool FuzzyEqual(float a, float b, float epsilon) { return FuzzyEqual(a - b, epsilon); }
// For these two the epsilon bounds the square of the distance.
inline bool FuzzyEquals(Vec3 a, Vec3 b, float epsilon = std::numeric_limits<float>::denorm_min()) {
  return Dot(a - b, a - b) < epsilon;
}

// Where p1-p2 meets p3-p4, be it at an end. Parallel ones never meet.
std::optional<Vec2> LineSegmentsIntersection(Vec2 p1, Vec2 p2, Vec2 p3, Vec2 p4);

}  // namespace SimpleMathUtils

namespace QuaternionExtensions {
Matrix FormRotationMatrixByAngles(float aroundX, float aroundY);  // turns around y first
Quaternion FromMatrix4x4(const Matrix& rotation);
inline Quaternion GetBasisRotation3dTo2d(float aroundX, float aroundY) {
  return FromMatrix4x4(FormRotationMatrixByAngles(aroundX, aroundY));
}
}  // namespace QuaternionExtensions

namespace Vector3Extensions {
inline constexpr Vec3 uninitialize{std::numeric_limits<float>::max(), std::numeric_limits<float>::max(),
                                   std::numeric_limits<float>::max()};
inline Vec3 SetY(Vec3 v, float y) { return {v.x, y, v.z}; }
}  // namespace Vector3Extensions

// --- unused in this game

namespace SimpleMathUtils {
struct Bounds {
  Vec3 center, size;
};
Bounds CalculateBoundsBoxXZ(std::span<const Vec3> points, Vec3 center);  // flat; sized to hold the origin, too
bool IsLocalBoxesContainPoint(std::span<const Vec3Int> sizes, Vec3Int pivot, Vec3Int cell);
inline bool FuzzyEquals2D(Vec3 a, Vec3 b, float epsilon) { return FuzzyEquals(a.XY(), b.XY(), epsilon); }
}  // namespace SimpleMathUtils

namespace SplineUtils {
Vec3 Interpolate(Vec3 a, Vec3 b, Vec3 c, Vec3 d, float u);  // Catmull-Rom: from b at 0 to c at 1
void Flatten(std::span<Vec3> points);                       // to a z of 0
void CenterAroundOrigin(std::span<Vec3> points);
}  // namespace SplineUtils

// The answers have a w of 1, and so are not of unit length.
namespace QuaternionUtils {
Quaternion ClampRotationAroundXAxis(Quaternion q, float minimum, float maximum);
Quaternion ClampRotationAroundYAxis(Quaternion q, float minimum, float maximum);
Quaternion ClampRotationAroundZAxis(Quaternion q, float minimum, float maximum);
}  // namespace QuaternionUtils

namespace Vector3Extensions {
inline Vec3 SetX(Vec3 v, float x) { return {x, v.y, v.z}; }
inline Vec3 SetZ(Vec3 v, float z) { return {v.x, v.y, z}; }
inline Vec3Int ToVector2Int(Vec3 v) { return {static_cast<int>(v.x), static_cast<int>(v.y)}; }  // toward zero
}  // namespace Vector3Extensions

namespace VectorUtils {
inline Vec3 SyncVectorsByAxesY(Vec3 from) { return Vector3Extensions::SetY(from, 0); }
}  // namespace VectorUtils

}  // namespace lumora
