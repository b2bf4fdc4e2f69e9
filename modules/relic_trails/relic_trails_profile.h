#pragma once
#include <optional>
#include <vector>

#include "framework/contracts/services.h"
#include "modules/relic_trails/season.h"

namespace lumora {

struct SeasonPromise {
  SeasonEntityWithThresholds Season;
  DateTime Ends;
  void Describe(Fields& fields);
};

// Of a season that is over: reached, and not claimed.
struct OwedPrize {
  std::string Claim, SeasonTitle;
  ThresholdEntity Tier;
  void Describe(Fields& fields);
};

// The name of what is given or taken in a season, such as its third "prize": see framework/profile/claim.h.
std::string SeasonClaim(int64_t eventId, const std::string& what, int number);

// The player's way along one season.
struct RelicTrailsPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<RelicTrailsPlayerProfile> FullName =
      "Zembla.Modules.RelicTrails.PlayerProfile.RelicTrailsPlayerProfile";
  int64_t ActiveGameEventId = -1;  // whose progress this is
  bool IsTutorialCompleted = false;
  int LastCompletedThreshold = -1;           // the last tier that was claimed
  int ReachedThreshold = -1;                 // the last one for which there were coins
  int VirtualCoins = 0;                      // of skipped tiers; they count like coins
  std::vector<int64_t> CompletedGameEvents;  // they are over, and never come again
  // What the event has promised. It is kept also if the event cannot be read for a while, is withdrawn, or long gone.
  std::optional<SeasonPromise> Promise;
  // The season is over here, with so many coins; what these had reached is paid. For good it ends only in step with the
  // server: then no device takes the coins of the next season. -1: it goes on.
  int CoinsAtEnd = -1;
  // Until they are paid. Another device may have ended the season before it knew what was reached on this one.
  std::vector<OwedPrize> Owed;

  void Owe();    // all that was reached and is not claimed
  void Reset();  // for the next season
  bool IsOver(int64_t eventId) const;
  bool IsClosed() const { return CoinsAtEnd >= 0; }

  void Describe(Fields& fields) override;
  // The season that the other copy has not completed; of one and the same, what either has won.
  bool Merge(const BasePlayerProfile& other) override;
};

}  // namespace lumora
