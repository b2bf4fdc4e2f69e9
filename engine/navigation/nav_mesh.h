#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "engine/geometry/math.h"

namespace lumora {

// All that a mesh is made of, in the world's units.
struct NavPlan {
  struct Box {
    Vec3 low, high;
    bool operator==(const Box&) const = default;
  };
  struct Link {
    Vec3 start, end;
    float cost = 1;
    bool operator==(const Link&) const = default;
  };
  std::vector<Box> grounds;  // flat
  std::vector<Box> obstacles;
  std::vector<Link> links;

  void Clear() { grounds.clear(), obstacles.clear(), links.clear(); }
  bool operator==(const NavPlan&) const = default;
};

struct NavPath {
  // None when either end is far from all ground. Else two or more, the first being the start itself. Both ends of each
  // link on the way are among them.
  std::vector<Vec3> corners;
  bool arrives = false;  // at the free point nearest to the target; else it ends as near to that as one can get
};

// The free ground of all floors as polygons. It is exact for edges at whole quarters of a unit; an obstacle takes every
// such square that it reaches into.
class NavMesh {
 public:
  static constexpr float Reach = 5;  // how far from free ground the ends of a path may be

  // Throws std::runtime_error for a plan that is far too large.
  explicit NavMesh(const NavPlan& plan);
  ~NavMesh();

  std::optional<Vec3> Nearest(Vec3 point, float radius) const;  // on free ground
  NavPath Path(Vec3 from, Vec3 to);

 private:
  struct Implementation;
  std::unique_ptr<Implementation> implementation;
};

}  // namespace lumora
