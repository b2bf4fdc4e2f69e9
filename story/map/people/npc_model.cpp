/*
 * Lists a person's fields for serialization and hashes some of them: rotationSpeed and
 * useSavedRotation are described but stay out of the hash, so people who differ only in those two
 * hash alike.
 */
#include "story/map/people/npc_model.h"

#include <stdexcept>

namespace lumora {

void NpcModel::Describe(Fields& fields) {
  fields("floorLevel", floorLevel);
  fields("npcName", npcName);
  fields("outdoorTrigger", outdoorTrigger);
  fields("rotationSpeed", rotationSpeed);
  fields("speedUnitPerSec", speedUnitPerSec);
  fields("useSavedRotation", useSavedRotation);
  fields("id", id);
}

std::shared_ptr<ISerializableModel> NpcModel::GetClone() const { throw std::logic_error("A person cannot be cloned"); }

int NpcModel::GetHashString() const {
  return HashOf(
      {id, npcName, std::to_string(speedUnitPerSec), NameOfKind(floorLevel), outdoorTrigger ? "True" : "False"});
}

}  // namespace lumora
