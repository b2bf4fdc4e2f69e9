/*
 * Converts between the world, viewport shares and pixels for an orthographic camera that its
 * object places and turns. The screen conversions go through the viewport ones, and the aspect
 * that widens the sight comes from the pixel rectangle. Enabling and disabling enters the camera
 * in the world's Drawing and removes it, and Main and Find search the cameras held there.
 */
#include "engine/draw/camera.h"

#include <algorithm>

#include "engine/draw/drawing.h"
#include "engine/objects/world.h"

namespace lumora {

Rect Camera::PixelRect() const {
  const Vec2 whole =
      target ? Vec2{float(target->Width()), float(target->Height())} : GetWorld().Use<Drawing>().ScreenSize();
  return {viewport.x * whole.x, viewport.y * whole.y, viewport.width * whole.x, viewport.height * whole.y};
}

float Camera::Aspect() const {
  const Rect pixels = PixelRect();
  return pixels.height > 0 ? pixels.width / pixels.height : 1;
}

// The upright box around the turned view. With a size of 5 and an aspect of 2 the halves are 10
// and 5; after a quarter turn about z the extent is 5 by 10, so the result is 10 wide and 20 high.
Rect Camera::Sight() const {
  const Vec2 half{orthographicSize * Aspect(), orthographicSize};
  const Quaternion rotation = Owner().Rotation();
  const Vec3 right = rotation * Vec3(half.x, 0), up = rotation * Vec3(0, half.y);
  const Vec2 extent{std::abs(right.x) + std::abs(up.x), std::abs(right.y) + std::abs(up.y)};
  const Vec2 corner = Owner().Position().XY() - extent;
  return {corner.x, corner.y, extent.x * 2, extent.y * 2};
}

// The object's scale is left out, so scaling it does not zoom. The minimum height avoids a
// division by zero when the size is 0.
Matrix Camera::WorldToView() const {
  const Matrix place = Matrix::Make(Owner().Position(), Owner().Rotation(), {1, 1, 1});
  const float height = std::max(orthographicSize, 1e-6f);
  return Matrix::Make({}, {}, {1 / (height * Aspect()), 1 / height, 1 / DepthRange}) * place.Inverse();
}

Vec3 Camera::ViewportToWorld(Vec2 point) const {
  const Vec3 away((point.x * 2 - 1) * orthographicSize * Aspect(), (point.y * 2 - 1) * orthographicSize);
  return Owner().Position() + Owner().Rotation() * away;
}

Vec2 Camera::WorldToViewport(Vec3 point) const {
  const Vec3 view = WorldToView().Point(point);
  return {(view.x + 1) / 2, (view.y + 1) / 2};
}

Vec3 Camera::ScreenToWorld(Vec2 point) const {
  const Rect pixels = PixelRect();
  return ViewportToWorld({(point.x - pixels.x) / pixels.width, (point.y - pixels.y) / pixels.height});
}

Vec2 Camera::WorldToScreen(Vec3 point) const {
  const Rect pixels = PixelRect();
  return pixels.Min() + WorldToViewport(point) * pixels.Size();
}

// A camera marked as main wins even if it draws into a texture; the fallback skips those with a
// target.
Camera* Camera::Main(World& world) {
  Camera* first = nullptr;
  for (Camera* camera : world.Use<Drawing>().Cameras()) {
    if (camera->isMain) return camera;
    if (!first && !camera->target) first = camera;
  }
  return first;
}

Camera* Camera::Find(World& world, std::string_view objectName) {
  const auto& cameras = world.Use<Drawing>().Cameras();
  const auto found = std::ranges::find(cameras, objectName, [](Camera* camera) { return camera->Owner().name; });
  return found == cameras.end() ? nullptr : *found;
}

void Camera::Describe(Fields& fields) {
  fields("orthographicSize", orthographicSize);
  fields("viewport", viewport);
  fields("depth", depth);
  fields("isMain", isMain);
  fields("clears", clears);
  fields("background", background);
  fields("target", target);
}

void Camera::Enabled() { GetWorld().Use<Drawing>().cameras.push_back(this); }
// The list holds bare pointers, so a camera has to leave it before it goes away.
void Camera::Disabled() { std::erase(GetWorld().Use<Drawing>().cameras, this); }

}  // namespace lumora
