#pragma once
#include <string>
#include <vector>

#include "engine/assets/asset.h"

// What tools/pack tells the game about the bundles it made, as built-in resources named like these classes.
namespace lumora {

struct AssetBundleInformation {
  std::string bundlePath;                 // the bundle's name
  std::vector<std::string> dependencies;  // names of the bundles to load before it
  void Describe(Fields& fields) {
    fields("bundlePath", bundlePath);
    fields("dependencies", dependencies);
  }
};
struct AssetBundlesInformation : Asset {
  std::vector<AssetBundleInformation> AssetBundles;
  void Describe(Fields& fields) override { fields("AssetBundles", AssetBundles); }
};

struct AssetBundleSpriteAtlasInfo {
  std::string AssetBundlePath;  // the bundle's name
  std::string SpriteAtlasTag;   // the atlas's name in there
  void Describe(Fields& fields) {
    fields("AssetBundlePath", AssetBundlePath);
    fields("SpriteAtlasTag", SpriteAtlasTag);
  }
};
struct AssetBundleSpriteAtlasesInformation : Asset {
  std::vector<AssetBundleSpriteAtlasInfo> SpriteAtlasAssetBundles;
  void Describe(Fields& fields) override { fields("SpriteAtlasAssetBundles", SpriteAtlasAssetBundles); }
};

}  // namespace lumora
