#include "modules/relic_trails/relic_trails_profile.h"

#include <algorithm>
#include <ranges>

#include "engine/objects/value_fields.h"
#include "framework/profile/merge_lists.h"

namespace lumora {

void SeasonPromise::Describe(Fields& fields) {
  fields("Season", Season);
  fields("Ends", Ends);
  fields("Version", Version);
}

void OwedPrize::Describe(Fields& fields) {
  fields("Claim", Claim);
  fields("SeasonTitle", SeasonTitle);
  fields("Tier", Tier);
}

std::string SeasonClaim(int64_t eventId, const std::string& what, int number) {
  return "season " + std::to_string(eventId) + ' ' + what + ' ' + std::to_string(number);
}

// --- one season

void SeasonWay::Hear(SeasonPromise news) {
  std::vector<ThresholdEntity>& tiers = news.Season.Thresholds;
  if (Promise)
    for (int i = 0; const ThresholdEntity& before : Promise->Season.Thresholds | std::views::take(ReachedTiers())) {
      if (i == std::ssize(tiers)) tiers.push_back(before);
      ThresholdEntity& tier = tiers[i];
      tier.RequiredCoins = std::min(tier.RequiredCoins, before.RequiredCoins);
      if (i++ <= LastCompletedThreshold) tier.RewardEntity = before.RewardEntity;
    }
  Promise = std::move(news);
}

bool SeasonWay::Reach(int coins) {
  if (!Promise) return false;
  const std::vector<ThresholdEntity>& tiers = Promise->Season.Thresholds;
  int reached = ReachedTiers();
  while (reached < std::ssize(tiers) && CoinsFor(tiers | std::views::take(reached + 1)) <= CoinsThatCount(coins))
    ++reached;
  return std::exchange(ReachedThreshold, std::max(reached - 1, ReachedThreshold)) < reached - 1;
}

int SeasonWay::ReachedTiers() const {
  const int64_t reached = int64_t{std::max(LastCompletedThreshold, ReachedThreshold)} + 1;
  return static_cast<int>(std::clamp<int64_t>(reached, 0, Promise ? std::ssize(Promise->Season.Thresholds) : 0));
}

int64_t SeasonWay::CoinsThatCount(int coins) const {
  const int64_t least = Promise ? CoinsFor(Promise->Season.Thresholds | std::views::take(ReachedTiers())) : 0;
  return std::max(int64_t{coins} + VirtualCoins, least);
}

bool SeasonWay::IsComplete() const {
  return Promise && LastCompletedThreshold + 1 >= std::ssize(Promise->Season.Thresholds);
}

// At least what its tiers needed: another device may have won more than this one knew at the end.
int SeasonWay::KeptCoins() const {
  return static_cast<int>(std::max<int64_t>(CoinsThatCount(CoinsAtEnd) - VirtualCoins, 0));
}

void SeasonWay::Describe(Fields& fields) {
  fields("ActiveGameEventId", ActiveGameEventId);
  fields("LastCompletedThreshold", LastCompletedThreshold);
  fields("ReachedThreshold", ReachedThreshold);
  fields("VirtualCoins", VirtualCoins);
  fields("Promise", Promise);
  fields("CoinsAtEnd", CoinsAtEnd);
}

bool SeasonWay::Merge(const SeasonWay& other) {
  bool hasChanged = false;
  for (int SeasonWay::*way :
       {&SeasonWay::LastCompletedThreshold, &SeasonWay::ReachedThreshold, &SeasonWay::VirtualCoins})
    hasChanged |= std::exchange(this->*way, std::max(this->*way, other.*way)) < other.*way;
  if (other.Promise && (!Promise || Promise->Version < other.Promise->Version)) {
    Hear(*other.Promise);
    hasChanged = true;
  }
  return hasChanged;
}

// --- all of them

void RelicTrailsPlayerProfile::Describe(Fields& fields) {
  SeasonWay::Describe(fields);
  fields("IsTutorialCompleted", IsTutorialCompleted);
  fields("Aside", Aside);
  fields("CompletedGameEvents", CompletedGameEvents);
  fields("Owed", Owed);
}

bool RelicTrailsPlayerProfile::Merge(const BasePlayerProfile& other) {
  auto theirs = dynamic_cast<const RelicTrailsPlayerProfile&>(other);
  bool hasChanged = MergeLists(CompletedGameEvents, theirs.CompletedGameEvents);
  hasChanged |= theirs.IsTutorialCompleted && !std::exchange(IsTutorialCompleted, true);
  DropWhatIsOver();
  const size_t owed = Owed.size();
  theirs.Aside.push_back(theirs);
  for (SeasonWay& season : theirs.Aside) {
    if (IsOver(season.ActiveGameEventId)) {
      Owe(season);
    } else if (SeasonWay* const own = Find(season.ActiveGameEventId)) {
      hasChanged |= own->Merge(season);
    } else {
      Aside.push_back(season);
      hasChanged = true;
    }
  }
  if (!Runs()) Run(theirs.ActiveGameEventId, 0);
  return MergeLists(Owed, theirs.Owed, &OwedPrize::Claim) || Owed.size() != owed || hasChanged;
}

SeasonWay* RelicTrailsPlayerProfile::Find(int64_t eventId) {
  if (Runs() && ActiveGameEventId == eventId) return this;
  const auto found = std::ranges::find(Aside, eventId, &SeasonWay::ActiveGameEventId);
  return found == Aside.end() ? nullptr : &*found;
}

void RelicTrailsPlayerProfile::Run(int64_t eventId, int coins) {
  if (Runs()) {
    Aside.push_back(*this);
    Aside.back().CoinsAtEnd = coins;
  }
  const auto next = std::ranges::find(Aside, eventId, &SeasonWay::ActiveGameEventId);
  SeasonWay::operator=(next == Aside.end() ? SeasonWay() : *next);
  CoinsAtEnd = -1;
  if (next != Aside.end()) Aside.erase(next);
}

void RelicTrailsPlayerProfile::End(int64_t eventId) {
  if (eventId < 0) {
    IsTutorialCompleted = true;
  } else {
    CompletedGameEvents.push_back(eventId);
  }
  DropWhatIsOver();
}

void RelicTrailsPlayerProfile::DropWhatIsOver() {
  if (!Runs()) Aside.push_back(std::exchange(static_cast<SeasonWay&>(*this), {}));
  for (SeasonWay& season : Aside)
    if (IsOver(season.ActiveGameEventId)) Owe(season);
  std::erase_if(Aside, [this](const SeasonWay& season) { return IsOver(season.ActiveGameEventId); });
}

void RelicTrailsPlayerProfile::Owe(SeasonWay& season) {
  if (!season.Promise || season.ActiveGameEventId < 0) return;  // the first one ends only when all of it is claimed
  const auto& [info, tiers] = season.Promise->Season;
  int& tier = season.LastCompletedThreshold;
  tier = std::max(tier, -1);
  while (tier < season.ReachedThreshold && tier + 1 < std::ssize(tiers)) {
    ++tier;
    Owed.push_back({SeasonClaim(season.ActiveGameEventId, "prize", tier), info.Title, tiers[tier]});
  }
}

bool RelicTrailsPlayerProfile::IsOver(int64_t eventId) const {
  return eventId < 0 ? IsTutorialCompleted : std::ranges::count(CompletedGameEvents, eventId) > 0;
}

bool RelicTrailsPlayerProfile::Counts(const std::string& claim) const { return IsOver(std::atoll(claim.c_str())); }

}  // namespace lumora
