#pragma once
#include <memory>
#include <set>
#include <string>

#include "engine/services/container.h"
#include "framework/contracts/assets.h"
#include "framework/routines/async_processor.h"
#include "ui/asset_bundles/asset_bundles_storage.h"

namespace lumora {

// The bundles from which somebody is loading right now. Only one asset at a time comes from each.
struct PendingAssetBundles {
  std::set<std::string> names;
  bool IsPending(const std::string& name) const { return names.contains(name); }
};

// Loads assets out of one bundle, which it is told before anything else.
class BaseAssetBundleAssetsManagerAsyncSync : public IAssetBundlesAssetsManagerAsyncSync, public ISetable<std::string> {
 public:
  void Set(const std::string& bundle) override { injectedAssetBundlePath = bundle; }
  // Waits until no load from this bundle runs any more, and then keeps the objects in any case.
  void UnloadIfNotBusy(bool unloadAllLoadedObjects) override;

 protected:
  void Inject(Injector& needs, std::string_view storage);
  std::shared_ptr<Asset> LoadAny(const std::string& objectId, bool (*fits)(const Asset&)) override;
  void LoadAnyAsync(const std::string& objectId, bool (*fits)(const Asset&), OnSuccess<std::shared_ptr<Asset>> success,
                    OnFailure failure) override;

 private:
  std::shared_ptr<IAssetBundlesStorage> assetBundlesStorage;
  std::shared_ptr<PendingAssetBundles> pendingAssetBundles;
  std::shared_ptr<IAsyncProcessor> asyncProcessor;
  std::string injectedAssetBundlePath;
};
struct BuiltinAssetBundleAssetsManagerAsync : BaseAssetBundleAssetsManagerAsyncSync {
  void Inject(Injector& needs) { BaseAssetBundleAssetsManagerAsyncSync::Inject(needs, "Local"); }
};
struct RemoteAssetBundleAssetsManagerAsync : BaseAssetBundleAssetsManagerAsyncSync {
  void Inject(Injector& needs) { BaseAssetBundleAssetsManagerAsyncSync::Inject(needs, "Remote"); }
};

// Loads built-in resources by their path.
class ResourcesAssetsManagerAsync : public IAssetsManagerAsync, public IAssetsManagerSync {
 public:
  void Inject(Injector& needs);

 protected:
  std::shared_ptr<Asset> LoadAny(const std::string& objectId, bool (*fits)(const Asset&)) override;
  void LoadAnyAsync(const std::string& objectId, bool (*fits)(const Asset&), OnSuccess<std::shared_ptr<Asset>> success,
                    OnFailure failure) override;

 private:
  std::shared_ptr<World> world;
  std::shared_ptr<IAsyncProcessor> asyncProcessor;
};

}  // namespace lumora
