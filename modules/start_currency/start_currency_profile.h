#pragma once
#include "framework/contracts/services.h"

namespace lumora {

// Whether the player has the start currency.
struct GrandStartCurrencyPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<GrandStartCurrencyPlayerProfile> FullName =
      "Zembla.Modules.GrandStartCurrency.Entities.GrandStartCurrencyPlayerProfile";
  bool WasGranted = false;

  void Describe(Fields& fields) override { fields("WasGranted", WasGranted); }
  bool Merge(const BasePlayerProfile&) override { return false; }
  bool Counts(const std::string&) const override { return WasGranted; }
};

}  // namespace lumora
