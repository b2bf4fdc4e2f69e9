#pragma once
#include <cstdint>
#include <vector>

#include "engine/navigation/nav_mesh.h"

namespace lumora {

// The first step towards a mesh: which squares of each floor are free.
class NavRaster {
 public:
  static constexpr float Square = 0.25f;  // the length of one

  explicit NavRaster(const NavPlan& plan);  // throws std::runtime_error for a plan that is far too large

  const std::vector<float>& Heights() const { return heights; }  // of the floors, rising
  Vec2 Corner() const { return corner; }                         // x and z where the first square begins
  int Width() const { return width; }
  int Depth() const { return depth; }
  bool IsFree(size_t floor, int x, int z) const { return free[(floor * depth + z) * width + x]; }
  bool HasFreeGround() const;
  // Whether one can walk straight from one x and z to another. The way may brush past what stands on one of its sides.
  bool IsClear(size_t floor, Vec2 from, Vec2 to) const;

 private:
  bool CrossesOnlyFree(size_t floor, Vec2 from, Vec2 to) const;  // in squares
  void Mark(const NavPlan::Box& box, bool isFree);

  std::vector<float> heights;
  Vec2 corner;
  int width = 0, depth = 0;
  std::vector<uint8_t> free;
};

}  // namespace lumora
