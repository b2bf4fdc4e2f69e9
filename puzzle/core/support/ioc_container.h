#pragma once

#include <concepts>
#include <list>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <utility>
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
// Several answers for one type are told apart by ids (unused in this game):
//
//   services.Add<IMatch3WorstMoveFinder>().To<Match3WorstMoveFinder>().SetBindingId("swap");
//   services.Add<HintManager>().SetConstructorBindingId(0, "swap");   // for its first argument
//
// Everything is made once, when it is first asked for, and lives as long as the container. Mistakes are thrown as
// std::logic_error.
class IOCContainer {
  struct Binding;

 public:
  template <class T>
  class Binder {
   public:
    Binder(IOCContainer& container, Binding& binding) : container(container), binding(binding) {}
    // Answers T with the one U, which is bound as itself as well.
    template <std::derived_from<T> U>
    Binder& To() {
      if (!container.Has<U>()) container.Bind<U>().isImplied = true;
      binding.resolution = TypeName<U>();
      binding.make = [](IOCContainer& in) -> Instance { return {static_cast<T*>(&in.Resolve<U>()), nullptr}; };
      return *this;
    }
    Binder& SetBindingId(std::string id) { return binding.id = std::move(id), *this; }
    Binder& SetConstructorBindingId(int argument, std::string id) {
      return binding.SetArgumentId(argument, std::move(id)), *this;
    }

   private:
    IOCContainer& container;
    Binding& binding;
  };

  IOCContainer();
  IOCContainer(const IOCContainer&) = delete;
  IOCContainer& operator=(const IOCContainer&) = delete;
  ~IOCContainer();

  template <class T>
  Binder<T> Add() {
    return Binder<T>(*this, Bind<T>());
  }
  template <class T>
  void RegisterPresetInstance(T& instance) {
    AddInstance(typeid(T), TypeName<T>(), &instance);
  }
  // Once everything is bound: refuses a binding that leads nowhere, and two of one type that no ids tell apart.
  void Init() const;

  template <class T>
  bool Has() const {
    return Has(typeid(T));
  }
  // The id counts only for a type that was bound with ids.
  template <class T>
  T& Resolve(std::string_view bindingId = {}) {
    return Resolve<T>(Request{bindingId});
  }

 private:
  using Owned = std::unique_ptr<void, void (*)(void*)>;
  struct Instance {
    void* thing;
    void (*destroy)(void*);  // null when somebody else owns it
  };
  struct Binding {
    std::string name, resolution, id;  // the last two may be empty
    std::vector<std::string> argumentIds;
    Instance (*make)(IOCContainer&) = nullptr;
    void* instance = nullptr;
    bool isAbstract = false;
    bool isImplied = false;  // by another's To: it makes way for a binding of its own
    bool isBeingResolved = false;

    void SetArgumentId(int argument, std::string id);
    void CheckAnswer() const;
    std::string ToString() const;
  };
  struct Request {
    std::string_view id;
    int argument = -1;  // of the constructor of what is being made
  };

  // Stands for one constructor argument and becomes whatever type the constructor wants there.
  template <class Owner, int kArgument>
  struct Needed {
    IOCContainer& container;
    template <class T>
    requires(!std::same_as<std::remove_const_t<T>, Owner>) operator T&() const {
      return container.Resolve<std::remove_const_t<T>>(Request{.argument = kArgument});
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
      return Construct<T, Arguments..., Needed<T, sizeof...(Arguments)>>(in);
    }
  }

  template <class T>
  Binding& Bind() {
    Binding& binding = Add(typeid(T), TypeName<T>());
    binding.isAbstract = std::is_abstract_v<T>;
    if constexpr (!std::is_abstract_v<T>) binding.make = [](IOCContainer& in) { return Construct<T>(in); };
    return binding;
  }
  template <class T>
  T& Resolve(Request request) {
    Binding* binding = Find(typeid(T), request);
    if (!binding) FailUnbound(TypeName<T>(), request);
    return *static_cast<T*>(Resolve(*binding));
  }
  Binding& Add(std::type_index type, const std::string& name);
  void AddInstance(std::type_index type, const std::string& name, void* instance);
  [[noreturn]] static void FailUnbound(const std::string& name, Request request);
  bool Has(std::type_index type) const;
  Binding* Find(std::type_index type, Request request);  // null for a type that is not bound
  void* Resolve(Binding& binding);

  std::unordered_map<std::type_index, std::list<Binding>> bindings;  // the latest first
  std::vector<Owned> owned;
  std::vector<const Binding*> beingResolved;
};

}  // namespace lumora::puzzle
