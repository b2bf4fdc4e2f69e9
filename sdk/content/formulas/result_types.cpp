// What kinds an operation takes and gives is found by trying it, so that the tables say it only once.
#include <functional>
#include <vector>

#include "sdk/content/formulas/expression_operations.h"
#include "sdk/content/formulas/formula_values.h"

namespace lumora {
namespace {

// The number of the kind is the index, so the samples must keep the order of VariableType. Numbers
// are 1 and not 0, as a division by 0 would fail although the kinds fit.
GenericVariable SampleOf(VariableType type, const char* text = "") {
  using namespace formulas;
  const GenericVariable samples[] = {OfInt(1), OfReal(1), OfText(text), OfFlag(true), OfDate(DateTime(2000, 1, 1))};
  return samples[static_cast<int>(type)];
}

// Any standard exception counts as kinds that do not fit, so the samples must be values that the
// operations accept.
std::optional<VariableType> TypeOfTrial(const std::function<GenericVariable()>& compute) {
  try {
    return compute().Type();
  } catch (const std::exception&) {
    return std::nullopt;
  }
}

}  // namespace

std::optional<VariableType> UnaryOperatorInfo::ResultType(VariableType argument) const {
  return TypeOfTrial([&] { return ComputeResult(SampleOf(argument)); });
}

std::optional<VariableType> BinaryOperatorInfo::ResultType(VariableType left, VariableType right) const {
  return TypeOfTrial([&] { return ComputeResult(SampleOf(left), SampleOf(right)); });
}

std::optional<VariableType> FunctionInfo::ResultType(std::span<const VariableType> arguments) const {
  // A parsing function refuses texts that it cannot read, so up to three are tried: ParseBool
  // fails on "1" and gives its kind on "true". Only when all three fail do the kinds count as
  // unfit.
  for (const char* parsable : {"1", "true", "2000-01-01"}) {
    std::vector<GenericVariable> samples;
    for (const VariableType type : arguments) samples.push_back(SampleOf(type, parsable));
    if (const auto type = TypeOfTrial([&] { return ComputeResult({samples}); })) return type;
  }
  return std::nullopt;
}

}  // namespace lumora
