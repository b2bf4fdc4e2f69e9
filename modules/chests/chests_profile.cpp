#include "modules/chests/chests_profile.h"

#include <algorithm>

#include "engine/objects/value_fields.h"
#include "framework/profile/merge_lists.h"

namespace lumora {

void ChestInSlot::Describe(Fields& fields) {
  fields("Id", Id);
  fields("ChestId", ChestId);
  fields("Index", Index);
  fields("WillBeOpenedAt", WillBeOpenedAt);
  fields("IsFree", IsFree);
  fields("Claim", Claim);
}

void ChestOutsideSlot::Describe(Fields& fields) {
  fields("Id", Id);
  fields("ChestId", ChestId);
  fields("GemPrice", GemPrice);
  fields("WasOffered", WasOffered);
  fields("Claim", Claim);
}

void ChestsPlayerProfileState::Describe(Fields& fields) {
  fields("ChestsOutsideSlot", ChestsOutsideSlot);
  fields("ChestsInSlot", ChestsInSlot);
  fields("ActiveChest", ActiveChest);
  fields("OpenedChests", OpenedChests);
}

bool ChestsPlayerProfileState::MergeKnowing(const BasePlayerProfile& other, const BasePlayerProfile& lastKnown) {
  const auto& theirs = dynamic_cast<const ChestsPlayerProfileState&>(other);
  const auto& known = dynamic_cast<const ChestsPlayerProfileState&>(lastKnown);
  const auto find = [](auto& copy, const Guid& id) {
    return std::ranges::find(copy.ChestsInSlot, id, &ChestInSlot::Id);
  };
  const auto isIn = [&](const auto& copy, const Guid& id) {  // wherever: one copy may have found a slot for it
    return find(copy, id) != copy.ChestsInSlot.end() ||
           std::ranges::count(copy.ChestsOutsideSlot, id, &ChestOutsideSlot::Id) > 0;
  };
  const auto wasOpenedThere = [&](const auto& chest) {
    return theirs.WasOpened(chest.Id) || (isIn(known, chest.Id) && !isIn(theirs, chest.Id));
  };
  const auto wasOpenedHere = [&](const auto& chest) {
    return WasOpened(chest.Id) || (isIn(known, chest.Id) && !isIn(*this, chest.Id));
  };

  bool hasChanged = std::erase_if(ChestsOutsideSlot, wasOpenedThere) + std::erase_if(ChestsInSlot, wasOpenedThere) > 0;
  for (const ChestOutsideSlot& chest : theirs.ChestsOutsideSlot) {
    if (isIn(*this, chest.Id) || isIn(known, chest.Id) || wasOpenedHere(chest)) continue;
    ChestsOutsideSlot.push_back(chest);
    hasChanged = true;
  }
  for (const ChestInSlot& chest : theirs.ChestsInSlot) {
    if (const auto own = find(*this, chest.Id); own != ChestsInSlot.end()) {
      if (!chest.IsStarted() || (own->IsStarted() && own->WillBeOpenedAt <= chest.WillBeOpenedAt)) continue;
      own->WillBeOpenedAt = chest.WillBeOpenedAt;
    } else if (wasOpenedHere(chest)) {
      continue;
    } else {
      std::erase_if(ChestsOutsideSlot, [&](const ChestOutsideSlot& waiting) { return waiting.Id == chest.Id; });
      Seat(chest);
    }
    hasChanged = true;
  }
  // One that is gone would keep the others locked.
  const auto runs = [&](const Guid& id) {
    const auto chest = find(*this, id);
    return chest != ChestsInSlot.end() && chest->IsStarted();
  };
  if (!runs(ActiveChest)) ActiveChest = runs(theirs.ActiveChest) ? theirs.ActiveChest : Guid();
  return MergeLists(OpenedChests, theirs.OpenedChests) || hasChanged;
}

// A chest of another kind is another prize, though it has the same id.
bool ChestsPlayerProfileState::DropDoubles(const BasePlayerProfile& other, const IsPaid& isPaidThere) {
  const auto& theirs = dynamic_cast<const ChestsPlayerProfileState&>(other);
  const auto isDouble = [&](const auto& chest) {
    const auto isSame = [&](const auto& one) { return one.Id == chest.Id && one.ChestId == chest.ChestId; };
    return !chest.Claim.empty() && std::ranges::none_of(theirs.ChestsInSlot, isSame) &&
           std::ranges::none_of(theirs.ChestsOutsideSlot, isSame) && isPaidThere(chest.Claim);
  };
  const bool hasChanged = std::erase_if(ChestsOutsideSlot, isDouble) + std::erase_if(ChestsInSlot, isDouble) > 0;
  if (!std::ranges::count(ChestsInSlot, ActiveChest, &ChestInSlot::Id)) ActiveChest = {};
  return hasChanged;
}

bool ChestsPlayerProfileState::WasOpened(const Guid& id) const { return std::ranges::count(OpenedChests, id) > 0; }

void ChestsPlayerProfileState::Remove(const Guid& id) {
  constexpr size_t Most = 20;
  std::erase_if(ChestsInSlot, [&](const ChestInSlot& chest) { return chest.Id == id; });
  std::erase_if(ChestsOutsideSlot, [&](const ChestOutsideSlot& chest) { return chest.Id == id; });
  if (ActiveChest == id) ActiveChest = {};
  if (OpenedChests.size() >= Most) OpenedChests.erase(OpenedChests.begin());
  OpenedChests.push_back(id);
}

void ChestsPlayerProfileState::Seat(ChestInSlot chest) {
  for (chest.Index = 0; chest.Index < Slots; ++chest.Index)
    if (!std::ranges::count(ChestsInSlot, chest.Index, &ChestInSlot::Index)) return ChestsInSlot.push_back(chest);
  ChestsOutsideSlot.push_back({chest.Id, chest.ChestId, 0, false, chest.Claim});
}

}  // namespace lumora
