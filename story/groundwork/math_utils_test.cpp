#include "story/groundwork/math_utils.h"

#include <gtest/gtest.h>

#include <vector>

namespace lumora {
namespace {

using namespace SimpleMathUtils;
using SomeCells = std::vector<Vec3Int>;

TEST(MapArithmetic, BoxesAroundCells) {
  EXPECT_EQ(CalculateIsometricBoundsBoxSize(SomeCells{{2, 3}, {4, 5}}), Vec3Int({4, 5}));
  EXPECT_EQ(CalculateIsometricBoundsBoxSize(SomeCells{{-3, 2}}), Vec3Int({3, 2}));
  EXPECT_EQ(CalculateBoundingMinMax(SomeCells{{2, 7}, {4, 5}}), CellLimits({{2, 5}, {4, 7}}));
  EXPECT_EQ(CalculateBoundingMinMax({}), CellLimits());
  EXPECT_EQ(CalculateBoundsBoxXZ(std::vector<Vec3>{{1, 9, -2}, {3, 9, -1}}, {}).size, Vec3(3, 0, 2));
}

TEST(MapArithmetic, ASizeSpansFromItsPivotInTheDirectionOfItsSign) {
  EXPECT_EQ(CalculateMinMaxBox({2, -3}, {10, 10}), CellLimits({{10, 8}, {11, 10}}));
  EXPECT_EQ(CalculateMinMaxBox({0, 1}, {10, 10}), CellLimits({{9, 10}, {10, 10}}));
  const SomeCells sizes{{1, 1}, {2, -3}};
  EXPECT_TRUE(IsLocalBoxesContainPoint(sizes, {10, 10}, {11, 8, 5}));
  EXPECT_FALSE(IsLocalBoxesContainPoint(sizes, {10, 10}, {12, 8}));
}

TEST(MapArithmetic, TheWayToThePictureAndBackMirrorsWhatLiesBelowTheOrigin) {
  const auto shown = [](Vec3 point) { return CartesianToIsometric(point, {0, 1, 0}, 90); };
  const auto back = [&](Vec3 point) { return IsometricToCartesian(shown(point), {0, 1, 0}, 90); };
  EXPECT_TRUE(FuzzyEquals(shown({3, 1, 2}), {1, 2.5f, -1.4142135f}, 1e-8f));
  EXPECT_TRUE(FuzzyEquals(back({3, 1, 2}), {3, 1, 2}, 1e-8f));
  EXPECT_TRUE(FuzzyEquals(back({-3, 1, 2}), {-2, 1, 3}, 1e-8f));
}

TEST(MapArithmetic, SegmentsMeetAlsoAtTheirEnds) {
  EXPECT_EQ(LineSegmentsIntersection({0, 0}, {2, 2}, {0, 2}, {2, 0}), Vec2({1, 1}));
  EXPECT_EQ(LineSegmentsIntersection({0, 0}, {2, 2}, {2, 2}, {4, 0}), Vec2({2, 2}));
  EXPECT_FALSE(LineSegmentsIntersection({0, 0}, {2, 2}, {1, 1}, {3, 3}));
  EXPECT_FALSE(LineSegmentsIntersection({0, 0}, {2, 2}, {0, 2}, {0.5f, 1.5f}));
  EXPECT_FALSE(LineSegmentsIntersection({0, 0}, {0.5f, 0.5f}, {0, 2}, {2, 0}));
}

TEST(MapArithmetic, SingleCoordinates) {
  using namespace Vector3Extensions;
  EXPECT_EQ(SetZ(SetX({1, 2, 3}, 4), 5), Vec3(4, 2, 5));
  EXPECT_EQ(ToVector2Int({1.9f, -1.9f, 7}), Vec3Int({1, -1}));
  EXPECT_EQ(VectorUtils::SyncVectorsByAxesY({1, 2, 3}), Vec3(1, 0, 3));
  EXPECT_TRUE(FuzzyEquals2D({1, 2, 3}, {1.1f, 2, 30}, 0.02f));
  EXPECT_FALSE(FuzzyEquals2D({1, 2, 3}, {1.2f, 2, 3}, 0.02f));
}

TEST(MapArithmetic, Splines) {
  std::vector<Vec3> points{{0, 0, 4}, {1, 1, 0}, {2, 1, 0}, {3, 0, 0}};
  SplineUtils::Flatten(points);
  const auto at = [&](float u) { return SplineUtils::Interpolate(points[0], points[1], points[2], points[3], u); };
  EXPECT_EQ(at(0), points[1]);
  EXPECT_EQ(at(1), points[2]);
  EXPECT_EQ(at(0.5f), Vec3(1.5f, 1.125f));
  SplineUtils::CenterAroundOrigin(points);
  EXPECT_EQ(points[0], Vec3(-1.5f, -0.5f));
}

TEST(MapArithmetic, Rotations) {
  const Quaternion clamped = QuaternionUtils::ClampRotationAroundXAxis(Quaternion::FromEuler({30, 0, 0}), -10, 10);
  EXPECT_NEAR(clamped.x, std::tan(5 * DegreesToRadians), 1e-6);
  EXPECT_EQ(clamped.w, 1);
  EXPECT_NEAR(QuaternionUtils::ClampRotationAroundYAxis(Quaternion::FromEuler({0, 30, 0}), -10, 10).y, clamped.x, 1e-6);
  EXPECT_NEAR(QuaternionUtils::ClampRotationAroundZAxis(Quaternion::AroundZ(-4), -10, 10).z, -0.03492, 1e-5);

  EXPECT_EQ(QuaternionExtensions::GetBasisRotation3dTo2d(0, 0), Quaternion());
  EXPECT_TRUE(FuzzyEquals(QuaternionExtensions::GetBasisRotation3dTo2d(30, 45) * Vec3(1, 0, 0),
                          {0.70711f, 0.35355f, -0.61237f}, 1e-8f));
}

}  // namespace
}  // namespace lumora
