#pragma once
#include <string>
#include <vector>

#include "framework/contracts/services.h"

namespace lumora {

struct ChestInSlot {
  Guid Id;
  std::string ChestId;
  int Index = 0;
  DateTime WillBeOpenedAt;  // in UTC; the smallest date before its timer has been started
  bool IsFree = false;

  void Describe(Fields& fields);
  bool IsStarted() const { return WillBeOpenedAt > DateTime(); }
};

struct ChestOutsideSlot {
  Guid Id;
  std::string ChestId;
  int GemPrice = 0;  // as it was when the chest was won

  void Describe(Fields& fields);
};

struct ChestsPlayerProfileState : BasePlayerProfile {
  static constexpr NameOf<ChestsPlayerProfileState> FullName =
      "Zembla.Modules.Chests.PlayerProfile.ChestsPlayerProfileState";
  std::vector<ChestOutsideSlot> ChestsOutsideSlot;
  std::vector<ChestInSlot> ChestsInSlot;  // in the order of their coming
  Guid ActiveChest;                       // whose timer runs

  void Describe(Fields& fields) override;
  bool Merge(const BasePlayerProfile&) override { return false; }
};

}  // namespace lumora
