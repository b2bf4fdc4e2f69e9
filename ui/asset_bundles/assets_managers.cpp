#include "ui/asset_bundles/assets_managers.h"

#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/world.h"

namespace lumora {
namespace {

constexpr const char* LogChannel = "[AssetBundlesAssets]";

}  // namespace

void BuiltinAssetBundleAssetsManagerAsync::Inject(Injector& needs) {
  needs(assetBundlesStorage);
  needs(pendingAssetBundles);
  needs(asyncProcessor);
}

std::shared_ptr<Asset> BuiltinAssetBundleAssetsManagerAsync::LoadAny(const std::string& objectId,
                                                                     bool (*fits)(const Asset&)) {
  const auto bundle = assetBundlesStorage->LoadAssetBundle(injectedAssetBundlePath);
  return bundle ? bundle->LoadFitting(objectId, [=](Asset& asset) { return fits(asset); }) : nullptr;
}

void BuiltinAssetBundleAssetsManagerAsync::LoadAnyAsync(const std::string& objectId, bool (*fits)(const Asset&),
                                                        OnSuccess<std::shared_ptr<Asset>> success, OnFailure failure) {
  asyncProcessor->Process([=, storage = assetBundlesStorage, pending = pendingAssetBundles,
                           name = injectedAssetBundlePath]() -> Routine {
    while (pending->IsPending(name)) co_await NextFrame();
    pending->names.insert(name);
    const auto end = [&](const char* format, const std::exception& error, const std::string& why) {
      ZemblaLogger::LogError(format, {LogChannel, objectId, name, why});
      pending->names.erase(name);
      Call(failure, error);
    };
    const auto bundle = storage->LoadAssetBundle(name);
    if (!bundle) {
      const std::runtime_error error("Can't find asset bundle \"" + name + "\".");
      co_return end(
          "{0} Async loading asset is failed due to error during loading asset bundle. Object id = {1}, "
          "asset Id = {2}. Error: {3}",
          error, error.what());
    }
    const auto loading = bundle->LoadAsync<Asset>(objectId);
    co_await Done(loading);
    const std::shared_ptr<Asset> asset = bundle->LoadFitting(objectId, [=](Asset& found) { return fits(found); });
    if (!loading->result) {
      co_return end(
          "{0} Async loading asset is failed due inexistence asset in asset bundle. Object id = {1}, "
          "asset Id = {2}. Error: {3}",
          std::runtime_error(std::string(LogChannel) + " Loaded asset is null. Object id = " + objectId +
                             ", bundlesPath = " + name),
          loading->error);
    }
    if (!asset) {
      co_return end("{0} Async loading asset is failed due invalid type. Object id = {1}, asset Id = {2}. Error: {3}",
                    std::runtime_error(std::string(LogChannel) + " Can't cast asset to type"), "");
    }
    pending->names.erase(name);
    Call(success, asset);
  });
}

void BuiltinAssetBundleAssetsManagerAsync::UnloadIfNotBusy(bool unloadAllLoadedObjects) {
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
  return world->Use<Assets>().Resources().LoadFitting(objectId, [=](Asset& asset) { return fits(asset); });
}

void ResourcesAssetsManagerAsync::LoadAnyAsync(const std::string& objectId, bool (*fits)(const Asset&),
                                               OnSuccess<std::shared_ptr<Asset>> success, OnFailure failure) {
  asyncProcessor->Process([=, world = world]() -> Routine {
    const auto loading = world->Use<Assets>().LoadAsync<Asset>(objectId);
    co_await Done(loading);
    const auto asset =
        world->Use<Assets>().Resources().LoadFitting(objectId, [=](Asset& found) { return fits(found); });
    if (asset) {
      Call(success, asset);
    } else {
      Call(failure, std::runtime_error("Asset not found"));
    }
  });
}

}  // namespace lumora
