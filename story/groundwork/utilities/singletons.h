#pragma once
#include <string>

#include "base/type_name.h"
#include "engine/objects/world.h"

// The one component of a class, found in the scenes or else made:  Singleton<ObjectPool>::Instance(world)
// Like all scene things, for the main thread only. Unused in this game.
namespace lumora {

namespace detail {
void ReportSecondSingleton();
Object& SingletonHolder(World& world, bool outlivesScenes);
}  // namespace detail

template <class T, bool OutlivesScenes = true>
class Singleton {
 public:
  explicit Singleton(World&) {}

  static T& Instance(World& world) {
    Ref<T>& instance = world.Use<Singleton>().instance;
    if (instance) return *instance;
    const std::vector<T*> found = world.All<T>();
    if (found.size() > 1) {
      detail::ReportSecondSingleton();
      return *(instance = found[0]);
    }
    Object& holder = detail::SingletonHolder(world, OutlivesScenes);
    return *(instance =
                 found.empty() ? &world.Create("(singleton) " + TypeName<T>(), &holder).template Add<T>() : found[0]);
  }

 private:
  Ref<T> instance;
};
template <class T>
using SceneSingleton = Singleton<T, false>;

}  // namespace lumora
