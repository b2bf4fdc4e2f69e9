#pragma once
#include <memory>

#include "engine/animation/animator.h"
#include "framework/contracts/story.h"

// What a vignette's template may hold.
namespace lumora {

class Image;
class Text;

// Of a state of its animator: calls back once when the state has played to its end, but not while it is locked.
class VignetteStateComplete : public StateBehaviour {
 public:
  void Init(Callback callback);
  void ForceComplete() { Complete(nullptr); }
  bool IsCompleted() const { return isCompleted; }
  void Lock() { isLocked = true; }
  void Unlock();

  void Update(Animator& animator, const StateInfo& state, int) override;

 private:
  void Complete(const Animator* animator);

  Callback onComplete;
  bool isCompleted = false, isLocked = false, shouldBeCompletedOnUnlock = false;
};
struct VignetteEntryStateComplete final : VignetteStateComplete {};
struct VignetteExitStateComplete final : VignetteStateComplete {};

struct IVignetteViewWithData : Interface {
  virtual void Init(const VignetteViewData& data, VignetteStateComplete* stateToLock) = 0;
};

// One row of rewards, which counts up to its amount.
class VignetteReward final : public Component {
 public:
  void Init(const SpriteAndAmount& reward);
  void Describe(Fields& fields) override;

 private:
  Ref<Image> RewardImage;
  Ref<Text> AmountText;
  float AmountIncrementDuration = 1, AmountIncrementDelay = 1;
};

// Lists the rewards of a VignetteRewardViewData one after the other, and holds the story up until the last is there.
class VignetteRewardView final : public Component, public IVignetteViewWithData {
 public:
  void Init(const VignetteViewData& data, VignetteStateComplete* stateToLock) override;

  void Describe(Fields& fields) override;
  void Created() override;

 private:
  std::shared_ptr<Template> rewardTemplate;
  Ref<Object> rewardParent;
  float rewardSpawnInterval = 0;
  int minimumAmountToShow = 0;
};

}  // namespace lumora
