#include "modules/time_bonus/time_bonus_player_profile.h"

#include <algorithm>
#include <utility>

#include "framework/profile/merge_lists.h"

namespace lumora {

bool TimeBonusPlayerProfile::MergeKnowing(const BasePlayerProfile& other, const BasePlayerProfile& lastKnown) {
  using Bonus = TimeBonusPlayerProfileEntity;
  const auto& theirs = dynamic_cast<const TimeBonusPlayerProfile&>(other).TimeBonuses;
  const auto& known = dynamic_cast<const TimeBonusPlayerProfile&>(lastKnown).TimeBonuses;
  const auto hasBegunAgain = [&](const Bonus& bonus) {
    const auto before = std::ranges::find(known, bonus.ConfigId, &Bonus::ConfigId);
    return before != known.end() && before->TimeBonusStartTime < bonus.TimeBonusStartTime;
  };
  const auto progress = [&](const Bonus& bonus) { return std::pair(hasBegunAgain(bonus), bonus.CurrentClaims); };
  bool hasChanged = MergeLists(TimeBonuses, theirs, &Bonus::ConfigId);
  for (const Bonus& bonus : theirs) {
    Bonus& own = *std::ranges::find(TimeBonuses, bonus.ConfigId, &Bonus::ConfigId);
    const DateTime lastClaim = std::max(own.LastClaimedTime, bonus.LastClaimedTime);
    const bool isFurther = progress(bonus) > progress(own);
    hasChanged |= isFurther || lastClaim > own.LastClaimedTime;
    if (isFurther) own = bonus;
    own.LastClaimedTime = lastClaim;
  }
  return hasChanged;
}

}  // namespace lumora
