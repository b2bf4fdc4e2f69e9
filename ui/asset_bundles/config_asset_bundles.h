#pragma once
#include <memory>
#include <optional>
#include <string>

#include "base/ordered_map.h"
#include "engine/assets/assets.h"
#include "sdk/content/config/qv_config_group.h"

// Single assets out of bundles that nodes of the configuration name, for the shop and its offers.
namespace lumora {

struct AssetBundlePathUtility {
  static std::string GetPlatformIdentifier();  // "ios" or "android", which all others use, too
  // The first bundle that a node names for this platform. `root` is the path of the group that it stands in.
  static std::optional<std::string> TryGetFullPathToAssetBundle(const std::string& root, const QVConfigGroup& model);
};

// Keeps one version of each bundle loaded:
//
//   GetWorld().Use<AssetBundleLoadingUtility>().LoadFromConfigAssetBundleSync<Template>(path, "OfferView")
class AssetBundleLoadingUtility {
 public:
  explicit AssetBundleLoadingUtility(World& world) : world(world) {}

  // Null, and a line in the log, when there is none.
  template <class T>
  std::shared_ptr<T> LoadFromConfigAssetBundleSync(const std::string& configPath, const std::string& assetName) {
    const std::shared_ptr<AssetBundle> bundle = GetBundle(configPath);
    std::shared_ptr<T> asset = bundle ? bundle->Load<T>(assetName) : nullptr;
    if (bundle && !asset) LogMissing(configPath, assetName);
    return asset;
  }

 private:
  struct AssetBundleData {
    std::shared_ptr<lumora::AssetBundle> AssetBundle;
    int Version = 0;
  };
  std::shared_ptr<AssetBundle> GetBundle(const std::string& configPath);
  bool CheckAssetBundleVersion(const std::string& location, std::string& key, int& version);
  static void LogMissing(const std::string& configPath, const std::string& assetName);

  World& world;
  OrderedMap<std::string, AssetBundleData> loadedAssetBundles;  // by their location without the version
};

}  // namespace lumora
