#pragma once
#include <memory>
#include <string>

#include "framework/contracts/assets.h"

// Asset managers that have no asset and never call back.
namespace lumora {

struct PlaceholderBaseAssetBundleAssetsManager : virtual IUnloadableAssets {
  void UnloadIfNotBusy(bool) override {}
};
struct PlaceholderBaseAssetBundleAssetsManagerAsync : PlaceholderBaseAssetBundleAssetsManager,
                                                      virtual IAssetBundlesAssetsManagerAsync {
  void LoadAnyAsync(const std::string&, bool (*)(const Asset&), OnSuccess<std::shared_ptr<Asset>>, OnFailure) override {
  }
};
struct PlaceholderBaseAssetBundleAssetsManagerAsyncSync : PlaceholderBaseAssetBundleAssetsManagerAsync,
                                                          IAssetBundlesAssetsManagerAsyncSync,
                                                          ISetable<std::string> {
  void Set(const std::string&) override {}
  std::shared_ptr<Asset> LoadAny(const std::string&, bool (*)(const Asset&)) override { return nullptr; }
};
struct PlaceholderBuiltinAssetBundleAssetsManagerAsync : PlaceholderBaseAssetBundleAssetsManagerAsyncSync {};
// Unused in this game.
struct PlaceholderRemoteAssetBundleAssetsManager : PlaceholderBaseAssetBundleAssetsManagerAsync {};

struct PlaceholderResourcesAssetsManagerAsync : IAssetsManagerAsync, IAssetsManagerSync {
  std::shared_ptr<Asset> LoadAny(const std::string&, bool (*)(const Asset&)) override { return nullptr; }
  void LoadAnyAsync(const std::string&, bool (*)(const Asset&), OnSuccess<std::shared_ptr<Asset>>, OnFailure) override {
  }
};

}  // namespace lumora
