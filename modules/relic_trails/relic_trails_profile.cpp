#include "modules/relic_trails/relic_trails_profile.h"

#include <algorithm>
#include <tuple>

#include "engine/objects/value_fields.h"
#include "framework/profile/merge_lists.h"

namespace lumora {

void SeasonPromise::Describe(Fields& fields) {
  fields("Season", Season);
  fields("Ends", Ends);
}

void RelicTrailsPlayerProfile::Describe(Fields& fields) {
  fields("ActiveGameEventId", ActiveGameEventId);
  fields("IsTutorialCompleted", IsTutorialCompleted);
  fields("LastCompletedThreshold", LastCompletedThreshold);
  fields("VirtualCoins", VirtualCoins);
  fields("CompletedGameEvents", CompletedGameEvents);
  fields("Promise", Promise);
  fields("CoinsAtEnd", CoinsAtEnd);
}

bool RelicTrailsPlayerProfile::Merge(const BasePlayerProfile& other) {
  const auto& theirs = dynamic_cast<const RelicTrailsPlayerProfile&>(other);
  bool hasChanged = MergeLists(CompletedGameEvents, theirs.CompletedGameEvents);
  // None before any; of two that run, the one that ends later.
  const auto season = [this](const RelicTrailsPlayerProfile& copy) {
    const bool hasSeason = copy.ActiveGameEventId >= 0 && !IsOver(copy.ActiveGameEventId);
    return std::tuple(copy.IsTutorialCompleted, hasSeason, copy.Promise ? copy.Promise->Ends : DateTime(),
                      hasSeason ? copy.ActiveGameEventId : -1);
  };
  if (IsTutorialCompleted == theirs.IsTutorialCompleted && ActiveGameEventId == theirs.ActiveGameEventId) {
    hasChanged |= theirs.LastCompletedThreshold > LastCompletedThreshold || theirs.VirtualCoins > VirtualCoins;
    LastCompletedThreshold = std::max(LastCompletedThreshold, theirs.LastCompletedThreshold);
    VirtualCoins = std::max(VirtualCoins, theirs.VirtualCoins);
    if (!Promise) Promise = theirs.Promise;
  } else if (season(theirs) > season(*this)) {
    std::vector<int64_t> completed = std::move(CompletedGameEvents);
    *this = theirs;
    CompletedGameEvents = std::move(completed);
    hasChanged = true;
  }
  if (IsOver(ActiveGameEventId)) Reset();
  return hasChanged;
}

void RelicTrailsPlayerProfile::Reset() {
  ActiveGameEventId = LastCompletedThreshold = CoinsAtEnd = -1;
  VirtualCoins = 0;
  Promise.reset();
}

bool RelicTrailsPlayerProfile::IsOver(int64_t eventId) const {
  return std::ranges::count(CompletedGameEvents, eventId) > 0;
}

}  // namespace lumora
