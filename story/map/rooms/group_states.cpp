/*
 * Decides whether a room is shown, darkened or coloured for an editor. Process() lets the current
 * state take its step; once that state may end, the first successor that is ready replaces it, is
 * started and is then announced. The fade is a count of seconds from which the room's colour is
 * mixed, and the navigation service is told to refresh the room after each change.
 */
#include "story/map/rooms/group_states.h"

#include <utility>

#include "engine/objects/world.h"
#include "story/groundwork/config_service.h"
#include "story/groundwork/services.h"
#include "story/map/map_navigation.h"
#include "story/map/rooms/map_group.h"

namespace lumora {

static constexpr float RoomFadeSeconds = GroupModel::FADE_ANIMATION_DURATION_SEC;

// In the order in which they are tried.
static std::vector<GroupState> StatesAfter(GroupState state) {
  using enum GroupState;
  if (state == Editor) return {Default};
  if (state == Fade) return {Idle, Editor};
  if (state == Idle) return {Fade, Editor};
  return {Editor, Fade, Idle};
}

void MapGroupStateMachine::Process() {
  if (!Step()) return;
  // If no successor is ready, the state stays and is asked again at the next call.
  for (const GroupState next : StatesAfter(currentStateType)) {
    if (!IsReadyForActivation(next)) continue;
    const GroupState old = std::exchange(currentStateType, next);
    Start();
    return group.OnStateChangedAction.Fire(old, next);
  }
}

bool MapGroupStateMachine::IsReadyForActivation(GroupState state) const {
  if (state == GroupState::Editor) return !group.GetWorld().isPlaying;
  if (state == GroupState::Fade) return group.IsFaded();
  if (state == GroupState::Idle)
    return !group.IsFaded() && group.GetFloorLevelVisibility() == FloorLevelVisibility::Normal;
  return true;
}

void MapGroupStateMachine::Start() {
  if (currentStateType == GroupState::Default) return;
  GroupModel& model = group.model;
  const bool isIdle = currentStateType == GroupState::Idle;
  model.currentSprite = isIdle ? nullptr : EmptyTileSprite(appServices);
  if (currentStateType == GroupState::Fade) {
    // Locked one second ago, a room starts a third of the way into its 3 seconds; with a start
    // time long past it is fully dark at once.
    const double since = static_cast<double>(appServices.CurrentTimeSec()) - model.beginFadeTimeSec;
    currentFadeDuration = std::clamp(static_cast<float>(since), 0.0f, RoomFadeSeconds);
    return ShowFade();
  }
  model.currentColor = isIdle ? GameConfigModel::EMPTY_COLOR : model.debugColor;
  appServices.MapNavigation->RefreshMapGroup(group);
}

bool MapGroupStateMachine::Step() {
  switch (currentStateType) {
    case GroupState::Editor:
      if (group.model.currentColor != group.model.debugColor) Start();
      return group.GetWorld().isPlaying;
    case GroupState::Idle:
      return !IsReadyForActivation(GroupState::Idle);
    case GroupState::Fade:
      return StepFade();
    default:
      return true;
  }
}

bool MapGroupStateMachine::StepFade() {
  const auto frame = static_cast<float>(group.GetWorld().clock.delta);
  // An unlocked room stays dark until its objects are loaded.
  const bool lightens = !group.IsFaded() && (!group.ProgressModel || group.ProgressModel->ObjectsLoaded);
  const float duration = std::clamp(currentFadeDuration + (lightens ? -frame : frame), -1.0f, RoomFadeSeconds);
  // At either limit the count stops changing, and the refreshes stop with it.
  if (std::exchange(currentFadeDuration, duration) != duration) ShowFade();
  return !group.IsFaded() && duration <= 0;
}

void MapGroupStateMachine::ShowFade() {
  group.model.currentColor =
      Lerp(GameConfigModel::EMPTY_COLOR, GameConfigModel::FADE_COLOR, Clamp01(currentFadeDuration / RoomFadeSeconds));
  appServices.MapNavigation->RefreshMapGroup(group);
}

}  // namespace lumora
