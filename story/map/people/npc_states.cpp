/*
 * Does the work of idling, walking and gesturing, on data that the orders have filled in. A path
 * is used up from the front: its head is copied to targetPosition and targetObject, and a point
 * that has been reached is dropped, until the path ends or an object heads it. States are made
 * anew for each stay, so whatever must outlast one is kept in the shared context. For the main
 * character they also tell the map about changes of room and floor.
 */
#include "story/map/people/npc_states.h"

#include "engine/objects/world.h"
#include "story/groundwork/event_dispatcher.h"
#include "story/groundwork/services.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/map_object.h"
#include "story/map/people/npc_view.h"
#include "story/map/rooms/map_group.h"

namespace lumora {

// A path with points ends the gesture; an empty one leaves it alone. The reset comes first because
// it clears the targets set below, and it also clears isBodySent, so that the body is sent to the
// new head.
void NpcStateData::SetPath(NpcPath way) {
  path = std::move(way);
  ResetPosition();
  if (path.empty()) return;
  customAnimation = {};
  targetPosition = path[0].targetPoint;
  targetObject = path[0].targetObject;
}

// Of the points A, B, C it leaves B, C with B as the target; of a single point it leaves an empty
// path and no target.
void NpcStateData::ShiftPathPoint() { SetPath(path.empty() ? NpcPath() : NpcPath(path.begin() + 1, path.end())); }

// An order whose Animation is 0 ends the gesture. The path stays while its targets go, and
// NpcMoveState takes the missing targetPosition on the last leg as a sign to stop.
void NpcStateData::SetCustomAnimation(CustomAnimationOrder order) {
  customAnimation = std::move(order);
  targetObject = nullptr;
  targetPosition.reset();
}

void NpcStateData::ResetPosition() {
  MoveMultiplicator = 1;
  MovementNumber = 0;
  isBodySent = false;
  targetObject = nullptr;
  targetPosition.reset();
}

bool NpcStateData::IsAt(ObjectType type) const {
  return targetObject && targetObject->model.type == type && targetObject->model.availableForInteraction;
}

MapNavigationService& NpcContext::Map() const { return *services.MapNavigation; }

void NpcContext::SetDepth(float z) const { view.Owner().SetPosition({view.Owner().Position().XY(), z}); }

void NpcContext::UpdateOutdoorStatus() const {
  if (!model.outdoorTrigger) return;
  if (const MapGroup* room = view.Room())
    services.Dispatcher->DispatchEvent(GameEventType::PlayerChangeGroup,
                                       room->model.bIsOutside ? OutsideStatus::Outside : OutsideStatus::Inside);
}

// The main character dispatches an event only if SetMainCharacterFloorLevel returns true, and each
// activated view then checks its own visibility. Anyone else checks just their own.
void NpcContext::UpdateFloorStatus() const {
  if (!model.outdoorTrigger) return view.OnFloorStatusChanged();
  if (Map().SetMainCharacterFloorLevel(model.floorLevel))
    services.Dispatcher->DispatchEvent(GameEventType::PlayerChangeFloor, model.floorLevel);
}

void NpcBaseState::PositionUpdateHandler(Vec3 world) {
  // Room() goes by the object's position, so the old room must be asked for before the object is
  // moved.
  const MapGroup* before = npc.model.outdoorTrigger ? npc.view.Room() : nullptr;
  npc.view.Owner().SetPosition(world);
  if (npc.model.outdoorTrigger && npc.view.Room() != before) npc.UpdateOutdoorStatus();
}

namespace {

struct NpcIdleState final : NpcBaseState {
  using NpcBaseState::NpcBaseState;

  void StartState() override {
    npc.animator->SetFloat(NpcAnimator::Speed, 0);
    npc.UpdateOutdoorStatus();
    npc.UpdateFloorStatus();
  }
  bool ProcessState() override { return !data.path.empty() || data.targetObject || data.HasGesture(); }
};

// From corner to corner, until the path ends or an object heads it.
class NpcMoveState final : public NpcBaseState {
 public:
  using NpcBaseState::NpcBaseState;

  void StartState() override {
    npc.walks.StartMovement(data.MovementNumber, data.MoveMultiplicator);
    // A path of no more than a thousandth of the cell size's length counts as already walked: at a
    // length of 1.4 that is 0.0014. The body is put on the point, and the walking animation stops
    // at once.
    if (npc.body->GetPathDistance(data.path) <= npc.Map().GetCellSize().Length() / 1000) {
      if (data.targetPosition) npc.body->TeleportationToPoint(*data.targetPosition, npc.model.floorLevel);
      npc.walks.StopMovement();
    }
  }

  bool ProcessState() override {
    // One call can pass several points. When the body has come to rest at a corner, that point is
    // dropped and the body is sent to the next in the same call, which then returns false because
    // it moves again.
    while (data.HasWayAhead()) {
      // A gesture cuts only the last leg short: a door, stairs or a chair must be reached before they are used.
      if (data.path.size() > 1) data.targetPosition = data.path[0].targetPoint;
      // Empty only on the last leg, when a gesture has broken in: the body is stopped, and the
      // point is dropped as soon as it is idle.
      if (!data.targetPosition) {
        npc.body->StopMovementAndOrientation();
      } else if (!std::exchange(data.isBodySent, true)) {
        npc.body->MoveToPoint(*data.targetPosition);
      }
      // A turn that was asked for on the way is made at the end.
      if (data.path.size() > 1 ? npc.body->IsMoving() : !npc.body->IsIdle()) return false;
      data.ShiftPathPoint();
    }
    return true;
  }

  void EndState() override { npc.walks.StopMovement(); }
};

class NpcPlayCustomAnimationState final : public NpcBaseState {
 public:
  using NpcBaseState::NpcBaseState;

  void StartState() override {
    npc.UpdateOutdoorStatus();
    npc.UpdateFloorStatus();
    Play(data.customAnimation);
  }

  bool ProcessState() override {
    // The gesture was called off. The state is over only when the idle animation plays again, and
    // playing is set to 0 so that the same number, asked for meanwhile, starts afresh.
    if (!data.HasGesture()) {
      playing = 0;
      npc.gestures.StopCustomAnimation();
      return npc.gestures.IsIdleAnimationPlaying();
    }
    data.path.clear();  // a walk that this gesture has overtaken would count as under way for as long as it lasts
    // Only a different number is played anew, and not instantly. The same number ordered again
    // merely brings its new duration.
    if (data.customAnimation.Animation != playing) {
      data.customAnimation.StartInstantly = false;
      Play(data.customAnimation);
    }
    float& secondsLeft = data.customAnimation.Duration;
    // With Wait, or without a duration, the gesture lasts until another order ends it.
    if (data.customAnimation.Wait || secondsLeft <= 0) return false;
    // A duration of 1 at 0.4 seconds a frame leaves 0.6, 0.2 and then less than 0, so it ends in
    // the third frame.
    secondsLeft -= static_cast<float>(npc.view.GetWorld().clock.delta);
    if (secondsLeft > 0) return false;
    data.SetCustomAnimation({});
    return true;
  }

  void Release() override { npc.gestures.StopCustomAnimation(); }

 private:
  void Play(const CustomAnimationOrder& order) {
    playing = order.Animation;
    npc.gestures.PlayCustomAnimation(order);
  }

  int playing = 0;
};

}  // namespace

std::unique_ptr<NpcBaseState> MakeNpcState(NpcState state, NpcContext& npc) {
  switch (state) {
    case NpcState::Default:
      return std::make_unique<NpcBaseState>(npc);
    case NpcState::Idle:
      return std::make_unique<NpcIdleState>(npc);
    case NpcState::Move:
      return std::make_unique<NpcMoveState>(npc);
    case NpcState::PlayCustomAnimation:
      return std::make_unique<NpcPlayCustomAnimationState>(npc);
    default:
      return MakeNpcInteraction(state, npc);
  }
}

}  // namespace lumora
