#pragma once
#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "base/ordered_map.h"
#include "engine/services/container.h"
#include "framework/contracts/services.h"
#include "framework/routines/async_processor.h"
#include "ui/asset_bundles/asset_bundles_storage.h"

namespace lumora {

class BaseAssetBundleStorageManager : public IAssetBundlesStorage {
 public:
  virtual void Inject(Injector& needs);

  std::vector<std::shared_ptr<AssetBundleAccessor>> GetAvailableAssetBundles() override;
  std::shared_ptr<AssetBundleAccessor> GetAssetBundleAccessor(const std::string& name) override;
  void LoadAssetBundleAsync(const std::string& name, OnSuccess<BundlePointer> success, OnFailure failure) override;
  BundlePointer LoadAssetBundleSync(const std::string& name) override;
  void UnloadAssetBundle(const std::string& name, bool unloadAllLoadedObjects) override;

 protected:
  virtual BundlePointer GetAssetBundleByNameSync(const std::string& name) = 0;
  virtual void GetAssetBundleByNameAsync(const std::string& name, OnSuccess<BundlePointer> success,
                                         OnFailure failure) = 0;
  Assets& GetAssets() const;

 private:
  struct AssetBundleState {
    std::shared_ptr<AssetBundleAccessor> Accessor;
    std::vector<AssetBundleState*> Dependencies, Parents;
    BundlePointer AssetBundle;
    bool IsAssetBundleInUse = false;  // somebody asked for it, not only its parents
    int LoadsUnderWay = 0;

    bool IsLoaded() const { return AssetBundle && AssetBundle->IsAlive(); }
    bool Needs(const AssetBundleState& other) const;
    bool IsNeeded() const;  // by a bundle that is there, or on its way
  };
  void Link(AssetBundleState& state);
  void Load(AssetBundleState& state, bool asDependency);
  void LoadAsync(AssetBundleState& state, bool asDependency, OnSuccess<BundlePointer> success, OnFailure failure);
  void Unload(AssetBundleState& state, bool asDependency, bool unloadAllLoadedObjects);

  std::shared_ptr<World> world;
  OrderedMap<std::string, std::unique_ptr<AssetBundleState>> assetBundles;
};

// Files in the folder of the game's bundles.
class BuiltinAssetBundleStorageManager : public BaseAssetBundleStorageManager {
 public:
  void Inject(Injector& needs) override;

 protected:
  BundlePointer GetAssetBundleByNameSync(const std::string& name) override;
  void GetAssetBundleByNameAsync(const std::string& name, OnSuccess<BundlePointer> success, OnFailure failure) override;

 private:
  std::string GetFullBundlePath(const std::string& name) const;
  std::shared_ptr<IFileSystemManager> fileSystemManager;
  std::shared_ptr<IAsyncProcessor> asyncProcessor;
};

// Files of the configuration, each at "asset_bundles.NAME.bundle".
class RemoteAssetBundleStorageManager : public BaseAssetBundleStorageManager {
 protected:
  BundlePointer GetAssetBundleByNameSync(const std::string& name) override;
  void GetAssetBundleByNameAsync(const std::string& name, OnSuccess<BundlePointer> success, OnFailure failure) override;
};

}  // namespace lumora
