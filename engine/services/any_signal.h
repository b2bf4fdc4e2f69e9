#pragma once
#include <any>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "base/members.h"
#include "base/type_name.h"
#include "engine/objects/describe.h"

// Signals for those who know their class only by its name, and as text.
namespace lumora {

std::string NumberText(float number);
std::string NumberText(double number);

// Numbers, texts and whatever has a Text() show their value, what is missing shows "null", other things their class.
template <class T>
std::string ValueText(const T& value) {
  if constexpr (std::is_same_v<T, bool>) {
    return value ? "True" : "False";
  } else if constexpr (std::is_same_v<T, std::string>) {
    return value;
  } else if constexpr (std::is_integral_v<T>) {
    return std::to_string(value);
  } else if constexpr (std::is_floating_point_v<T>) {
    return NumberText(value);
  } else if constexpr (std::is_enum_v<T>) {
    const auto index = static_cast<size_t>(value);
    const bool isNamed = index < std::size(EnumNames<T>) && !EnumNames<T>[index].empty();
    return isNamed ? std::string(EnumNames<T>[index]) : std::to_string(static_cast<int>(value));
  } else if constexpr (requires { std::string(value.Text()); }) {
    return value.Text();
  } else if constexpr (requires { value.value(); }) {
    return value ? ValueText(*value) : "null";
  } else if constexpr (requires { value.has_value(); }) {
    return value.has_value() ? TypeName(value.type()) : "null";
  } else if constexpr (requires { !value; }) {
    return !value ? "null" : TypeName(typeid(T));
  } else {
    return TypeName(typeid(T));
  }
}

// One field of one signal.
struct SignalField {
  std::string_view name;
  void* value;
  std::string (*text)(const void* value);
  bool (*set)(void* value, const std::any& to);  // false for another type

  template <class T>
  static SignalField Of(std::string_view name, T& value) {
    return {name, &value, [](const void* value) { return ValueText(*static_cast<const T*>(value)); },
            [](void* value, const std::any& to) {
              if constexpr (std::is_same_v<T, std::any>) {
                *static_cast<T*>(value) = to;
              } else {
                if (to.type() != typeid(T)) return false;
                *static_cast<T*>(value) = *std::any_cast<T>(&to);
              }
              return true;
            }};
  }
};

// A signal of any class. It owns the signal.
class AnySignal {
 public:
  template <class T>
  static AnySignal Of(T value = {}) {
    T* const signal = new T(std::move(value));
    AnySignal any(typeid(T), TypeName<T>(), signal, [](void* signal) { delete static_cast<T*>(signal); });
    ForEachMember(*signal, [&](std::string_view name, auto& member) { any.Add(SignalField::Of(name, member)); });
    return any;
  }

  template <class T>
  const T* As() const {  // null for another class
    return *type == typeid(T) ? static_cast<const T*>(signal.get()) : nullptr;
  }
  // Sets the first fields. Throws std::invalid_argument when there are fewer, or of other types.
  void Fill(const std::vector<std::any>& values);
  std::string Text() const;  // "OnLevelMovesChangedSignal (MovesAmount: 7)"

 private:
  friend class SignalBus;
  AnySignal(const std::type_info& type, const std::string& fullName, void* signal, void (*destroy)(void*));
  void Add(const SignalField& field);

  const std::type_info* type;
  const std::string* fullName;
  std::unique_ptr<void, void (*)(void*)> signal;
  std::vector<SignalField> fields;
};

// For log lines.
template <class T>
std::string SignalText(const T& signal) {
  return AnySignal::Of(signal).Text();
}

}  // namespace lumora
