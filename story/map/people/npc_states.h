#pragma once
#include <memory>
#include <optional>

#include "story/map/people/npc_animation.h"
#include "story/map/people/npc_model.h"
#include "story/map/walking/npc_path.h"

// What a person can be busy with. Only the state machine needs this header.
namespace lumora {

class MapNavigationService;
class NpcView;
struct IServices;
struct NpcParts;

// What a person has been asked to do. Orders write it, states work it off.
struct NpcStateData {
  NpcPath path;
  std::optional<Vec3> targetPosition;  // these two are the head of the path, unless something has broken in
  Ref<MapObject> targetObject;
  bool isBodySent = false;               // there
  CustomAnimationOrder customAnimation;  // its duration counts down
  float MoveMultiplicator = 1;
  int MovementNumber = 0;

  void SetPath(NpcPath way);  // one that leads anywhere ends the gesture
  void ShiftPathPoint();
  void SetCustomAnimation(CustomAnimationOrder order);  // the path stays
  void ResetPosition();

  bool HasWayAhead() const { return !path.empty() && !targetObject; }
  bool HasGesture() const { return customAnimation.Animation > 0; }
  bool IsAt(ObjectType type) const;  // the target object is of this type, and may be used
};

// One person, as the states see it.
struct NpcContext {
  IServices& services;
  NpcView& view;
  NpcModel& model;
  const NpcParts& parts;
  const Ref<NpcPhysicsController> body;
  const Ref<Animator> animator;
  NpcAnimationController gestures;
  NpcMoveAnimationController walks;
  NpcStateData data{};

  MapNavigationService& Map() const;
  void SetDepth(float z) const;
  // The main character tells the map in what kind of room it is, and on which floor. Others follow their floor.
  void UpdateOutdoorStatus() const;
  void UpdateFloorStatus() const;
};

// A new one is made for each stay. This one is also the state Default, which is over at once.
class NpcBaseState {
 public:
  explicit NpcBaseState(NpcContext& npc) : npc(npc), data(npc.data) {}
  virtual ~NpcBaseState() = default;

  virtual void StartState() {}
  virtual bool ProcessState() { return true; }  // once a frame, and when the body arrives; true: another may follow
  virtual void EndState() {}
  virtual void Release() {}  // lets go of objects: after its end, or in place of it when the person vanishes
  virtual void PositionUpdateHandler(Vec3 world);

 protected:
  NpcContext& npc;
  NpcStateData& data;
};

std::unique_ptr<NpcBaseState> MakeNpcState(NpcState state, NpcContext& npc);
std::unique_ptr<NpcBaseState> MakeNpcInteraction(NpcState state, NpcContext& npc);  // those with a map object

}  // namespace lumora
