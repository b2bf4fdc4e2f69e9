/*
 * Hands a chest type's id, sprite and opening-flow parts to the field visitor, each under its
 * member's own name.
 */
#include "engine/draw/texture.h"
#include "engine/template.h"
#include "framework/contracts/rewards.h"

namespace lumora {

void ChestTypeDefinition::Describe(Fields& fields) {
  fields("Id", Id);
  fields("Sprite", Sprite);
  fields("ChestOpeningFlowBase", ChestOpeningFlowBase);
  fields("ChestOpeningFlowLid", ChestOpeningFlowLid);
  fields("ChestOpeningFlowTemplate", ChestOpeningFlowTemplate);
}

}  // namespace lumora
