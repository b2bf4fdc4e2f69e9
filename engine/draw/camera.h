#pragma once
#include <memory>
#include <optional>
#include <string_view>

#include "engine/draw/texture.h"
#include "engine/objects/object.h"

namespace lumora {

// Shows the part of the world around its object. Screen points are pixels of the window from its lower left corner;
// viewport points run from 0, 0 to 1, 1 over what the camera shows.
class Camera final : public Component {
 public:
  // What lies this many units before or behind can still hide or be hidden.
  static constexpr float DepthRange = 5000;

  float orthographicSize = 5;  // half the height it sees, in units
  Rect viewport{0, 0, 1, 1};   // its place in the window, or in its texture, as shares
  float depth = 0;             // cameras draw in this order
  bool isMain = false;
  bool clears = true;  // paints the background first
  Color background{0, 0, 0, 1};
  std::shared_ptr<Texture> target;  // draws into it instead of the window

  float Aspect() const;    // width by height
  Rect PixelRect() const;  // its place in pixels
  Rect Sight() const;      // the world that it sees; around it when it is turned

  Vec3 ViewportToWorld(Vec2 point) const;
  Vec2 WorldToViewport(Vec3 point) const;
  Vec3 ScreenToWorld(Vec2 point) const;  // in the plane of the camera's object
  Vec2 WorldToScreen(Vec3 point) const;
  Matrix WorldToView() const;  // to -1, -1 to 1, 1; nearer things have a smaller z

  // The camera marked as main, else the first that draws in the window; null when there is none at work.
  static Camera* Main(World& world);
  static Camera* Find(World& world, std::string_view objectName);

  void Describe(Fields& fields) override;
  void Enabled() override;
  void Disabled() override;
};

}  // namespace lumora
