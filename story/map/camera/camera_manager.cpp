#include "story/map/camera/camera_manager.h"

#include "engine/draw/camera.h"
#include "engine/draw/renderers.h"
#include "engine/objects/world.h"
#include "story/map/map_navigation.h"

namespace lumora {

CameraManager::CameraManager(World& world, std::shared_ptr<MapNavigationService> navigation)
    : mainCamera(world.First<CameraController>()),
      mapNavigationService(std::move(navigation)),
      defaultCameraZoom(mainCamera ? mainCamera->CameraOrthographicSize() : 0) {}

void CameraManager::SetUseCameraBounds(bool on) {
  if (mainCamera) mainCamera->UseCameraBounds = on;
}

Vec3 CameraManager::ScreenToWorldPoint(Vec2 screen) const { return mainCamera->GetCamera().ScreenToWorld(screen); }
Vec2 CameraManager::WorldToScreenPoint(Vec3 world) const { return mainCamera->GetCamera().WorldToScreen(world); }

std::optional<Rect> CameraManager::PlaceOnScreen(const Object& thing) const {
  std::optional<Rect> area;
  for (const Renderer* renderer : thing.All<Renderer>())
    if (const Rect bounds = renderer->Bounds(); bounds.width > 0) area = area ? area->With(bounds) : bounds;
  if (!area) return area;
  return Rect::Between(WorldToScreenPoint(area->Min()), WorldToScreenPoint(area->Max()));
}

void CameraManager::SetCameraFocus(Object* target, Vec2 offset, float speedFilter) {
  if (mainCamera) mainCamera->SetCameraFocus(target, offset, speedFilter);
}

void CameraManager::MoveCameraToPositionWithSpeed(Vec3Int cell, float speed, Curve curve) {
  mainCamera->MoveCameraToPositionWithSpeed(mapNavigationService->CellCenterToWorld(cell), speed, std::move(curve));
}

void CameraManager::MoveCameraToPositionInTimeSeconds(Vec3Int cell, float seconds, Curve curve) {
  mainCamera->MoveCameraToPositionInTime(mapNavigationService->CellCenterToWorld(cell), seconds, std::move(curve));
}

void CameraManager::StopShiftCameraInDirection() {
  if (mainCamera) mainCamera->StopShiftCameraInDirection();
}

void CameraManager::Shake(float seconds, Vec2 strength, int vibration, float randomness, bool fadeOut) {
  mainCamera->Shake(seconds, strength, vibration, randomness, fadeOut);
}

CameraManager::Zoom CameraManager::SetCameraZoomInTime(float size, float seconds, Curve curve) {
  return mainCamera->SetCameraZoomInTime(size, seconds, std::move(curve));
}

CameraManager::Zoom CameraManager::SetCameraZoomWithSpeed(float size, float speed, Curve curve) {
  return mainCamera->SetCameraZoomWithSpeed(size, speed, std::move(curve));
}

void CameraManager::StopCameraZoom() {
  if (mainCamera) mainCamera->StopCameraZoom();
}

}  // namespace lumora
