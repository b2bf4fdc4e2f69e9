#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/rigs/rig_player.h"

namespace lumora {

// Dresses rigs. What names a skin or a slot that the rig lacks does nothing.
struct RigUtils {
  static RigSkin& cloneSkin(Rig& rig, const RigSkin& skin, const std::string& name);  // shares the attachments
  // In every slot that has one of this name. Each gets a material of its own, a copy of the source.
  static void ReplaceAttachmentToSpriteByName(Rig& rig, const std::shared_ptr<Sprite>& sprite, const std::string& skin,
                                              const std::string& name, const std::shared_ptr<Material>& materialSource);

  // --- unused in this game
  static std::vector<std::string> GenerateSlotsList(const Rig* rig);
  static void AddAttachment(Rig& rig, const std::string& skin, const std::string& slot, const std::string& name,
                            std::shared_ptr<RigAttachment> attachment);
  static void ReplaceMaterial(RigPlayer& player, const std::shared_ptr<Material>& material);  // of all its slots
  static void ReplaceSharedMaterial(RigPlayer& player, const std::shared_ptr<Material>& material) {
    ReplaceMaterial(player, material);
  }
  // These two take null for no attachment.
  static std::shared_ptr<Sprite> GetAttachmentAtlasRegion(const RigAttachment* attachment) {
    return attachment ? attachment->sprite : nullptr;
  }
  static void SetAttachmentRegionMaterial(RigAttachment* attachment, std::shared_ptr<Material> material) {
    if (GetAttachmentAtlasRegion(attachment)) attachment->material = std::move(material);
  }
};
}  // namespace lumora
