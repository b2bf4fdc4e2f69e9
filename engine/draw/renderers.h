#pragma once
#include <memory>
#include <vector>

#include "engine/draw/drawable.h"

namespace lumora {

// Base of the components that show something in the world.
class Renderer : public Component, public Drawable {
 public:
  // Shared with whoever else uses them; none, or an empty place: plain sprites.
  std::vector<std::shared_ptr<Material>> materials;
  // Values for this renderer alone, which come before those of the material.
  Properties block;
  bool receivesShadows = true;

  Material& SharedMaterial() const { return materials.empty() || !materials[0] ? *Material::Default() : *materials[0]; }
  // This renderer's own copy, made at the first call.
  Material& OwnMaterial(size_t index = 0);
  void SetMaterial(std::shared_ptr<Material> material);
  virtual Rect Bounds() const = 0;  // in world units
  void LeaveToOthers() { Hide(); }  // no camera sees it until it is enabled anew

  void Describe(Fields& fields) override;
  void Enabled() override { Show(Owner()); }
  void Disabled() override { Hide(); }
  std::optional<Rect> Area() const override { return Bounds(); }

 protected:
  void Use(DrawList& list, const Texture* texture, size_t material = 0) const;

 private:
  std::vector<std::shared_ptr<Material>> own;
};

class SpriteRenderer final : public Renderer {
 public:
  std::shared_ptr<Sprite> sprite;
  Color color;
  bool flipX = false, flipY = false;
  Vec2 size;  // in units; stretches the sprite, its border keeps its size. 0, 0: as large as the sprite is

  void Describe(Fields& fields) override;
  void Draw(DrawList& list) override;
  Rect Bounds() const override;

 private:
  SeenSprite seen;
};

// A band through points.
class LineRenderer final : public Renderer {
 public:
  std::vector<Vec3> points;
  bool inWorld = true;  // else the points move with the object
  bool closed = false;
  float startWidth = 1, endWidth = 1;
  float widthFactor = 1;
  Color startColor, endColor;

  void Describe(Fields& fields) override;
  void Draw(DrawList& list) override;
  Rect Bounds() const override;
};

// The way that the object took lately, fading away behind it.
class TrailRenderer final : public Renderer {
 public:
  float time = 0.5f;           // seconds until a point is gone
  float pointDistance = 0.1f;  // units between two points
  float startWidth = 1, endWidth = 0;
  Color startColor, endColor{1, 1, 1, 0};
  bool emitting = true;

  void Clear() { points.clear(); }
  void Describe(Fields& fields) override;
  void Disabled() override;
  void LateUpdate() override;
  void Draw(DrawList& list) override;
  Rect Bounds() const override;

 private:
  struct Point {
    Vec3 position;
    double born;
  };
  std::vector<Point> points;  // the oldest first
};

}  // namespace lumora
