/*
 * Hands the fields of a map object's looks to a Fields visitor and numbers the looks that are
 * built without an id. Describe() only pairs a key with a member; what becomes of the pair is up
 * to the visitor. The keys are strings of their own, so renaming a member leaves them alone, while
 * changing a key changes what the visitor is asked for.
 */
#include "story/map/objects/upgrade_model.h"

#include <atomic>

#include "engine/draw/texture.h"
#include "engine/objects/template.h"
#include "engine/rigs/rig.h"

namespace lumora {

void UpgradeViewState::Describe(Fields& fields) {
  fields("staticView", staticView);
  fields("cutoutMask", cutoutMask);
  fields("interactionMask", interactionMask);
}

void MapModifierElementModel::Describe(Fields& fields) {
  fields("elementPosition", elementPosition);
  fields("elementSprite", elementSprite);
}

void AnimationSettingsModel::Describe(Fields& fields) {
  fields("attachmentName", attachmentName);
  fields("isReplaceAttachment", isReplaceAttachment);
  fields("skinName", skinName);
}

void CustomAnimationModel::Describe(Fields& fields) {
  // The capitals belong to these two keys, unlike the others here.
  fields("Name", Name);
  fields("Animation", Animation);
}

// Runs as the default initialiser of id, so a copied look keeps the id it was copied from. Numbers
// count from "0" in order of construction and start again with each run, so saved progress can't
// rely on them.
std::string BaseObjectUpgradeModel::NextId() {
  // Atomic, or two looks built on different threads could get the same number.
  static std::atomic<unsigned> counter;
  return std::to_string(counter++);
}

void BaseObjectUpgradeModel::Describe(Fields& fields) {
  fields("cellSize", cellSize);
  fields("chunkCullingBounds", chunkCullingBounds);
  fields("complexView", complexView);
  fields("customAnimationLoop", customAnimationLoop);
  fields("customAnimations", customAnimations);
  fields("endInteractionAnimationName", endInteractionAnimationName);
  fields("hitArea", hitArea);
  fields("id", id);
  fields("idleAnimationName", idleAnimationName);
  fields("insideSpriteSet", insideSpriteSet);
  fields("isHidden", isHidden);
  fields("manualChunkCulling", manualChunkCulling);
  fields("name", name);
  fields("outsideSpriteSet", outsideSpriteSet);
  fields("parentStateId", parentStateId);
  fields("paths", paths);
  fields("previewTextureHeight", previewTextureHeight);
  fields("previewTextureWidth", previewTextureWidth);
  fields("skeletonAnimationTemplate", skeletonAnimationTemplate);
  fields("startInteractionAnimationName", startInteractionAnimationName);
  fields("stateIndex", stateIndex);
  fields("stateViewTemplate3D", stateViewTemplate3D);
  fields("uiView", uiView);
  fields("unixTimeStampUtc", unixTimeStampUtc);
  fields("upgradeAnimationDurationSec", upgradeAnimationDurationSec);
  fields("upgradeAnimationLoop", upgradeAnimationLoop);
  fields("upgradeAnimationName", upgradeAnimationName);
  fields("upgradeAnimationPreview", upgradeAnimationPreview);
  fields("upgradeAnimationSettings", upgradeAnimationSettings);
}

}  // namespace lumora
