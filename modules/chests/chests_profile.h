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
  std::string Claim;  // what it was won for; empty when nothing counts that

  void Describe(Fields& fields);
  bool IsStarted() const { return WillBeOpenedAt > DateTime(); }
};

struct ChestOutsideSlot {
  Guid Id;
  std::string ChestId;
  int GemPrice = 0;         // as it was when the chest was won
  bool WasOffered = false;  // nobody is asked twice: it waits for a slot
  std::string Claim;

  void Describe(Fields& fields);
};

struct ChestsPlayerProfileState : BasePlayerProfile {
  static constexpr NameOf<ChestsPlayerProfileState> FullName =
      "Zembla.Modules.Chests.PlayerProfile.ChestsPlayerProfileState";
  static constexpr int Slots = 2;

  std::vector<ChestOutsideSlot> ChestsOutsideSlot;
  std::vector<ChestInSlot> ChestsInSlot;  // in the order of their coming
  Guid ActiveChest;                       // whose timer runs
  std::vector<Guid> OpenedChests;         // the latest

  void Describe(Fields& fields) override;
  // The chests of both copies, without those that one of them has opened. What has left its slot for another's is
  // offered for nothing.
  bool Merge(const BasePlayerProfile& other) override { return MergeKnowing(other, ChestsPlayerProfileState()); }
  bool MergeKnowing(const BasePlayerProfile& other, const BasePlayerProfile& lastKnown) override;
  bool DropDoubles(const BasePlayerProfile& other, const IsPaid& isPaidThere) override;
  bool Counts(const std::string& id) const override { return WasOpened(Guid::Parse(id).value_or(Guid())); }
  bool WasOpened(const Guid& id) const;
  void Remove(const Guid& id);  // it was opened

 private:
  void Seat(ChestInSlot chest);
};

}  // namespace lumora
