/*
 * Describes the settings of all maps for loading, chooses materials by the type of an object, and
 * edits the list of asset bundles. Every method here that sets or adds bundles goes through
 * SetBundlesPriority, which keeps their paths in one form.
 */
#include "story/groundwork/game_config.h"

#include <algorithm>

#include "base/text.h"
#include "engine/draw/material.h"
#include "engine/draw/texture.h"
#include "engine/objects/template.h"

namespace lumora {

void VarovUvazedeAssetBundleInformation::Describe(Fields& fields) {
  fields("identifier", identifier);
  fields("bundlePath", bundlePath);
  fields("parentSceneName", parentSceneName);
  fields("bundleType", bundleType);
  fields("loadOnStart", loadOnStart);
}

std::string VarovUvazedeAssetBundleInformation::ToString() const {
  // The enumerator's number is the index, so EnumNames must list the names in the order of
  // BundleType.
  const std::string type(EnumNames<BundleType>[static_cast<size_t>(bundleType)]);
  return Compose("{0} (i: {1}    t:{2}    scene:{3}", {bundlePath, identifier, type, parentSceneName});
}

void GameConfigModel::Describe(Fields& fields) {
  fields("behaviorIdleTimeout", behaviorIdleTimeout);
  fields("outdoorIndoorTransitionTime", outdoorIndoorTransitionTime);
  fields("loadAssetsFromAssetBundles", loadAssetsFromAssetBundles);
  fields("bundlesPriorityList", bundlesPriorityList);
  fields("emptyTileSprite", emptyTileSprite);
  fields("floorTemplate", floorTemplate);
  fields("mapObjectDefaultMaterial", mapObjectDefaultMaterial);
  fields("mapObjectOutsideMaterial", mapObjectOutsideMaterial);
  fields("mapObjectFadetMaterial", mapObjectFadetMaterial);
  fields("mapObjectSelectMaterial", mapObjectSelectMaterial);
  fields("doorDefaultMaterial", doorDefaultMaterial);
  fields("doorOutsideMaterial", doorOutsideMaterial);
  fields("doorStencilMaskMaterial", doorStencilMaskMaterial);
  fields("wallDefaultMaterial", wallDefaultMaterial);
  fields("seatableObjectAlphaMaskMaterial", seatableObjectAlphaMaskMaterial);
  fields("seatableObjectStencilMaskMaterial", seatableObjectStencilMaskMaterial);
}

// Passing the list to its own setter leaves the entries and their order alone and only turns the
// slashes in their paths.
void GameConfigModel::Check(const Json&) { SetBundlesPriority(bundlesPriorityList); }

std::shared_ptr<Material> GameConfigModel::GetObjectDefaultMaterial(ObjectType type) const {
  if (type == ObjectType::Door || type == ObjectType::Window) return doorDefaultMaterial;
  return type == ObjectType::Wall ? wallDefaultMaterial : mapObjectDefaultMaterial;
}

// Only doors, windows and chairs have a mask material. The rest, walls included, get the general
// default material, not wallDefaultMaterial.
std::shared_ptr<Material> GameConfigModel::GetObjectStencilMaskMaterial(ObjectType type) const {
  if (type == ObjectType::Door || type == ObjectType::Window) return doorStencilMaskMaterial;
  return type == ObjectType::Chair ? seatableObjectStencilMaskMaterial : mapObjectDefaultMaterial;
}

// Walls look the same from outside as from inside. Windows, which share the door's material in the
// two methods above, take the general outside material here.
std::shared_ptr<Material> GameConfigModel::GetOutsideMaterial(ObjectType type) const {
  if (type == ObjectType::Door) return doorOutsideMaterial;
  return type == ObjectType::Wall ? wallDefaultMaterial : mapObjectOutsideMaterial;
}

void GameConfigModel::SetBundlesPriority(const std::vector<VarovUvazedeAssetBundleInformation>& bundles) {
  bundlesPriorityList = bundles;
  // "maps\\town" written in code, with its single backslash, becomes "maps/town", so that paths
  // can be compared as plain text.
  for (auto& bundle : bundlesPriorityList) std::ranges::replace(bundle.bundlePath, '\\', '/');
}

void GameConfigModel::AddBundle(VarovUvazedeAssetBundleInformation bundle) {
  bundlesPriorityList.push_back(std::move(bundle));
  // Runs over the whole list again; paths already converted do not change.
  SetBundlesPriority(bundlesPriorityList);
}

// Compares the text exactly, so the path has to be given with "/".
void GameConfigModel::RemoveBundle(std::string_view bundlePath) {
  const auto found =
      std::ranges::find(bundlesPriorityList, bundlePath, &VarovUvazedeAssetBundleInformation::bundlePath);
  // A path that is not found yields the index just past the end, such as 3 in a list of 3, which
  // RemoveBundleAt ignores.
  RemoveBundleAt(static_cast<int>(found - bundlesPriorityList.begin()));
}

void GameConfigModel::RemoveBundleAt(int index) {
  if (index >= 0 && index < std::ssize(bundlesPriorityList))
    bundlesPriorityList.erase(bundlesPriorityList.begin() + index);
}

}  // namespace lumora
