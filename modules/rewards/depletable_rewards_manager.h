#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/services/container.h"
#include "framework/contracts/rewards.h"
#include "modules/rewards/reward_converter.h"

namespace lumora {

// --- what is saved: which of a tier's rewards were given, by their places in it

struct ReceivedTierRewardsInfo {
  std::vector<int> ItemIndexes;
  void Describe(Fields& fields) { fields("ItemIndexes", ItemIndexes); }
};
struct ReceivedGroupRewardsInfo {
  OrderedMap<std::string, ReceivedTierRewardsInfo> Tiers;
  void Describe(Fields& fields) { fields("Tiers", Tiers); }
};
struct ReceivedRegionRewardsInfo {
  OrderedMap<std::string, ReceivedGroupRewardsInfo> Groups;
  void Describe(Fields& fields) { fields("Groups", Groups); }
};
// A reward that was picked for a seed, and is not yet given for good.
struct PickedRegionReward {
  std::string Region, Group, Tier;
  int Index = 0, Seed = 0;
  void Describe(Fields& fields);
  bool operator==(const PickedRegionReward&) const = default;
};

struct RegionsReceivedRewardsPlayerProfile : ProfilePartOf<ProfileLine::Story> {
  static constexpr NameOf<RegionsReceivedRewardsPlayerProfile> FullName =
      "Zembla.Modules.MissionRewards.Entities.PlayerProfile.RegionsReceivedRewardsPlayerProfile";
  OrderedMap<std::string, ReceivedRegionRewardsInfo> ReceivedRegionItems;
  std::vector<PickedRegionReward> PickedItems;
  void Describe(Fields& fields) override;
};

// Gives the rewards of a tier one by one, in any order, then those of the next.
class DepletableRewardsManager : public IDepletableRewardsManager {
 public:
  void Inject(Injector& needs);
  void SaveDepletableProgress() override;
  void ForgetDepletableProgress() override { pending.clear(); }  // the picks hold
  RewardResults GetRewards(const std::string& regionId, const std::string& groupId, bool saveChanges,
                           int randomSeed) override;

 private:
  // Both answer the reward, and complete the pick that leads to it; null when there is none.
  const BaseRewardInfo* PickAgain(PickedRegionReward& pick, const GroupRewardsConfig& group);
  const BaseRewardInfo* PickNew(PickedRegionReward& pick, const GroupRewardsConfig& group);
  std::shared_ptr<RegionsReceivedRewardsPlayerProfile> Profile();

  std::shared_ptr<IRepository<RegionsRewardsConfig>> regionRewards;
  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
  std::shared_ptr<IRandomManager> randomManager;
  std::shared_ptr<ISeedManager> seedManager;
  std::shared_ptr<RewardToRewardResultConverter> converter;
  std::vector<PickedRegionReward> pending;  // drawn in this run, and to be saved
};

}  // namespace lumora
