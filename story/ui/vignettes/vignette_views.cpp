/*
 * Holds the animator states that report the end of a vignette's animation, and the reward list
 * that can delay that report. The list locks the state, adds its rows at intervals and unlocks it.
 * A state that ends while locked remembers this and calls back on unlocking.
 */
#include "story/ui/vignettes/vignette_views.h"

#include "base/log.h"
#include "base/zembla_logger.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "story/ui/panels/screen_effects.h"

namespace lumora {

void VignetteStateComplete::Init(Callback callback) {
  isCompleted = shouldBeCompletedOnUnlock = false;
  // An empty callback becomes one that does nothing, so an empty onComplete in Complete means that
  // Init was not called. The lock is left as it is.
  onComplete = callback ? std::move(callback) : [] {};
}

void VignetteStateComplete::Update(Animator& animator, const StateInfo& state, int) {
  if (state.time >= 1) Complete(&animator);
}

void VignetteStateComplete::Unlock() {
  isLocked = false;
  // Calls back only if the state ended during the lock; otherwise Update does so later.
  if (std::exchange(shouldBeCompletedOnUnlock, false)) ForceComplete();
}

void VignetteStateComplete::Complete(const Animator* animator) {
  if (isCompleted) return;
  if (onComplete && isLocked) {
    shouldBeCompletedOnUnlock = true;
  } else if (onComplete) {
    isCompleted = true;
    // The callback is taken out and isCompleted set before it runs, so it may call Init for
    // another round.
    std::exchange(onComplete, {})();
  } else if (animator) {
    const Object* const parent = animator->Owner().Parent();
    ZemblaLogger::LogError("can't call onComplete for state " + TypeName(typeid(*this)) +
                           " because callback is null for sceneobject " + (parent ? parent->name : ""));
  }
}

void VignetteReward::Describe(Fields& fields) {
  fields("RewardImage", RewardImage);
  fields("AmountText", AmountText);
  fields("AmountIncrementDuration", AmountIncrementDuration);
  fields("AmountIncrementDelay", AmountIncrementDelay);
}

void VignetteReward::Init(const SpriteAndAmount& reward) {
  RewardImage->sprite = reward.Sprite;
  Run([this, amount = reward.Amount]() -> Routine {
    // Cuts off fractions: an amount of 7 shows +3 at half time, and +7 only at the very end.
    const auto show = [&](double done) { AmountText->text = '+' + std::to_string(static_cast<int>(done * amount)); };
    show(0);
    co_await Seconds(AmountIncrementDelay);
    co_await Progress(GetWorld().clock, AmountIncrementDuration, show);
  });
}

void VignetteRewardView::Describe(Fields& fields) {
  fields("rewardTemplate", rewardTemplate);
  fields("rewardParent", rewardParent);
  fields("rewardSpawnInterval", rewardSpawnInterval);
  fields("minimumAmountToShow", minimumAmountToShow);
}

void VignetteRewardView::Created() {
  if (!rewardTemplate) log::Error("Template is null!");
}

void VignetteRewardView::Init(const VignetteViewData& data, VignetteStateComplete* stateToLock) {
  const auto* const given = dynamic_cast<const VignetteRewardViewData*>(&data);
  if (!given) return ZemblaLogger::LogError("Invalid view data");
  if (!rewardTemplate) return;
  // Without a state the rows still come, but nothing waits for them.
  stateToLock ? stateToLock->Lock() : log::Warning("Exit state is null!");
  Run([this, stateToLock, rewards = given->Rewards]() -> Routine {
    for (const SpriteAndAmount& reward : rewards) {
      // Small rewards take no time. The interval follows every row shown, the last included, so
      // the unlocking comes one interval after it.
      if (reward.Amount < minimumAmountToShow) continue;
      Ref(GetWorld().Clone(rewardTemplate->Top(), rewardParent.Get()).Get<VignetteReward>())->Init(reward);
      co_await Seconds(rewardSpawnInterval);
    }
    if (stateToLock) stateToLock->Unlock();
  });
}

}  // namespace lumora
