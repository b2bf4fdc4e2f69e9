#pragma once
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "base/guid.h"
#include "base/ordered_map.h"

// What the configuration offers as rewards: pools that are drawn from, and the tiers of the story's regions.
namespace lumora {

struct FixedQuantity {
  int Value = 0;
};
struct RandomQuantity {
  int MinValue = 0, MaxValue = 0;  // both may come
};
using BaseQuantity = std::variant<FixedQuantity, RandomQuantity>;

constexpr int MostBoxes = 1000;  // of one reward: chests and loot boxes are handed out one by one

struct PlaceholderRewardInfo {};  // an empty place: the caller may fill it from elsewhere
struct ItemRewardInfo {
  Guid Id;
};
struct ChestRewardInfo {
  std::string Id;
  bool IsFree = false;
};
struct LootboxRewardInfo {
  std::string Id;
};

struct BaseRewardInfo {
  std::string RewardId;
  std::optional<double> Weight;  // without one it is never picked by chance
  std::string Value;             // what kind of reward it is to the player
  BaseQuantity Quantity;
  std::variant<PlaceholderRewardInfo, ItemRewardInfo, ChestRewardInfo, LootboxRewardInfo> Kind;

  template <class Info>
  const Info* As() const {
    return std::get_if<Info>(&Kind);
  }
};

struct RewardsPool {
  bool RandomWithWeights = false;  // one of them, by chance; else all
  std::vector<BaseRewardInfo> Rewards;
};
struct RewardPoolsConfig {
  OrderedMap<std::string, RewardsPool> Pools;
};

struct TierConfig {
  std::string Id;
  std::vector<BaseRewardInfo> Rewards;
};
struct GroupRewardsConfig {
  std::string Id;
  std::vector<TierConfig> Tiers;  // each is given before the next begins
};
struct RegionRewardsConfig {
  std::string Id;
  OrderedMap<std::string, GroupRewardsConfig> Groups;
};
struct RegionsRewardsConfig {
  OrderedMap<std::string, RegionRewardsConfig> Regions;
};

}  // namespace lumora
