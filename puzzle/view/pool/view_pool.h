#pragma once
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/objects/object.h"

// Views of the board are made before play and used again: nothing is created or destroyed while a level runs, unless
// more are needed at once than ever before.
namespace lumora {

class Container;
class Template;

// Base of every view that comes from the pool and goes back to it.
class IPoolable : public Component {
 public:
  // Tells apart the views of one class that look different: one key for each colour, tier or variant.
  virtual std::string PoolKey() const = 0;

  // Parks it, switched off. Override to also reset what the next user must not see.
  virtual void OnAddToPool(Object& poolRoot);
  virtual void OnRemoveFromPool();  // switches it on
};

// Free views wait below this component's object, by class and key; the one that waited longest goes first.
class BehaviourPool final : public Component {
 public:
  void Inject(Injector& needs) override;

  // Makes this many views that look like the template, and more whenever all of them are in use.
  void RegisterInPool(const std::shared_ptr<Template>& original, int amountOfInstances);
  // The same from an object that lives in a scene already: it becomes the first of them.
  void RegisterInPool(Object& original, int amountOfInstances);

  // Null when no such template was registered, and the first time a line in the log.
  template <class T>
  T* GetFromPool(std::string_view key) {
    return static_cast<T*>(Take(typeid(T), ShortTypeName<T>(), key));
  }
  // Views that are in the pool already are refused.
  void PushToPool(IPoolable* view);

  size_t CountFree() const { return free.size(); }  // for tests

 private:
  struct Shelf {
    std::deque<IPoolable*> views;
    Ref<Object> original;
    std::shared_ptr<Template> loaded;  // keeps it, when it came from the content
  };
  using Shelves = std::map<std::string, Shelf, std::less<>>;  // by key

  IPoolable* Take(std::type_index type, std::string_view typeName, std::string_view key);
  Shelf* Prepare(const Object& original, int& amountOfInstances);
  IPoolable& Copy(const Object& original);
  void Add(IPoolable& view);

  std::unordered_map<std::type_index, Shelves> shelves;
  std::unordered_set<const IPoolable*> free;
  std::unordered_set<std::string> missed;  // what the log has heard
  std::shared_ptr<Container> container;
};

// The views that one piece or one cell consists of; of each class at most one.
class ViewCache {
 public:
  void AddView(Component& view);  // in place of one of the same class

  // A view of exactly this class, or null.
  template <class T>
  T* GetView() const {
    for (const Ref<Component>& view : views)
      if (view && view->Class().type == typeid(T)) return static_cast<T*>(view.Get());
    return nullptr;
  }
  // The first that is a T or derived from it, in the order of adding; or null.
  template <class T>
  T* GetViewWithDerivedTypes() const {
    for (const Ref<Component>& view : views)
      if (T* fits = dynamic_cast<T*>(view.Get())) return fits;
    return nullptr;
  }
  template <class T>
  std::vector<T*> GetViewsOfType() const {
    std::vector<T*> found;
    for (const Ref<Component>& view : views)
      if (T* fits = dynamic_cast<T*>(view.Get())) found.push_back(fits);
    return found;
  }
  template <class T>
  bool ContainsViewOfType() const {
    return GetView<T>() != nullptr;
  }
  template <class T>  // unused in this game
  bool ContainsViewOfTypeWithDerived() const {
    return GetViewWithDerivedTypes<T>() != nullptr;
  }
  template <class T>
  void RemoveView() {
    std::erase_if(views, [](const Ref<Component>& view) { return view && view->Class().type == typeid(T); });
  }
  void Clear() { views.clear(); }
  std::string ToString() const;

 private:
  std::vector<Ref<Component>> views;
};

}  // namespace lumora
