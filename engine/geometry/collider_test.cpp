#include "engine/geometry/collider.h"

#include <gtest/gtest.h>

#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

class ColliderTest : public testing::Test {
 protected:
  template <class T>
  T& Add(const char* name, Vec3 position) {
    Object& object = world.Create(name);
    object.SetPosition(position);
    return object.Add<T>();
  }
  static std::string Names(const std::vector<Collider*>& hits) {
    std::string names;
    for (const Collider* hit : hits) names += hit->Owner().name;
    return names;
  }
  World world;
};

TEST_F(ColliderTest, ShapesFollowTheirObjects) {
  BoxCollider& box = Add<BoxCollider>("b", {10, 0, 3});
  box.size = {4, 2, 0};
  EXPECT_TRUE(box.Contains({11.9f, 0.9f}));
  EXPECT_FALSE(box.Contains({10, 1.5f}));
  box.Owner().SetLocalEuler({0, 0, 90});
  EXPECT_TRUE(box.Contains({10, 1.5f}));
  box.Owner().SetLocalScale({0, 0, 0});
  EXPECT_FALSE(box.Contains({10, 0}));
  CircleCollider& circle = Add<CircleCollider>("c", {});
  circle.Owner().SetLocalScale({4, 4, 1});
  EXPECT_TRUE(circle.Contains({1.4f, 1.3f}));
  EXPECT_FALSE(circle.Contains({1.5f, 1.5f}));
  PolygonCollider& ring = Add<PolygonCollider>("p", {});
  ring.paths = {{{0, 0}, {4, 0}, {4, 4}, {0, 4}}, {{1, 1}, {3, 1}, {3, 3}, {1, 3}}};
  EXPECT_TRUE(ring.Contains({0.5f, 2}));
  EXPECT_FALSE(ring.Contains({2, 2}));
  ring.Owner().SetLocalScale({-1, 1, 1});  // mirrored
  EXPECT_TRUE(ring.Contains({-0.5f, 2}));
}

TEST_F(ColliderTest, PicksTheNearestFirstThroughACamera) {
  world.Use<Drawing>().SetScreenSize({400, 800});
  Camera& camera = Add<Camera>("eye", {100, 0, -10});
  camera.orthographicSize = 8;  // 50 pixels a unit
  Add<BoxCollider>("far", {100, 0, 5});
  Add<CircleCollider>("near", {100, 0, 1});
  Add<CircleCollider>("young", {100, 0, 5}).layer = "Chests";
  Add<BoxCollider>("off", {100, 0, 0}).Owner().SetActive(false);
  EXPECT_EQ(Names(Pick(camera, {200, 400})), "nearyoungfar");
  EXPECT_EQ(Names(Pick(camera, {200, 400}, "Chests")), "young");
  EXPECT_EQ(Names(Pick(camera, {230, 400})), "");
  EXPECT_EQ(Names(Pick(world, Vec2{100.4f, 0.4f})), "far");
}

TEST_F(ColliderTest, ATurnedCameraHitsBodies) {
  world.Use<Drawing>().SetScreenSize({400, 800});
  Camera& camera = Add<Camera>("eye", {0, 10, -10});
  camera.Owner().SetLocalEuler({45, 0, 0});  // looks down at the origin
  Add<BoxCollider>("chest", {0, 0, 0}).size = {2, 2, 2};
  Add<BoxCollider>("behind", {0, -3, 3}).size = {2, 2, 2};
  EXPECT_EQ(Names(Pick(camera, {200, 400})), "chestbehind");
}

}  // namespace
}  // namespace lumora
