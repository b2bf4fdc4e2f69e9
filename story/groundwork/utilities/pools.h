#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/object.h"

// Copies of built-in templates, by their paths. One that is not there is logged, and its copies are null.
// Unused in this game.
namespace lumora {

class Template;

// A Singleton, below which each pool has its holder.
class ObjectPool final : public Component {
 public:
  Object& GetParent(const std::string& path);
  void Destruct(const std::string& path);  // the holder, with all that it holds
  void Destruct();

 private:
  std::map<std::string, Ref<Object>> pools;
};

namespace Cache {

// A copy is free while it is switched off.
class Pool {
 public:
  Pool(Object& root, std::shared_ptr<Template> source, int size, bool autoResize);

  Object& CreateObject();
  Object* GetObject();  // switched on; null when none is free and the pool does not grow
  bool IsAlive() const { return static_cast<bool>(root); }

  std::vector<Ref<Object>> Objects;

 private:
  Ref<Object> root;
  std::shared_ptr<Template> source;
  bool autoResize;
};

}  // namespace Cache

//   world.Use<TemplateCache>().Instantiate("UI/Button")
class TemplateCache {
 public:
  explicit TemplateCache(World& world) : world(world) {}

  std::shared_ptr<Template> Load(const std::string& path);
  Object* Instantiate(const std::string& path);  // switched on
  template <class T>
  T* Instantiate(const std::string& path) {
    const Object* const copy = Instantiate(path);
    return copy ? copy->Get<T>() : nullptr;
  }

 private:
  World& world;
  std::map<std::string, std::shared_ptr<Template>> Pool;
};

//   world.Use<ResourcesCache>().GetObject("UI/Button")
class ResourcesCache {
 public:
  static constexpr int AUTO_CACHING_COUNT = 5;
  explicit ResourcesCache(World& world) : world(world) {}

  void Cache(const std::string& path, int size, bool autoResize);  // unless it has a pool
  Object* GetObject(const std::string& path);
  template <class T>
  T* GetObject(const std::string& path) {
    const Object* const copy = GetObject(path);
    return copy ? copy->Get<T>() : nullptr;
  }
  void Destruct();

 private:
  World& world;
  std::map<std::string, Cache::Pool> Pools;
};

}  // namespace lumora
