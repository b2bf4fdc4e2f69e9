#include "story/map/walking/npc_physics_controller.h"

#include <algorithm>
#include <cmath>

#include "engine/navigation/navigation.h"
#include "engine/objects/world.h"
#include "story/groundwork/services.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/map_object.h"
#include "story/map/walking/physics_layer.h"

namespace lumora {
namespace {

constexpr float MOVE_EPS = 1e-5f;
constexpr float TargetRadius = 2;        // around a goal, in which there must be ground
constexpr float SquaredReach = 0.1f;     // from where an object can be used
constexpr float FacingTolerance = 1;     // degrees
constexpr float LeastTurningSpeed = 10;  // degrees a second

Vec2 OnGround(Vec3 physics) { return {physics.x, physics.z}; }
float GroundDistance(Vec3 a, Vec3 b) { return (OnGround(a) - OnGround(b)).Length(); }
float Wrapped(float degrees) { return std::remainder(degrees, 360.f); }
float AtMost(float value, float size) { return std::clamp(value, -std::abs(size), std::abs(size)); }

// The map knows stairs by the way from their first point to their last, and this one may lead the other way.
MapObject* StairsBetween(const MapNavigationService& map, Vec3 a, Vec3 b) {
  const auto miss = [](MapObject* found, Vec3 start, Vec3 end) {
    const auto* stairs = dynamic_cast<const StairsObject*>(found);
    if (!stairs) return INFINITY;
    const auto [first, last] = stairs->FindFirstAndLastSplineLocalPoints();
    return (first - start).XY().Length() + (last - end).XY().Length();
  };
  MapObject *forward = map.FindClosestStairs(a, b), *backward = map.FindClosestStairs(b, a);
  return miss(forward, a, b) <= miss(backward, b, a) ? forward : backward;
}

}  // namespace

void NpcPhysicsController::Initialize(IServices& services, PhysicsLayerController& layer, NpcModel& person) {
  appServices = &services;
  physicLayer = layer;
  model = &person;
}

Vec3 NpcPhysicsController::ToPhysics(Vec3 world, FloorLevel level) const {
  return appServices->MapNavigation->ConvertPositionFromGameToPhysicsLayer(world, level);
}

// In the picture all floors share one plane, so the point may lie on another floor than the person.
Vec3 NpcPhysicsController::ToWorld(Vec3 physics) const {
  return appServices->MapNavigation->ConvertPositionFromPhysicsToGameLayer(physics, model->floorLevel).XY();
}

// --- paths

std::vector<Vec3> NpcPhysicsController::CalculatePath(Vec3 physicsTarget) const {
  Navigation& navigation = GetWorld().Use<Navigation>();
  if (!navigation.Nearest(physicsTarget, TargetRadius)) return {};
  return navigation.Path(Owner().Position(), physicsTarget).corners;
}

NpcPath NpcPhysicsController::CalculateOffMeshLinks(Vec3 physicsTarget) const {
  const MapNavigationService& map = *appServices->MapNavigation;
  const std::vector<Vec3> corners = CalculatePath(physicsTarget);
  NpcPath path;
  for (size_t i = 1; i < corners.size(); ++i) {
    const Vec3 from = ToWorld(corners[i - 1]), to = ToWorld(corners[i]);
    const bool isLevel = std::abs(corners[i].y - corners[i - 1].y) < 1;
    path.push_back({to, isLevel ? map.FindObjectOnPath(from, to, ObjectType::Door) : StairsBetween(map, from, to)});
  }
  return path;
}

NpcPath NpcPhysicsController::GetHypotheticalPath(Vec3 target) const {
  NpcPath path = CalculateOffMeshLinks(ToPhysics(target, appServices->MapNavigation->GetHighestFloorLevel(target)));
  if (GetPathDistance(path) <= MOVE_EPS) path.clear();
  return path;
}

NpcPath NpcPhysicsController::GetHypotheticalPathToObject(MapObject& object, FloorLevel from) const {
  const Vec3 target = object.GetInteractionWorldPosition(from);
  NpcPath path = CalculateOffMeshLinks(ToPhysics(target, object.GetAvailableInteractionFloorLevel(from)));
  if (path.empty()) return path;
  const Vec3 last = path.back().targetPoint;
  if (GetPathDistance(path) <= MOVE_EPS) path.clear();
  if (const Vec2 gap = (target - last).XY(); Dot(gap, gap) < SquaredReach) path.push_back({last, object});
  return path;
}

float NpcPhysicsController::GetPathDistance(const NpcPath& path) const {
  float distance = 0;
  Vec3 from = Owner().Position();
  for (const NpcPathElement& element : path) {
    const Vec3 to = ToPhysics(element.targetPoint, model->floorLevel);
    distance += GroundDistance(std::exchange(from, to), to);
  }
  return distance;
}

// --- orders

void NpcPhysicsController::MoveToPoint(Vec3 target) {
  movementList = CalculatePath(ToPhysics(target, model->floorLevel));
}

void NpcPhysicsController::MoveToPointThroughTargetPoints(Vec3 target, const std::vector<Vec3>& through,
                                                          FloorLevel targetLevel) {
  movementList = CalculatePath(ToPhysics(target, targetLevel));
  if (movementList.size() > 2) movementList = {movementList.front(), movementList.back()};
  InsertTargetPointsInPath(through);
}

// Each into the last leg that it lies beside; one that lies beside none would be a step back.
void NpcPhysicsController::InsertTargetPointsInPath(const std::vector<Vec3>& points) {
  const bool hasWay = !movementList.empty();
  for (const Vec3 world : points) {
    const Vec3 point = ToPhysics(world, model->floorLevel);
    if (!hasWay) {
      movementList.push_back(point);
      continue;
    }
    for (size_t end = movementList.size() - 1; end > 0; --end) {
      const Vec3 a = movementList[end - 1], b = movementList[end];
      if (std::max(GroundDistance(point, a), GroundDistance(point, b)) >= GroundDistance(a, b)) continue;
      movementList.insert(movementList.begin() + static_cast<ptrdiff_t>(end), point);
      break;
    }
  }
}

void NpcPhysicsController::RotateToCell(Vec2 cell, NpcTurn turn) {
  const bool isAtOnce = IsIdle() && turn.RotationMode == NpcRotationMode::Instant;
  orientationList.push_back({std::move(turn), physicLayer->CellToWorldInterpolated(cell)});
  if (isAtOnce) Turn(0);
}

void NpcPhysicsController::TeleportationToPoint(Vec3 point, FloorLevel level) {
  physicLayer = appServices->MapNavigation->GetPhysicsLayer(level);
  physicLayer->BindNpcToLayer(*this);
  Owner().SetPosition(ToPhysics(point, level));
  OnPositionUpdate.Fire(point);
}

void NpcPhysicsController::StopMovementAndOrientation() {
  movementList.clear();
  orientationList.clear();
}

// --- steps

void NpcPhysicsController::Update() {
  const auto seconds = static_cast<float>(GetWorld().clock.delta);
  Walk(seconds);
  if (IsWorking()) Turn(seconds);
}

void NpcPhysicsController::Walk(float seconds) {
  if (!IsMoving()) return;
  Vec3 at = Owner().Position();
  float stride = seconds * model->speedUnitPerSec * (moveMultiplier > 0 ? moveMultiplier : 1);
  while (IsMoving()) {
    const Vec3 way(movementList[0].x - at.x, 0, movementList[0].z - at.z);
    const float length = way.Length();
    if (length > stride + MOVE_EPS) {
      at += way * (stride / length);
      break;
    }
    at += way;
    stride -= length;
    movementList.erase(movementList.begin());
  }
  Owner().SetPosition(at);
  const bool hasArrived = !IsMoving();
  OnPositionUpdate.Fire(ToWorld(at));
  if (hasArrived) OnMoveToComplete.Fire();
}

void NpcPhysicsController::Turn(float seconds) {
  if (IsMoving()) {
    const auto ahead = std::ranges::find_if(
        movementList, [this](Vec3 point) { return GroundDistance(point, Owner().Position()) > MOVE_EPS; });
    if (ahead != movementList.end()) SetHeading(heading + AtMost(AngleTo(*ahead), seconds * model->RotationSpeed()));
  } else if (IsRotating()) {
    RotationCommandData& command = orientationList.front();
    Perform(command, seconds);
    if (std::abs(AngleTo(command.Target)) <= FacingTolerance) orientationList.erase(orientationList.begin());
  } else {
    return;
  }
  OnOrientationUpdate.Fire(heading);
}

void NpcPhysicsController::Perform(RotationCommandData& command, float seconds) {
  if (!command.StartRotation) command.StartRotation = heading;
  const float start = *command.StartRotation, left = AngleTo(command.Target), whole = Wrapped(heading + left - start);
  const auto remapped = [&](float otherwise) {
    return command.RemapCurve.keys.empty() ? otherwise : command.RemapCurve.At(command.NormalizedProgress);
  };

  if (command.RotationMode == NpcRotationMode::Instant || std::abs(whole) <= FacingTolerance)
    return SetHeading(heading + left);
  if (command.RotationMode == NpcRotationMode::SetDuration) {
    const bool isOver = command.Duration <= 0 || command.NormalizedProgress >= 1;
    SetHeading(start + whole * (isOver ? 1 : remapped(command.NormalizedProgress)));
    if (!isOver) command.NormalizedProgress += seconds / command.Duration;
    return;
  }
  // Without a least speed, a curve that begins at 0 would never let it begin.
  const float speed =
      command.RotationMode == NpcRotationMode::SetSpeed ? command.RotationSpeed : model->RotationSpeed();
  SetHeading(heading + AtMost(left, std::max(speed * remapped(1), LeastTurningSpeed) * seconds));
  command.NormalizedProgress = std::abs(Wrapped(heading - start) / whole);
}

float NpcPhysicsController::AngleTo(Vec3 physics) const {
  const Vec2 way = OnGround(physics) - OnGround(Owner().Position());
  return way.Length() <= MOVE_EPS ? 0 : Wrapped(std::atan2(way.x, way.y) / DegreesToRadians - heading);
}

void NpcPhysicsController::SetHeading(float degrees) { heading = Wrapped(degrees); }

bool NpcPhysicsController::IsRotationToMovementPointNeeded() const {
  return IsMoving() && std::abs(AngleTo(movementList[0])) > FacingTolerance;
}

void NpcPhysicsController::Destroyed() {
  movementList.clear();
  OnDestroy.Fire();
}

}  // namespace lumora
