/*
 * Keeps switched-off copies of templates ready for reuse. ResourcesCache takes the source from
 * TemplateCache and a holder object from ObjectPool, and builds a Cache::Pool from both. Taking a
 * copy switches it on, and switching it off gives it back. A Ref turns null when its object dies,
 * so holders, copies and pools are tested before they are used again.
 */
#include "story/groundwork/utilities/pools.h"

#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "story/groundwork/utilities/singletons.h"

namespace lumora {

Object& ObjectPool::GetParent(const std::string& path) {
  Ref<Object>& holder = pools[path];
  if (!holder) holder = GetWorld().Create(path, &Owner());
  return *holder;
}

void ObjectPool::Destruct(const std::string& path) {
  // The entry is emptied but not erased, so the loop in the other Destruct can go on over the map.
  if (const Ref<Object> holder = std::exchange(pools[path], nullptr)) GetWorld().Destroy(*holder);
}

void ObjectPool::Destruct() {
  for (const auto& [path, holder] : pools) Destruct(path);
}

Cache::Pool::Pool(Object& root, std::shared_ptr<Template> source, int size, bool autoResize)
    : root(root), source(std::move(source)), autoResize(autoResize) {
  for (int i = 0; i < size; ++i) CreateObject().SetActive(false);
}

Object& Cache::Pool::CreateObject() {
  Object& copy = root->GetWorld().Clone(source->Top(), root.Get());
  // Numbered by the count before it is added: the first is "Clone [0]".
  copy.name = "Clone [" + std::to_string(Objects.size()) + "]";
  return *Objects.emplace_back(copy);
}

Object* Cache::Pool::GetObject() {
  const auto free =
      std::ranges::find_if(Objects, [](const Ref<Object>& copy) { return copy && !copy->IsActiveSelf(); });
  Object* const taken = free != Objects.end() ? free->Get() : autoResize ? &CreateObject() : nullptr;
  if (taken) taken->SetActive(true);
  return taken;
}

std::shared_ptr<Template> TemplateCache::Load(const std::string& path) {
  std::shared_ptr<Template>& source = Pool[path];
  // A null entry is not final: each later call tries to load again, and logs again if that fails.
  if (!source) source = world.Use<Assets>().Load<Template>(path);
  if (!source) ZemblaLogger::LogError("Can't find template: " + path);
  return source;
}

Object* TemplateCache::Instantiate(const std::string& path) {
  const auto source = Load(path);
  if (!source) return nullptr;
  Object& copy = world.Clone(source->Top());
  copy.SetActive(true);
  return &copy;
}

void ResourcesCache::Cache(const std::string& path, int size, bool autoResize) {
  // A pool whose holder was destroyed would keep its key, and try_emplace would then not replace
  // it.
  std::erase_if(Pools, [](const auto& entry) { return !entry.second.IsAlive(); });
  if (const auto source = world.Use<TemplateCache>().Load(path))
    Pools.try_emplace(path, Singleton<ObjectPool>::Instance(world).GetParent(path), source, size, autoResize);
}

Object* ResourcesCache::GetObject(const std::string& path) {
  // Leaves a living pool as it is: one made with size 2 and no growth gives null while both copies
  // are taken.
  Cache(path, AUTO_CACHING_COUNT, true);
  return Pools.contains(path) ? Pools.at(path).GetObject() : nullptr;
}

void ResourcesCache::Destruct() {
  Singleton<ObjectPool>::Instance(world).Destruct();
  Pools.clear();
}

}  // namespace lumora
