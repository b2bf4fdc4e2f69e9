#include "story/map/camera/game_input.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "engine/device/input.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderers.h"
#include "engine/geometry/collider.h"
#include "engine/objects/world.h"
#include "framework/views/ui_utils.h"
#include "story/groundwork/game_config.h"
#include "story/groundwork/services.h"
#include "story/map/camera/camera_manager.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/states/object_state_machine.h"
#include "story/map/objects/upgradable_map_object.h"
#include "story/map/objects/views/base_object_view.h"
#include "story/map/upgrade_service.h"

namespace lumora {

static constexpr float LeastDrag = 0.05f;  // of the view
static constexpr long LongPressSeconds = 2;

void GameInputController::Initialize(IServices& services) { appService = &services; }

World& GameInputController::GetWorld() const { return appService->Camera->Controller().GetWorld(); }

Vec2 GameInputController::ToViewport(Vec2 screen) const {
  const Rect view = appService->Camera->Controller().GetCamera().PixelRect();
  return (screen - view.Min()) * Vec2{1 / view.width, 1 / view.height};
}

void GameInputController::ProcessInput() {
  if (!appService) return;
  const Input& input = GetWorld().Use<Input>();
  const std::vector<Touch>& touches = input.Touches();
  if (touches.empty()) inputIsBlocked = false;
  if (touches.size() == 1 && touches[0].phase == TouchPhase::Began)
    inputIsBlocked = UIUtils::IsPointerOverUIObject(GetWorld(), true);
  if (inputIsBlocked || !appService->Input->IsInputActive()) {
    press.reset();
    zoomStartDistance.reset();
    multiTouchIsActive = false;
    return;
  }

  Zoom(input);
  const bool wasMultiTouch = std::exchange(multiTouchIsActive, touches.size() > 1);
  if (touches.size() != 1) return press.reset();
  if (!wasMultiTouch) return Follow(touches[0]);
  if (touches[0].phase < TouchPhase::Ended) BeginPress(touches[0].position);
}

void GameInputController::Zoom(const Input& input) {
  CameraController& camera = appService->Camera->Controller();
  if (const float wheel = input.Scroll().y; wheel != 0 && !UIUtils::IsPointerOverUIObject(GetWorld(), true))
    camera.OnMouseZoom(static_cast<int>(std::copysign(std::ceil(std::abs(wheel)), -wheel)),
                       ToViewport(input.Position()));

  if (input.Touches().size() != 2) return zoomStartDistance.reset();
  const Vec2 first = input.Touches()[0].position, second = input.Touches()[1].position;
  const float distance = (first - second).Length();
  if (!zoomStartDistance) {
    zoomStartDistance = distance;
    return camera.OnTouchZoomStarted();
  }
  camera.OnTouchZoomAdvanced(distance > 0 ? *zoomStartDistance / distance : 1, ToViewport((first + second) / 2));
}

void GameInputController::Follow(const Touch& touch) {
  if (touch.phase == TouchPhase::Began) return BeginPress(touch.position);
  if (!press) return;
  Drag(touch.position);
  if (touch.phase < TouchPhase::Ended) return;
  const Press ended = *std::exchange(press, std::nullopt);
  if (touch.phase == TouchPhase::Cancelled) return;
  Fling(ended);
  if (!ended.onWidget && !UIUtils::IsPointerOverUIObject(GetWorld())) Click(ended, touch.position);
}

void GameInputController::BeginPress(Vec2 at) {
  const Clock& clock = GetWorld().clock;
  press = {at, at, static_cast<long>(clock.real), at, at, clock.now, UIUtils::IsPointerOverUIObject(GetWorld())};
  appService->Camera->StopShiftCameraInDirection();
}

void GameInputController::Drag(Vec2 to) {
  appService->Camera->ShiftCamera(ToViewport(to) - ToViewport(std::exchange(press->last, to)));

  const Vec2 stretch = press->flingLast - press->flingOrigin, step = to - press->flingLast;
  if (stretch.Length() >= 1) {
    if (step.Length() < 1) return;
    if (Dot(stretch.Normalized(), step.Normalized()) <= std::cos(45 * DegreesToRadians)) {
      press->flingOrigin = to;
      press->flingOriginTime = GetWorld().clock.now;
    }
  }
  press->flingLast = to;
}

void GameInputController::Fling(const Press& ended) {
  const Vec2 way = ToViewport(ended.flingLast) - ToViewport(ended.flingOrigin);
  if (way.Length() < LeastDrag) return;
  const auto seconds = static_cast<float>(GetWorld().clock.now - ended.flingOriginTime);
  appService->Camera->ShiftCameraInDirection(way.Normalized(), seconds > 0 ? way.Length() / seconds : 0);
}

void GameInputController::Click(const Press& ended, Vec2 at) {
  if ((ToViewport(at) - ToViewport(ended.began)).Length() > LeastDrag) return;
  const Vec3 world = appService->Camera->ScreenToWorldPoint(at).XY();
  UpgradableMapObject* object = ObjectAt(world);
  if (static_cast<long>(GetWorld().clock.real) - ended.beganSecond < LongPressSeconds) {
    object && object->model.IsInteractableObject() ? OnObjectClick.Fire(*object) : OnWorldClick.Fire(world);
  } else if (object) {
    if (object->TryChangeSkin(appService->UpgradeService->CreateChangeSkinProcess(object->model.id)))
      object->StateMachine()->CompleteCurrentState();  // else a floor would not show what is browsed
  }
}

// Greater for what is painted later. Objects of one order sort by the middle of their footprint.
static std::tuple<int, int, float> PaintingRank(UpgradableMapObject& object, const MapNavigationService& navigation) {
  const Vec3 middle = object.model.cellPosition.ToVec3() + object.model.GetFlippedSize().ToVec3() / 2;
  const BaseObjectView& view = object.GetView();
  return {view.GetSortingLayerID().Rank(), view.GetSortingOrderOnLayer(),
          -navigation.CellToWorldInterpolated(middle).y};
}

// False for what is hidden, and for furniture below a roof.
static bool IsSeen(const UpgradableMapObject& object) {
  return std::ranges::any_of(object.Owner().All<Renderer>(), [](const Renderer* picture) {
    return picture->IsWorking() && picture->Bounds().width > 0;
  });
}

UpgradableMapObject* GameInputController::ObjectAt(Vec3 world) const {
  const MapNavigationService& navigation = *appService->MapNavigation;
  UpgradableMapObject* front = nullptr;
  for (const Collider* area : Pick(GetWorld(), world.XY(), GameConfigModel::HIT_AREA_LAYER_MASK_NAME)) {
    const Object* parent = area->Owner().Parent();
    auto* object = parent ? parent->Get<UpgradableMapObject>() : nullptr;
    if (!object || !object->AppServices() || !IsSeen(*object)) continue;
    if (!front || PaintingRank(*object, navigation) > PaintingRank(*front, navigation)) front = object;
  }
  if (front) return front;
  const Vec3Int cell = navigation.WorldToCell(world);
  auto* const there = navigation.GetUpgradableObjectByPosition(cell, navigation.GetHighestFloorLevel(cell));
  return there && IsSeen(*there) ? there : nullptr;
}

}  // namespace lumora
