#pragma once
#include <utility>

#include "base/guid.h"
#include "engine/objects/value_fields.h"
#include "framework/contracts/services.h"
#include "sdk/session/profile/player_profile.h"

namespace lumora {

// Whether the player has the start currency. An install that begins offline gives it without knowing of an earlier one;
// when their profiles meet, it turns out that the player has it twice.
struct GrandStartCurrencyPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<GrandStartCurrencyPlayerProfile> FullName =
      "Zembla.Modules.GrandStartCurrency.Entities.GrandStartCurrencyPlayerProfile";
  bool WasGranted = false;
  Guid GrantId;
  bool IsSurplus = false;  // this install's is still to be taken back

  void Describe(Fields& fields) override {
    fields("WasGranted", WasGranted);
    fields("GrantId", GrantId);
    fields("IsSurplus", IsSurplus, {CofferDontSave});
  }
  bool Merge(const BasePlayerProfile& other) override {
    const auto& earlier = dynamic_cast<const GrandStartCurrencyPlayerProfile&>(other);
    if (!WasGranted || !earlier.WasGranted || std::exchange(GrantId, earlier.GrantId) == earlier.GrantId) return false;
    return IsSurplus = true;
  }
};

}  // namespace lumora
