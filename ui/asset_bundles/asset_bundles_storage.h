#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/interface.h"
#include "engine/assets/assets.h"
#include "engine/assets/bundle_lists.h"
#include "framework/contracts/callbacks.h"

namespace lumora {

class IAssetBundlesStorage;
using BundlePointer = std::shared_ptr<AssetBundle>;

// One known bundle, to be loaded and let go of without saying its name again.
class AssetBundleAccessor {
 public:
  AssetBundleAccessor(IAssetBundlesStorage& storage, AssetBundleInformation info)
      : Info(std::move(info)), storage(storage) {}

  const AssetBundleInformation Info;
  BundlePointer LoadAssetBundle();
  void LoadAssetBundle(OnSuccess<BundlePointer> success, OnFailure failure);
  void Unload(bool unloadAllLoadedObjects);

 private:
  IAssetBundlesStorage& storage;
};

// All bundles of one source. A bundle is loaded together with those that it depends on, and stays as long as somebody
// asked for it or a loaded one needs it. "Local" names the bundles that the game brings along, "Remote" those that come
// with the configuration.
class IAssetBundlesStorage : public Interface {
 public:
  virtual std::vector<std::shared_ptr<AssetBundleAccessor>> GetAvailableAssetBundles() = 0;
  virtual std::shared_ptr<AssetBundleAccessor> GetAssetBundleAccessor(const std::string& name) = 0;  // null for none
  virtual void LoadAssetBundleAsync(const std::string& name, OnSuccess<BundlePointer> success, OnFailure failure) = 0;
  virtual BundlePointer LoadAssetBundleSync(const std::string& name) = 0;  // null when it cannot be loaded
  // Lets go of what was asked for. With the objects: whatever came from the bundle is empty from now on.
  virtual void UnloadAssetBundle(const std::string& name, bool unloadAllLoadedObjects) = 0;
};

// A source without bundles, which never calls back. No installer binds it. Unused in this game.
struct PlaceholderAssetBundlesStorageManager : IAssetBundlesStorage {
  std::vector<std::shared_ptr<AssetBundleAccessor>> GetAvailableAssetBundles() override { return {}; }
  std::shared_ptr<AssetBundleAccessor> GetAssetBundleAccessor(const std::string&) override { return nullptr; }
  void LoadAssetBundleAsync(const std::string&, OnSuccess<BundlePointer>, OnFailure) override {}
  BundlePointer LoadAssetBundleSync(const std::string&) override { return nullptr; }
  void UnloadAssetBundle(const std::string&, bool) override {}
};

}  // namespace lumora
