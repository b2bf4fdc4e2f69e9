#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>

#include "base/event.h"
#include "base/ordered_map.h"
#include "base/type_name.h"
#include "engine/objects/describe.h"

namespace lumora {

// Signals are plain structs that modules fire and handle without knowing each other:
//
//   struct LevelCompletedSignal {
//     int level;
//     void Describe(Fields& fields) { fields("Level", level); }   // for log lines; left out when there is nothing to
//     tell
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
    Declare(typeid(T), TypeName<T>(), [](SignalBus& signals, const Json& fields) {
      T signal{};
      if constexpr (HasFields<T>) {
        FieldReader reader;
        LayoutOf<T>().Read(&signal, fields, reader);
      }
      signals.Fire(signal);
    });
  }

  template <class T>
  void Fire(const T& signal) {
    Fire(typeid(T), TypeName<T>(), &signal);
  }

  template <class T>
  [[nodiscard]] Subscription On(std::function<void(const T&)> handler) {
    return On(typeid(T), TypeName<T>(),
              [handler = std::move(handler)](const void* signal) { handler(*static_cast<const T*>(signal)); });
  }
  // Hears a declared signal without reading it. Nothing comes of an unknown name but a line in the log.
  [[nodiscard]] Subscription OnName(std::string_view fullName, std::function<void()> handler);

  // Fires a declared signal with those of its fields set that it describes. False for an unknown name.
  bool FireName(std::string_view fullName, const Json& fields = Json::Object());

  bool IsDeclared(std::string_view fullName) const { return names.Contains(fullName); }

 private:
  using Handler = std::function<void(const void*)>;
  using FireFromJson = void (*)(SignalBus&, const Json& fields);
  struct Channel : Event<const void*> {
    FireFromJson fire = nullptr;
  };
  void Declare(std::type_index type, const std::string& name, FireFromJson fire);
  void Fire(std::type_index type, const std::string& name, const void* signal);
  Subscription On(std::type_index type, const std::string& name, Handler handler);
  Channel& Find(std::type_index type, const std::string& name);

  std::unordered_map<std::type_index, std::unique_ptr<Channel>> channels;
  OrderedMap<std::string, Channel*> names;
};

// "LevelCompletedSignal (Level: 7)", for log lines.
template <class T>
std::string SignalText(const T& signal) {
  std::string text = std::string(ShortTypeName<T>()) + " (";
  if constexpr (HasFields<T>) {
    for (const Layout::Field& field : LayoutOf<T>().fields) {
      std::string value;
      JsonWriter out(value);
      field.type->write(field.In(&signal), out);
      if (value.starts_with('"')) value = Json::Parse(value).Text();
      text += (text.ends_with('(') ? "" : ", ") + field.name + ": " + value;
    }
  }
  return text + ')';
}

}  // namespace lumora
