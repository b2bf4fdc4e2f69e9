#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/services/container.h"
#include "framework/contracts/rewards.h"
#include "modules/rewards/pool_modifier.h"
#include "modules/rewards/reward_converter.h"

namespace lumora {

// Every number that it draws has a seed of its own, made of the pool, the reward, the caller's seed and the player.
class RewardManager : public IRewardManager {
 public:
  void Inject(Injector& needs);
  RewardResults GetRewards(const std::string& poolId, int randomSeed) override;
  GrantRewardResults GetRewardsAndGain(const std::string& poolId, int randomSeed,
                                       bool shouldLockInventoryItems) override;

 private:
  using Rewards = std::vector<BaseRewardInfo>;
  RewardResults GetRandomItem(const std::string& poolId, int randomSeed, const Rewards& rewards);
  RewardResults Take(const std::string& poolId, int randomSeed, const Rewards& drawn);

  std::shared_ptr<IRepository<RewardPoolsConfig>> rewardPools;
  std::shared_ptr<IRandomManager> randomManager;
  std::shared_ptr<ISeedManager> seedManager;
  std::shared_ptr<IItemsManager> itemsManager;
  std::shared_ptr<RewardToRewardResultConverter> converter;
  std::shared_ptr<RewardPelagonFlowModifier> modifier;
};

}  // namespace lumora
