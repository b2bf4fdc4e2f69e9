#pragma once
#include <memory>
#include <string>

#include "base/interface.h"
#include "engine/assets/asset.h"
#include "framework/contracts/callbacks.h"
#include "framework/contracts/services.h"

// How modules load their assets: a module asks for one of these and receives a manager that is set to its own bundle.
namespace lumora {

namespace detail {
template <class T>
bool IsA(const Asset& asset) {
  return dynamic_cast<const T*>(&asset) != nullptr;
}
template <>
inline bool IsA<Asset>(const Asset&) {
  return true;
}
}  // namespace detail

struct IAssetsManagerSync : virtual Interface {
  // Null when there is no such asset, or when it is of another class.
  template <class T = Asset>
  std::shared_ptr<T> Load(const std::string& objectId) {
    return std::dynamic_pointer_cast<T>(LoadAny(objectId, detail::IsA<T>));
  }

 protected:
  virtual std::shared_ptr<Asset> LoadAny(const std::string& objectId, bool (*fits)(const Asset&)) = 0;
};

struct IAssetsManagerAsync : virtual Interface {
  template <class T = Asset>
  void LoadAsync(const std::string& objectId, OnSuccess<std::shared_ptr<T>> success, OnFailure failure) {
    LoadAnyAsync(
        objectId, detail::IsA<T>,
        [success = std::move(success)](std::shared_ptr<Asset> asset) {
          Call(success, std::dynamic_pointer_cast<T>(std::move(asset)));
        },
        std::move(failure));
  }

 protected:
  virtual void LoadAnyAsync(const std::string& objectId, bool (*fits)(const Asset&),
                            OnSuccess<std::shared_ptr<Asset>> success, OnFailure failure) = 0;
};

struct IUnloadableAssets : virtual Interface {
  virtual void UnloadIfNotBusy(bool unloadAllLoadedObjects) = 0;
};
// After a load, for managers that hold a bundle open. What came from it stays.
inline void LetGo(IAssetsManagerAsync& assets) {
  if (auto* const bundle = dynamic_cast<IUnloadableAssets*>(&assets)) bundle->UnloadIfNotBusy(false);
}
struct IAssetBundlesAssetsManagerAsync : virtual IUnloadableAssets, virtual IAssetsManagerAsync {};
struct IAssetBundlesAssetsManagerAsyncSync : virtual IAssetBundlesAssetsManagerAsync, virtual IAssetsManagerSync {};

}  // namespace lumora
