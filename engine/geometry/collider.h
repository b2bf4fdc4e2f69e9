#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/objects/object.h"

namespace lumora {

class Camera;

// A half line through the world.
struct Ray {
  Vec3 origin, direction;  // the latter one unit long
};

// A shape that taps can hit. It turns, moves and grows with its object.
class Collider : public Component {
 public:
  std::string layer;  // to look for some of them only

  // How far along the ray it is hit; none: it is missed.
  virtual std::optional<float> Hit(const Ray& ray) const = 0;
  // Whether a point lies in it, seen from the front.
  bool Contains(Vec2 world) const;

  void Describe(Fields& fields) override { fields("layer", layer); }
  void Enabled() override;
  void Disabled() override;

 protected:
  // The ray as the shape sees it.
  Ray ToShape(const Ray& ray) const;
  // Where the ray passes the flat shape's plane, and how far along that is.
  std::optional<std::pair<Vec2, float>> CrossPlane(const Ray& ray) const;
};

class BoxCollider final : public Collider {
 public:
  Vec3 center, size{1, 1, 0};  // flat without a depth

  std::optional<float> Hit(const Ray& ray) const override;
  void Describe(Fields& fields) override;
};

class CircleCollider final : public Collider {
 public:
  Vec2 center;
  float radius = 0.5f;

  std::optional<float> Hit(const Ray& ray) const override;
  void Describe(Fields& fields) override;
};

// Outlines; one within another cuts a hole.
class PolygonCollider final : public Collider {
 public:
  std::vector<std::vector<Vec2>> paths;

  std::optional<float> Hit(const Ray& ray) const override;
  void Describe(Fields& fields) override;
};

// What lies under a point of the screen, nearest first; of what is equally near, the younger first. An empty layer
// means all of them.
std::vector<Collider*> Pick(const Camera& camera, Vec2 screen, std::string_view layer = {});
// The same at a point of the world, seen from the front.
std::vector<Collider*> Pick(World& world, Vec2 point, std::string_view layer = {});
std::vector<Collider*> Pick(World& world, const Ray& ray, std::string_view layer = {});

void AddColliderClasses(ClassTable& classes);

}  // namespace lumora
