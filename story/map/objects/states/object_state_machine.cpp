/*
 * Runs one state object at a time and decides which one follows. Requests are written into the
 * shared data; Process() lets the state work and, when it has marked its exit, takes the first
 * ready follower from the table of its kind, then clears the requests. Settle() and End() cut a
 * stay short from outside. Since listeners may end the machine in the middle of a step, the
 * methods hold on to the machine and the state and check again before going on.
 */
#include "story/map/objects/states/object_state_machine.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "story/map/objects/states/animated_states.h"
#include "story/map/objects/states/editor_states.h"
#include "story/map/objects/states/resting_states.h"
#include "story/map/objects/states/upgrade_states.h"
#include "story/map/objects/upgrade_process.h"
#include "story/map/walking/physics_object.h"

namespace lumora {

// The name of a custom animation is not cleared here, so it can wait over several steps, such as
// from Default through Idle to Animation.
void ObjectStateData::RemoveTemporaryData() {
  desireState = ObjectState::Default;
  nextUpgradeModel = nullptr;
  upgradeObjectProcess = nullptr;
  ResetAnimationRequest = false;
}

bool ObjectStateData::ReadyForUpgrade() const {
  // Asking for the look that the progress already has is no upgrade.
  return nextUpgradeModel && nextUpgradeModel->id != targetObject.ProgressModel->upgradeId;
}

bool ObjectStateData::ReadyForFade() const { return targetObject.IsUpgradableObjectFaded(); }

// One that is decided will never tell its objects to stop showing it.
bool ObjectStateData::ReadyForChangeSkin() const { return upgradeObjectProcess && !upgradeObjectProcess->IsDecided(); }

bool ObjectStateData::ReadyForHide() const { return targetObject.IsHidden() || targetObject.IsParrentGroupHidden(); }

// --- the three kinds

struct MapObjectStateMachine::Row {
  ObjectState state;
  std::shared_ptr<AbstractObjectState> (*make)(ObjectStateData&);
  std::vector<ObjectState> followers;  // the first that is ready is taken; Idle and Animation always are
};

namespace {
template <class State>
std::shared_ptr<AbstractObjectState> NewState(ObjectStateData& data) {
  return std::make_shared<State>(data);
}
}  // namespace

std::span<const MapObjectStateMachine::Row> MapObjectStateMachine::Table() const {
  using enum ObjectState;
  // The order of followers is their priority: an idle object that is both to be hidden and to be
  // upgraded goes to Hidden. As Idle is always ready, whatever stands after it in a list is not
  // reached by a step, but CanSwitchState() still counts it.
  static const Row rows[] = {
      {Idle, NewState<IdleObjectState>, {Hidden, Fade, Lock, Upgrade, Interaction, ChangeSkin, Animation}},
      {Default,
       NewState<AbstractObjectState>,
       {Editor, WrongSkinHandler, Fade, Lock, Upgrade, Interaction, Hidden, Idle, Animation}},
      {Editor, NewState<EditorObjectState>, {Default}},
      {Upgrade, NewState<UpgradeObjectCommonState>, {Hidden, Idle}},
      {Interaction, NewState<InteractionObjectState>, {Idle}},
      {Fade, NewState<FadeObjectCommonState>, {Hidden, Lock, Upgrade, Interaction, Idle}},
      {Lock, NewState<LockObjectState>, {Hidden, Fade, Upgrade, Interaction, Idle}},
      {ChangeSkin, NewState<ChangeSkinCommonState>, {Upgrade, Hidden, Idle}},
      {Hidden, NewState<HiddenObjectState>, {ChangeSkin, Upgrade, Idle, Fade, Lock}},
      {Animation, NewState<AnimationObjectState>, {Idle}},
      {WrongSkinHandler, NewState<WrongSkinState>, {}}};
  return rows;
}

std::span<const MapObjectStateMachine::Row> MapObject3DStateMachine::Table() const {
  using enum ObjectState;
  // Built on the first call and shared by all 3D machines, so nothing in it may depend on this one
  // object.
  static const std::vector<Row> rows = [this] {
    std::vector<Row> own = {{Upgrade, NewState<Upgrade3DObjectState>, {Hidden, Idle}},
                            {Interaction, NewState<InteractionObject3DState>, {Idle}},
                            {ChangeSkin, NewState<ChangeSkinObject3DState>, {Upgrade, Hidden, Idle}},
                            {Animation, NewState<Animation3DObjectState>, {ChangeSkin, Idle}}};
    // Own rows win, and the base fills in the rest: 4 own and 7 copied rows make 11.
    for (const Row& row : MapObjectStateMachine::Table())
      if (!std::ranges::count(own, row.state, &Row::state)) own.push_back(row);
    return own;
  }();
  return rows;
}

std::span<const MapObjectStateMachine::Row> MapModifierStateMachine::Table() const {
  using enum ObjectState;
  // Interaction, Animation and Lock have no row here, so they must not appear among the followers,
  // as RowOf() could not find them.
  static const Row rows[] = {{Idle, NewState<IdleModifierState>, {Hidden, Fade, Upgrade, ChangeSkin}},
                             {Default, NewState<AbstractObjectState>, {Editor, WrongSkinHandler, Fade, Upgrade, Idle}},
                             {Editor, NewState<EditorModifierState>, {Default}},
                             {Upgrade, NewState<UpgradeObjectCommonState>, {Idle}},
                             {Fade, NewState<FadeObjectCommonState>, {Hidden, Idle, Upgrade}},
                             {ChangeSkin, NewState<ChangeSkinCommonState>, {Upgrade, Idle}},
                             {Hidden, NewState<HiddenObjectState>, {ChangeSkin, Upgrade, Idle, Fade}},
                             {WrongSkinHandler, NewState<WrongSkinState>, {}}};
  return rows;
}

bool MapObjectStateMachine::IsReadyForActivation(ObjectState state) const {
  const UpgradableMapObject& object = stateData.targetObject;
  switch (state) {
    case ObjectState::Editor:
      return !object.GetWorld().isPlaying;
    case ObjectState::Upgrade:
      return stateData.ReadyForUpgrade();
    case ObjectState::Interaction:  // never in place of a choice: the chosen look would be lost
      return object.model.availableForInteraction && stateData.ReadyForInteraction() && !stateData.ReadyForChangeSkin();
    case ObjectState::Fade:
      return stateData.ReadyForFade();
    case ObjectState::Lock:
      return object.IsUpgradableObjectLocked();
    case ObjectState::ChangeSkin:
      return stateData.ReadyForChangeSkin();
    case ObjectState::Hidden:
      return stateData.ReadyForHide();
    case ObjectState::WrongSkinHandler:
      return !object.GetUpgradeModelById(object.ProgressModel->upgradeId);
    default:
      return true;
  }
}

// --- stepping

MapObjectStateMachine::MapObjectStateMachine(UpgradableMapObject& object, PhysicsObject* obstacle)
    : stateData{object, object.GetView(), obstacle} {
  // Steps may come before Initialize(); Process() returns while there is no handler.
  SetProcessingIsActive(true);
}

std::string MapObjectStateMachine::Group() const { return std::string(ShortName(TypeName(typeid(*this)))); }

const MapObjectStateMachine::Row& MapObjectStateMachine::RowOf(ObjectState state) const {
  // The result is used unchecked, so the state must have a row in this kind's table.
  return *std::ranges::find(Table(), state, &Row::state);
}

void MapObjectStateMachine::Initialize() { Enter(ObjectState::Default); }

void MapObjectStateMachine::Enter(ObjectState state) {
  currentStateType = state;
  // The local copy keeps the state alive if a listener destroys the machine during StartState().
  // The type is set before that, so requests made there are judged by the new state's followers.
  const auto entered = handler = RowOf(state).make(stateData);
  entered->StartState();
}

// Listeners may activate the object anew or destroy it at any point, which ends this machine.
void MapObjectStateMachine::SwitchTo(ObjectState state) {
  // The handler is null during EndState(), so a nested End() does not end the same state twice.
  if (const auto left = std::exchange(handler, nullptr)) left->EndState();
  // EndState() may have led to Destroy(), and then no new state may begin.
  if (!ProcessingIsActive()) return;
  Enter(state);
  OnStateChangedAction.Fire(state);
}

void MapObjectStateMachine::Process() {
  // Keeps the machine alive to the end of the step. It must be owned by a shared_ptr, or this
  // throws.
  const auto self = shared_from_this();
  const auto current = handler;
  if (!current) return;
  stateData.view.ProcessView();
  current->ProcessState();
  // If the state was replaced or ended during its own step, its mark no longer counts.
  if (current == handler && current->IsReadyForExit()) {
    const auto& followers = RowOf(currentStateType).followers;
    const auto next = std::ranges::find_if(followers, [&](ObjectState state) { return IsReadyForActivation(state); });
    // With no ready follower the state stays, as WrongSkinHandler does with its empty list.
    if (next != followers.end()) SwitchTo(*next);
  }
  stateData.RemoveTemporaryData();
}

void MapObjectStateMachine::Settle() {
  using enum ObjectState;
  const auto self = shared_from_this();
  // Default has not chosen yet and a posted upgrade is still waiting, so one ordinary step deals
  // with them first.
  if (currentStateType == Default || stateData.ReadyForUpgrade()) Process();
  const ObjectState state = currentStateType;
  // These are cut short without asking the followers. Fade is cut when the room is open and the
  // effect is just running out; in a locked room it stays, and its followers have no ChangeSkin.
  // If the step above ended the machine, SwitchTo() enters nothing.
  if (state == Interaction || state == Animation || state == Upgrade || state == ChangeSkin ||
      (state == Fade && !stateData.ReadyForFade()))
    SwitchTo(stateData.ReadyForHide() ? Hidden : Idle);
}

void MapObjectStateMachine::End() {
  const auto self = shared_from_this();
  const auto left = handler;
  // The machine is shut down first, so whatever EndState() sets off finds it already ended; the
  // local copy keeps the state for that call.
  Destroy();
  if (left) left->EndState();
}

void MapObjectStateMachine::Destroy() {
  handler = nullptr;
  stateData.RemoveTemporaryData();
  SetProcessingIsActive(false);
}

// --- requests

bool MapObjectStateMachine::CanSwitchState(ObjectState state) const {
  // Tells what the table permits, not whether the state is ready now.
  return std::ranges::count(RowOf(currentStateType).followers, state);
}

bool MapObjectStateMachine::Request(ObjectState state, bool isAllowed) {
  isAllowed = isAllowed || CanSwitchState(state);
  // A later request in the same step replaces the earlier one.
  if (isAllowed) stateData.desireState = state;
  return isAllowed;
}

bool MapObjectStateMachine::ExecuteInteract() {
  // Interaction does not follow itself in the table, so a repeated request is let through here; it
  // is what turns a closing back.
  return Request(ObjectState::Interaction, currentStateType == ObjectState::Interaction);
}

bool MapObjectStateMachine::StopInteract() { return Request(ObjectState::Idle, false); }

bool MapObjectStateMachine::ExecuteAnimation(const std::string& name) {
  // A name other than the waiting one is accepted at once. The same name, still waiting, passes
  // when Animation is among the followers. Once played the name is empty, so it can be asked for
  // again.
  if (!Request(ObjectState::Animation, stateData.desireCustomAnimation != name)) return false;
  stateData.desireCustomAnimation = name;
  return true;
}

bool MapObjectStateMachine::ResetAnimation() {
  // The assignment is meant: it sets the flag and gives true, and is skipped in other states.
  return currentStateType == ObjectState::Animation && (stateData.ResetAnimationRequest = true);
}

bool MapObjectStateMachine::ExecuteChangeSkin(std::shared_ptr<UpgradeObjectProcess> process) {
  if (CanSwitchState(ObjectState::ChangeSkin)) {
    stateData.upgradeObjectProcess = std::move(process);
    return true;
  }
  const MapObjectModel& model = stateData.targetObject.model;
  ZemblaLogger::LogError("<b><color=yellow>Warning : </color></b>ExecuteChangeSkin process was failed: object" +
                         model.name + " [" + model.cellPosition.Text() + "]  current State " +
                         NameOfKind(currentStateType));
  return false;
}

void MapObjectStateMachine::CompleteCurrentState() {
  // This is just a mark for the next step; a state that sets it anew in ProcessState(), as Idle
  // does, overrides it.
  if (handler) handler->MarkExit(true);
}

}  // namespace lumora
