#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/services/container.h"
#include "framework/contracts/services.h"

namespace lumora {

// A pool of rewards that waits for the player to collect it from a popup. Unused in this game: nothing puts one there.
struct RewardsContainer {
  Guid Id = Guid::New();
  std::string ViewId;         // the popup
  std::string RewardsToGain;  // the pool
  void Describe(Fields& fields);
};

struct ShowableRewardsPlayerProfileEntity {
  std::string ViewId;  // only kept
  std::vector<RewardsContainer> RewardsQueue;
  void Describe(Fields& fields);
};
struct ShowableRewardsPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<ShowableRewardsPlayerProfile> FullName =
      "Zembla.Modules.ShowableRewards.Entities.ShowableRewardsPlayerProfile";
  ShowableRewardsPlayerProfileEntity ShowableRewards;
  void Describe(Fields& fields) override { fields("ShowableRewards", ShowableRewards); }
  // What waits on both, without what one of them has paid.
  bool Merge(const BasePlayerProfile& other) override { return MergeKnowing(other, ShowableRewardsPlayerProfile()); }
  bool MergeKnowing(const BasePlayerProfile& other, const BasePlayerProfile& lastKnown) override;
};

// The queue of rewards. Each is in it, and saved, until it has been collected.
class ShowableRewardsManager {
 public:
  void Inject(Injector& needs) { needs(playerProfileManager); }

  const std::vector<RewardsContainer>& Queue() { return Profile()->ShowableRewards.RewardsQueue; }
  void Add(const RewardsContainer& reward);
  bool Remove(const RewardsContainer& reward);  // false when it is no longer there; the caller saves

 private:
  std::shared_ptr<ShowableRewardsPlayerProfile> Profile();
  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
};

}  // namespace lumora
