#pragma once
#include <string>

#include "framework/contracts/inventory.h"

namespace lumora {

// What the missions of this story have cost: by their ids, at the prices of their day.
struct MissionPaymentsPlayerProfile : ProfilePartOf<ProfileLine::Story> {
  static constexpr NameOf<MissionPaymentsPlayerProfile> FullName =
      "VarovUvazede.Scripts.Gameplay.Environment.Objects.MissionPaymentsPlayerProfile";
  OrderedMap<std::string, Items> Paid;

  void Describe(Fields& fields) override { fields("Paid", Paid); }
  // Nothing was paid if the balance stays: the goods that were set aside may have been spent on another device.
  void Note(const std::string& mission, const Transaction& payment) {
    if (payment && payment->BalanceBefore != payment->BalanceAfter)
      for (const auto& [item, change] : payment->CurrencySink) Paid[mission].push_back({item, -change});
  }
  bool Counts(const std::string& mission) const override { return Paid.Contains(mission); }
  IPlayerProfile::Payments Costs() const override {
    IPlayerProfile::Payments costs;
    for (const auto& [mission, cost] : Paid)
      for (const BaseInventoryItemEntity& item : cost) costs[mission][item.Id] += item.Amount;
    return costs;
  }
};

}  // namespace lumora
