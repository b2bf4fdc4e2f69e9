#pragma once

#include <algorithm>
#include <functional>
#include <span>

#include "puzzle/core/board/makeup.h"

namespace lumora::puzzle {

// Something that is made of components: a cell, a piece, or the managers together. It owns them and keeps them in
// component order: by priority, then sub-priority, both descending, then by full class name.
class Container {
  // First, so that what is read most, here and in the subclasses, lies side by side.
  static constexpr uint32_t kFew = 18;  // enough for a coloured piece that counts for a goal
  Component* few[kFew];

 public:
  Container(const Container&) = delete;
  Container& operator=(const Container&) = delete;

  // ---- looking for a component: the first that is a T or derived from it, or null ----
  template <class T>
  T* GetComponent() const {
    int place = PlaceOf<T>();
    return place < 0 ? nullptr : Cast<T>(components[place]);
  }
  template <class T>
  bool HasComponent() const {
    return PlaceOf<T>() >= 0;
  }
  template <class T>
  T* GetExactComponent() const;  // a T, not a derived one; for tests
  std::span<Component* const> Components() const { return {components, count}; }

  // ---- changing what it is made of ----
  template <class T, class... Args>
  T& AddComponent(Args&&... args) {
    return static_cast<T&>(AddComponent(MakeComponent<T>(std::forward<Args>(args)...)));
  }
  Component& AddComponent(std::unique_ptr<Component> component);
  template <class T, class... Args>
  T& GetOrAddComponent(Args&&... args) {  // subclasses of T count as one
    T* found = GetComponent<T>();
    return found ? *found : AddComponent<T>(std::forward<Args>(args)...);
  }
  // Removed components hear nothing any more, but stay readable until the end of the next turn phase.
  void RemoveComponentInstance(const Component& component);
  template <class T>
  void RemoveComponent();  // every T, derived ones included
  void RemoveAllComponents();

  // The cell this is or stands in, and the board, or null.
  Match3Slot* Cell() const { return cell; }
  Match3GameBoard* Board() const { return board; }
  const Makeup& GetMakeup() const { return *makeup; }

 protected:
  Container() : components(few) {}
  ~Container();
  void LetGo() { count = 0; }  // of the components, without destroying them

  Match3Slot* cell = nullptr;
  Match3GameBoard* board = nullptr;

 private:
  friend class Blueprint;
  template <class T>
  static T* Cast(Component* component) {
    if constexpr (std::derived_from<T, Component>) {
      return static_cast<T*>(component);
    } else {
      return dynamic_cast<T*>(component);
    }
  }
  template <class T>
  int PlaceOf() const {
    int place = makeup->PlaceOf(KnownTypeId<T>());
    return place >= Makeup::kNone ? place : FindPlace<T>();
  }
  template <class T>
  [[gnu::cold, gnu::noinline]] int FindPlace() const {
    int place = Makeup::kNone;
    for (int i = int(count); i-- > 0;) {
      if (dynamic_cast<T*>(components[i])) place = i;
    }
    makeup->RememberPlace(TypeId<T>(), place);
    return place;
  }
  void RemoveAt(int place);
  void MakeRoom(size_t needed) {
    if (needed > capacity) Grow(needed * 2);
  }
  void Grow(size_t size);
  void Changed();  // others may lock each other now

  const Makeup* makeup = &Makeup::Nothing();
  Component** components;
  uint32_t count = 0;
  uint32_t capacity = kFew;
};

// A list of prototypes, prepared for making many equal pieces fast.
class Blueprint {
 public:
  Blueprint() = default;
  explicit Blueprint(std::span<const Component* const> prototypes);
  bool Empty() const { return prototypes.empty(); }
  // Gives the container copies of all prototypes.
  void Build(Container& container) const;

 private:
  struct Prototype {
    const Component* component;
    decltype(ComponentClass::clone) clone;  // its class's
    std::unique_ptr<Component> Clone() const { return clone(*component); }
  };
  const Makeup* makeup = &Makeup::Nothing();
  std::vector<Prototype> prototypes;  // in component order
};

template <class T>
T* Container::GetExactComponent() const {
  for (Component* component : Components()) {
    if (component->Class().id == TypeId<T>()) return static_cast<T*>(component);
  }
  return nullptr;
}

template <class T>
void Container::RemoveComponent() {
  while (T* component = GetComponent<T>()) RemoveComponentInstance(*component);
}

}  // namespace lumora::puzzle
