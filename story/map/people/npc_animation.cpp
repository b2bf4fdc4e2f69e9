#include "story/map/people/npc_animation.h"

#include <algorithm>

#include "engine/device/input.h"
#include "engine/objects/world.h"
#include "story/map/walking/npc_physics_controller.h"

namespace lumora {
namespace {

template <class Slot>
Slot* FreeSlot(const std::vector<Slot*>& slots) {
  const auto found = std::ranges::find(slots, false, &Slot::IsActive);
  return found == slots.end() ? nullptr : *found;
}

// Of the active ones, of which there is one at least.
template <class Slot>
Slot& OldestSlot(const std::vector<Slot*>& slots) {
  return **std::ranges::min_element(slots, {},
                                    [](Slot* slot) { return std::pair(!slot->IsActive, slot->StateEnterTime); });
}

}  // namespace

void CustomAnimationSource::Describe(Fields& fields) {
  fields("Number", Number);
  fields("Animation", Animation);
}

void MoveAnimationSource::Describe(Fields& fields) {
  fields("Name", Name);
  fields("Number", Number);
  fields("Animation", Animation);
  fields("MoveMultiplier", MoveMultiplier);
  fields("AnimationMultiplier", AnimationMultiplier);
}

// --- behaviours of states

void ClipSlotBehaviour::Enter(Animator& animator, const StateInfo&, int) {
  IsActive = true;
  StateEnterTime = animator.GetWorld().clock.now;
}

void ClipSlotBehaviour::Exit(Animator&, const StateInfo&, int) {
  IsActive = false;
  OnStateExitEvent.Fire();
}

void ClipSlotBehaviour::Describe(Fields& fields) {
  StateBehaviour::Describe(fields);
  fields("overrideKey", overrideKey);
}

void CustomAnimationBehaviour::Describe(Fields& fields) {
  ClipSlotBehaviour::Describe(fields);
  fields("stateName", stateName);
}

void AnimationStateSwitcherOnComplete::Update(Animator& animator, const StateInfo& state, int) {
  const float whole = fixedDuration ? state.length : 1;
  if (isSwitched || state.time * whole <= whole - transitionDuration) return;
  isSwitched = true;
  animator.SetInt(NpcAnimator::AnimationNumber, nextAnimationId);
}

void AnimationStateSwitcherOnComplete::Describe(Fields& fields) {
  StateBehaviour::Describe(fields);
  fields("nextAnimationId", nextAnimationId);
  fields("fixedDuration", fixedDuration);
  fields("transitionDuration", transitionDuration);
}

// --- gestures

NpcAnimationController::NpcAnimationController(Animator& animator, const std::vector<CustomAnimationSource>& sources)
    : animator(animator), slots(animator.Behaviours<CustomAnimationBehaviour>()) {
  for (const CustomAnimationSource& source : sources) AddCustomAnimation(source.Number, source.Animation);
}

void NpcAnimationController::PlayCustomAnimation(const CustomAnimationOrder& order) {
  if (next) {
    next = order;
  } else if (slots.size() < 2) {
    if (order.StartInstantly) animator->Rebind();
    animator->SetInt(NpcAnimator::AnimationNumber, order.Animation);
  } else if (const auto clip = clips.find(order.Animation); clip != clips.end() && clip->second) {
    Start(order, clip->second);
  }
}

void NpcAnimationController::Start(const CustomAnimationOrder& order, const std::shared_ptr<AnimationClip>& clip) {
  const bool wasStopped = animator->GetInt(NpcAnimator::AnimationNumber) == 0;
  animator->SetInt(NpcAnimator::AnimationNumber, order.Animation);
  const auto active = std::ranges::count(slots, true, &ClipSlotBehaviour::IsActive);
  if (active > 1) {
    next = order;
    blendEnd = OldestSlot(slots).OnStateExitEvent.On([this] {
      if (const auto waiting = std::exchange(next, std::nullopt)) PlayCustomAnimation(*waiting);
    });
    return;
  }

  CustomAnimationBehaviour& free = *FreeSlot(slots);
  for (CustomAnimationBehaviour* slot : active ? std::vector{&free} : slots) {
    animator->overrides[slot->overrideKey] = clip;
    slot->CurrentAnimation = CurrentCustomAnimation = clip->name;
  }
  animator->SetFloat(NpcAnimator::CustomAnimationSpeed, order.Speed > 0 ? order.Speed : 1);
  if (active && wasStopped && animator->NextState() && animator->State().Is(OldestSlot(slots).stateName)) {
    animator->CrossFade(free.stateName, animator->TransitionLength());
  } else if (order.StartInstantly) {
    animator->Play(free.stateName);
  } else {
    animator->SetTrigger("CustomAnimationTransition_" +
                         (order.EnterTransition.empty() ? "Default" : order.EnterTransition));
  }
}

void NpcAnimationController::StopCustomAnimation() {
  next.reset();
  if (animator) animator->SetInt(NpcAnimator::AnimationNumber, 0);
}

// --- walks

NpcMoveAnimationController::NpcMoveAnimationController(Animator& animator, NpcPhysicsController& body,
                                                       const std::vector<MoveAnimationSource>& sources)
    : animator(animator), physicsController(body), slot(animator.Behaviour<MoveAnimationBehaviour>()) {
  if (slot && !slot->overrideKey.empty())
    for (const MoveAnimationSource& source : sources) walks[source.Number] = source;
}

void NpcMoveAnimationController::StartMovement(int number, float multiplicator) {
  currentMovementNumber = number;
  const float factor = multiplicator > 0 ? multiplicator : 1;
  physicsController->moveMultiplier = factor;
  if (!walks.contains(number)) return animator->SetFloat(NpcAnimator::Speed, factor);

  const MoveAnimationSource& walk = walks.at(number);
  const auto factorOr = [&](float own) { return factor != 1 || own < 0 ? factor : own; };
  animator->overrides[slot->overrideKey] = walk.Animation;
  animator->SetFloat(NpcAnimator::MoveAnimationSpeed, factorOr(walk.AnimationMultiplier));
  animator->SetInt(NpcAnimator::MoveAnimationNumber, number);
  physicsController->moveMultiplier = factorOr(walk.MoveMultiplier);
}

void NpcMoveAnimationController::StopMovement() {
  const std::optional<int> number = std::exchange(currentMovementNumber, std::nullopt);
  if (!number) return;
  physicsController->moveMultiplier = 1;
  physicsController->StopMovementAndOrientation();
  if (!walks.contains(*number)) return animator->SetFloat(NpcAnimator::Speed, 0);
  animator->SetFloat(NpcAnimator::MoveAnimationSpeed, 1);
  animator->SetInt(NpcAnimator::MoveAnimationNumber, 0);
}

// --- the preview

void NpcController::Describe(Fields& fields) {
  fields("Animations", Animations);
  fields("npcAnimator", npcAnimator);
  fields("transitionNumber", transitionNumber);
  fields("speed", speed);
}

void NpcController::Update() {
  const float wheel = GetWorld().Use<Input>().Scroll().y;
  if (wheel == 0 || Animations.empty()) return;
  index = (index + (wheel > 0 ? 1 : Animations.size() - 1)) % Animations.size();
  Apply();
}

void NpcController::Apply() {
  const auto slots = npcAnimator->Behaviours<NpcStateBehaviour>();
  if (Animations.empty() || slots.size() < 2 || waiting) return;
  if (const NpcStateBehaviour* free = FreeSlot(slots)) {
    npcAnimator->overrides[free->overrideKey] = Animations[index];
    npcAnimator->SetTrigger("Transition" + std::to_string(transitionNumber));
    return npcAnimator->SetFloat(NpcAnimator::Speed, speed);
  }
  waiting = OldestSlot(slots).OnStateExitEvent.On([this] {
    waiting.reset();
    Apply();
  });
}

}  // namespace lumora
