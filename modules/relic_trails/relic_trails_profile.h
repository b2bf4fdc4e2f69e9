#pragma once
#include <vector>

#include "framework/contracts/services.h"

namespace lumora {

// The player's way along one season.
struct RelicTrailsPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<RelicTrailsPlayerProfile> FullName =
      "Zembla.Modules.RelicTrails.PlayerProfile.RelicTrailsPlayerProfile";
  int64_t ActiveGameEventId = -1;  // whose progress this is
  bool IsTutorialCompleted = false;
  int LastCompletedThreshold = -1;           // the last tier that was claimed
  int VirtualCoins = 0;                      // of skipped tiers; they count like coins
  std::vector<int64_t> CompletedGameEvents;  // they are over, and never come again

  void Reset();  // for the next season
  bool IsOver(int64_t eventId) const;

  void Describe(Fields& fields) override;
  bool Merge(const BasePlayerProfile& other) override;  // the later season; of one and the same, what either has won
};

}  // namespace lumora
