#include "engine/navigation/navigation.h"

#include "engine/objects/world.h"

namespace lumora {

NavMesh& Navigation::Current() {
  gathered.Clear();
  for (const NavPart* part : parts) part->AddTo(gathered);
  if (!mesh || gathered != plan) {
    mesh = std::make_unique<NavMesh>(gathered);
    std::swap(plan, gathered);
    ++timesMade;
  }
  return *mesh;
}

void NavPart::Enabled() { GetWorld().Use<Navigation>().parts.push_back(this); }
void NavPart::Disabled() { std::erase(GetWorld().Use<Navigation>().parts, this); }

static NavPlan::Box BoxInWorld(const Object& object, Vec3 center, Vec3 size) {
  const Matrix& matrix = object.WorldMatrix();
  const auto spread = [](Vec3 v) { return Vec3(std::abs(v.x), std::abs(v.y), std::abs(v.z)); };
  const Vec3 half = (spread(matrix.x * size.x) + spread(matrix.y * size.y) + spread(matrix.z * size.z)) / 2;
  const Vec3 middle = matrix.Point(center);
  return {middle - half, middle + half};
}

void NavSurface::AddTo(NavPlan& plan) const {
  for (const Rect& area : areas)
    plan.grounds.push_back(BoxInWorld(Owner(), {area.Center().x, 0, area.Center().y}, {area.width, 0, area.height}));
}

void NavObstacle::AddTo(NavPlan& plan) const { plan.obstacles.push_back(BoxInWorld(Owner(), center, size)); }

void NavObstacle::Describe(Fields& fields) {
  fields("center", center);
  fields("size", size);
}

void NavLink::AddTo(NavPlan& plan) const {
  if (start && end) plan.links.push_back({start->Position(), end->Position(), cost});
}

void NavLink::Describe(Fields& fields) {
  fields("start", start);
  fields("end", end);
  fields("cost", cost);
}

}  // namespace lumora
