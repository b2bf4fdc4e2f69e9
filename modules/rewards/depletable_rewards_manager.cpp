#include "modules/rewards/depletable_rewards_manager.h"

#include <algorithm>

namespace lumora {
namespace {

bool AreForTheSame(const PickedRegionReward& a, const PickedRegionReward& b) {
  return a.Seed == b.Seed && a.Region == b.Region && a.Group == b.Group;
}

void Remember(std::vector<PickedRegionReward>& picks, const PickedRegionReward& pick) {
  if (std::ranges::find(picks, pick) == picks.end()) picks.push_back(pick);
}

}  // namespace

void PickedRegionReward::Describe(Fields& fields) {
  fields("Region", Region);
  fields("Group", Group);
  fields("Tier", Tier);
  fields("Index", Index);
  fields("Seed", Seed);
}

void RegionsReceivedRewardsPlayerProfile::Describe(Fields& fields) {
  fields("ReceivedRegionItems", ReceivedRegionItems);
  fields("PickedItems", PickedItems);
}

void DepletableRewardsManager::Inject(Injector& needs) {
  needs(regionRewards);
  needs(playerProfileManager);
  needs(randomManager);
  needs(seedManager);
  needs(converter);
}

std::shared_ptr<RegionsReceivedRewardsPlayerProfile> DepletableRewardsManager::Profile() {
  return playerProfileManager->GetOrEmpty<RegionsReceivedRewardsPlayerProfile>();
}

RewardResults DepletableRewardsManager::GetRewards(const std::string& regionId, const std::string& groupId,
                                                   bool saveChanges, int randomSeed) {
  const auto config = regionRewards->GetFromRoot();
  const RegionRewardsConfig* region = config ? config->Regions.Find(regionId) : nullptr;
  const GroupRewardsConfig* group = region ? region->Groups.Find(groupId) : nullptr;
  if (!group) return {};

  PickedRegionReward pick{.Region = regionId, .Group = groupId, .Seed = randomSeed};
  const BaseRewardInfo* reward = saveChanges ? PickAgain(pick, *group) : nullptr;
  if (!reward) reward = PickNew(pick, *group);
  if (!reward) return {};
  if (saveChanges) {
    Remember(Profile()->PickedItems, pick);
    Remember(pending, pick);
  }
  RewardResults results;
  converter->ConvertRewardAndAddToList(seedManager->Generate(std::to_string(randomSeed)), *reward, results);
  return results;
}

const BaseRewardInfo* DepletableRewardsManager::PickAgain(PickedRegionReward& pick, const GroupRewardsConfig& group) {
  for (const PickedRegionReward& earlier : Profile()->PickedItems) {
    if (!AreForTheSame(earlier, pick)) continue;
    const auto tier = std::ranges::find(group.Tiers, earlier.Tier, &TierConfig::Id);
    if (tier == group.Tiers.end()) continue;                      // configured otherwise now
    if (size_t(earlier.Index) >= tier->Rewards.size()) continue;  // likewise, or damaged: below zero
    pick = earlier;
    return &tier->Rewards[pick.Index];
  }
  return nullptr;
}

const BaseRewardInfo* DepletableRewardsManager::PickNew(PickedRegionReward& pick, const GroupRewardsConfig& group) {
  auto& received = Profile()->ReceivedRegionItems[pick.Region].Groups[pick.Group].Tiers;
  for (const TierConfig& tier : group.Tiers) {
    const std::vector<int>& given = received[tier.Id].ItemIndexes;
    std::vector<int> left;
    for (int i = 0; i < std::ssize(tier.Rewards); ++i)
      if (std::ranges::find(given, i) == given.end()) left.push_back(i);
    if (left.empty()) continue;
    pick.Tier = tier.Id;
    pick.Index = left[randomManager->NextInt(0, static_cast<int>(left.size()))];
    return &tier.Rewards[pick.Index];
  }
  return nullptr;
}

void DepletableRewardsManager::SaveDepletableProgress() {
  if (pending.empty()) return;
  const auto profile = Profile();
  for (const PickedRegionReward& pick : std::exchange(pending, {})) {
    profile->ReceivedRegionItems[pick.Region].Groups[pick.Group].Tiers[pick.Tier].ItemIndexes.push_back(pick.Index);
    std::erase_if(profile->PickedItems, [&](const PickedRegionReward& other) { return AreForTheSame(other, pick); });
  }
  playerProfileManager->Save();
}

}  // namespace lumora
