#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/event.h"
#include "base/ordered_map.h"
#include "story/groundwork/game_config.h"

namespace lumora {

class AssetBundle;
class AssetBundleAccessor;
class Assets;
class Container;
class IAssetBundlesStorage;

struct VarovUvazedeAssetBundleAccesor {
  std::shared_ptr<AssetBundleAccessor> assetBundleAccessor;
  VarovUvazedeAssetBundleInformation Data;

  std::shared_ptr<AssetBundle> GetAssetBundleSync() const;  // null when it cannot be loaded
  void ForceLoadAssetBundle() const { GetAssetBundleSync(); }
  void Unload(bool unloadAllLoadedObjects) const;
};

// The bundles that the game's configuration lists, as far as the storage "Local" has them; the others are logged.
class LocalAssetBundlesService {
 public:
  LocalAssetBundlesService(const GameConfigModel* config, Container* module);  // without either it has none

  OrderedMap<std::string, VarovUvazedeAssetBundleAccesor> LoadedBundles;  // by path, open or not

  void PrepareStartBundles() const;
  void OpenBundlesOf(std::string_view scene) const;  // so that the engine finds a scene that lies in one of them
  std::shared_ptr<AssetBundle> OpenCharacter(std::string_view identifier) const;  // null when no bundle is theirs
  void UnloadVarovUvazedeAssetBundles() const;                                    // what came from them stays

 private:
  std::shared_ptr<IAssetBundlesStorage> storage;  // which the accessors refer to
};

// Finds what a map needs, in those bundles and among the built-in resources.
class AssetsService {
 public:
  using Bundles = std::map<std::string, std::shared_ptr<AssetBundleAccessor>>;  // by identifier
  AssetsService(Assets& assets, std::shared_ptr<LocalAssetBundlesService> assetBundles)
      : assets(assets), assetBundles(std::move(assetBundles)) {}

  void PrepareAssets();  // until then it knows no bundle
  Event<> OnAssetsPrepared;

  const Bundles& GetCharacterBundles() const { return charactersCache; }
  Bundles GetSpriteAtlasBundles() const { return {}; }  // no type of bundle is one
  // A built-in one, or else one from the bundles of this scene. Null when there is none, which is remembered.
  std::shared_ptr<Template> GetTemplate(const std::string& path, const std::string& scene = "");
  // One from each bundle of the scene that has it, in the configuration's order.
  std::vector<std::string> GetSceneTextFiles(const std::string& scene, const std::string& asset) const;

 private:
  std::vector<std::shared_ptr<AssetBundle>> BundlesOf(const std::string& scene) const;

  Assets& assets;
  const std::shared_ptr<LocalAssetBundlesService> assetBundles;
  std::map<std::string, std::shared_ptr<Template>> templatesCache;
  Bundles charactersCache;
  std::multimap<std::string, VarovUvazedeAssetBundleAccesor> sceneObjectsCache;
  bool startBundleLoaded = false;
};

}  // namespace lumora
