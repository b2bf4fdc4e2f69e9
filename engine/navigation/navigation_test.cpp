#include "engine/navigation/navigation.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>

#include "engine/navigation/test_house.h"

namespace lumora {
namespace {

struct Walking : testing::Test, TestHouse {
  // As "x,z" in cells, with a ^ upstairs; a path that does not arrive ends in "...".
  std::string Way(Vec3 from, Vec3 to) {
    const NavPath path = navigation.Path(from, to);
    std::ostringstream text;
    for (const Vec3& corner : path.corners)
      text << (corner.y == Up ? "^" : corner.y == Down ? "" : "?") << corner.x / Cell << ',' << corner.z / Cell << ' ';
    return text.str() + (path.arrives ? "" : "...");
  }
};

TEST_F(Walking, APathBendsAtTheCornersOfWhatStandsInItsWay) {
  Ground(20, 20);
  EXPECT_EQ(Way(At(1, 5), At(10, 5)), "1.5,5.5 10.5,5.5 ");
  Object& sofa = Block(4, 2, 2, 5);
  EXPECT_EQ(Way(At(1, 5), At(10, 5)), "1.5,5.5 4,7 6,7 10.5,5.5 ");
  EXPECT_EQ(Way(At(1, 5), At(1, 5)), "1.5,5.5 1.5,5.5 ");
  EXPECT_EQ(navigation.TimesMade(), 2);

  sofa.SetPosition(sofa.Position() + Vec3(0, 0, 2 * Cell));
  EXPECT_EQ(Way(At(1, 5), At(10, 5)), "1.5,5.5 4,4 6,4 10.5,5.5 ");
  sofa.SetActive(false);
  Block(4, 5, 0, 0);      // without a footprint
  Block(4, 2, 2, 5, Up);  // on another floor
  EXPECT_EQ(Way(At(1, 5), At(10, 5)), "1.5,5.5 10.5,5.5 ");
}

TEST_F(Walking, ALinkLeadsThroughAWallBothWaysWhileItsEndsAreFree) {
  Ground(20, 20);
  Block(10, 0, 1, 20);
  EXPECT_EQ(Way(At(1, 1), At(15, 3)), "1.5,1.5 10,3.5 ...");
  NavLink& door = Link(At(9, 8), At(11, 8));
  EXPECT_EQ(Way(At(1, 1), At(15, 3)), "1.5,1.5 9.5,8.5 11.5,8.5 15.5,3.5 ");
  EXPECT_EQ(Way(At(11, 8), At(9, 8)), "11.5,8.5 9.5,8.5 ");
  door.end->SetPosition(At(11, 12));
  EXPECT_EQ(Way(At(15, 3), At(1, 1)), "15.5,3.5 11.5,12.5 9.5,8.5 1.5,1.5 ");
  Object& crate = Block(11, 10, 4, 5);
  EXPECT_FALSE(navigation.Path(At(1, 1), At(15, 3)).arrives);
  world.DestroyNow(crate);
  world.DestroyNow(*door.start);
  EXPECT_FALSE(navigation.Path(At(1, 1), At(15, 3)).arrives);
}

TEST_F(Walking, TheNearerStairsAreTakenUnlessTheyCostMore) {
  Ground(60, 20);
  Ground(60, 20, Up);
  EXPECT_EQ(Way(At(50, 1), At(45, 1, Up)), "50.5,1.5 45.5,1.5 ...");
  Link(At(5, 10), At(7, 10, Up));
  NavLink& near = Link(At(55, 10), At(57, 10, Up));
  EXPECT_EQ(Way(At(50, 1), At(45, 1, Up)), "50.5,1.5 55.5,10.5 ^57.5,10.5 ^45.5,1.5 ");
  EXPECT_EQ(Way(At(10, 1, Up), At(15, 1)), "^10.5,1.5 ^7.5,10.5 5.5,10.5 15.5,1.5 ");
  near.cost = 100;
  EXPECT_EQ(Way(At(50, 1), At(45, 1, Up)), "50.5,1.5 5.5,10.5 ^7.5,10.5 ^45.5,1.5 ");
}

TEST_F(Walking, WhoStandsAtTheFootOfTheStairsStillClimbsThem) {
  Ground(20, 20);
  Ground(20, 20, Up);
  Block(10, 0, 1, 15, Up);
  Link(At(5, 10), At(7, 10, Up));
  EXPECT_EQ(Way(At(5, 10), At(15, 10, Up)), "5.5,10.5 ^7.5,10.5 ^10,15 ^11,15 ^15.5,10.5 ");
  EXPECT_EQ(Way(At(7, 10, Up), At(1, 1)), "^7.5,10.5 5.5,10.5 1.5,1.5 ");
}

TEST_F(Walking, EndsOffTheGroundGoToItsNearestPoint) {
  EXPECT_EQ(Way(At(1, 1), At(2, 2)), "...");
  Ground(20, 20);
  Block(4, 4, 4, 6);
  EXPECT_EQ(navigation.Nearest(At(1, 1), 0.1f), At(1, 1));
  EXPECT_EQ(navigation.Nearest(At(6, 7), 2), At(7.5f, 7));
  EXPECT_EQ(navigation.Nearest(At(6, 7), 0.7f), std::nullopt);
  EXPECT_EQ(navigation.Nearest(At(23, 23), 2), std::nullopt);  // within a box of that size, but not within a ball
  EXPECT_EQ(navigation.Nearest(At(23, 23, Down + 30), 50), At(19.5f, 19.5f));
  EXPECT_EQ(navigation.Nearest(At(1, 1, Up), 50), std::nullopt);
  EXPECT_EQ(Way(At(12, 7), At(6, 7)), "12.5,7.5 8,7.5 ");
  EXPECT_EQ(Way(At(6, 7), At(12, 1)), "6.5,7.5 8,7.5 12.5,1.5 ");
  EXPECT_EQ(Way(At(1, 1), At(90, 1)), "...");
  Block(-5, -5, 30, 30);
  EXPECT_EQ(navigation.Nearest(At(1, 1), 50), std::nullopt);
}

TEST_F(Walking, NobodySlipsBetweenBoxesThatTouchAtACorner) {
  Ground(8, 8);
  for (int i = 0; i < 8; ++i) Block(i, i, 1, 1);
  EXPECT_FALSE(navigation.Path(At(1, 5), At(5, 1)).arrives);
}

TEST(WalkingInAHouse, ExactlyTheFreeCellsAreGroundAndNoPathCrossesFurniture) {
  for (const unsigned seed : {1, 15, 34}) {
    TestHouse house;
    house.Furnish(seed);
    NavPlan plan;
    for (const Object* piece : house.furniture) piece->Get<NavObstacle>()->AddTo(plan);
    const auto isTaken = [&](Vec3 at) {
      return std::ranges::any_of(plan.obstacles, [&](const NavPlan::Box& box) {
        const Vec3 above = at - box.low, below = box.high - at;
        return std::min({above.x, above.y, above.z, below.x, below.y, below.z}) > 0.001f;
      });
    };
    for (int x = 0; x < 60; ++x) {
      for (int z = 0; z < 60; ++z) {
        const Vec3 at = house.At(x - 0.25f, z + 0.25f, seed % 2 ? house.Down : house.Up);
        const bool isWall = x == 20 || x == 40 || z == 20 || z == 40;
        ASSERT_EQ(house.navigation.Nearest(at, 0.1f).has_value(), !isWall && !isTaken(at))
            << seed << ' ' << x << ' ' << z;
      }
    }
    for (int x = 1; x < 60; x += 6) {
      const NavPath path = house.navigation.Path(house.At(x, 1), house.At(59 - x, 59, house.Up));
      ASSERT_TRUE(path.arrives);
      for (size_t i = 1; i < path.corners.size(); ++i)
        for (float share = 0; share < 1; share += 0.05f)
          ASSERT_FALSE(isTaken(Lerp(path.corners[i - 1], path.corners[i], share)));
    }
  }
}

}  // namespace
}  // namespace lumora
