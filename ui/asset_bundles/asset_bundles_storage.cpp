/*
 * Keeps the bundles of one source open together with the bundles they depend on. Load and Unload
 * both walk the dependency lists recursively, and the map `opened` is the state they share: an
 * entry there means that the bundle is loaded.
 */
#include "ui/asset_bundles/asset_bundles_storage.h"

#include <algorithm>
#include <filesystem>

#include "engine/world.h"

namespace lumora {

void AssetBundlesStorage::Inject(Injector& needs) {
  needs(world);
  needs(fileSystemManager);
}

std::shared_ptr<AssetBundle> AssetBundlesStorage::LoadAssetBundle(const std::string& name) {
  const State* const state = Load(name, false);
  return state ? state->bundle : nullptr;
}

AssetBundlesStorage::State* AssetBundlesStorage::Load(const std::string& name, bool asDependency) {
  if (State* const known = opened.Find(name)) return known;
  const std::filesystem::path folder = fileSystemManager->GetAssetBundlesFolderPath();
  auto bundle = world->Use<Assets>().OpenBundle(folder / name);
  if (!bundle) return nullptr;
  opened[name] = {bundle, !asDependency};  // first, so that bundles may need each other
  // The result is ignored, so a dependency that cannot be opened does not make the bundle itself
  // fail.
  for (const std::string& dependency : bundle->Dependencies()) Load(dependency, true);
  return opened.Find(name);
}

void AssetBundlesStorage::UnloadAssetBundle(const std::string& name, bool unloadAllLoadedObjects) {
  Unload(name, false, unloadAllLoadedObjects);
}

void AssetBundlesStorage::Unload(const std::string& name, bool asDependency, bool unloadAllLoadedObjects) {
  State* const state = opened.Find(name);
  if (!state) return;
  // Only a direct request clears the mark; the recursion below leaves it as it is.
  if (!asDependency) state->isInUse = false;
  if (state->isInUse || IsNeeded(name)) return;
  const std::shared_ptr<AssetBundle> bundle = state->bundle;
  // Removed before the recursion, so that IsNeeded no longer counts this bundle. With shop_module
  // and toys both needing icons, unloading toys leaves icons to shop_module.
  opened.Remove(name);
  const std::vector<std::string> dependencies = bundle->Dependencies();
  bundle->Unload(unloadAllLoadedObjects);
  for (const std::string& dependency : dependencies) Unload(dependency, true, unloadAllLoadedObjects);
}

bool AssetBundlesStorage::IsNeeded(const std::string& name) const {
  return std::ranges::any_of(opened, [&](const auto& entry) {
    const auto& dependencies = entry.second.bundle->Dependencies();
    return entry.first != name && std::ranges::find(dependencies, name) != dependencies.end();
  });
}

}  // namespace lumora
