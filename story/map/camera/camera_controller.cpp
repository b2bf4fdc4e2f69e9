/*
 * Moves and zooms a map's camera from several sources: the player's drags, flings and zooms, a
 * followed object, and the story's timed moves. They all end in PlaceAt, which keeps the wanted
 * place in destinationPoint beside the object's own position, so that a shake can move the object
 * without disturbing the rest. Update advances the default position, following, zoom and fling;
 * LateUpdate applies the hard and soft bounds, but leaves the camera alone while it follows or
 * makes a story move. Longer moves and zooms run as routines, whose handles let a new one replace
 * the old.
 */
#include "story/map/camera/camera_controller.h"

#include "engine/assets/content_check.h"
#include "engine/device/input.h"
#include "engine/draw/camera.h"
#include "engine/objects/world.h"
#include "engine/tiles/tile_map.h"
#include "story/map/layers/sprite_layers.h"

namespace lumora {

void CameraController::Describe(Fields& fields) {
  fields("hardBoundsMin", hardBoundsMin);
  fields("hardBoundsMax", hardBoundsMax);
  fields("softBoundsMin", softBoundsMin);
  fields("softBoundsMax", softBoundsMax);
  fields("hasSky", hasSky);
  fields("softBoundsMovementSpeed", softBoundsMovementSpeed);
  fields("minZoomValue", minZoomValue);
  fields("maxZoomValue", maxZoomValue);
  fields("minBounceBackZoomValue", minBounceBackZoomValue);
  fields("maxBounceBackZoomValue", maxBounceBackZoomValue);
  fields("mouseZoomStep", mouseZoomStep);
  fields("shiftInDirectionDampingSpeed", shiftInDirectionDampingSpeed);
  fields("useDefaultCameraPosition", useDefaultCameraPosition);
  fields("defaultCameraPosition", defaultCameraPosition);
  fields("currentCamera", currentCamera);
  fields("Tilemap", Tilemap);
  fields("UseCameraBounds", UseCameraBounds);
}

void CameraController::CheckContent(ContentCheck& check) const {
  if (!currentCamera && !Owner().Get<Camera>()) check.Refuse(*this, "it has no camera");
  if (!Tilemap) return;
  constexpr float tablet = 0.75f;
  // The hard bounds must hold the widest view the player can stretch to, while the soft ones need
  // only hold maxZoomValue, since a wider zoom bounces back to that.
  const float widest = std::max(maxZoomValue, maxBounceBackZoomValue);
  if (!CameraBounds(*Tilemap, hardBoundsMin, hardBoundsMax, widest, tablet).HasRoom())
    check.Refuse(*this, "the widest zoom sees more than the hard bounds");
  if (!CameraBounds(*Tilemap, softBoundsMin, softBoundsMax, maxZoomValue, tablet).HasRoom())
    check.Refuse(*this, "\"maxZoomValue\" sees more than the soft bounds");
}

// Both targets start from what the camera shows now. Otherwise ApproachZoom would begin by
// shrinking the view towards 0.
void CameraController::Created() {
  destinationPoint = Owner().Position().XY();
  cameraZoomDestination = CameraOrthographicSize();
}

// Each step starts from the place the one before it left, so their movements add up within the
// frame.
void CameraController::Update() {
  TakeDefaultPosition();
  Follow();
  ApproachZoom();
  Glide();
}

Camera& CameraController::GetCamera() const {
  return currentCamera ? *currentCamera : *Ref<Camera>(Owner().Get<Camera>());
}
void CameraController::SetCurrentCamera(Camera& camera) { currentCamera = camera; }
float CameraController::GetCameraScreenWidth() const { return GetCameraScreenHeight() * GetCamera().Aspect(); }

// --- bounds

bool CameraController::FindTilemap() {
  // A map found through the floor is remembered in Tilemap, so the search is repeated only until
  // it succeeds.
  if (!Tilemap)
    if (const auto* ground = GetWorld().First<FloorLayerController>()) Tilemap = ground->GetTileMap();
  return static_cast<bool>(Tilemap);
}

std::optional<CameraBounds> CameraController::BoundsOf(Vec3Int min, Vec3Int max) {
  // Equal corners on either axis mean that no cells were set. The bounds are computed on each
  // call, as they depend on the current zoom and aspect.
  if (min.x == max.x || min.y == max.y || !FindTilemap()) return std::nullopt;
  return CameraBounds(*Tilemap, min, max, CameraOrthographicSize(), GetCamera().Aspect(), hasSky);
}
std::optional<CameraBounds> CameraController::HardBounds() { return BoundsOf(hardBoundsMin, hardBoundsMax); }
std::optional<CameraBounds> CameraController::SoftBounds() { return BoundsOf(softBoundsMin, softBoundsMax); }

void CameraController::LateUpdate() {
  constexpr float tolerance = 0.001f;
  if (!UseCameraBounds || target || IsMoving()) return;

  if (const auto hard = HardBounds()) {
    // Leaving the hard bounds is corrected at once and ends the fling, which would otherwise push
    // against the edge in the frames that follow.
    if (const Vec2 within = hard->Nearest(Place()); (within - Place()).Length() > tolerance) {
      PlaceAt(within);
      fling.reset();
    }
  }
  const Input& input = GetWorld().Use<Input>();
  // The drift into the soft bounds waits until the fling is over and nothing is pressed, so that
  // it does not pull against the player's hand.
  if (fling || input.IsDown() || !input.Touches().empty()) return;
  if (const auto soft = SoftBounds()) {
    const Vec2 back = soft->Nearest(Place()) - Place();
    // The division by the distance makes the speed constant: at speed 6, a frame of 0.02 and 3
    // units beyond, the share is 0.04, a step of 0.12 units. The cap at 1 prevents overshooting.
    if (const float beyond = back.Length(); beyond > tolerance)
      PlaceAt(Place() + back * std::min(1.0f, FrameTime() * softBoundsMovementSpeed / beyond));
  }
}

// --- place

float CameraController::FrameTime() const { return static_cast<float>(GetWorld().clock.delta); }

void CameraController::PlaceAt(Vec2 place) {
  destinationPoint = place;
  Owner().SetPosition({place, Owner().Position().z});
}

void CameraController::SetCameraPosition(Vec3 position) { PlaceAt(position.XY()); }

void CameraController::TakeDefaultPosition() {
  // A default position is taken once, then again only if its value changes. Without a tile map it
  // is not marked as taken, so the next frame tries again.
  if (!useDefaultCameraPosition || lastDefaultPosition == defaultCameraPosition || !FindTilemap()) return;
  lastDefaultPosition = defaultCameraPosition;
  SetCameraPosition(Tilemap->CellToWorld(defaultCameraPosition));
}

void CameraController::SetCameraFocus(Object* followed, Vec2 offset, float speedFilter) {
  StopShiftCameraInDirection();
  target = followed;
  cameraOffset = offset;
  cameraSpeedFilter = speedFilter;
}

void CameraController::Follow() {
  // Covers a share of the remaining way per frame: a filter of 5 and a frame of 0.02 give a tenth.
  // The clamp keeps a long frame from passing the target.
  if (target) PlaceAt(Lerp(Place(), target->Position().XY() + cameraOffset, Clamp01(cameraSpeedFilter * FrameTime())));
}

void CameraController::AttemptToShift(Vec2 viewportDelta) {
  // The delta is a part of the view, so at size 5 a drag of 0.1 upwards moves the camera 1 unit
  // down, and the ground stays under the finger.
  PlaceAt(Place() - viewportDelta * Vec2{GetCameraScreenWidth(), GetCameraScreenHeight()});
}

void CameraController::AttemptToShiftInDirection(Vec2 direction, float speed) {
  speed = std::min(speed, shiftInDirectionMaxSpeed);
  const float units = (direction * Vec2{GetCameraScreenWidth(), GetCameraScreenHeight()}).Length() * speed;
  // A faster fling also lasts longer: with the default limits, speed 2 is half of 4 and gives 0.8
  // seconds, midway between 0.2 and 1.4.
  fling = {-direction * units, GetWorld().clock.now,
           Lerp(minShiftInDirectionDuration, maxShiftInDirectionDuration, speed / shiftInDirectionMaxSpeed)};
}

void CameraController::Glide() {
  if (!fling) return;
  const float share = static_cast<float>(GetWorld().clock.now - fling->start) / fling->duration;
  if (share >= 1) return fling.reset();
  // Damping is the part of the velocity taken away. Without a curve of at least two keys it equals
  // the elapsed share, so the fling slows evenly to a stand.
  const float damping = shiftInDirectionDampingSpeed.keys.size() > 1 ? shiftInDirectionDampingSpeed.At(share) : share;
  PlaceAt(destinationPoint + fling->velocity * ((1 - damping) * FrameTime()));
}

// A running zoom is not stopped here; that is for StopCameraZoom.
void CameraController::StopShiftCameraInDirection() {
  fling.reset();
  guide.Stop();
  cameraMover.Stop();
}

bool CameraController::IsTaken() const {
  return IsMoving() || IsFocus() || zoomRoutine.IsRunning() || guide.IsRunning();
}

void CameraController::BringInto(const Rect& part, const Rect& subject, float seconds) {
  if (IsTaken()) return;
  const auto way = [](float low, float high, float from, float to) {
    // Gives the smallest shift that puts one span inside the other. For a part from 0 to 100 and a
    // subject from 120 to 150 the limits are -120 and -50, so it answers -50. If the subject is
    // the larger, the limits swap, hence the min and max.
    return std::clamp(0.0f, std::min(from - low, to - high), std::max(from - low, to - high));
  };
  const Vec2 least = subject.Min(), most = subject.Max(), low = part.Min(), high = part.Max();
  const Vec2 pixels{way(least.x, most.x, low.x, high.x), way(least.y, most.y, low.y, high.y)};
  const float pixel = GetCameraScreenHeight() / GetCamera().PixelRect().height;
  Vec2 place = Place() - pixels * pixel;
  // The goal is brought within the soft bounds beforehand, so that the camera does not drift back
  // after arriving.
  if (const auto soft = UseCameraBounds ? SoftBounds() : std::nullopt) place = soft->Nearest(place);
  if ((place - Place()).Length() < pixel) return;
  guide = Run([=, this] { return GlideTo(place, seconds); });
}

Routine CameraController::GlideTo(Vec2 place, float seconds) {
  const Vec2 from = Place();
  for (float time = FrameTime(); time < seconds; time += FrameTime()) {
    const float share = time / seconds;
    PlaceAt(Lerp(from, place, share * share * (3 - 2 * share)));
    const Vec2 left = Place();
    co_await NextFrame();
    // The comparison is exact, so even a correction by the bounds ends the glide.
    if (Place() != left) co_return;  // somebody else has the camera
  }
  PlaceAt(place);
}

void CameraController::Shake(float seconds, Vec2 strength, int vibration, float randomness, bool fadeOut) {
  if (auto* shake = Owner().Get<CameraShake>()) shake->Shake(seconds, strength, vibration, randomness, fadeOut);
}

void CameraShake::Shake(float seconds, Vec2 strength, int vibratio, float randomness, bool fadeOut) {
  // The running shake is brought to its end first, so that two never work on the same object.
  last.Kill(/*complete*/ true);
  last = tween::ShakePosition(Owner(), {seconds, strength, vibratio, randomness, /*fadesOut*/ true, /*snaps*/ fadeOut});
}

// --- the story's moves and zooms

CameraController::Show CameraController::StartMove(Vec3 position) {
  target = nullptr;
  cameraMover.Stop();
  guide.Stop();
  // The start is captured once, so `share` always refers to the whole way. At 1 the goal itself is
  // used, free of rounding.
  return [this, from = Place(), to = position.XY()](float share) { PlaceAt(share == 1 ? to : Lerp(from, to, share)); };
}

CameraController::Show CameraController::StartZoom(float size) {
  zoomRoutine.Stop();
  // A bounce still pending from the player's zoom would otherwise pull the story's zoom back into
  // the player's range.
  bounceBackZoomActivationTime.reset();
  return [this, from = CameraOrthographicSize(), size](float share) {
    SetCameraOrthographicSize(share == 1 ? size : Lerp(from, size, share));
  };
}

// With 0 seconds the loop is skipped, which also avoids the division, and the goal is shown at
// once. The last call shows 1 even if the curve ends elsewhere.
Routine CameraController::InTime(Show show, float seconds, Curve curve) {
  for (float time = 0; time < seconds; time += FrameTime()) {
    show(curve.keys.empty() ? time / seconds : curve.At(time / seconds));
    co_await NextFrame();
  }
  show(1);
}

Routine CameraController::WithSpeed(Show show, float distance, float speed, Curve curve) {
  constexpr float slowest = 0.05f;  // a curve that begins at 0 would never get going
  for (float share = 0; distance > 0 && speed > 0;) {
    // The share grows by the distance covered: 10 units at speed 5 and frames of 0.02 add 0.01
    // each, so the way takes 2 seconds. A curve scales the speed, not the place.
    share += FrameTime() * speed * (curve.keys.empty() ? 1 : std::max(curve.At(share), slowest)) / distance;
    if (share >= 1) break;
    show(share);
    co_await NextFrame();
  }
  show(1);
}

void CameraController::MoveCameraToPositionWithSpeed(Vec3 position, float speed, Curve curve) {
  const Show show = StartMove(position);
  cameraMover = Run([=, this] { return WithSpeed(show, (position.XY() - Place()).Length(), speed, curve); });
}

void CameraController::MoveCameraToPositionInTime(Vec3 position, float seconds, Curve curve) {
  const Show show = StartMove(position);
  cameraMover = Run([=, this] { return InTime(show, seconds, curve); });
}

CameraController::Zoom CameraController::SetCameraZoomInTime(float size, float seconds, Curve curve) {
  const Show show = StartZoom(size);
  zoomRoutine = Run([=, this] { return InTime(show, seconds, curve); });
  // The new number makes WrongCameraZoomRoutine true for holders of an older one, even while this
  // zoom runs.
  return ++lastZoom;
}

CameraController::Zoom CameraController::SetCameraZoomWithSpeed(float size, float speed, Curve curve) {
  const Show show = StartZoom(size);
  zoomRoutine = Run([=, this] { return WithSpeed(show, std::abs(size - CameraOrthographicSize()), speed, curve); });
  return ++lastZoom;
}

// --- the player's zoom

float CameraController::CameraOrthographicSize() const { return GetCamera().orthographicSize; }
void CameraController::SetCameraOrthographicSize(float size) {
  // Size and goal change together, so ApproachZoom sees no difference and leaves a zoom set here
  // alone, even outside the player's range.
  GetCamera().orthographicSize = cameraZoomDestination = size;
}

void CameraController::OnMouseZoom(int steps, Vec2 viewportFocus) {
  ZoomByHand(CameraOrthographicSize() + mouseZoomStep * static_cast<float>(steps), viewportFocus);
}

void CameraController::OnTouchZoomAdvanced(float strength, Vec2 viewportFocus) {
  // The strength applies to the size at the start of the pinch, not to the last frame's, so
  // OnTouchZoomStarted must come first.
  ZoomByHand(startZoom * strength, viewportFocus);
}

void CameraController::ZoomByHand(float size, Vec2 viewportFocus) {
  size =
      std::clamp(size, std::min(minZoomValue, minBounceBackZoomValue), std::max(maxZoomValue, maxBounceBackZoomValue));
  zoomFocusPosition = viewportFocus;
  cameraZoomDestination = size;
  ApplyZoom(size);
  // Beyond the normal range each further zoom puts the bounce off again, so it begins only after
  // 0.1 seconds without one.
  if (size < minZoomValue || size > maxZoomValue)
    bounceBackZoomActivationTime = GetWorld().clock.now + BOUNCE_BACK_ZOOM_DELAY;
}

void CameraController::ApplyZoom(float size) {
  Camera& camera = GetCamera();
  const Vec3 before = camera.ViewportToWorld(zoomFocusPosition);
  camera.orthographicSize = size;
  // Moves the camera by what the focus point slipped, so the same ground stays under it. From size
  // 5 to 4 with the focus at the top edge, that point drops by 1 and the camera rises by 1.
  PlaceAt(Place() - (camera.ViewportToWorld(zoomFocusPosition) - before).XY());
}

void CameraController::ApproachZoom() {
  if (bounceBackZoomActivationTime && GetWorld().clock.now >= *bounceBackZoomActivationTime) {
    bounceBackZoomActivationTime.reset();
    cameraZoomDestination = std::clamp(cameraZoomDestination, minZoomValue, maxZoomValue);
  }
  const float size = CameraOrthographicSize();
  if (size == cameraZoomDestination) return;
  // Each frame covers only a part of the gap and would never quite close it, so the last 0.01 is
  // taken in one step.
  const bool isThere = std::abs(size - cameraZoomDestination) < 0.01f;
  ApplyZoom(isThere ? cameraZoomDestination : Lerp(size, cameraZoomDestination, FrameTime()));
}

}  // namespace lumora
