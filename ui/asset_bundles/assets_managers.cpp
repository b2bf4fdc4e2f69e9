/*
 * Loads single assets by id, either out of a named bundle or out of the built-in resources, at
 * once or in a routine spread over frames. The bundle managers get bundles from the injected
 * storage and note the bundle name in the shared PendingAssetBundles while a background load runs;
 * other background loads of that name and UnloadIfNotBusy wait for it to disappear. The bundle
 * name has to be set before the first load.
 */
#include "ui/asset_bundles/assets_managers.h"

#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

constexpr const char* LogChannel = "[AssetBundlesAssets]";

}  // namespace

void BaseAssetBundleAssetsManagerAsyncSync::Inject(Injector& needs, std::string_view storage) {
  // `storage` is the binding name, "Local" or "Remote", and the one difference between the two
  // derived managers.
  needs(assetBundlesStorage, storage);
  needs(pendingAssetBundles);
  needs(asyncProcessor);
}

// Does not look at the pending names, so it may run while a background load of the same bundle is
// under way. A bundle that cannot be loaded gives null without an error.
std::shared_ptr<Asset> BaseAssetBundleAssetsManagerAsyncSync::LoadAny(const std::string& objectId,
                                                                      bool (*fits)(const Asset&)) {
  const BundlePointer bundle = assetBundlesStorage->LoadAssetBundleSync(injectedAssetBundlePath);
  return bundle ? bundle->LoadFitting(objectId, fits) : nullptr;
}

void BaseAssetBundleAssetsManagerAsyncSync::LoadAnyAsync(const std::string& objectId, bool (*fits)(const Asset&),
                                                         OnSuccess<std::shared_ptr<Asset>> success, OnFailure failure) {
  struct Answer {
    BundlePointer bundle;
    std::optional<std::string> error;  // which may say nothing
  };
  // Storage, pending list and name are copied into the routine, so it goes on when the manager is
  // gone or has been set to another bundle.
  asyncProcessor->Process([=, storage = assetBundlesStorage, pending = pendingAssetBundles,
                           name = injectedAssetBundlePath]() -> Routine {
    const auto fail = [&](const char* format, const std::string& why, const std::string& message) {
      ZemblaLogger::LogError(format, {LogChannel, objectId, name, why});
      // Released before the callback, so a load that the callback starts need not wait for this
      // one.
      pending->names.erase(name);
      Call(failure, std::runtime_error(message));
    };
    while (pending->IsPending(name)) co_await NextFrame();
    // Nothing suspends between the check and this insert, so of several waiting loads one gets in
    // and the others see the name taken.
    pending->names.insert(name);
    const auto answer = std::make_shared<Answer>();
    storage->LoadAssetBundleAsync(
        name, [answer](BundlePointer bundle) { answer->bundle = std::move(bundle); },
        [answer](const std::exception& error) { answer->error = error.what(); });
    // Asks whether an error is there, not what it says, since an empty message also ends the wait.
    const auto isOver = [answer] { return answer->bundle || answer->error; };
    co_await Done(isOver);
    if (!answer->bundle) {
      co_return fail(
          "{0} Async loading asset is failed due to error during loading asset bundle. Object id = {1}, "
          "asset Id = {2}. Error: {3}",
          *answer->error, *answer->error);
    }
    const auto loading = answer->bundle->LoadAsync<Asset>(objectId);
    co_await Done(loading);
    if (!loading->result) {
      co_return fail(
          "{0} Async loading asset is failed due inexistence asset in asset bundle. Object id = {1}, "
          "asset Id = {2}. Error: {3}",
          loading->error,
          std::string(LogChannel) + " Loaded asset is null. Object id = " + objectId + ", bundlesPath = " + name);
    }
    const auto asset = answer->bundle->LoadFitting(objectId, fits);
    if (!asset) {
      co_return fail("{0} Async loading asset is failed due invalid type. Object id = {1}, asset Id = {2}. Error: {3}",
                     "", std::string(LogChannel) + " Can't cast asset to type");
    }
    pending->names.erase(name);
    Call(success, asset);
  });
}

void BaseAssetBundleAssetsManagerAsyncSync::UnloadIfNotBusy(bool unloadAllLoadedObjects) {
  if (!pendingAssetBundles->IsPending(injectedAssetBundlePath))
    return assetBundlesStorage->UnloadAssetBundle(injectedAssetBundlePath, unloadAllLoadedObjects);
  asyncProcessor->Wait(
      Until([pending = pendingAssetBundles, name = injectedAssetBundlePath] { return !pending->IsPending(name); }),
      [storage = assetBundlesStorage, name = injectedAssetBundlePath] { storage->UnloadAssetBundle(name, false); });
}

void ResourcesAssetsManagerAsync::Inject(Injector& needs) {
  needs(world);
  needs(asyncProcessor);
}

std::shared_ptr<Asset> ResourcesAssetsManagerAsync::LoadAny(const std::string& objectId, bool (*fits)(const Asset&)) {
  return world->Use<Assets>().Resources().LoadFitting(objectId, fits);
}

void ResourcesAssetsManagerAsync::LoadAnyAsync(const std::string& objectId, bool (*fits)(const Asset&),
                                               OnSuccess<std::shared_ptr<Asset>> success, OnFailure failure) {
  asyncProcessor->Process([=, world = world]() -> Routine {
    const auto loading = world->Use<Assets>().LoadAsync<Asset>(objectId);
    co_await Done(loading);
    // The outcome of the background load is not read; this lookup by type decides, so a missing
    // asset and one of the wrong type end in the same error.
    const auto asset = world->Use<Assets>().Resources().LoadFitting(objectId, fits);
    if (asset) {
      Call(success, asset);
    } else {
      Call(failure, std::runtime_error("Asset not found"));
    }
  });
}

}  // namespace lumora
