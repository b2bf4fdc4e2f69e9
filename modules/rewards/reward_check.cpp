#include "modules/rewards/reward_check.h"

#include "engine/services/container.h"
#include "framework/config/config_check.h"
#include "framework/contracts/rewards.h"
#include "sdk/content/config/qv_config.h"

namespace lumora {
namespace {

constexpr const char* PoolOfMissions = "general";  // the one whose chests are handed on; other payers grant items alone
constexpr const char* PoolOfLosers = "shell_game_lose";  // they may get nothing

void CheckReward(const QVConfigGroup& reward, bool mayBeChest, ILootBoxManager& boxes) {
  if (reward.TryGetBool("Placeholder").value_or(false)) return;
  const bool isRange = reward.TryGetVariable("MinQuantity") != nullptr;
  if (isRange) ExpectAtLeast(0, reward, "MinQuantity");
  ExpectAtLeast(1, reward, isRange ? "MaxQuantity" : "Quantity");
  const auto item = reward.TryGetItemId("Item");
  const auto box = reward.TryGetString("Lootbox"), chest = reward.TryGetString("Chest");
  if (!item && !box && !chest) Refuse(reward, "", "it needs an \"Item\", a \"Lootbox\" or a \"Chest\"");
  if (box && !boxes.TryGetLootBoxNameById(*box)) Refuse(reward, "Lootbox", "there is no loot box \"" + *box + '"');
  if (chest && !mayBeChest) Refuse(reward, "Chest", "only missions give chests");
  if (chest && !QVConfig::TryGetNode("chests_config.Chests." + *chest))
    Refuse(reward, "Chest", "there is no chest \"" + *chest + '"');
}

void ExpectAny(const QVConfigGroup& rewards) {
  if (rewards.Groups().empty()) Refuse(rewards, "", "there is no reward in it");
}

}  // namespace

void CheckRewards(Container& module) {
  ILootBoxManager& boxes = *module.Get<ILootBoxManager>();
  CheckEach(QVConfig::GetNode("rewards.pools").value(), [&](const QVConfigGroup& pool) {
    if (pool.Name != PoolOfLosers) ExpectAny(pool);
    CheckEach(pool, [&](const QVConfigGroup& reward) { CheckReward(reward, pool.Name == PoolOfMissions, boxes); });
  });
  CheckEach(QVConfig::GetNode("rewards.region").value(), [&](const QVConfigGroup& region) {
    CheckEach(region, [&](const QVConfigGroup& group) {
      ExpectAny(group);
      CheckEach(group, [&](const QVConfigGroup& tier) {
        ExpectAny(tier);
        CheckEach(tier, [&](const QVConfigGroup& reward) { CheckReward(reward, true, boxes); });
      });
    });
  });
}

}  // namespace lumora
