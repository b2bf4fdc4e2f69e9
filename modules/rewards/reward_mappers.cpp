#include "modules/rewards/reward_mappers.h"

#include <algorithm>
#include <stdexcept>

#include "base/zembla_logger.h"
#include "framework/config/config_groups.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {
namespace {

std::optional<BaseQuantity> ReadQuantity(const QVConfigGroup& node) {
  if (const auto fixed = node.TryGetInt("Quantity")) return FixedQuantity{*fixed};
  const auto min = node.TryGetInt("MinQuantity"), max = node.TryGetInt("MaxQuantity");
  if (!min || !max) return {};
  if (*min > *max) throw std::runtime_error("MinQuantity is above MaxQuantity");
  return RandomQuantity{*min, *max};
}

RandomQuantity RangeOf(const BaseQuantity& quantity) {
  const auto* const fixed = std::get_if<FixedQuantity>(&quantity);
  return fixed ? RandomQuantity{fixed->Value, fixed->Value} : std::get<RandomQuantity>(quantity);
}

std::vector<BaseRewardInfo> ReadRewards(const QVConfigGroup& node) {
  std::vector<BaseRewardInfo> rewards;
  ReadEachGroup(node, [&](const QVConfigGroup& reward) {
    if (const auto info = RewardInfoMapper().Map(reward)) rewards.push_back(*info);
  });
  return rewards;
}

}  // namespace

std::shared_ptr<BaseRewardInfo> RewardInfoMapper::Map(const QVConfigGroup& node) {
  BaseRewardInfo info{.RewardId = node.Name, .Weight = node.TryGetDouble("Weight")};
  if (info.Weight && !(*info.Weight >= 0)) throw std::runtime_error("Weight is below 0");
  if (node.TryGetBool("Placeholder").value_or(false)) return std::make_shared<BaseRewardInfo>(info);

  const auto quantity = ReadQuantity(node);
  if (!quantity) {
    ZemblaLogger::LogError("RegionRewardInfoMapper:: Can't find quantity for reward.");
    return nullptr;
  }
  if (RangeOf(*quantity).MinValue < 0) throw std::runtime_error("the quantity is below 0");
  info.Quantity = *quantity;
  info.Value = node.TryGetString("Value").value_or("");
  if (node.TryGetItemId("Item")) {
    info.Kind = ItemRewardInfo{node.GetItem("Item")->Id};
  } else if (const auto chest = node.TryGetString("Chest")) {
    info.Kind = ChestRewardInfo{*chest, node.TryGetBool("IsFree").value_or(false)};
  } else if (const auto box = node.TryGetString("Lootbox")) {
    info.Kind = LootboxRewardInfo{*box};
  } else {
    ZemblaLogger::LogError("RewardInfoMapper:: Unknown reward type found.");
    return nullptr;
  }
  if (!info.As<ItemRewardInfo>() && RangeOf(*quantity).MaxValue > MostBoxes)
    throw std::runtime_error("there are more than " + std::to_string(MostBoxes) + " boxes in it");
  return std::make_shared<BaseRewardInfo>(info);
}

std::shared_ptr<RewardPoolsConfig> RewardPoolsMapper::Map(const QVConfigGroup& node) {
  const auto config = std::make_shared<RewardPoolsConfig>();
  ReadEachGroup(node, [&](const QVConfigGroup& pool) {
    auto rewards = ReadRewards(pool);
    const bool allHaveWeights =
        std::ranges::all_of(rewards, [](const BaseRewardInfo& reward) { return reward.Weight.has_value(); });
    config->Pools[pool.Name] = {!rewards.empty() && allHaveWeights, std::move(rewards)};
  });
  return config;
}

std::shared_ptr<RegionsRewardsConfig> RegionsRewardsConfigMapper::Map(const QVConfigGroup& node) {
  const auto config = std::make_shared<RegionsRewardsConfig>();
  ReadEachGroup(node, [&](const QVConfigGroup& regionNode) {
    RegionRewardsConfig region{regionNode.Name, {}};
    ReadEachGroup(regionNode, [&](const QVConfigGroup& groupNode) {
      GroupRewardsConfig group{groupNode.Name, {}};
      ReadEachGroup(groupNode, [&](const QVConfigGroup& tier) {
        group.Tiers.push_back({tier.Name, ReadRewards(tier)});
      });
      region.Groups[group.Id] = std::move(group);
    });
    config->Regions[region.Id] = std::move(region);
  });
  return config;
}

}  // namespace lumora
