#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "engine/navigation/nav_mesh.h"
#include "engine/objects/object.h"

// Where one can walk, and by which way. The ground is the plane of x and z; floors are level and lie at different y.
// Working components say what there is, and may move, grow, come and go at any time:
//
//   const NavPath path = GetWorld().Use<Navigation>().Path(here, there);
//
// Those who walk move themselves from corner to corner. They have no width and are no obstacles to each other.
namespace lumora {

class NavPart;

class Navigation {
 public:
  explicit Navigation(World&) {}

  // The first question after a change makes the mesh anew; NavMesh tells what they answer.
  std::optional<Vec3> Nearest(Vec3 point, float radius) { return Current().Nearest(point, radius); }
  NavPath Path(Vec3 from, Vec3 to) { return Current().Path(from, to); }

  int TimesMade() const { return timesMade; }

 private:
  friend class NavPart;
  NavMesh& Current();

  std::vector<const NavPart*> parts;
  NavPlan plan, gathered;  // of the mesh; of now
  std::unique_ptr<NavMesh> mesh;
  int timesMade = 0;
};

// Base of what has a say in the mesh.
class NavPart : public Component {
 public:
  virtual void AddTo(NavPlan& plan) const = 0;
  void Enabled() override;
  void Disabled() override;
};

// Ground to walk on, at the height of its object. Rectangles that touch are one, also those of different surfaces.
class NavSurface final : public NavPart {
 public:
  std::vector<Rect> areas;  // in the object's units; a rectangle's y is z

  void AddTo(NavPlan& plan) const override;
  void Describe(Fields& fields) override { fields("areas", areas); }
};

// A box that cuts its footprint out of each floor that it reaches. A turned one counts as the upright box around it.
class NavObstacle final : public NavPart {
 public:
  Vec3 center, size{1, 1, 1};  // in the object's units

  void AddTo(NavPlan& plan) const override;
  void Describe(Fields& fields) override;
};

// A way in both directions between the places of two objects: through a door, up the stairs. It is closed while one of
// them is gone or does not stand on free ground.
class NavLink final : public NavPart {
 public:
  Ref<Object> start, end;
  float cost = 1;  // for each unit of its length, where walking costs 1

  void AddTo(NavPlan& plan) const override;
  void Describe(Fields& fields) override;
};

}  // namespace lumora
