#pragma once
#include <memory>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "base/interface.h"
#include "engine/objects/object.h"
#include "story/groundwork/map_kinds.h"

namespace lumora {

class MapObjectRules;
struct IServices;

// Makes one kind of thing of the component at a template's top. What it cannot do throws std::logic_error.
struct IFactoryCreator : Interface {
  virtual Component* Create(const Component& sample) = 0;
  // Placed and activated.
  virtual Component* Create(IServices& services, const Component& sample, Vec3 cell, FloorLevel floor) = 0;
  // The variant that fits the cell's neighbours; null when the rules have none.
  virtual Component* Create(IServices& services, MapObjectRules& rules, Vec3Int cell, FloorLevel floor);
  // Replaces those on this floor that the rules know by the variants that fit now.
  virtual void SubstituteTemplateSamplesByRules(IServices& services, MapObjectRules& rules,
                                                const std::vector<Component*>& entities, FloorLevel floor);
};

// Makes and removes the things of a map. The game's knows how to make people; an editor adds creators of its own. A
// class without a creator throws std::invalid_argument.
class FactoryService {
 public:
  template <class T>
  void SetCreator(std::shared_ptr<IFactoryCreator> creator) {
    creators[typeid(T)] = std::move(creator);
  }
  IFactoryCreator* GetCreator(std::type_index type) const;  // for exactly that class; may be null

  template <class T>
  T* Create(const T& sample) const {
    return static_cast<T*>(CreatorOf(typeid(sample)).Create(sample));
  }
  template <class T>
  T* Create(IServices& services, const T& sample, Vec3 cell, FloorLevel floor) const {
    return static_cast<T*>(CreatorOf(typeid(sample)).Create(services, sample, cell, floor));
  }
  // Without rules the sample itself.
  Component* Create(IServices& services, const Component& sample, MapObjectRules* rules, Vec3Int cell,
                    FloorLevel floor) const;
  void SubstituteTemplateSamplesByRules(IServices& services, MapObjectRules& rules,
                                        const std::vector<Component*>& entities, FloorLevel floor) const;

  // As World::Destroy does; null is ignored. A component takes its scene object along.
  static void Destroy(Object* object);
  static void Destroy(Component* component) { Destroy(component ? &component->Owner() : nullptr); }
  template <class T>
  static void Destroy(const std::vector<T*>& components) {
    for (T* component : components) Destroy(component);
  }

 private:
  IFactoryCreator& CreatorOf(std::type_index type) const;

  std::unordered_map<std::type_index, std::shared_ptr<IFactoryCreator>> creators;
};

}  // namespace lumora
