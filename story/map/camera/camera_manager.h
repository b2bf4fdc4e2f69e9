#pragma once
#include <memory>
#include <optional>

#include "story/map/camera/camera_controller.h"

namespace lumora {

class MapNavigationService;

// The map's camera as a service: CameraController tells what each call does. Moves go to the centre of a cell.
class CameraManager {
 public:
  using Zoom = CameraController::Zoom;
  // Without a CameraController in the scene calls throw, but for those that end something.
  CameraManager(World& world, std::shared_ptr<MapNavigationService> navigation);

  CameraController& Controller() const { return *mainCamera; }
  Object& CameraTransform() const { return mainCamera->Owner(); }
  bool UseCameraBounds() const { return mainCamera->UseCameraBounds; }
  void SetUseCameraBounds(bool on);  // the map may be gone
  Vec3 ScreenToWorldPoint(Vec2 screen) const;
  Vec2 WorldToScreenPoint(Vec3 world) const;
  std::optional<Rect> PlaceOnScreen(const Object& thing) const;  // around all that is drawn of it

  // --- place
  Vec3 GetCameraPosition() const { return CameraTransform().Position(); }
  void SetCameraPosition(Vec3 position) { mainCamera->SetCameraPosition(position); }
  void SetCameraFocus(Object* target, Vec2 offset, float speedFilter);
  bool IsCameraInFocus() const { return mainCamera->IsFocus(); }
  void MoveCameraToPositionWithSpeed(Vec3Int cell, float speed, Curve curve = {});
  void MoveCameraToPositionInTimeSeconds(Vec3Int cell, float seconds, Curve curve = {});
  void ShiftCamera(Vec2 viewportDelta) { mainCamera->AttemptToShift(viewportDelta); }
  void ShiftCameraInDirection(Vec2 direction, float speed) { mainCamera->AttemptToShiftInDirection(direction, speed); }
  void StopShiftCameraInDirection();
  void Shake(float seconds, Vec2 strength, int vibration, float randomness, bool fadeOut);

  // --- zoom
  float GetCameraOrthographicSize() const { return mainCamera->CameraOrthographicSize(); }
  void SetCameraOrthographicSize(float size) { mainCamera->SetCameraOrthographicSize(size); }
  Zoom SetCameraZoomInTime(float size, float seconds, Curve curve = {});
  Zoom SetCameraZoomWithSpeed(float size, float speed, Curve curve = {});
  void StopCameraZoom();
  bool WrongCameraZoomRoutine(Zoom zoom) const { return mainCamera->WrongCameraZoomRoutine(zoom); }
  bool CheckCameraZoomTarget(float size) const { return std::abs(GetCameraOrthographicSize() - size) < 0.1f; }
  float CalculateZoom(float percent) const { return defaultCameraZoom * (1 + percent / 100); }  // of the first size

 private:
  const Ref<CameraController> mainCamera;
  const std::shared_ptr<MapNavigationService> mapNavigationService;
  const float defaultCameraZoom;
};

}  // namespace lumora
