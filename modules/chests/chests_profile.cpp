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
}

void ChestOutsideSlot::Describe(Fields& fields) {
  fields("Id", Id);
  fields("ChestId", ChestId);
  fields("GemPrice", GemPrice);
}

void ChestsPlayerProfileState::Describe(Fields& fields) {
  fields("ChestsOutsideSlot", ChestsOutsideSlot);
  fields("ChestsInSlot", ChestsInSlot);
  fields("ActiveChest", ActiveChest);
}

bool ChestsPlayerProfileState::MergeKnowing(const BasePlayerProfile& other, const BasePlayerProfile& lastKnown) {
  const auto& theirs = dynamic_cast<const ChestsPlayerProfileState&>(other);
  const auto& known = dynamic_cast<const ChestsPlayerProfileState&>(lastKnown);
  const auto find = [](auto& copy, const Guid& id) {
    return std::ranges::find(copy.ChestsInSlot, id, &ChestInSlot::Id);
  };
  const auto isIn = [&](const auto& copy, const Guid& id) { return find(copy, id) != copy.ChestsInSlot.end(); };

  bool hasChanged =
      MergeLists(ChestsOutsideSlot, theirs.ChestsOutsideSlot, &ChestOutsideSlot::Id, known.ChestsOutsideSlot);
  hasChanged |= std::erase_if(ChestsInSlot, [&](const ChestInSlot& chest) {
                  return isIn(known, chest.Id) && !isIn(theirs, chest.Id);
                }) > 0;
  for (const ChestInSlot& chest : theirs.ChestsInSlot) {
    if (const auto own = find(*this, chest.Id); own != ChestsInSlot.end()) {
      if (!chest.IsStarted() || (own->IsStarted() && own->WillBeOpenedAt <= chest.WillBeOpenedAt)) continue;
      own->WillBeOpenedAt = chest.WillBeOpenedAt;
    } else if (isIn(known, chest.Id)) {
      continue;
    } else {
      Seat(chest);
    }
    hasChanged = true;
  }
  // One that is gone would keep the others locked.
  const auto runs = [&](const Guid& id) { return isIn(*this, id) && find(*this, id)->IsStarted(); };
  if (!runs(ActiveChest)) ActiveChest = runs(theirs.ActiveChest) ? theirs.ActiveChest : Guid();
  return hasChanged;
}

void ChestsPlayerProfileState::Seat(ChestInSlot chest) {
  for (chest.Index = 0; chest.Index < Slots; ++chest.Index)
    if (!std::ranges::count(ChestsInSlot, chest.Index, &ChestInSlot::Index)) return ChestsInSlot.push_back(chest);
  ChestsOutsideSlot.push_back({chest.Id, chest.ChestId, 0});
}

}  // namespace lumora
