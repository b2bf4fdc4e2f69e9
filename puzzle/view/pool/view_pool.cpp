#include "puzzle/view/pool/view_pool.h"

#include "base/zembla_logger.h"
#include "engine/objects/template.h"
#include "engine/services/container.h"

namespace lumora {

void IPoolable::OnAddToPool(Object& poolRoot) {
  Owner().SetActive(false);
  Owner().SetParent(&poolRoot);
}
void IPoolable::OnRemoveFromPool() { Owner().SetActive(true); }

// --- the pool

void BehaviourPool::Inject(Injector& needs) { needs(container); }

BehaviourPool::Shelf* BehaviourPool::Prepare(const Object& original, int& amountOfInstances) {
  const IPoolable* sample = original.Get<IPoolable>();
  if (!sample) {
    ZemblaLogger::LogError("There is no IPoolable component on template");
    return nullptr;
  }
  if (amountOfInstances < 1) {
    ZemblaLogger::LogError("Amount of instances must be greater than 0");
    amountOfInstances = 1;
  }
  return &shelves[sample->Class().type][sample->PoolKey()];
}

void BehaviourPool::RegisterInPool(const std::shared_ptr<Template>& original, int amountOfInstances) {
  if (!original) return ZemblaLogger::LogError("You are trying to add NULL template to pool");
  Shelf* shelf = Prepare(original->Top(), amountOfInstances);
  if (!shelf) return;
  shelf->loaded = original;
  shelf->original = original->Top();
  for (int i = 0; i < amountOfInstances; ++i) Add(Copy(original->Top()));
}

void BehaviourPool::RegisterInPool(Object& original, int amountOfInstances) {
  Shelf* shelf = Prepare(original, amountOfInstances);
  if (!shelf) return;
  original.SetActive(false);
  shelf->original = Instantiate(*container, original, &Owner());
  Add(*original.Get<IPoolable>());
  for (int i = 1; i < amountOfInstances; ++i) Add(Copy(*shelf->original));
}

IPoolable& BehaviourPool::Copy(const Object& original) {
  Object& copy = Instantiate(*container, original, &Owner());
  copy.SetActive(true);
  return *copy.Get<IPoolable>();
}

void BehaviourPool::Add(IPoolable& view) {
  view.OnAddToPool(Owner());
  shelves[view.Class().type][view.PoolKey()].views.push_back(&view);
  free.insert(&view);
}

IPoolable* BehaviourPool::Take(std::type_index type, std::string_view typeName, std::string_view key) {
  const auto ofType = shelves.find(type);
  const bool knowsType = ofType != shelves.end();
  const auto found = knowsType ? ofType->second.find(key) : Shelves::iterator();
  if (!knowsType || found == ofType->second.end()) {
    const std::string error = "instances of type " + std::string(typeName) + " and key " + std::string(key) +
                              (knowsType ? " key is not present in pool" : " type is not present in pool");
    if (missed.insert(error).second) ZemblaLogger::LogError(error);
    return nullptr;
  }
  Shelf& shelf = found->second;
  if (shelf.views.empty()) Add(Copy(*shelf.original));
  IPoolable* view = shelf.views.front();
  shelf.views.pop_front();
  free.erase(view);
  view->OnRemoveFromPool();
  return view;
}

void BehaviourPool::PushToPool(IPoolable* view) {
  if (!view) return ZemblaLogger::LogError("You are trying to add NULL instance to pool");
  if (free.contains(view)) {
    return ZemblaLogger::LogError("You are trying to add to pool same instance more than once instanceId: " +
                                  std::to_string(view->Owner().Id()));
  }
  const std::string key = view->PoolKey();
  const std::string type(view->Class().shortName);
  const auto ofType = shelves.find(view->Class().type);
  if (ofType == shelves.end())
    return ZemblaLogger::LogError("Can't find type " + type + " in pool for sceneObject with key " + key);
  if (!ofType->second.contains(key))
    return ZemblaLogger::LogError("Can't find key " + key + " in pool for sceneObject with type " + type);
  Add(*view);
}

// --- the cache of one piece or cell

void ViewCache::AddView(Component& view) {
  std::erase_if(views, [&](const Ref<Component>& other) { return !other || other->Class().type == view.Class().type; });
  views.push_back(view);
}

std::string ViewCache::ToString() const {
  std::string text = " inner view components: ";
  for (const Ref<Component>& view : views)
    if (view) text += "; " + view->Class().fullName;
  return text;
}

}  // namespace lumora
