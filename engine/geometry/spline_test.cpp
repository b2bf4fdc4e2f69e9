/*
 * Checks that a spline read from a template gives its points through ISpline, and that one with a
 * single point is refused when the content is opened.
 */
#include "engine/geometry/spline.h"

#include <gtest/gtest.h>

#include "engine/assets/test_content.h"

namespace lumora {

TEST(Splines, ATemplateGivesTheControlPointsAndNeedsBothEnds) {
  World world;
  const auto with = [](std::string points) {
    return R"({"components": [{"class": "Spline", "points": )" + points + "}]}";
  };
  EXPECT_EQ(
      OpenTestContent(world, {{"stairs.json", with("[[0, 0, 0], [1, 2, 3]]")}, {"stub.json", with("[[0, 0, 0]]")}}),
      "stub.json:1: a spline needs two points or more\n");
  const ISpline& way = *world.Clone(world.Use<Assets>().Load<Template>("stairs")->Top()).Get<ISpline>();
  ASSERT_EQ(way.ControlPointCount(), 2);
  EXPECT_EQ(way.GetControlPoint(1), Vec3(1, 2, 3));
  // -1 turns into a huge unsigned index, which vector::at() refuses.
  EXPECT_THROW(way.GetControlPoint(-1), std::out_of_range);
}

}  // namespace lumora
