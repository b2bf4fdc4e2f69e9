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

void OwedPrize::Describe(Fields& fields) {
  fields("Claim", Claim);
  fields("SeasonTitle", SeasonTitle);
  fields("Tier", Tier);
}

std::string SeasonClaim(int64_t eventId, const std::string& what, int number) {
  return "season " + std::to_string(eventId) + ' ' + what + ' ' + std::to_string(number);
}

void RelicTrailsPlayerProfile::Describe(Fields& fields) {
  fields("ActiveGameEventId", ActiveGameEventId);
  fields("IsTutorialCompleted", IsTutorialCompleted);
  fields("LastCompletedThreshold", LastCompletedThreshold);
  fields("ReachedThreshold", ReachedThreshold);
  fields("VirtualCoins", VirtualCoins);
  fields("CompletedGameEvents", CompletedGameEvents);
  fields("Promise", Promise);
  fields("CoinsAtEnd", CoinsAtEnd);
  fields("Owed", Owed);
}

bool RelicTrailsPlayerProfile::Merge(const BasePlayerProfile& other) {
  auto theirs = dynamic_cast<const RelicTrailsPlayerProfile&>(other);
  bool hasChanged = MergeLists(CompletedGameEvents, theirs.CompletedGameEvents);
  for (RelicTrailsPlayerProfile* const copy : {this, &theirs})
    if (IsOver(copy->ActiveGameEventId)) {
      copy->Owe();
      copy->Reset();
    }
  hasChanged |= MergeLists(Owed, theirs.Owed, &OwedPrize::Claim);
  // None before any; of two that run, the one that ends later.
  const auto season = [](const RelicTrailsPlayerProfile& copy) {
    return std::tuple(copy.IsTutorialCompleted, copy.ActiveGameEventId >= 0,
                      copy.Promise ? copy.Promise->Ends : DateTime(), copy.ActiveGameEventId);
  };
  if (IsTutorialCompleted == theirs.IsTutorialCompleted && ActiveGameEventId == theirs.ActiveGameEventId) {
    for (int RelicTrailsPlayerProfile::*way :
         {&RelicTrailsPlayerProfile::LastCompletedThreshold, &RelicTrailsPlayerProfile::ReachedThreshold,
          &RelicTrailsPlayerProfile::VirtualCoins})
      if (theirs.*way > this->*way) {
        this->*way = theirs.*way;
        hasChanged = true;
      }
    if (!Promise) Promise = theirs.Promise;
  } else if (season(theirs) > season(*this)) {
    theirs.CompletedGameEvents = std::move(CompletedGameEvents);
    theirs.Owed = std::move(Owed);
    *this = std::move(theirs);
    hasChanged = true;
  }
  return hasChanged;
}

void RelicTrailsPlayerProfile::Owe() {
  if (!Promise) return;
  const auto& [info, tiers] = Promise->Season;
  while (LastCompletedThreshold < ReachedThreshold && LastCompletedThreshold + 1 < std::ssize(tiers)) {
    const int tier = ++LastCompletedThreshold;
    Owed.push_back({SeasonClaim(ActiveGameEventId, "prize", tier), info.Title, tiers[tier]});
  }
}

void RelicTrailsPlayerProfile::Reset() {
  ActiveGameEventId = LastCompletedThreshold = ReachedThreshold = CoinsAtEnd = -1;
  VirtualCoins = 0;
  Promise.reset();
}

bool RelicTrailsPlayerProfile::IsOver(int64_t eventId) const {
  return std::ranges::count(CompletedGameEvents, eventId) > 0;
}

}  // namespace lumora
