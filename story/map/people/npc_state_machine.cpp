/*
 * Runs one person as a chain of states. Orders write a path, a target object or a gesture into the
 * data that all states share; Process lets the current state work on it and, once that state is
 * done, starts the first successor that is ready. A change goes through EndState and then
 * StartState, so the old state has let go before the new one is made. In a door or on the stairs a
 * walk is not begun at once but held back until the passage has ended.
 */
#include "story/map/people/npc_state_machine.h"

#include "base/log.h"
#include "base/zembla_logger.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/map_object.h"
#include "story/map/people/npc_view.h"
#include "story/map/rooms/map_group.h"

namespace lumora {
namespace {

// Of these the first that is ready takes over.
std::vector<NpcState> SuccessorsOf(NpcState state) {
  using enum NpcState;
  // The order is the priority. Idle stands last wherever it has rivals, because it is ready as
  // soon as the body rests and would keep the others from their turn.
  switch (state) {
    case Default:
      return {PlayCustomAnimation, Idle};
    case Idle:
      return {Move, DoorInteraction, StairsInteraction, SitInteraction, DefaultInteraction, PlayCustomAnimation};
    case Move:
      return {DoorInteraction, StairsInteraction, SitInteraction, DefaultInteraction, PlayCustomAnimation, Idle};
    default:
      return {Idle};
  }
}

bool IsLockedRoom(const MapGroup* room) { return room && room->IsChildrenMustBeLocked(); }

}  // namespace

// The state keeps a reference to npc. So npc must be declared before state, and the machine must
// stay where it was built.
NpcStateMachine::NpcStateMachine(NpcContext person)
    : npc(std::move(person)), state(MakeNpcState(NpcState::Default, npc)) {}

void NpcStateMachine::ExecuteMoveToAction(Vec2 cell, bool isInput, float multiplicator, int movementNumber) {
  if (isInput && IsLockedRoom(npc.Map().GetGroupByPosition({static_cast<int>(cell.x), static_cast<int>(cell.y)})))
    return;
  const auto setOff = [=, this] {
    npc.body->StopMovementAndOrientation();
    npc.data.SetPath(npc.body->GetHypotheticalPath(npc.Map().CellToWorldInterpolated(cell)));
    // SetPath puts the multiplier and the number back to 1 and 0, so both are written after it.
    npc.body->moveMultiplier = npc.data.MoveMultiplicator = multiplicator;
    npc.data.MovementNumber = movementNumber;
    if (npc.data.path.empty())
      ZemblaLogger::LogError(
          "[NpcStateMachine] Empty NpcPath at start MoveNPC Node! It seems Npc placed out of WalkArea or into "
          "Obstacle.");
  };
  if (IsInPassage()) {
    // There is one slot: of several walks asked for during a passage, the last one counts.
    heldBack = setOff;
  } else {
    setOff();
  }
}

void NpcStateMachine::ExecuteMoveToObjectAction(MapObject& object, bool isInput) {
  if (isInput && IsLockedRoom(npc.Map().GetGroupByPosition(object.model.cellPosition, object.model.floorLevel))) return;
  // Whoever waits for the person to stir would wait for ever.
  if (State() == NpcState::SitInteraction && npc.data.targetObject == &object)
    return npc.view.OnStateChanged.Fire(State());
  // The order may run much later, after a passage, so it holds a Ref and not a plain reference. If
  // that is empty by then, the person stops and gets no new path.
  const auto setOff = [this, goal = Ref(object)] {
    npc.body->StopMovementAndOrientation();
    if (goal) npc.data.SetPath(npc.body->GetHypotheticalPathToObject(*goal, npc.model.floorLevel));
  };
  if (IsInPassage()) {
    heldBack = setOff;
  } else {
    setOff();
  }
}

void NpcStateMachine::ExecutePlayCustomAnimation(const CustomAnimationOrder& order) {
  if (IsMoving()) log::Warning("Play custom animation during moving NPC. Moving will interrupt.");
  SetGesture(order);
}

void NpcStateMachine::SetGesture(const CustomAnimationOrder& order) {
  // IsMoving has to be asked before SetCustomAnimation drops the target object, since an open door
  // or stairs ahead are known only by it.
  if (!IsMoving()) npc.data.path.clear();  // or whoever stands before a closed door would go on through it
  npc.data.SetCustomAnimation(order);
}

void NpcStateMachine::Halt() {
  // Must come first: EndState below would otherwise set off on the very walk that is being called
  // off.
  heldBack = nullptr;
  npc.data.SetPath({});
  npc.body->StopMovementAndOrientation();
  // These three hold no walk or map object that must be ended. A gesture plays on, for an empty
  // path does not clear it.
  if (State() == NpcState::Default || State() == NpcState::Idle || State() == NpcState::PlayCustomAnimation) return;
  EndState();
  npc.animator->Play(NpcAnimator::Idle);
  StartState(NpcState::Idle);
}

// Makes at most one change a call. If no successor is ready, the state stays and is asked again
// next time.
void NpcStateMachine::Process() {
  if (!state->ProcessState()) return;
  if (IsInPassage()) {  // only its end tells what is left to do
    EndState();
    return StartState(IsReadyForActivation(NpcState::Move) ? NpcState::Move : NpcState::Idle);
  }
  for (const NpcState next : SuccessorsOf(State())) {
    if (!IsReadyForActivation(next)) continue;
    EndState();
    return StartState(next);
  }
}

void NpcStateMachine::EndState() {
  state->EndState();
  state->Release();
  // The slot is emptied before the call, so a held walk runs once. It runs after Release, when the
  // old state no longer needs the target that the new path overwrites. Process then finds a way
  // ahead and goes to Move instead of Idle.
  if (const auto order = std::exchange(heldBack, nullptr)) order();
}

void NpcStateMachine::StartState(NpcState next) {
  state = MakeNpcState(next, npc);
  currentStateType = next;
  state->StartState();
  // Fired last, so that listeners who ask State() already get the new one. They may also give
  // orders or remove the person.
  npc.view.OnStateChanged.Fire(next);
}

bool NpcStateMachine::IsReadyForActivation(NpcState next) const {
  const NpcStateData& data = npc.data;
  if (next == NpcState::Move) return data.HasWayAhead();
  if (next == NpcState::PlayCustomAnimation) return data.HasGesture();
  // A walk or a gesture may begin while the body still turns; everything below waits until it is
  // at rest.
  if (!npc.body->IsIdle()) return false;
  switch (next) {
    case NpcState::DoorInteraction:
      return data.IsAt(ObjectType::Door);
    case NpcState::StairsInteraction:
      return data.IsAt(ObjectType::Stairs);
    case NpcState::SitInteraction:
      return data.IsAt(ObjectType::Chair);
    case NpcState::DefaultInteraction:
      return data.targetObject && data.targetObject->model.IsInteractableObject();
    default:
      return true;
  }
}

bool NpcStateMachine::IsInPassage() const {
  return State() == NpcState::DoorInteraction || State() == NpcState::StairsInteraction;
}

bool NpcStateMachine::IsMoving() const {
  return npc.data.HasWayAhead() || npc.data.IsAt(ObjectType::Door) || npc.data.IsAt(ObjectType::Stairs);
}

}  // namespace lumora
