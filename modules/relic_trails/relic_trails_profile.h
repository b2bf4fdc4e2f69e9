#pragma once
#include "framework/contracts/services.h"

namespace lumora {

// The player's way along one season.
struct RelicTrailsPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<RelicTrailsPlayerProfile> FullName =
      "Zembla.Modules.RelicTrails.PlayerProfile.RelicTrailsPlayerProfile";
  int64_t ActiveGameEventId = -1;  // whose progress this is
  bool IsTutorialCompleted = false;
  int LastCompletedThreshold = -1;  // the last tier that was claimed
  int VirtualCoins = 0;             // of skipped tiers; they count like coins

  void Describe(Fields& fields) override {
    fields("ActiveGameEventId", ActiveGameEventId);
    fields("IsTutorialCompleted", IsTutorialCompleted);
    fields("LastCompletedThreshold", LastCompletedThreshold);
    fields("VirtualCoins", VirtualCoins);
  }
  bool Merge(const BasePlayerProfile&) override { return false; }
};

}  // namespace lumora
