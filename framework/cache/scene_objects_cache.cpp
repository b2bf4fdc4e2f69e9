#include "framework/cache/scene_objects_cache.h"

#include "engine/objects/world.h"

namespace lumora {

void SceneObjectsCache::Inject(Injector& needs) {
  std::shared_ptr<World> world;
  needs(world);
  Object& root = world->Create("CacheRootObject");
  world->MoveToScene(root, world->PersistentScene());
  root.SetActive(false);
  rootObject = root;
}

void SceneObjectsCache::Set(const std::string& objectId, Ref<Object> object) {
  if (object) object->SetParent(rootObject.Get(), Placement::World);
  InvariantStringCacheManager<Ref<Object>>::Set(objectId, std::move(object));
}

}  // namespace lumora
