#pragma once
#include <string>
#include <vector>

#include "base/guid.h"
#include "base/ordered_map.h"
#include "framework/contracts/services.h"
#include "sdk/content/config/qv_config_group.h"
#include "sdk/content/formulas/formula_calculator.h"

// What loot boxes hold, as the node "lootboxes_config" tells it.
namespace lumora {

struct LootBoxFixedReward {
  Guid ItemId;
  int MinQuantity = 0, MaxQuantity = 0;  // both may come
};
struct LootBoxRandomReward : LootBoxFixedReward {
  float Weight = 0;
};

struct LootBoxFixedRewards {
  std::vector<LootBoxFixedReward> Rewards;
};
struct LootBoxRandomRewards {
  int RewardsQuantity = 0;     // draws
  bool DuplicateIsOk = false;  // else each reward comes once at most
  std::vector<LootBoxRandomReward> Rewards;
};
struct LootBoxRewardTier {
  LootBoxFixedRewards FixedRewards;
  LootBoxRandomRewards RandomRewards;
  QVFormulaEvaluator Formula;
};

struct LootBoxConfig {
  std::string Id, Name;
  std::vector<LootBoxRewardTier> Tiers;  // the first whose formula holds is opened
};
struct LootBoxesConfig {
  OrderedMap<std::string, LootBoxConfig> LootBoxes;
};

// What cannot be read is logged and left out: a box, a tier or a single reward.
struct LootBoxesConfigMapper : IMapper<QVConfigGroup, LootBoxesConfig> {
  std::shared_ptr<LootBoxesConfig> Map(const QVConfigGroup& node) override;
};

}  // namespace lumora
