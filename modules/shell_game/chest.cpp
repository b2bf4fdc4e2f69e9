/*
 * Runs a single chest: its place and swaps, its lid, its reward and the player's touch on it. Init
 * has to come before Start, because Start asks the reward whether it is empty. A touch goes
 * through the checks of OnTouchDown, is told through Clicked and then starts an animation, whose
 * end is told through ClickedAnimationFinished. Update moves the chest only while a swap is under
 * way. The animator's state hooks carry the ends of animations back, so CheckContent insists on
 * them.
 */
#include "modules/shell_game/chest.h"

#include <algorithm>

#include "base/log.h"
#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "engine/widgets/pointer.h"

namespace lumora::shell_game {
namespace {

// The trigger leads into the state, and its end leads out of it.
bool GoesThrough(const Animator* animator, AnimatorId trigger, AnimatorId state) {
  // An animator without a controller counts as not going through the state.
  if (!animator || !animator->controller) return false;
  const auto& parameters = animator->controller->parameters;
  for (const AnimatorController::Layer& layer : animator->controller->layers) {
    const auto leadsIn = [&](const AnimatorController::Transition& way) {
      return layer.states[way.to].name == state && std::ranges::any_of(way.when, [&](const auto& condition) {
               return parameters[condition.parameter].name == trigger;
             });
    };
    // The way out must have no condition, so that the state is left without another trigger, and
    // it must start at this very state.
    const auto leadsOut = [&](const AnimatorController::Transition& way) {
      return way.when.empty() && way.from && layer.states[*way.from].name == state;
    };
    // Both ways have to be in the same layer, since state indices belong to their layer.
    if (std::ranges::any_of(layer.transitions, leadsIn) && std::ranges::any_of(layer.transitions, leadsOut))
      return true;
  }
  return false;
}

}  // namespace

// --- swaps

Vec3 SwapOperation::Advance(float seconds, const ShuffleAnimationSettings& settings) {
  // The share of the way grows by elapsed time over duration: 0.1 seconds of 0.5 add 0.2. It stops
  // at 1, and a duration of 0 arrives at once without a division.
  share = duration > 0 ? std::min(share + seconds / duration, 1.0f) : 1;
  const Vec3 back = (startPosition - targetPosition).Normalized();
  // This is at right angles to the way on the ground. From (0, 0, 0) to (2, 0, 0), back is (-1, 0,
  // 0) and beside is (0, 0, 1); for the chest coming the other way it is (0, 0, -1), so two chests
  // pass each other on opposite sides.
  const Vec3 beside(back.z, 0, -back.x);
  // The curve should be 0 at share 1, as the chest stays where the last step puts it.
  return Lerp(startPosition, targetPosition, share) + beside * (settings.AnimationCurve.At(share) * settings.Magnitude);
}

// --- the reward in it

void RewardSceneObject::Init(std::shared_ptr<IShellGameReward> shown) {
  reward = std::move(shown);
  // Until the first change of visibility only emptiness counts, so a reward lies in the closed
  // chest already. Later the model also follows IsVisible, and an empty reward never shows it.
  model->SetActive(!reward->IsEmpty());
  Keep(reward->IsVisibleChanged.On([this] { model->SetActive(reward->IsVisible() && !reward->IsEmpty()); }));
}

void RewardSceneObject::CheckContent(ContentCheck& check) const {
  if (!model) check.Refuse(*this, "a model is needed");
}

// --- chest

void Chest::Describe(Fields& fields) {
  fields("animator", animator);
  fields("RewardObject", rewardObject);
  fields("collider", collider);
}

void Chest::Inject(Injector& needs) {
  needs(animationSettings);
  needs(game);
  needs(input);
  needs(camera);
}

void Chest::CheckContent(ContentCheck& check) const {
  if (!collider || !rewardObject) check.Refuse(*this, "a collider and a RewardObject are needed");
  for (const char* label : {"chest_closed", "click_empty_chest", "click_chest_with_prize"})
    if (!TellsItsEnd(animator.Get(), label, label))
      check.Refuse(*this, std::string("its animator needs a state \"") + label +
                              "\" with an OnStateCompleteBehaviour of that label");
  for (const auto& [trigger, state] : {std::pair("close_chest", "chest_closed"),
                                       {"click_empty_chest", "click_empty_chest"},
                                       {"click_chest_with_prize", "click_chest_with_prize"}})
    if (!GoesThrough(animator.Get(), trigger, state))
      check.Refuse(*this,
                   std::string("the trigger \"") + trigger + "\" must lead its animator through \"" + state + '"');
}

// Logs an error and returns null where the hook is missing, so callers have to test the result.
OnStateCompleteBehaviour* Chest::FindHook(const char* label) const {
  auto* const hook = animator ? animator->Behaviour<OnStateCompleteBehaviour>(label) : nullptr;
  if (!hook) log::Error("Missing required state behaviour!");
  return hook;
}

void Chest::Start() {
  if (!collider) log::Error("Collider is not selected!");
  touches = input->TouchDown.On([this](const Touch& touch) { OnTouchDown(touch); });
  if (animator) animator->SetBool("has_reward", HasReward());
  // Closed is fired each time the state completes, and RewardsManager waits for it before the
  // shuffle can begin.
  if (auto* const hook = FindHook("chest_closed"))
    closes = hook->OnComplete.On([this](const StateInfo&) { Closed.Fire(*this); });
}

void Chest::Init(Object& container, std::shared_ptr<IShellGameReward> content) {
  if (!animator) log::Error("Animator not found");
  Owner().SetParent(&container);
  reward = std::move(content);
  rewardObject->Init(reward);
}

// --- movement

void Chest::SetPosition(Vec3 position) {
  // A swap left running would overwrite the new position in the next Update.
  swap.reset();
  Owner().SetPosition(position);
}

// Both ends of the way are fixed now. Two chests trade places if both are told to swap before
// either one moves. A new swap replaces a running one and sets out from where the chest is.
void Chest::SwapWith(const IChest& other, float seconds) { swap.emplace(Position(), other.Position(), seconds); }

void Chest::Update() {
  if (!swap) return;
  // The position is set before the swap is dropped, so the final step at share 1 still reaches the
  // chest.
  Owner().SetPosition(swap->Advance(static_cast<float>(GetWorld().clock.delta), *animationSettings));
  if (swap->IsFinished()) swap.reset();
}

// --- the lid

void Chest::Open() {
  // Only marks the chest and shows its reward; the lid is moved by PlayClick. From here on Close
  // leaves the chest alone and further touches are ignored.
  isOpened = true;
  reward->Show();
}

void Chest::Close() {
  if (!isOpened) animator->SetTrigger("close_chest");
}

void Chest::OnTouchDown(const Touch& touch) {
  if (isOpened || !touch.WentDown() || game->State() != State::WaitForInput || !game->CanSelectChest()) return;
  const std::vector<Collider*> hits = Pick(*camera, touch.position);
  // The chest's own collider has to be the first hit, so a touch that meets another one first is
  // not taken.
  if (hits.empty() || hits.front() != collider.Get()) return;
  if (!GetWorld().Use<Ui>().HitsAt(touch.position).empty()) return;  // a popup lies over it
  // Listeners come first: the rules open the chest and count the pick before its animation starts,
  // so the end of the animation finds the counts up to date.
  Clicked.Fire(*this);
  PlayClick(HasReward() ? "click_chest_with_prize" : "click_empty_chest");
}

void Chest::PlayClick(const char* label) {
  animator->SetTrigger(label);
  if (auto* const hook = FindHook(label)) {
    clickEnds = hook->OnComplete.On([this](const StateInfo&) {
      // Ended before the event is fired, so one click reports one end even if the state completes
      // again.
      clickEnds.End();
      ClickedAnimationFinished.Fire(*this);
    });
  }
}

// Runs more than once for a chest, as the generator, Destroy and Destroyed all lead here.
void Chest::Reset() {
  touches.End();
  closes.End();
  clickEnds.End();
  Clicked.RemoveAll();
}

void Chest::Destroy() {
  Reset();
  GetWorld().Destroy(Owner());
}

}  // namespace lumora::shell_game
