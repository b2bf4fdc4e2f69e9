#include "modules/rewards/reward_manager.h"

#include <algorithm>

#include "base/zembla_logger.h"

namespace lumora {

void RewardManager::Inject(Injector& needs) {
  needs(rewardPools);
  needs(randomManager);
  needs(seedManager);
  needs(itemsManager);
  needs(converter);
  needs(modifier);
}

RewardResults RewardManager::GetRewards(const std::string& poolId, int randomSeed) {
  const auto config = rewardPools->GetFromRoot();
  const RewardsPool* pool = config ? config->Pools.Find(poolId) : nullptr;
  if (!pool) {
    if (!poolId.empty()) ZemblaLogger::LogError("There is no pool of rewards \"{0}\"", {poolId});
    return {};
  }
  const Rewards rewards = modifier->ModifyRewardsList(poolId, pool->Rewards);
  return pool->RandomWithWeights ? GetRandomItem(poolId, randomSeed, rewards) : Take(poolId, randomSeed, rewards);
}

RewardResults RewardManager::GetRandomItem(const std::string& poolId, int randomSeed, const Rewards& rewards) {
  double total = 0;
  for (const BaseRewardInfo& reward : rewards) total += reward.Weight.value_or(0);
  const int pickSeed = seedManager->Generate(poolId + std::to_string(randomSeed));
  const double roll = randomManager->Next(0, total, pickSeed);
  double sum = 0;
  const auto picked = std::ranges::find_if(
      rewards, [&](const BaseRewardInfo& reward) { return reward.Weight && roll <= (sum += *reward.Weight); });
  return picked == rewards.end() ? RewardResults() : Take(poolId, randomSeed, {*picked});
}

RewardResults RewardManager::Take(const std::string& poolId, int randomSeed, const Rewards& drawn) {
  RewardResults results;
  for (const BaseRewardInfo& reward : drawn) {
    const int rewardSeed = seedManager->Generate(poolId + reward.RewardId + std::to_string(randomSeed));
    converter->ConvertRewardAndAddToList(rewardSeed, reward, results);
  }
  modifier->OnGrant(poolId, drawn);
  return results;
}

GrantRewardResults RewardManager::GetRewardsAndGain(const std::string& poolId, int randomSeed,
                                                    bool shouldLockInventoryItems) {
  GrantRewardResults granted{.RewardResults = GetRewards(poolId, randomSeed)};
  for (const auto& result : granted.RewardResults)
    if (const auto* item = dynamic_cast<const ItemRewardResult*>(result.get()))
      granted.GrantedItems.push_back({item->Id, item->Amount});
  if (!granted.GrantedItems.empty())
    granted.Transaction = itemsManager->GrantItems(granted.GrantedItems, "", shouldLockInventoryItems);
  return granted;
}

}  // namespace lumora
