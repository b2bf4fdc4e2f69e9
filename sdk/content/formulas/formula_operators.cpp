#include <algorithm>
#include <cmath>
#include <compare>
#include <functional>

#include "backend/rpc/signature.h"
#include "sdk/content/formulas/expression_operations.h"
#include "sdk/content/formulas/formula_values.h"

namespace lumora::formulas {
namespace {

using In = const Value&;

bool HasRealSide(In left, In right) {
  return left.Type() == VariableType::Double || right.Type() == VariableType::Double;
}

std::strong_ordering OrdinalOrder(const StringVariable& left, const StringVariable& right) {
  if (!left || !right) return left.has_value() <=> right.has_value();
  return backend::IsBeforeInUtf16(*right, *left) <=> backend::IsBeforeInUtf16(*left, *right);
}

std::partial_ordering Order(In left, In right) {
  if (left.Type() == VariableType::String) return OrdinalOrder(NullableText(left), NullableText(right));
  if (left.Type() == VariableType::DateTime) return Date(left) <=> Date(right);
  return Real(left) <=> Real(right);
}

// Unordered for numbers that are neither equal nor unequal: NaN, or just the tolerance apart.
std::partial_ordering Distance(In left, In right) {
  const auto told = [](bool equal) { return equal ? std::partial_ordering::less : std::partial_ordering::greater; };
  switch (left.Type()) {
    case VariableType::String:
      return told(NullableText(left) == NullableText(right));
    case VariableType::Boolean:
      return told(Flag(left) == Flag(right));
    case VariableType::DateTime:
      return told(Date(left) == Date(right));
    default:
      if (!HasRealSide(left, right)) return told(Int(left) == Int(right));
      return std::abs(Real(left) - Real(right)) <=> ExpressionsHelper::DOUBLE_TOLERANCE;
  }
}

template <class Operation>
Value Arithmetic(In left, In right) {
  if (HasRealSide(left, right)) return OfReal(Operation()(Real(left), Real(right)));
  return OfInt(static_cast<int64_t>(Operation()(static_cast<uint64_t>(Int(left)), static_cast<uint64_t>(Int(right)))));
}

Value Sum(In left, In right) {
  if (left.Type() != VariableType::String) return Arithmetic<std::plus<>>(left, right);
  return OfText(NullableText(left).value_or("") + NullableText(right).value_or(""));
}

Value Quotient(In left, In right) {
  if (ExpressionsHelper::IsZeroNumber(right)) throw std::domain_error("Attempted to divide by zero.");
  if (HasRealSide(left, right)) return OfReal(Real(left) / Real(right));
  return OfInt(Int(right) == -1 ? Negated(Int(left)) : Int(left) / Int(right));
}

Value Remainder(In left, In right) {
  const int64_t dividend = Int(left), divisor = Int(right);
  return OfInt(divisor == 0 ? dividend : divisor == -1 ? 0 : dividend % divisor);
}

template <class Operation>
Value Logic(In left, In right) {
  return OfFlag(Operation()(Flag(left), Flag(right)));
}

constexpr UnaryOperatorInfo unaryOperators[] = {
    {"-", [](In value) { return IsInt(value) ? OfInt(Negated(Int(value))) : OfReal(-Real(value)); }},
    {"!", [](In value) { return OfFlag(!Flag(value)); }},
    {"+", [](In value) { return IsInt(value) ? OfInt(Int(value)) : OfReal(Real(value)); }},
};

constexpr BinaryOperatorInfo binaryOperators[] = {
    {"&&", Logic<std::logical_and<>>},
    {"||", Logic<std::logical_or<>>},
    {"^", [](In left, In right) { return OfInt(Int(left) ^ Int(right)); }},
    {">", [](In left, In right) { return OfFlag(Order(left, right) > 0); }},
    {">=", [](In left, In right) { return OfFlag(Order(left, right) >= 0); }},
    {"==", [](In left, In right) { return OfFlag(Distance(left, right) < 0); }},
    {"<", [](In left, In right) { return OfFlag(Order(left, right) < 0); }},
    {"<=", [](In left, In right) { return OfFlag(Order(left, right) <= 0); }},
    {"!=", [](In left, In right) { return OfFlag(Distance(left, right) > 0); }},
    {"/", Quotient},
    {"%", Remainder},
    {"-", Arithmetic<std::minus<>>},
    {"*", Arithmetic<std::multiplies<>>},
    {"+", Sum},
};

template <class Info, size_t Count>
const Info* FindOperator(const Info (&table)[Count], std::string_view text) {
  const Info* found = std::ranges::find(table, text, &Info::Name);
  return found == std::end(table) ? nullptr : found;
}

}  // namespace
}  // namespace lumora::formulas

namespace lumora {

const UnaryOperatorInfo* ExpressionOperations::GetUnaryOperator(std::string_view text) {
  return formulas::FindOperator(formulas::unaryOperators, text);
}

const BinaryOperatorInfo* ExpressionOperations::GetBinaryOperator(std::string_view text) {
  return formulas::FindOperator(formulas::binaryOperators, text);
}

}  // namespace lumora
