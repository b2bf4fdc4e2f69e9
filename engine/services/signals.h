#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>

#include "base/event.h"
#include "base/ordered_map.h"
#include "base/type_name.h"
#include "engine/services/any_signal.h"

namespace lumora {

// Signals are plain structs that modules fire and handle without knowing each other:
//
//   struct LevelCompletedSignal {
//     int Level = 0;
//   };
//   signalBus->Fire(LevelCompletedSignal{7});
//
// Handlers run at once, on the main thread, in the order in which they subscribed. One that throws is logged, and the
// next one runs.
class SignalBus {
 public:
  // Every library declares its signals once, from one list. Undeclared ones work too, but are logged.
  template <class T>
  void Declare() {
    Declare(typeid(T), TypeName<T>(), [] { return AnySignal::Of<T>(); });
  }

  template <class T>
  void Fire(const T& signal) {
    Fire(typeid(T), TypeName<T>(), &signal);
  }
  void Fire(const AnySignal& signal);

  template <class T, std::invocable<const T&> F>
  [[nodiscard]] Subscription On(F handler) {
    return On(typeid(T), TypeName<T>(),
              [handler = std::move(handler)](const void* signal) mutable { handler(*static_cast<const T*>(signal)); });
  }
  // Hears a declared signal without reading it. Nothing comes of an unknown name but a line in the log.
  [[nodiscard]] Subscription OnName(std::string_view fullName, std::function<void()> handler);

  // A new signal of the declared class with this short name, if there is one.
  std::optional<AnySignal> Create(std::string_view shortName) const;

  bool IsDeclared(std::string_view fullName) const { return names.Contains(fullName); }

 private:
  using Handler = std::function<void(const void*)>;
  using Make = AnySignal (*)();
  struct Channel : Event<const void*> {
    Make make = nullptr;
  };
  void Declare(std::type_index type, const std::string& name, Make make);
  void Fire(std::type_index type, const std::string& name, const void* signal);
  Subscription On(std::type_index type, const std::string& name, Handler handler);
  Channel& Find(std::type_index type, const std::string& name);

  std::unordered_map<std::type_index, std::unique_ptr<Channel>> channels;
  OrderedMap<std::string, Channel*> names;
};

}  // namespace lumora
