#pragma once
#include <optional>
#include <vector>

#include "engine/geometry/curve.h"
#include "engine/objects/object.h"
#include "story/map/people/npc_model.h"
#include "story/map/walking/npc_path.h"

namespace lumora {

class PhysicsLayerController;
struct IServices;

// How to turn.
struct NpcTurn {
  NpcRotationMode RotationMode{};
  float Duration = 0;       // seconds, for SetDuration
  float RotationSpeed = 0;  // degrees a second, for SetSpeed
  Curve RemapCurve;         // over the progress from 0 to 1: the share of the turn, or a factor of the speed

  static NpcTurn Of(bool instant) { return {instant ? NpcRotationMode::Instant : NpcRotationMode::DefaultSpeed}; }
};

// A person's unseen body, which walks and turns on the physics layer of a floor and tells of every step. All points
// that it takes and gives are of the world. Turns wait until it has stopped walking.
class NpcPhysicsController final : public Component {
 public:
  void Initialize(IServices& services, PhysicsLayerController& layer, NpcModel& person);  // which outlives the body

  // --- the ways from here; empty where there is none, or nothing to walk
  NpcPath GetHypotheticalPath(Vec3 target) const;  // on the highest floor that has this point
  // Its last element has the object, if the way leads near enough.
  NpcPath GetHypotheticalPathToObject(MapObject& object, FloorLevel from) const;
  float GetPathDistance(const NpcPath& path) const;  // on the physics layer

  // --- orders
  void MoveToPoint(Vec3 target);  // on the person's floor
  void MoveToPointThroughTargetPoints(Vec3 target, const std::vector<Vec3>& through, FloorLevel targetLevel);
  void RotateToCell(Vec2 cell, NpcTurn turn);
  void TeleportationToPoint(Vec3 point, FloorLevel level);  // orders stay
  void StopMovementAndOrientation();
  float moveMultiplier = 1;  // of the person's speed; 0 or less counts as 1

  bool IsMoving() const { return !movementList.empty(); }
  bool IsRotating() const { return !orientationList.empty(); }
  bool IsIdle() const { return !IsMoving() && !IsRotating(); }
  bool IsRotationToMovementPointNeeded() const;
  float GetOrientationAngle() const { return heading; }  // degrees from the cells' y towards their x, -180 to 180

  Event<Vec3> OnPositionUpdate;
  Event<float> OnOrientationUpdate;
  Event<> OnMoveToComplete;  // at the last point of an order, which may be a corner of a longer path
  Event<> OnDestroy;

  void Update() override;
  void Destroyed() override;

 private:
  struct RotationCommandData : NpcTurn {
    Vec3 Target;
    std::optional<float> StartRotation;
    float NormalizedProgress = 0;
  };

  std::vector<Vec3> CalculatePath(Vec3 physicsTarget) const;
  NpcPath CalculateOffMeshLinks(Vec3 physicsTarget) const;
  void InsertTargetPointsInPath(const std::vector<Vec3>& points);
  void Walk(float seconds);
  void Turn(float seconds);
  void Perform(RotationCommandData& command, float seconds);
  float AngleTo(Vec3 physics) const;  // from the heading, with its sign; 0 for the body's own place
  void SetHeading(float degrees);
  Vec3 ToPhysics(Vec3 world, FloorLevel level) const;
  Vec3 ToWorld(Vec3 physics) const;

  IServices* appServices = nullptr;
  NpcModel* model = nullptr;
  Ref<PhysicsLayerController> physicLayer;
  std::vector<Vec3> movementList;  // on the physics layer, the nearest first
  std::vector<RotationCommandData> orientationList;
  float heading = 0;
};

}  // namespace lumora
