#pragma once
#include <random>
#include <vector>

#include "engine/navigation/navigation.h"
#include "engine/objects/world.h"

namespace lumora {

// For tests and benchmarks: builds with cells of half a unit, on floors 100 units apart.
struct TestHouse {
  static constexpr float Cell = 0.5f, Down = -300, Up = -400;
  static Vec3 At(float x, float z, float floor = Down) { return {(x + 0.5f) * Cell, floor, (z + 0.5f) * Cell}; }

  NavSurface& Ground(int width, int depth, float floor = Down) {
    auto& ground = world.Create("Ground").Add<NavSurface>();
    ground.Owner().SetPosition({0, floor, 0});
    ground.areas = {{0, 0, width * Cell, depth * Cell}};
    return ground;
  }
  Object& Block(int x, int z, int width, int depth, float floor = Down) {
    Object& block = world.Create("Block");
    block.Add<NavObstacle>();
    block.SetPosition(At(x + (width - 1) / 2.0f, z + (depth - 1) / 2.0f, floor));
    block.SetLocalScale({width * Cell, 1, depth * Cell});
    return block;
  }
  NavLink& Link(Vec3 start, Vec3 end) {
    auto& link = world.Create("Link").Add<NavLink>();
    link.cost = 0;
    link.start = &world.Create("Start", &link.Owner());
    link.end = &world.Create("End", &link.Owner());
    link.start->SetPosition(start);
    link.end->SetPosition(end);
    return link;
  }

  // Two floors of 60 by 60 cells, each with nine rooms and twelve doors; two flights of stairs; 150 pieces of
  // furniture, which leave the rim of each room free.
  void Furnish(unsigned seed) {
    for (const float floor : {Down, Up}) {
      Ground(60, 60, floor);
      for (const int wall : {20, 40}) {
        Block(wall, 0, 1, 60, floor);
        Block(0, wall, 60, 1, floor);
        for (const int door : {10, 30, 50}) {
          Link(At(wall - 1, door, floor), At(wall + 1, door, floor));
          Link(At(door, wall - 1, floor), At(door, wall + 1, floor));
        }
      }
    }
    Link(At(25, 39), At(28, 41, Up));
    Link(At(59, 5), At(59, 9, Up));
    std::minstd_rand random(seed);
    const auto below = [&](int count) { return static_cast<int>(random() % count); };
    for (int i = 0; i < 150; ++i) {
      const int x = below(3) * 20 + 2 + below(15), z = below(3) * 20 + 2 + below(15), width = 1 + below(3),
                depth = 1 + below(3);
      furniture.push_back(&Block(x, z, width, depth, i % 2 ? Up : Down));
    }
  }

  World world;
  Navigation& navigation = world.Use<Navigation>();
  std::vector<Object*> furniture;
};

}  // namespace lumora
