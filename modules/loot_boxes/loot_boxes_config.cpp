/*
 * Turns the loot box node of the config into typed boxes, tiers and rewards. Reading is nested:
 * each ReadEachGroup handles one level, and a value that breaks a rule throws, which costs the
 * innermost group being read and leaves its neighbours in place. What passes here is what the
 * manager relies on when it rolls amounts and sums up weights.
 */
#include "modules/loot_boxes/loot_boxes_config.h"

#include <algorithm>
#include <stdexcept>

#include "framework/config/config_groups.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {
namespace {

template <class Reward>
Reward ReadLoot(const QVConfigGroup& node) {
  Reward reward;
  reward.ItemId = node.GetItem("Item")->Id;
  reward.MinQuantity = node.GetInt("MinQuantity");
  reward.MaxQuantity = node.GetInt("MaxQuantity");
  // Equal bounds are fine and give a fixed amount. 3 to 2 would leave an empty range to roll in.
  if (reward.MinQuantity > reward.MaxQuantity) throw std::runtime_error("MinQuantity is above MaxQuantity");
  if constexpr (std::same_as<Reward, LootBoxRandomReward>) {
    reward.Weight = static_cast<float>(node.GetDouble("Weight"));
    // Put as a negation so that NaN is refused too. A weight of 0 passes.
    if (!(reward.Weight >= 0)) throw std::runtime_error("Weight is below 0");
  }
  return reward;
}

template <class Reward>
std::vector<Reward> ReadAllLoot(const QVConfigGroup& node) {
  std::vector<Reward> rewards;
  ReadEachGroup(node, [&](const QVConfigGroup& reward) { rewards.push_back(ReadLoot<Reward>(reward)); });
  return rewards;
}

LootBoxRandomRewards ReadRandomLoot(const QVConfigGroup& node) {
  constexpr int MostDraws = 1000;  // nothing else ends them where rewards repeat
  const int draws = node.GetInt("RewardsQuantity");
  const bool repeats = node.GetBool("DuplicatesIsOk");
  // Without repeats the pool runs empty by itself, so a larger number is merely cut to the limit
  // below. A negative one stays and means no draws.
  if (repeats && draws > MostDraws) throw std::runtime_error("RewardsQuantity is above " + std::to_string(MostDraws));
  return {std::min(draws, MostDraws), repeats, ReadAllLoot<LootBoxRandomReward>(node.GetNode("Pool"))};
}

}  // namespace

std::shared_ptr<LootBoxesConfig> LootBoxesConfigMapper::Map(const QVConfigGroup& node) {
  const auto config = std::make_shared<LootBoxesConfig>();
  ReadEachGroup(node, [&](const QVConfigGroup& box) {
    // The group's own name becomes the id that boxes are looked up by. The field "Name" inside it
    // is a separate text.
    LootBoxConfig read{box.Name, box.GetString("Name"), {}};
    ReadEachGroup(box.GetNode("Tiers"), [&](const QVConfigGroup& tier) {
      read.Tiers.push_back({{ReadAllLoot<LootBoxFixedReward>(tier.GetNode("Fixed"))},
                            ReadRandomLoot(tier.GetNode("Random")),
                            tier.GetFormulaEvaluator("Formula")});
    });
    // Stored only once the tiers are read, so a box that throws on the way leaves no half-filled
    // entry.
    config->LootBoxes[box.Name] = std::move(read);
  });
  return config;
}

}  // namespace lumora
