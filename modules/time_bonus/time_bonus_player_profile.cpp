#include "modules/time_bonus/time_bonus_player_profile.h"

#include <algorithm>

#include "framework/profile/merge_lists.h"

namespace lumora {

bool TimeBonusPlayerProfile::Merge(const BasePlayerProfile& other) {
  using Bonus = TimeBonusPlayerProfileEntity;
  const auto& theirs = dynamic_cast<const TimeBonusPlayerProfile&>(other).TimeBonuses;
  bool hasChanged = MergeLists(TimeBonuses, theirs, &Bonus::ConfigId);
  for (const Bonus& bonus : theirs) {
    Bonus& own = *std::ranges::find(TimeBonuses, bonus.ConfigId, &Bonus::ConfigId);
    const DateTime lastClaim = std::max(own.LastClaimedTime, bonus.LastClaimedTime);
    hasChanged |= bonus.CurrentClaims > own.CurrentClaims || lastClaim > own.LastClaimedTime;
    if (bonus.CurrentClaims > own.CurrentClaims) own = bonus;
    own.LastClaimedTime = lastClaim;
  }
  return hasChanged;
}

}  // namespace lumora
