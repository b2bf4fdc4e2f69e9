#include "modules/rewards/reward_check.h"

#include "base/text.h"
#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "framework/config/config_check.h"
#include "framework/contracts/rewards.h"
#include "modules/rewards/reward_infos.h"
#include "sdk/content/config/qv_config.h"

namespace lumora {
namespace {

constexpr const char* PoolOfMissions = "general";  // the one whose chests are handed on; other payers grant items alone

void Refuse(const std::string& path, const std::string& reason) { ZemblaLogger::LogError(path + ": " + reason); }

void CheckReward(const std::string& path, const BaseRewardInfo& reward, bool mayBeChest, ILootBoxManager& boxes) {
  const QVConfigGroup node = QVConfig::GetNode(path).value();
  for (const char* const amount : {"Quantity", "MaxQuantity"})
    if (node.TryGetVariable(amount)) ExpectAtLeast(1, node, amount);
  if (const auto* box = reward.As<LootboxRewardInfo>(); box && !boxes.TryGetLootBoxNameById(box->Id))
    Refuse(path, "there is no loot box \"" + box->Id + '"');
  if (const auto* chest = reward.As<ChestRewardInfo>()) {
    if (!mayBeChest) Refuse(path, "only missions give chests");
    if (!QVConfig::TryGetNode("chests_config.Chests." + chest->Id))
      Refuse(path, "there is no chest \"" + chest->Id + '"');
  }
}

}  // namespace

void CheckRewards(Container& module) {
  ILootBoxManager& boxes = *module.Get<ILootBoxManager>();
  const auto pools = module.Get<IRepository<RewardPoolsConfig>>()->GetFromRoot();
  const auto regions = module.Get<IRepository<RegionsRewardsConfig>>()->GetFromRoot();
  if (!pools || !regions) return;
  for (const auto& [poolId, pool] : pools->Pools)
    for (const BaseRewardInfo& reward : pool.Rewards)
      CheckReward("rewards.pools." + poolId + '.' + reward.RewardId, reward, poolId == PoolOfMissions, boxes);
  for (const auto& [regionId, region] : regions->Regions)
    for (const auto& [groupId, group] : region.Groups)
      for (const TierConfig& tier : group.Tiers)
        for (const BaseRewardInfo& reward : tier.Rewards)
          CheckReward(
              Join(std::vector{std::string("rewards.region"), regionId, groupId, tier.Id, reward.RewardId}, "."),
              reward, true, boxes);
}

}  // namespace lumora
