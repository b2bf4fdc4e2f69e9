#pragma once
#include <functional>
#include <optional>

#include "engine/geometry/curve.h"
#include "engine/objects/object.h"
#include "engine/time/tween.h"
#include "story/map/camera/camera_bounds.h"

namespace lumora {

class Camera;
class TileMap;

// Moves and zooms the camera of a map, for the player and for the story. It keeps its z. Sizes are orthographic sizes;
// a curve without keys is none.
class CameraController final : public Component {
 public:
  // --- set by the scene
  Vec3Int hardBoundsMin, hardBoundsMax;  // cells that the view never leaves
  Vec3Int softBoundsMin, softBoundsMax;  // and those that it drifts back into when it is let go
  bool hasSky = false;                   // above the far corner, see CameraBounds
  float softBoundsMovementSpeed = 6;
  float minZoomValue = 4, maxZoomValue = 18;
  float minBounceBackZoomValue = 2, maxBounceBackZoomValue = 20;  // as far as the player can stretch them
  float mouseZoomStep = 0.1f;
  float minShiftInDirectionDuration = 0.2f, maxShiftInDirectionDuration = 1.4f, shiftInDirectionMaxSpeed = 4;
  Curve shiftInDirectionDampingSpeed;
  bool useDefaultCameraPosition = true;
  Vec3Int defaultCameraPosition;
  Ref<TileMap> Tilemap;  // else that of a floor's ground; with one, the content check sees whether the zoom fits
  bool UseCameraBounds = true;

  Camera& GetCamera() const;
  void SetCurrentCamera(Camera& camera);
  float GetCameraScreenHeight() const { return 2 * CameraOrthographicSize(); }
  float GetCameraScreenWidth() const;
  std::optional<CameraBounds> HardBounds();  // none without a tile map or without cells
  std::optional<CameraBounds> SoftBounds();

  // --- place
  void SetCameraPosition(Vec3 position);
  void SetCameraFocus(Object* target, Vec2 offset, float speedFilter);  // null ends it, and so does a move
  bool IsFocus() const { return static_cast<bool>(target); }
  void MoveCameraToPositionWithSpeed(Vec3 position, float speed, Curve curve = {});  // in place of a running one
  void MoveCameraToPositionInTime(Vec3 position, float seconds, Curve curve = {});
  bool IsMoving() const { return cameraMover.IsRunning(); }             // by one of these two
  void AttemptToShift(Vec2 viewportDelta);                              // a drag
  void AttemptToShiftInDirection(Vec2 viewportDirection, float speed);  // a fling, in views a second
  void StopShiftCameraInDirection();                                    // ends a move, too
  bool IsTaken() const;                                                 // by a move, a zoom, a target or the next one
  // Glides the shortest way until a part of the screen holds what is at another, or is filled by it, if the camera is
  // not taken. A later move of any kind ends it.
  void BringInto(const Rect& part, const Rect& subject, float seconds = 0.6f);
  void Shake(float seconds, Vec2 strength, int vibration, float randomness, bool fadeOut);  // with a CameraShake

  // --- zoom
  using Zoom = int;  // tells one from the next; 0 is none
  float CameraOrthographicSize() const;
  void SetCameraOrthographicSize(float size);
  Zoom SetCameraZoomInTime(float size, float seconds, Curve curve = {});  // in place of a running one
  Zoom SetCameraZoomWithSpeed(float size, float speed, Curve curve = {});
  void StopCameraZoom() { zoomRoutine.Stop(); }
  bool WrongCameraZoomRoutine(Zoom zoom) const { return zoom != lastZoom || !zoomRoutine.IsRunning(); }
  void OnMouseZoom(int steps, Vec2 viewportFocus);
  void OnTouchZoomStarted() { startZoom = CameraOrthographicSize(); }
  void OnTouchZoomAdvanced(float strength, Vec2 viewportFocus);

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Created() override;
  void Update() override;
  void LateUpdate() override;

 private:
  static constexpr float BOUNCE_BACK_ZOOM_DELAY = 0.1f;
  struct Fling {
    Vec2 velocity;
    double start;
    float duration;
  };
  using Show = std::function<void(float share)>;

  Vec2 Place() const { return destinationPoint; }  // about which a shake trembles
  float FrameTime() const;
  void PlaceAt(Vec2 place);
  bool FindTilemap();
  std::optional<CameraBounds> BoundsOf(Vec3Int min, Vec3Int max);
  void TakeDefaultPosition();
  void Follow();
  void Glide();
  void ApproachZoom();
  void ApplyZoom(float size);  // about the focus
  void ZoomByHand(float size, Vec2 viewportFocus);
  Show StartMove(Vec3 position);
  Show StartZoom(float size);
  Routine InTime(Show show, float seconds, Curve curve);
  Routine WithSpeed(Show show, float distance, float speed, Curve curve);
  Routine GlideTo(Vec2 place, float seconds);

  Ref<Camera> currentCamera;
  Vec2 destinationPoint;
  std::optional<Vec3Int> lastDefaultPosition;
  std::optional<Fling> fling;
  Ref<Object> target;
  Vec2 cameraOffset;
  float cameraSpeedFilter = 0;
  float cameraZoomDestination = 0, startZoom = 0;
  Vec2 zoomFocusPosition;
  std::optional<double> bounceBackZoomActivationTime;
  Routines::Handle cameraMover, zoomRoutine, guide;
  Zoom lastZoom = 0;
};

// Beside the controller. The shake always dies away; `fadeOut` snaps it to whole units.
struct CameraShake final : Component {
  void Shake(float seconds, Vec2 strength, int vibratio, float randomness, bool fadeOut);

 private:
  Tween last;
};

}  // namespace lumora
