#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "framework/contracts/services.h"
#include "modules/relic_trails/season.h"

namespace lumora {

struct SeasonPromise {
  SeasonEntityWithThresholds Season;
  DateTime Ends;
  uint32_t Version = 0;  // of the event
  void Describe(Fields& fields);
};

// The player's way along one season. A tier that he has reached stays reached, whatever becomes of its price or of his
// coins: so all that shows, sells and pays counts by CoinsThatCount.
struct SeasonWay {
  int64_t ActiveGameEventId = -1;   // -1: the first season
  int LastCompletedThreshold = -1;  // the last tier that was claimed
  int ReachedThreshold = -1;        // the last one that was earned or bought
  int VirtualCoins = 0;             // of skipped tiers; they count like coins
  // What the season has promised. It is kept also if that cannot be read for a while, is withdrawn, or long gone.
  std::optional<SeasonPromise> Promise;
  int CoinsAtEnd = -1;  // that it had when it stepped aside; -1: it runs

  void Hear(SeasonPromise news);  // what is reached neither goes nor gets dearer, what is claimed shows as it was
  bool Reach(int coins);          // true: one more, to be saved
  int ReachedTiers() const;       // their number, whatever a damaged record says
  int64_t CoinsThatCount(int coins) const;  // with those of skips, and at least what the reached tiers need
  int KeptCoins() const;                    // while it stands aside
  bool IsComplete() const;                  // all its tiers are claimed, as far as the promise goes
  void Describe(Fields& fields);
  // Takes in what another device has won of the same season. Tiers only ever follow the last: so the newer promise
  // holds for the counts of both.
  bool Merge(const SeasonWay& other);
};

// Of a season that is over: reached, and not claimed.
struct OwedPrize {
  std::string Claim, SeasonTitle;
  ThresholdEntity Tier;
  void Describe(Fields& fields);
};

// The name of what is given or taken in a season, such as its third "prize": see framework/profile/claim.h.
std::string SeasonClaim(int64_t eventId, const std::string& what, int number);

// The season that runs, if any does, and what there still is to do for others.
struct RelicTrailsPlayerProfile : BasePlayerProfile, SeasonWay {
  static constexpr NameOf<RelicTrailsPlayerProfile> FullName =
      "Zembla.Modules.RelicTrails.PlayerProfile.RelicTrailsPlayerProfile";
  bool IsTutorialCompleted = false;
  // Others that have begun. Most are over here, but that may be a mistake: of the clock, or of who has withdrawn one.
  // So for good they end only in step with the server, and until then they may go on.
  std::vector<SeasonWay> Aside;
  std::vector<int64_t> CompletedGameEvents;  // over for good: tombstones, so that no copy brings them back
  // Until they are paid. Another device may have ended the season before it knew what was reached on this one.
  std::vector<OwedPrize> Owed;

  bool Runs() const { return !IsOver(ActiveGameEventId); }
  SeasonWay* Find(int64_t eventId);      // null: it has not begun, or is over for good
  void Run(int64_t eventId, int coins);  // one that stands aside, or none; the coins are those of the one that ran
  void Owe(SeasonWay& season);           // all that was reached and is not claimed
  void End(int64_t eventId);             // for good; -1: the first season
  bool IsOver(int64_t eventId) const;    // for good

  void Describe(Fields& fields) override;
  bool Merge(const BasePlayerProfile& other) override;
  bool Counts(const std::string& claim) const override;  // by the id of a season whose coins were taken at its end

 private:
  void DropWhatIsOver();
};

}  // namespace lumora
