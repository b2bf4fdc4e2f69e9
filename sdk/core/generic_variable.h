#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

#include "base/date_time.h"
#include "engine/objects/describe.h"

namespace lumora {

enum class VariableType { Int, Double, String, Boolean, DateTime };

using Int64Variable = std::optional<int64_t>;
using Float64Variable = std::optional<double>;
using StringVariable = std::optional<std::string>;
using BoolVariable = std::optional<bool>;
using DateTimeVariable = std::optional<DateTime>;

// A value whose kind is known only while the program runs. Even without a value it has a kind, and variables of two
// kinds are never equal. In JSON: {"Type": "int", "Value": 3}.
struct GenericVariable {
  std::variant<Int64Variable, Float64Variable, StringVariable, BoolVariable, DateTimeVariable> value;

  VariableType Type() const { return static_cast<VariableType>(value.index()); }
  bool HasValue() const;
  template <class Variable>
  const Variable* As() const {
    return std::get_if<Variable>(&value);
  }
  bool SetValue(const GenericVariable& source);  // false, and nothing changes, for another kind

  Json GetJsonToken() const;  // of the value; null without one
  std::string Text() const;   // "null" without a value
  bool operator==(const GenericVariable&) const = default;
};

struct VariableTypeUtils {
  static VariableType Parse(std::string_view text);  // throws std::invalid_argument
  static std::string_view ToString(VariableType type);
  static std::string ClassName(VariableType type);  // "Int64Variable"
};

template <>
struct FieldTraits<GenericVariable> {
  static void Read(GenericVariable& field, const Json& json, FieldReader& reader);
  static void Write(const GenericVariable& field, JsonWriter& out);
};

}  // namespace lumora
