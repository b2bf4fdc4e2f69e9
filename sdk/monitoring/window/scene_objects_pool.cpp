/*
 * Lends out copies of sample objects, with one storage for each type, and takes them back for
 * reuse. InitPool has to register a type first: without it GetObject gives null and ReturnObject
 * does nothing.
 */
#include "sdk/monitoring/window/scene_objects_pool.h"

#include "engine/objects/world.h"

namespace lumora {

PoolObject& SceneObjectsPool::Copy(const PoolStorage& storage) {
  Object& reference = storage.reference->Owner();
  return *reference.GetWorld().Clone(reference, storage.parent.Get()).Get<PoolObject>();
}

void SceneObjectsPool::InitPool(PoolObject& reference, Object& parent, int initialCount) {
  const auto [entry, isNew] = storages.try_emplace(reference.Class().type, PoolStorage{reference, parent, {}});
  // A type keeps its first sample and parent; later samples of the same type are ignored.
  if (!isNew) return;
  for (int i = 0; i < initialCount; ++i) ReturnObject(Copy(entry->second));
}

PoolObject* SceneObjectsPool::GetObject(std::type_index type) {
  const auto found = storages.find(type);
  if (found == storages.end()) return nullptr;
  PoolStorage& storage = found->second;
  PoolObject* object = nullptr;
  // The last one returned goes out first. Entries that have become null are dropped on the way,
  // and a new copy is made only when none is left.
  while (!object && !storage.objects.empty()) {
    object = storage.objects.back().Get();
    storage.objects.pop_back();
  }
  if (!object) object = &Copy(storage);
  object->Enable();
  return object;
}

void SceneObjectsPool::ReturnObject(PoolObject& object) {
  const auto found = storages.find(object.Class().type);
  if (found == storages.end()) return;
  object.Disable();
  object.ResetState();
  found->second.objects.emplace_back(object);
}

}  // namespace lumora
