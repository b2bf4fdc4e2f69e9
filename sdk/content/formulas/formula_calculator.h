#pragma once
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "sdk/core/base_controller.h"
#include "sdk/core/generic_variable.h"

namespace lumora::backend::pelagon::common {
struct Formula;
}

namespace lumora {

class ITraitsGetter;
using Formula = backend::pelagon::common::Formula;

// A named source of values besides the traits: "$config", "$flow", "$event".
class IVariablesStorage {
 public:
  virtual ~IVariablesStorage() = default;
  virtual std::string_view GetGroupName() const = 0;
  virtual std::optional<GenericVariable> TryGetVariable(std::string_view entry) const = 0;
};
using VariablesStorages = std::span<const IVariablesStorage* const>;  // of two with one name, the first answers

// Computes the backend's formulas from their trees. There is one for all: sdk.Get<FormulaCalculator>().
class FormulaCalculator : public BaseController {
 public:
  FormulaCalculator(SdkRuntime& sdk, const ITraitsGetter& traits) : BaseController(sdk), traits(traits) {}

  // Nothing when it cannot be computed: silently for want of a trait or variable, otherwise with an error in the log.
  std::optional<GenericVariable> EvaluateExpression(const Formula& formula, VariablesStorages storages = {}) const;
  // False without a value; throws InvalidTypeException for a value that is no Boolean.
  bool EvaluatePredicateExpression(const Formula& condition, VariablesStorages storages = {}) const;
  // The same for downloaded conditions, which must stop nobody: it logs that error and answers false.
  bool IsTrue(const Formula& condition, VariablesStorages storages = {}) const;

 private:
  friend class FormulaEvaluator;
  const ITraitsGetter& traits;
  const std::shared_ptr<const FormulaCalculator> self{this, [](const FormulaCalculator*) {}};  // to be watched
};

// A condition that can be asked again and again. It may outlive the SDK, and is false then.
class FormulaEvaluator {
 public:
  FormulaEvaluator(std::shared_ptr<const Formula> formula, const FormulaCalculator& calculator)
      : formula(std::move(formula)), formulaCalculator(calculator.self) {}
  bool Evaluate() const;  // throws as EvaluatePredicateExpression does

 private:
  std::shared_ptr<const Formula> formula;
  std::weak_ptr<const FormulaCalculator> formulaCalculator;
};
using QVFormulaEvaluator = FormulaEvaluator;  // as the game calls it

}  // namespace lumora
