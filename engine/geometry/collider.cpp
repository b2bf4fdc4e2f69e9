#include "engine/geometry/collider.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/draw/camera.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

constexpr float Far = 10000;  // rays begin that far before the picture

// All that are at work.
struct Colliders {
  explicit Colliders(World&) {}
  std::vector<Collider*> all;
};

}  // namespace

void Collider::Enabled() { GetWorld().Use<Colliders>().all.push_back(this); }
void Collider::Disabled() { std::erase(GetWorld().Use<Colliders>().all, this); }

bool Collider::Contains(Vec2 world) const { return Hit({Vec3(world, -Far), {0, 0, 1}}).has_value(); }

Ray Collider::ToShape(const Ray& ray) const {
  const Matrix inverse = Owner().WorldMatrix().Inverse();
  return {inverse.Point(ray.origin), inverse.Direction(ray.direction)};
}

// Lengths along the ray stay those of the world, since its direction is scaled with everything else.
std::optional<std::pair<Vec2, float>> Collider::CrossPlane(const Ray& ray) const {
  const Ray own = ToShape(ray);
  if (std::abs(own.direction.z) < 1e-9f) return std::nullopt;
  const float length = -own.origin.z / own.direction.z;
  if (length < 0) return std::nullopt;
  return std::pair((own.origin + own.direction * length).XY(), length);
}

std::optional<float> BoxCollider::Hit(const Ray& ray) const {
  const Ray own = ToShape(ray);
  if (own.direction == Vec3()) return std::nullopt;  // its object is shrunk to nothing
  const Vec3 low = center - size / 2, high = center + size / 2;
  float enters = 0, leaves = std::numeric_limits<float>::max();
  for (float Vec3::*axis : {&Vec3::x, &Vec3::y, &Vec3::z}) {
    const float from = own.origin.*axis, speed = own.direction.*axis;
    if (std::abs(speed) < 1e-9f) {
      if (from < low.*axis || from > high.*axis) return std::nullopt;
      continue;
    }
    const float a = (low.*axis - from) / speed, b = (high.*axis - from) / speed;
    enters = std::max(enters, std::min(a, b));
    leaves = std::min(leaves, std::max(a, b));
  }
  return enters <= leaves ? std::optional(enters) : std::nullopt;
}

std::optional<float> CircleCollider::Hit(const Ray& ray) const {
  const auto at = CrossPlane(ray);
  return at && (at->first - center).Length() <= radius ? std::optional(at->second) : std::nullopt;
}

std::optional<float> PolygonCollider::Hit(const Ray& ray) const {
  const auto at = CrossPlane(ray);
  if (!at) return std::nullopt;
  const Vec2 p = at->first;
  bool inside = false;
  for (const std::vector<Vec2>& path : paths) {
    for (size_t i = 0, before = path.size() - 1; i < path.size(); before = i++) {
      const Vec2 a = path[i], b = path[before];
      if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y)) inside = !inside;
    }
  }
  return inside ? std::optional(at->second) : std::nullopt;
}

std::vector<Collider*> Pick(World& world, const Ray& ray, std::string_view layer) {
  std::vector<std::pair<float, Collider*>> hits;
  for (Collider* collider : world.Use<Colliders>().all) {
    if (!layer.empty() && collider->layer != layer) continue;
    if (const std::optional<float> length = collider->Hit(ray)) hits.emplace_back(*length, collider);
  }
  std::ranges::sort(hits, [](const auto& a, const auto& b) {
    if (a.first != b.first) return a.first < b.first;
    return a.second->Owner().Id() > b.second->Owner().Id();
  });
  std::vector<Collider*> found;
  for (const auto& [length, collider] : hits) found.push_back(collider);
  return found;
}

std::vector<Collider*> Pick(World& world, Vec2 point, std::string_view layer) {
  return Pick(world, Ray{Vec3(point, -Far), {0, 0, 1}}, layer);
}

std::vector<Collider*> Pick(const Camera& camera, Vec2 screen, std::string_view layer) {
  const Vec3 ahead = camera.Owner().Rotation() * Vec3(0, 0, 1);
  return Pick(camera.GetWorld(), Ray{camera.ScreenToWorld(screen) - ahead * Far, ahead}, layer);
}

void BoxCollider::Describe(Fields& fields) {
  Collider::Describe(fields);
  fields("center", center);
  fields("size", size);
}
void CircleCollider::Describe(Fields& fields) {
  Collider::Describe(fields);
  fields("center", center);
  fields("radius", radius);
}
void PolygonCollider::Describe(Fields& fields) {
  Collider::Describe(fields);
  fields("paths", paths);
}

void AddColliderClasses(ClassTable& classes) {
  classes.Add<BoxCollider>();
  classes.Add<CircleCollider>();
  classes.Add<PolygonCollider>();
}

}  // namespace lumora
