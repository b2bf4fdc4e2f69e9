#pragma once
#include <memory>
#include <string>

#include "base/ordered_map.h"
#include "engine/assets.h"
#include "engine/container.h"
#include "framework/contracts/services.h"

namespace lumora {

// Opens the bundles that the game brings along, each together with those it depends on. A bundle stays open while
// somebody uses it directly or another open one needs it.
class AssetBundlesStorage {
 public:
  void Inject(Injector& needs);
  // Null, and a line in the log, when there is no such bundle.
  std::shared_ptr<AssetBundle> LoadAssetBundle(const std::string& name);
  void UnloadAssetBundle(const std::string& name, bool unloadAllLoadedObjects);

 private:
  struct State {
    std::shared_ptr<AssetBundle> bundle;
    bool isInUse = false;  // somebody asked for it, not only its parents
  };
  State* Load(const std::string& name, bool asDependency);
  void Unload(const std::string& name, bool asDependency, bool unloadAllLoadedObjects);
  bool IsNeeded(const std::string& name) const;  // by an open bundle

  std::shared_ptr<World> world;
  std::shared_ptr<IFileSystemManager> fileSystemManager;
  OrderedMap<std::string, State> opened;
};

}  // namespace lumora
