#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/contracts/rewards.h"
#include "framework/contracts/services.h"

namespace lumora {

// How far a mission's reward has come.
struct GrantedRewardInfo {
  bool ItemsGranted = false;
  bool ChestsGranted = false;  // also where there were none among the rewards
  int EarlierTimes = 0;        // of one that comes again
  void Describe(Fields& fields);
  void BeginAgain() { *this = {.EarlierTimes = EarlierTimes + ChestsGranted}; }
};

// A drawn reward as it is saved. Without an item and a chest it is a placeholder.
struct PickedReward {
  Guid Item;
  std::string Chest, Value;
  int Amount = 0;
  bool IsFree = false;
  void Describe(Fields& fields);

  static PickedReward Of(const BaseRewardResult& result);
  bool IsKnown() const;
  std::shared_ptr<BaseRewardResult> Result() const;
};

// By the rewards' ids. What was drawn stays until its mission has completed: whatever breaks that off, the next try
// gives the same, and what it has given already is not given again.
struct ReceivedRewardsPlayerProfile : ProfilePartOf<ProfileLine::Story> {
  static constexpr NameOf<ReceivedRewardsPlayerProfile> FullName =
      "Zembla.Modules.MissionRewards.Entities.PlayerProfile.ReceivedRewardsPlayerProfile";

  OrderedMap<std::string, GrantedRewardInfo> ProcessedRewards;
  OrderedMap<std::string, std::vector<PickedReward>> PickedRewards;
  void Describe(Fields& fields) override;

  std::string ClaimFor(const std::string& rewardId) const;  // for this time
  bool Counts(const std::string& claim) const override;
};

}  // namespace lumora
