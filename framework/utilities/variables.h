#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "base/date_time.h"
#include "engine/assets/asset.h"

namespace lumora {

// A value that a request passes on to flows that the server defines.
struct BaseVariable {
  virtual ~BaseVariable() = default;
};
template <class T>
struct TypedVariable : BaseVariable {
  explicit TypedVariable(T value) : Value(std::move(value)) {}
  T Value;
};
namespace FlowValues {  // the SDK has others of these names
using BoolVariable = TypedVariable<bool>;
using LongVariable = TypedVariable<int64_t>;
using DoubleVariable = TypedVariable<double>;  // unused in this game
using StringVariable = TypedVariable<std::string>;
using DateTimeVariable = TypedVariable<DateTime>;
}  // namespace FlowValues

// One switch for all who refer to the same asset. Unused in this game.
struct SharedBool : Asset {
  bool Value = false;
  void Describe(Fields& fields) override { fields("Value", Value); }
};
struct SharedBooleanCondition {
  std::shared_ptr<SharedBool> Condition;
  bool ReverseCheck = false;

  void Describe(Fields& fields) {
    fields("Condition", Condition);
    fields("ReverseCheck", ReverseCheck);
  }
  bool Holds() const { return Condition && Condition->Value != ReverseCheck; }
};

// The member of an enumeration with EnumNames that has exactly this name.
template <class E>
E ToEnum(std::string_view text, E otherwise) {
  for (size_t i = 0; i < std::size(EnumNames<E>); ++i)
    if (!text.empty() && text == EnumNames<E>[i]) return static_cast<E>(i);
  return otherwise;
}

}  // namespace lumora
