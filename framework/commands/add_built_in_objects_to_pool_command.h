#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/services/container.h"
#include "framework/cache/scene_objects_cache.h"
#include "framework/commands/command.h"
#include "framework/contracts/assets.h"

namespace lumora {

// Builds a module's templates once and keeps the instances in the cache of scene objects.
class AddBuiltInObjectsToPoolCommand : public BaseCommand {
 public:
  virtual void Inject(Injector& needs);
  Routine Execute() override;

 protected:
  struct ObjectInBundle {
    std::string objectId, assetBundleId;
  };
  virtual std::vector<ObjectInBundle> Objects() const = 0;

 private:
  std::shared_ptr<IAssetsManagerAsync> assetsManagerAsync;
  std::shared_ptr<ISceneObjectsCache> cache;
  std::shared_ptr<Container> container;
};

// A copy of what such a command has built, with its needs filled from the module. Without a parent it stays through
// all scenes. Throws when there is none.
Object& InstantiateCached(Container& module, const std::string& objectId, Object* parent = nullptr);

}  // namespace lumora
