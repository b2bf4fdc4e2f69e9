/*
 * Turns the configured list of asset bundles into lookups by scene, character and path.
 * LocalAssetBundlesService pairs each configured entry with its accessor from the storage, without
 * opening it, and AssetsService indexes those pairs in the first PrepareAssets. Later queries open
 * the bundles of a scene as they need them, and templates are kept once looked up.
 */
#include "story/groundwork/story_assets.h"

#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "engine/assets/texts.h"
#include "engine/services/container.h"
#include "ui/asset_bundles/asset_bundles_storage.h"

namespace lumora {

std::shared_ptr<AssetBundle> VarovUvazedeAssetBundleAccesor::GetAssetBundleSync() const {
  return assetBundleAccessor->LoadAssetBundle();
}

void VarovUvazedeAssetBundleAccesor::Unload(bool unloadAllLoadedObjects) const {
  assetBundleAccessor->Unload(unloadAllLoadedObjects);
}

// --- the bundles

LocalAssetBundlesService::LocalAssetBundlesService(const GameConfigModel* config, Container* module)
    : storage(module ? module->Find<IAssetBundlesStorage>("Local") : nullptr) {
  if (!storage || !config) return;
  for (const VarovUvazedeAssetBundleInformation& entry : config->bundlesPriorityList) {
    if (auto accessor = storage->GetAssetBundleAccessor(entry.bundlePath)) {
      // A path that is listed twice keeps the later entry.
      LoadedBundles[entry.bundlePath] = {std::move(accessor), entry};
    } else {
      ZemblaLogger::LogError("LocalAssetBundlesService:: Can't find asset bundle \"" + entry.bundlePath + "\".");
    }
  }
}

void LocalAssetBundlesService::PrepareStartBundles() const {
  for (const auto& [path, bundle] : LoadedBundles)
    if (bundle.Data.loadOnStart) bundle.ForceLoadAssetBundle();
}

void LocalAssetBundlesService::OpenBundlesOf(std::string_view scene) const {
  for (const auto& [path, bundle] : LoadedBundles)
    if (bundle.Data.parentSceneName == scene) bundle.ForceLoadAssetBundle();
}

std::shared_ptr<AssetBundle> LocalAssetBundlesService::OpenCharacter(std::string_view identifier) const {
  for (const auto& [path, bundle] : LoadedBundles)
    if (bundle.Data.bundleType == BundleType::Character && bundle.Data.identifier == identifier)
      return bundle.GetAssetBundleSync();
  return nullptr;
}

void LocalAssetBundlesService::UnloadVarovUvazedeAssetBundles() const {
  for (const auto& [path, bundle] : LoadedBundles) bundle.Unload(false);
}

// --- what is in them

void AssetsService::PrepareAssets() {
  // Only the first call fills the caches; later ones just fire the event again.
  if (!std::exchange(startBundleLoaded, true)) {
    assetBundles->PrepareStartBundles();
    // Drops the misses remembered before any bundle was known, which would otherwise hide
    // templates that lie in one.
    templatesCache.clear();
    for (const auto& [path, bundle] : assetBundles->LoadedBundles) {
      const VarovUvazedeAssetBundleInformation& entry = bundle.Data;
      // Of two character bundles with the same identifier the later one stays here, while
      // OpenCharacter takes the first.
      if (entry.bundleType == BundleType::Character) charactersCache[entry.identifier] = bundle.assetBundleAccessor;
      // Without this check, bundles of no scene would turn up under the empty name, with which
      // GetTemplate asks for none.
      if (!entry.parentSceneName.empty()) sceneObjectsCache.emplace(entry.parentSceneName, bundle);
    }
  }
  OnAssetsPrepared.Fire();
}

std::vector<std::shared_ptr<AssetBundle>> AssetsService::BundlesOf(const std::string& scene) const {
  std::vector<std::shared_ptr<AssetBundle>> open;
  // Equal keys of a multimap keep the order of their insertion, which preserves that of
  // LoadedBundles.
  for (auto [entry, end] = sceneObjectsCache.equal_range(scene); entry != end; ++entry)
    if (auto bundle = entry->second.GetAssetBundleSync()) open.push_back(std::move(bundle));
  return open;
}

std::shared_ptr<Template> AssetsService::GetTemplate(const std::string& path, const std::string& scene) {
  if (const auto known = templatesCache.find(path); known != templatesCache.end()) return known->second;
  std::shared_ptr<Template> found = assets.Load<Template>(path);
  // A built-in template turns the scene into the empty name, so no bundle is opened for it.
  for (const auto& bundle : BundlesOf(found ? "" : scene))
    if (!found) found = bundle->Load<Template>(path);
  // Kept by path alone: the first answer, null included, serves later calls whatever scene they
  // name.
  return templatesCache[path] = found;
}

std::vector<std::string> AssetsService::GetSceneTextFiles(const std::string& scene, const std::string& asset) const {
  std::vector<std::string> texts;
  for (const auto& bundle : BundlesOf(scene))
    if (const auto file = bundle->Load<TextAsset>(asset)) texts.push_back(file->text);
  return texts;
}

}  // namespace lumora
