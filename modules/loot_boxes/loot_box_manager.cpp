/*
 * Finds a box in the config, takes its first tier whose formula holds, and either rolls the
 * rewards or tells whether just one kind of item can come out. Preview and opening both start in
 * FindTier, so they agree on the tier as long as the formulas give the same results. Opening
 * handles the fixed rewards first and the weighted pool second, and both roll their amounts in
 * Add.
 */
#include "modules/loot_boxes/loot_box_manager.h"

#include <algorithm>
#include <climits>

namespace lumora {

void LootBoxManager::Inject(Injector& needs) {
  needs(lootBoxesConfigRepo);
  needs(randomManager);
}

std::optional<std::string> LootBoxManager::TryGetLootBoxNameById(const std::string& id) {
  const auto config = lootBoxesConfigRepo->GetFromRoot();
  const LootBoxConfig* box = config ? config->LootBoxes.Find(id) : nullptr;
  return box ? std::optional(box->Name) : std::nullopt;
}

std::shared_ptr<const LootBoxRewardTier> LootBoxManager::FindTier(const std::string& id) const {
  const auto config = lootBoxesConfigRepo->GetFromRoot();
  const LootBoxConfig* box = config ? config->LootBoxes.Find(id) : nullptr;
  if (!box) return nullptr;
  // The returned pointer points at the tier but shares ownership of the whole config, so the tier
  // outlives a replaced config.
  for (const LootBoxRewardTier& tier : box->Tiers)
    if (tier.Formula.Evaluate()) return {config, &tier};
  return nullptr;
}

std::optional<ILootBoxManager::OnlyItem> LootBoxManager::GetOnlyItem(const std::string& id) {
  const auto tier = FindTier(id);
  // A negative number of draws counts as 0. Otherwise two fixed rewards and -1 draws would add up
  // to 1 and pass as a single reward.
  if (!tier || tier->FixedRewards.Rewards.size() + std::max(tier->RandomRewards.RewardsQuantity, 0) != 1) return {};
  std::vector<LootBoxFixedReward> candidates = tier->FixedRewards.Rewards;
  if (candidates.empty()) candidates.assign(tier->RandomRewards.Rewards.begin(), tier->RandomRewards.Rewards.end());
  std::optional<OnlyItem> only;
  // Entries of the same item merge into one range: 0 to 0 and 3 to 5 become 0 to 5. A second item
  // ends it with no answer, whatever its weight.
  for (const auto& [item, min, max] : candidates) {
    if (!only) only = {item, min, max};
    if (only->Id != item) return {};
    only->MinQuantity = std::min(only->MinQuantity, min);
    only->MaxQuantity = std::max(only->MaxQuantity, max);
  }
  return only;
}

Items LootBoxManager::OpenLootBox(const std::string& id, std::optional<int> seed) {
  const auto tier = FindTier(id);
  if (!tier) return {};
  Items loot;
  for (const LootBoxFixedReward& reward : tier->FixedRewards.Rewards) Add(loot, reward, seed);
  Draw(loot, tier->RandomRewards, seed);
  return loot;
}

void LootBoxManager::Add(Items& loot, const LootBoxFixedReward& reward, std::optional<int> seed) {
  // The upper bound is exclusive, so 1 to 3 is rolled as 1 to 4. Capping the maximum first keeps
  // the + 1 from overflowing.
  const int amount = randomManager->NextInt(reward.MinQuantity, std::min(reward.MaxQuantity, INT_MAX - 1) + 1, seed);
  if (amount >= 1) loot.push_back({reward.ItemId, amount});
}

void LootBoxManager::Draw(Items& loot, const LootBoxRandomRewards& random, std::optional<int> seed) {
  // A copy, because drawn rewards are erased from it and the config is shared.
  std::vector<LootBoxRandomReward> pool = random.Rewards;
  float total = 0;
  for (const LootBoxRandomReward& reward : pool) total += reward.Weight;
  for (int draw = 0; draw < random.RewardsQuantity && !pool.empty(); ++draw) {
    const double roll = randomManager->Next(0, total, seed);
    double sum = 0;
    // Takes the first reward at which the running sum reaches the roll. With weights 1, 3 and 4,
    // the sums are 1, 4 and 8, so a roll of 2.4 takes the second.
    const auto drawn =
        std::ranges::find_if(pool, [&](const LootBoxRandomReward& reward) { return (sum += reward.Weight) >= roll; });
    if (drawn == pool.end()) continue;  // the sums are rounded
    Add(loot, *drawn, seed);
    if (random.DuplicateIsOk) continue;
    total = std::max(total - drawn->Weight, 0.f);  // rounding may lead below 0, too
    pool.erase(drawn);
  }
}

}  // namespace lumora
