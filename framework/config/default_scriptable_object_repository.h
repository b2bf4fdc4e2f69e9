#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/zembla_logger.h"
#include "engine/assets/asset.h"
#include "engine/services/container.h"
#include "framework/config/qv_config_repository.h"
#include "framework/contracts/assets.h"

namespace lumora {

// A configuration asset that lists entities.
template <class T>
struct ScriptableObjectDataForRepository : Asset {
  std::vector<T> Config;
  void Describe(Fields& fields) override { fields("Config", Config); }
};

// Entities from an asset that the game brings along.
template <class T, std::derived_from<ScriptableObjectDataForRepository<T>> TAsset>
class DefaultScriptableObjectRepository : public ListRepository<T> {
 public:
  using Entity = typename IRepository<T>::Entity;
  using ListRepository<T>::GetAll;

  explicit DefaultScriptableObjectRepository(std::string scriptableObjectId)
      : scriptableObjectId(std::move(scriptableObjectId)) {}
  void Inject(Injector& needs) { needs(assetsManagerSync); }

  std::vector<Entity> GetAll() override {
    const auto asset = assetsManagerSync->Load<TAsset>(scriptableObjectId);
    if (!asset) {
      ZemblaLogger::LogError("Default scriptable object not found.");
      return {};
    }
    std::vector<Entity> all;
    for (T& entity : asset->Config) all.emplace_back(asset, &entity);  // they keep the asset
    return all;
  }

 private:
  const std::string scriptableObjectId;
  std::shared_ptr<IAssetsManagerSync> assetsManagerSync;
};

// Takes the entities of the configuration when it has any at the first request, and keeps to that choice:
//
//   module.Bind<IRepository<T>>().By(FromConfigOrAsset<T, TAsset>("lives_module_config", "DefaultLives")).Single();
template <class T, class TAsset>
std::function<std::shared_ptr<IRepository<T>>(const Request&)> FromConfigOrAsset(std::string nodePath,
                                                                                 std::string scriptableObjectId) {
  return [=](const Request& request) -> std::shared_ptr<IRepository<T>> {
    if (auto configured = FromConfig<T>(nodePath)(request); !configured->GetAll().empty()) return configured;
    auto builtIn = std::make_shared<DefaultScriptableObjectRepository<T, TAsset>>(scriptableObjectId);
    request.from.Inject(*builtIn);
    return builtIn;
  };
}

}  // namespace lumora
