#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "sdk/core/generic_variable.h"

namespace lumora::backend::pelagon::common {
enum class Callee : int32_t;
}

// The vocabulary of formulas. Whole numbers wrap around; what an operation does not take, it refuses by throwing.
namespace lumora {

struct UnaryOperatorInfo {
  std::string_view Name;
  GenericVariable (*ComputeResult)(const GenericVariable& argument);

  // For who checks a formula without running it: the kind of the result, or nothing when this kind is refused.
  std::optional<VariableType> ResultType(VariableType argument) const;
};

struct BinaryOperatorInfo {
  std::string_view Name;
  GenericVariable (*ComputeResult)(const GenericVariable& left, const GenericVariable& right);

  std::optional<VariableType> ResultType(VariableType left, VariableType right) const;
};

struct FunctionCall {
  std::span<const GenericVariable> Arguments;
  DateTime LocalNow{};
  const char* Language = "en";  // for Lower and Upper; numbers and dates read alike everywhere

  const GenericVariable& operator[](size_t position) const;  // throws std::out_of_range
};

struct FunctionInfo {
  backend::pelagon::common::Callee Callee;
  size_t ArgumentCount;  // fewer are an error; more are ignored
  GenericVariable (*ComputeResult)(const FunctionCall& call);

  std::optional<VariableType> ResultType(std::span<const VariableType> arguments) const;
};

// All answer null for what the language lacks.
struct ExpressionOperations {
  static const UnaryOperatorInfo* GetUnaryOperator(std::string_view text);
  static const BinaryOperatorInfo* GetBinaryOperator(std::string_view text);  // "&&" and "||" as well
  static const FunctionInfo* GetFunction(backend::pelagon::common::Callee callee);
  static const FunctionInfo* GetFunction(std::string_view callee);  // "ParseLong"
};

}  // namespace lumora
