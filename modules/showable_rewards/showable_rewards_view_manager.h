#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "engine/services/container.h"
#include "framework/contracts/rewards.h"
#include "framework/popups/popup.h"
#include "modules/showable_rewards/showable_rewards_manager.h"

namespace lumora {

// Shows the rewards that wait, one after the other.
class ShowableRewardsViewManager : public IShowableRewardsViewManager {
 public:
  void Inject(Injector& needs);

  void ShowReward(const std::string& rewardId, const std::string& viewId) override;
  void ShowAllAvailableRewards() override;
  void CollectReward(const RewardsContainer& reward);  // pays once, and shows the next one

 private:
  void ShowNext();

  PopupOpener popups;
  std::shared_ptr<ShowableRewardsManager> manager;
  std::shared_ptr<IRewardManager> rewardManager;
  std::shared_ptr<ISeedManager> seedManager;
  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
  // Has its popup, or waits for it, which holds this: a popup can also go with its scene, without a word.
  std::weak_ptr<const Guid> shown;
  std::vector<Guid> failed;  // have no popup: they stay for a later start, and the others need not wait for them
};

// Any popup that offers a reward; its id stands beside the reward.
class ShowableRewardPopup final : public PopupWith<RewardsContainer> {
 public:
  Ref<Object> rewardsContainer;  // for the pictures of what the pool holds

  void Collect();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Initialized() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  std::vector<Ref<Object>> pictures;
  std::shared_ptr<IRewardIconsViewManager> rewardIconsViewManager;
  std::shared_ptr<ShowableRewardsViewManager> showableRewardsViewManager;
};

}  // namespace lumora
