/*
 * These states play an animation on request and mark their exit once it is done. The interaction
 * state keeps a queue of parts whose front is the one playing: its completion removes it and
 * starts the next, and a finished End marks the exit. The custom animation state takes a name out
 * of the shared data, plays it and leaves on completion, on another request or on a reset. The 3D
 * variants keep these flows and replace the hooks that choose, play, turn back or save.
 */
#include "story/map/objects/states/animated_states.h"

#include <algorithm>

namespace lumora {

const std::string& InteractionObjectState::NameOf(Part part) const {
  return part == Part::Start ? upgradeModel->startInteractionAnimationName : upgradeModel->endInteractionAnimationName;
}

void InteractionObjectState::StartState() {
  AbstractObjectState::StartState();
  data.desireState = ObjectState::Default;
  view.PlayMask();
  if (Has(Part::Start)) queue.push_back(Part::Start);
  PlayNext();
}

void InteractionObjectState::ProcessState() {
  const bool opens = data.ReadyForInteraction();
  // A new interaction takes back a close that was put off during the reversal.
  if (opens) closesAfterReverse = false;
  // While isReverse is set, Reverse() runs again in every step.
  if (isReverse || (opens && !queue.empty() && CanReverse(queue.front()))) Reverse();
  if (!opens && data.desireState != ObjectState::Default) Close();
}

void InteractionObjectState::Close() {
  if (isReverse) {
    // The part being turned back is still in the queue, where an End would count as a close
    // already asked for. So the close waits until Reversed() has removed it.
    closesAfterReverse = true;
  } else if (!Has(Part::End)) {
    MarkExit(true);
  } else if (!std::ranges::count(queue, Part::End)) {
    queue.push_back(Part::End);
    // A size of 1 means that nothing was playing: {} becomes {End}, which starts now. From {Start}
    // it becomes {Start, End}, and the completion of Start gets to End.
    if (queue.size() == 1) PlayNext();
  }
}

void InteractionObjectState::PlayNext() {
  completion.End();
  if (queue.empty()) return;
  completion = view.OnAnimationCompleteAction.On([this] {
    if (queue.front() == Part::End) MarkExit(true);
    queue.erase(queue.begin());
    PlayNext();
  });
  Play(queue.front());
}

void InteractionObjectState::Reverse() {
  isReverse = true;
  // With this listener left on, a completion would remove the front part that Reversed() removes
  // as well.
  completion.End();
  view.PlayReversedAnimation([this] { Reversed(); }, 0);
}

void InteractionObjectState::Reversed() {
  // Reverse() hands over a callback in every step, so this may be called again; the flag lets one
  // call through for each reversal.
  if (!std::exchange(isReverse, false)) return;
  queue.erase(queue.begin());
  PlayNext();
  if (std::exchange(closesAfterReverse, false)) Close();
}

void InteractionObject3DState::Play(Part part) {
  part == Part::Start ? view.PlayInteractionStartView() : view.PlayInteractionEndView();
}

void InteractionObject3DState::Reverse() {
  // The step calls this repeatedly, but the view must start once.
  if (std::exchange(isReverse, true)) return;
  completion = view.OnAnimationCompleteAction.On([this] { Reversed(); });
  view.PlayInteractionEndView();
}

void AnimationObjectState::StartState() {
  AbstractObjectState::StartState();
  view.PlayMask();
  PlayRequested();
}

void AnimationObjectState::ProcessState() {
  // The order counts: a name played below cancels the exit marked here, while a reset comes last
  // and ends even an animation begun in this step.
  if (data.desireState != ObjectState::Default && data.desireState != ObjectState::Animation) Stop();
  if (!data.desireCustomAnimation.empty()) PlayRequested();
  KeepPlaying();
  if (data.ResetAnimationRequest) Stop();
}

std::string AnimationObjectState::AnimationFor(const std::string& name) {
  const auto& known = upgradeModel->customAnimations;
  const auto found = std::ranges::find(known, name, &CustomAnimationModel::Name);
  return found != known.end() && upgradeModel->IsAnimationValid(found->Animation) ? found->Animation : "";
}

void AnimationObjectState::PlayRequested() {
  data.desireState = ObjectState::Default;
  // The name outlives the step, so it is taken out here; left in place, it would start the
  // animation anew in every step.
  const std::string animation = AnimationFor(std::exchange(data.desireCustomAnimation, ""));
  if (animation.empty()) return Leave();
  MarkExit(false);  // the one before may have ended in this very frame
  completion = view.OnAnimationCompleteAction.On([this] { Leave(); });
  view.PlayAnimation(0, animation, upgradeModel->customAnimationLoop);
}

void AnimationObjectState::Stop() {
  view.StopAnimation();
  Leave();
}

void AnimationObjectState::Leave() {
  completion.End();
  MarkExit(true);
}

std::string Animation3DObjectState::AnimationFor(const std::string& name) {
  // KeepPlaying() counts 2, 1, 0 and saves on reaching 0, so the first save comes at its second
  // call.
  saveFramesDelay = 2;
  return name;
}

void Animation3DObjectState::KeepPlaying() {
  if (saveFramesDelay > 0 && --saveFramesDelay == 0) SaveAnimation();
}

void Animation3DObjectState::SaveAnimation() {
  auto state = view.GetAnimationState();
  if (!state) return;
  // Until the animation has run for two lengths, it is saved again after ten more steps.
  if (state->StateNormalizedTime < 2) saveFramesDelay = 10;
  // A loop is stored at its start and a single run at its end, which is the pose to show after a
  // load.
  state->StateNormalizedTime = upgradeModel->customAnimationLoop ? 0 : 1;
  object.ProgressModel->UpdateAnimation(state);
}

void Animation3DObjectState::Leave() {
  SaveAnimation();
  AnimationObjectState::Leave();
}

void Animation3DObjectState::EndState() {
  // SwitchTo() calls this before the next state starts, so Idle does not find the old animation.
  // Destroy() skips it, and the progress then keeps the name.
  object.ProgressModel->UpdateAnimation(ObjectAnimationState());
  AnimationObjectState::EndState();
}

}  // namespace lumora
