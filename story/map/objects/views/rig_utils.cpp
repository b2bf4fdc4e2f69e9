/*
 * Changes skins, attachments and slot materials by name. Replacing walks the slots of the rig, and
 * names without a match are passed over.
 */
#include "story/map/objects/views/rig_utils.h"

namespace lumora {

RigSkin& RigUtils::cloneSkin(Rig& rig, const RigSkin& skin, const std::string& name) {
  RigSkin clone = skin;  // which may be one of the rig's, and move when another is added
  return rig.skins[name] = std::move(clone);
}

std::vector<std::string> RigUtils::GenerateSlotsList(const Rig* rig) {
  std::vector<std::string> names;
  if (rig)
    for (const auto& [name, slot] : rig->slots) names.push_back(name);
  return names;
}

void RigUtils::AddAttachment(Rig& rig, const std::string& skin, const std::string& slot, const std::string& name,
                             std::shared_ptr<RigAttachment> attachment) {
  // Both must exist, for the index alone would add a missing slot to the skin. An attachment of
  // the same name is replaced.
  if (RigSkin* const found = rig.skins.Find(skin); found && rig.slots.Find(slot))
    (*found)[slot][name] = std::move(attachment);
}

void RigUtils::ReplaceAttachmentToSpriteByName(Rig& rig, const std::shared_ptr<Sprite>& sprite, const std::string& skin,
                                               const std::string& name,
                                               const std::shared_ptr<Material>& materialSource) {
  for (const auto& [slot, unused] : rig.slots) {
    const auto attachment = rig.FindAttachment(skin, slot, name);
    if (!attachment) continue;
    // The attachment itself is changed, so a skin that shares it through cloneSkin changes too.
    // Without a source its material is cleared.
    attachment->sprite = sprite;
    attachment->material = materialSource ? materialSource->Copy() : nullptr;
  }
}

void RigUtils::ReplaceMaterial(RigPlayer& player, const std::shared_ptr<Material>& material) {
  for (const std::string& slot : GenerateSlotsList(player.GetRig().get()))
    player.GetRenderer().slotMaterials[slot] = material;
}
}  // namespace lumora
