#include "modules/relic_trails/relic_trails_profile.h"

#include <algorithm>
#include <tuple>

#include "framework/profile/merge_lists.h"

namespace lumora {

void RelicTrailsPlayerProfile::Describe(Fields& fields) {
  fields("ActiveGameEventId", ActiveGameEventId);
  fields("IsTutorialCompleted", IsTutorialCompleted);
  fields("LastCompletedThreshold", LastCompletedThreshold);
  fields("VirtualCoins", VirtualCoins);
  fields("CompletedGameEvents", CompletedGameEvents);
}

bool RelicTrailsPlayerProfile::Merge(const BasePlayerProfile& other) {
  const auto& theirs = dynamic_cast<const RelicTrailsPlayerProfile&>(other);
  const auto season = [](const RelicTrailsPlayerProfile& copy) {
    return std::pair(copy.IsTutorialCompleted, copy.ActiveGameEventId);
  };
  bool hasChanged = MergeLists(CompletedGameEvents, theirs.CompletedGameEvents);
  if (season(theirs) > season(*this)) {
    std::tie(IsTutorialCompleted, ActiveGameEventId) = season(theirs);
    LastCompletedThreshold = theirs.LastCompletedThreshold;
    VirtualCoins = theirs.VirtualCoins;
    hasChanged = true;
  } else if (season(theirs) == season(*this)) {
    hasChanged |= theirs.LastCompletedThreshold > LastCompletedThreshold || theirs.VirtualCoins > VirtualCoins;
    LastCompletedThreshold = std::max(LastCompletedThreshold, theirs.LastCompletedThreshold);
    VirtualCoins = std::max(VirtualCoins, theirs.VirtualCoins);
  }
  if (IsOver(ActiveGameEventId)) Reset();
  return hasChanged;
}

void RelicTrailsPlayerProfile::Reset() {
  ActiveGameEventId = LastCompletedThreshold = -1;
  VirtualCoins = 0;
}

bool RelicTrailsPlayerProfile::IsOver(int64_t eventId) const {
  return std::ranges::count(CompletedGameEvents, eventId) > 0;
}

}  // namespace lumora
