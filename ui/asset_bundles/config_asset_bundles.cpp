/*
 * Finds the bundle that a config node names for the current platform and loads assets out of it. A
 * path from TryGetFullPathToAssetBundle goes to GetBundle, which looks up the file's location, has
 * CheckAssetBundleVersion split it into key and version, and keeps one bundle per key in
 * loadedAssetBundles.
 */
#include "ui/asset_bundles/config_asset_bundles.h"

#include <charconv>

#include "base/log.h"
#include "engine/device/device.h"
#include "engine/objects/world.h"
#include "sdk/content/config/qv_config.h"

namespace lumora {

std::string AssetBundlePathUtility::GetPlatformIdentifier() {
  return Device::Current().platform == Platform::Iphone ? "ios" : "android";
}

// Variables that are not binary are passed over. For root "shop" and a node offer_7 with the text
// `note` and the binary `view`, the result on Android is "shop.offer_7.asset_bundle.android.view".
std::optional<std::string> AssetBundlePathUtility::TryGetFullPathToAssetBundle(const std::string& root,
                                                                               const QVConfigGroup& model) {
  const std::string platform = "asset_bundle." + GetPlatformIdentifier();
  if (const auto bundles = model.TryGetNode(platform))
    for (const auto& variable : bundles->Variables())
      if (variable && variable->Type() == QVConfigDataType::Binary)
        return root + '.' + model.Name + '.' + platform + '.' + variable->Name;
  return {};
}

std::shared_ptr<AssetBundle> AssetBundleLoadingUtility::GetBundle(const std::string& configPath) {
  const auto info = QVConfig::TryGetBinaryInfo(configPath);
  if (!info) {
    log::Error("Could not find asset bundle at config path: " + configPath);
    return nullptr;
  }
  std::string key;
  int version = -1;
  if (!CheckAssetBundleVersion(info->Location, key, version)) {
    log::Error("Failed to check asset bundle version for " + info->Location);
    return nullptr;
  }
  // An entry that outlived the check is at least as new as the one asked for: with version 9
  // loaded, asking for 8 returns 9.
  if (const AssetBundleData* const loaded = loadedAssetBundles.Find(key)) return loaded->AssetBundle;
  const std::shared_ptr<AssetBundle> bundle = QVConfig::TryGetAssetBundleSync(configPath);
  if (bundle) {
    loadedAssetBundles[key] = {bundle, version};
  } else {
    log::Error("Could not load asset bundle at path: " + configPath);
  }
  return bundle;
}

// Makes room for a newer version. An older one is never loaded over a newer.
bool AssetBundleLoadingUtility::CheckAssetBundleVersion(const std::string& location, std::string& key, int& version) {
  // "offers/a/7" gives the key "offers/a" and version 7. Without a slash the whole location
  // becomes the key and nothing is left to parse, so the check fails.
  const size_t slash = std::min(location.rfind('/'), location.size());
  key = location.substr(0, slash);
  const char* const end = location.data() + location.size();
  const auto [read, error] = std::from_chars(location.data() + std::min(slash + 1, location.size()), end, version);
  // The number must reach the end of the location: "new" and "7b" fail, as does a number too large
  // for int.
  if (error != std::errc() || read != end) {
    log::Error("Failed to parse version for asset bundle: " + location);
    return false;
  }
  const AssetBundleData* const loaded = loadedAssetBundles.Find(key);
  if (!loaded) return true;
  const std::string old = std::to_string(loaded->Version);
  // A bundle that is no longer alive is replaced whatever its version.
  if (loaded->Version >= version && loaded->AssetBundle->IsAlive()) {
    log::Info("Loaded bundle(" + key + ") version(" + old + ") is greater than or equal to new version(" +
              std::to_string(version) + ")");
    return true;
  }
  log::Info("Replacing " + key + '/' + old + " with " + location + " in loaded asset bundles.");
  // Has to come before Remove, because `loaded` points into the map. Passing false keeps the
  // objects already loaded from the old version.
  loaded->AssetBundle->Unload(false);
  loadedAssetBundles.Remove(key);
  log::Info("Unloaded asset bundle " + key);
  return true;
}

void AssetBundleLoadingUtility::LogMissing(const std::string& configPath, const std::string& assetName) {
  log::Error("Could not load asset name " + assetName + " from bundle at path: " + configPath);
}

}  // namespace lumora
