#include "modules/showable_rewards/showable_rewards_manager.h"

#include "engine/objects/value_fields.h"
#include "framework/profile/merge_lists.h"

namespace lumora {

void RewardsContainer::Describe(Fields& fields) {
  fields("Id", Id);
  fields("ViewId", ViewId);
  fields("RewardsToGain", RewardsToGain);
}

void ShowableRewardsPlayerProfileEntity::Describe(Fields& fields) {
  fields("ViewId", ViewId);
  fields("RewardsQueue", RewardsQueue);
}

bool ShowableRewardsPlayerProfile::MergeKnowing(const BasePlayerProfile& other, const BasePlayerProfile& lastKnown) {
  const auto queue = [](const BasePlayerProfile& copy) -> auto& {
    return dynamic_cast<const ShowableRewardsPlayerProfile&>(copy).ShowableRewards.RewardsQueue;
  };
  return MergeLists(ShowableRewards.RewardsQueue, queue(other), &RewardsContainer::Id, queue(lastKnown));
}

std::shared_ptr<ShowableRewardsPlayerProfile> ShowableRewardsManager::Profile() {
  return playerProfileManager->GetOrEmpty<ShowableRewardsPlayerProfile>();
}

void ShowableRewardsManager::Add(const RewardsContainer& reward) {
  Profile()->ShowableRewards.RewardsQueue.push_back(reward);
  playerProfileManager->Save();
}

bool ShowableRewardsManager::Remove(const RewardsContainer& reward) {
  return std::erase_if(Profile()->ShowableRewards.RewardsQueue,
                       [&](const RewardsContainer& other) { return other.Id == reward.Id; }) > 0;
}

}  // namespace lumora
