#pragma once
#include <memory>
#include <string>

#include "engine/objects/object.h"
#include "engine/services/container.h"
#include "framework/cache/cache_manager.h"

namespace lumora {

using ISceneObjectsCache = ICacheManager<std::string, Ref<Object>>;

// Instances of templates that start-up builds, by object id without regard to case. They stay inactive under one object
// that outlives every scene, until a module copies them or gives them another parent.
class SceneObjectsCache : public InvariantStringCacheManager<Ref<Object>> {
 public:
  void Inject(Injector& needs);
  void Set(const std::string& objectId, Ref<Object> object) override;

 private:
  Ref<Object> rootObject;
};

}  // namespace lumora
