/*
 * The states in which an object waits: idle, hidden, faded, locked or with an unknown saved look.
 * Starting one sets up the view and, for some, the obstacle and the hit area. The steps then
 * compare the shared data with what the state stands for and mark the exit when they no longer
 * agree.
 */
#include "story/map/objects/states/resting_states.h"

#include <algorithm>

#include "sdk/whole/qv_api.h"
#include "story/map/objects/object_parts.h"

namespace lumora {

void IdleObjectState::StartState() {
  AbstractObjectState::StartState();
  EnableWalkAreaCollider(object.model.shouldGenerateObstacle);
  view.PlayFadeEffect(0);
  view.PlayDefaultView();
  if (object.model.IsInteractableObject() && !object.model.isEditorCollider) RebuildHitArea();
  const auto saved = object.ProgressModel->animationState;
  // Shows a saved animation again, unless a requested one is about to take its place.
  if (saved && saved->StateName != 0 && !data.ReadyForAnimation()) view.SetAnimationState(*saved);
}

void IdleObjectState::ProcessState() {
  // Needs a reason to leave, because Animation, the last follower of Idle, is always ready and
  // would be entered in every step.
  MarkExit(data.ReadyForUpgrade() || data.ReadyForFade() || data.ReadyForChangeSkin() || data.ReadyForInteraction() ||
           data.ReadyForHide() || data.ReadyForAnimation());
}

void IdleModifierState::StartState() {
  AbstractObjectState::StartState();
  view.PlayTileMap();
}

void IdleModifierState::ProcessState() {
  if (data.ReadyForUpgrade() || data.ReadyForFade() || data.ReadyForHide()) MarkExit(true);
}

void HiddenObjectState::StartState() {
  AbstractObjectState::StartState();
  EnableWalkAreaCollider(false);
  view.StopAnimation();
  view.HideView(true);
  // A later Idle builds the hit area again if the object needs one.
  if (auto* hitArea = object.Owner().Get<MapObjectHitArea>()) hitArea->DestroyHitArea();
}

void HiddenObjectState::ProcessState() {
  // A choice or an upgrade ends the stay even while the object should be hidden; both stand before
  // Idle among the followers.
  MarkExit(!data.ReadyForHide() || data.ReadyForChangeSkin() || data.ReadyForUpgrade());
}

void HiddenObjectState::EndState() {
  view.HideView(false);
  EnableWalkAreaCollider(true);
}

void FadeObjectCommonState::StartState() {
  AbstractObjectState::StartState();
  view.PlayDefaultView();
  view.PlayFadeEffect(1);
}

void FadeObjectCommonState::ProcessState() {
  if (data.ReadyForHide()) return MarkExit(true);
  const bool isFaded = data.ReadyForFade();
  // Grows while the room is locked and shrinks afterwards. With half of Duration left, the effect
  // is played at 0.5; once the value rests at a bound, it is not played again.
  const float left = std::clamp(fadeDuration + (isFaded ? FrameTime() : -FrameTime()), -1.0f, Duration);
  if (std::exchange(fadeDuration, left) != left) view.PlayFadeEffect(left / Duration);

  if (isFaded) {
    cachedState = ObjectState::Default;
  } else {
    if (data.desireState != ObjectState::Default) cachedState = data.desireState;
    // A step clears its requests, so the last one made while the fade runs out is posted again
    // each time. An interaction asked for halfway is thus still there when the exit comes. Fading
    // again forgets it.
    data.desireState = cachedState;
  }
  MarkExit(!isFaded && left <= 0);
}

void FadeObjectCommonState::EndState() {
  view.StopFadeEffect();
  object.UpdateBorderValue();
}

void LockObjectState::StartState() {
  AbstractObjectState::StartState();
  view.PlayDefaultView();
}

void WrongSkinState::StartState() {
  // Must come before the base StartState(), which shows upgradeModel. If nothing is found, the
  // current look stays.
  if (auto* closest = object.GetClosestUpgradeToLevel(object.ProgressModel->upgradeLevel, QVApi::UserId()))
    upgradeModel = closest;
  AbstractObjectState::StartState();
  EnableWalkAreaCollider(object.model.shouldGenerateObstacle);
  view.PlayDefaultView();
}

}  // namespace lumora
