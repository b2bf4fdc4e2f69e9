#pragma once

#include <concepts>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "base/type_name.h"
#include "puzzle/core/events/component.h"

namespace lumora::puzzle {

// Who serves whom inside one core: the random source, the board, the chip factory, the managers and their helpers. A
// class names what it needs as references in its constructor and gets it from here.
//
//   services.Add<IChipFactory>().To<ChipFactory>();   // ChipFactory(Match3Level&, Match3Random&)
//   services.Resolve<IChipFactory>()
//
// Everything is made once, when it is first asked for, and lives as long as the container.
class IOCContainer {
 public:
  template <class T>
  class Binder {
   public:
    explicit Binder(IOCContainer& container) : container(container) {}
    // Answers T with the one U, which is bound as itself as well.
    template <std::derived_from<T> U>
    void To() {
      if (!container.Has<U>()) container.Add<U>();
      container.Find(typeid(T))->make = [](IOCContainer& in) -> Instance {
        return {static_cast<T*>(&in.Resolve<U>()), nullptr};
      };
    }

   private:
    IOCContainer& container;
  };

  IOCContainer();
  IOCContainer(const IOCContainer&) = delete;
  IOCContainer& operator=(const IOCContainer&) = delete;
  ~IOCContainer();

  // A later binding of a type replaces the earlier one, as long as nobody has asked for it.
  template <class T>
  Binder<T> Add() {
    [[maybe_unused]] Binding& binding = Bind(typeid(T), TypeName<T>());
    if constexpr (!std::is_abstract_v<T>) binding.make = [](IOCContainer& in) { return Construct<T>(in); };
    return Binder<T>(*this);
  }
  template <class T>
  void RegisterPresetInstance(T& instance) {
    Preset(typeid(T), TypeName<T>(), &instance);
  }
  template <class T>
  bool Has() const {
    return Has(typeid(T));
  }

  template <class T>
  T& Resolve() {
    Binding* binding = Find(typeid(T));
    if (!binding) FailUnbound(TypeName<T>());
    return *static_cast<T*>(Resolve(*binding));
  }

 private:
  using Owned = std::unique_ptr<void, void (*)(void*)>;
  struct Instance {
    void* thing;
    void (*destroy)(void*);  // null when somebody else owns it
  };
  struct Binding {
    std::string name;
    Instance (*make)(IOCContainer&) = nullptr;
    void* instance = nullptr;
    bool isBeingResolved = false;
  };

  // Stands for one constructor argument and becomes whatever type the constructor wants there.
  template <class Owner>
  struct Needed {
    IOCContainer& container;
    template <class T>
    requires(!std::same_as<std::remove_const_t<T>, Owner>) operator T&() const {
      return container.Resolve<std::remove_const_t<T>>();
    }
  };

  template <class T, class... Arguments>
  static Instance Construct(IOCContainer& in) {
    static_assert(sizeof...(Arguments) <= 8, "No constructor that takes only references");
    if constexpr (std::is_constructible_v<T, Arguments...>) {
      auto destroy = [](void* thing) { delete static_cast<T*>(thing); };
      if constexpr (std::derived_from<T, Component>) {
        return {NewComponent<T>(Arguments{in}...), destroy};
      } else {
        return {new T(Arguments{in}...), destroy};
      }
    } else {
      return Construct<T, Arguments..., Needed<T>>(in);
    }
  }
  Binding& Bind(std::type_index type, const std::string& name);
  void Preset(std::type_index type, const std::string& name, void* instance);
  bool Has(std::type_index type) const;
  Binding* Find(std::type_index type);
  void* Resolve(Binding& binding);
  [[noreturn]] static void FailUnbound(const std::string& name);

  std::unordered_map<std::type_index, Binding> bindings;
  std::vector<Owned> owned;
  std::vector<const Binding*> beingResolved;
};

}  // namespace lumora::puzzle
