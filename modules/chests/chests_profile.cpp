#include "modules/chests/chests_profile.h"

#include "engine/objects/value_fields.h"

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

}  // namespace lumora
