#include "sdk/content/formulas/formula_calculator.h"

#include <vector>

#include "backend/api/pelagon_common.h"
#include "sdk/content/formulas/expression_operations.h"
#include "sdk/content/formulas/formula_values.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/session/analytics/traits.h"

namespace lumora::formulas {
namespace {

namespace tree = backend::pelagon::common;

std::string CantFind(const std::string& group, const std::string& entry) {
  return "Can't find variable \"" + group + '.' + entry + "\".";
}

VariableType VariableTypeFor(backend::common::traits::TraitDataType type) {
  using enum VariableType;
  constexpr VariableType types[] = {Int, Int, Double, String, Boolean, VariableType::DateTime};
  if (static_cast<size_t>(type) >= std::size(types)) throw std::out_of_range("Unknown data type of a config variable.");
  return types[static_cast<size_t>(type)];
}

// One evaluation. It goes no deeper than the reader of the tree did.
class OperandComputer {
 public:
  OperandComputer(const SdkRuntime& sdk, const ITraitsGetter& traits, VariablesStorages storages)
      : sdk(sdk), traitsGetter(traits), storages(storages) {}

  Value Compute(const tree::Operand& node) {
    return node.Visit([this](const auto& branch) { return Visit(branch.Value); });
  }

 private:
  Value Compute(const std::optional<tree::Operand>& node) {
    return node ? Compute(*node) : throw std::invalid_argument("An operand is missing.");
  }

  Value Visit(const tree::OperandLiteralInt& literal) { return OfInt(literal.Value); }
  Value Visit(const tree::OperandLiteralLong& literal) { return OfInt(literal.Value); }
  Value Visit(const tree::OperandLiteralDouble& literal) { return OfReal(literal.Value); }
  Value Visit(const tree::OperandLiteralBoolean& literal) { return OfFlag(literal.Value); }
  Value Visit(const tree::OperandLiteralString& literal) {
    return literal.Value ? OfText(literal.Value) : Value{StringVariable()};
  }

  Value Visit(const tree::OperandMember& member) {
    if (FindStorage(member.Group)) return GetVariableFromStorage(member.Group, member.Entry);
    path.reserve(member.Group.size() + 1 + member.Entry.size());
    path.assign(member.Group).append(1, '.').append(member.Entry);
    const Value* trait = traitsGetter.TryGetTrait(path);
    if (!trait) throw TraitDoesNotExist(path);
    if (!trait->HasValue()) throw TraitNullException("Trait " + path + " has no value yet.");
    return *trait;
  }

  Value Visit(const tree::OperandEventField& field) { return GetVariableFromStorage(field.Event, field.Field); }

  Value Visit(const tree::OperandAggregateMember&) { throw std::logic_error("Aggregate members are not implemented."); }

  Value Visit(const tree::OperandConfigVariable& variable) {
    Value value = GetVariableFromStorage("$config", variable.Path);
    const VariableType wanted = VariableTypeFor(variable.DataType);
    if (value.Type() == wanted) return value;
    throw std::runtime_error("Config variable \"" + variable.Path + "\" must have type " +
                             VariableTypeUtils::ClassName(wanted) + ". But it's " +
                             VariableTypeUtils::ClassName(value.Type()));
  }

  Value Visit(const tree::UnaryOperator& node) {
    const UnaryOperatorInfo* operation = ExpressionOperations::GetUnaryOperator(node.Op);
    if (!operation) throw std::runtime_error("Unary operator \"" + node.Op + "\" does not support");
    return operation->ComputeResult(Compute(node.Arg));
  }

  Value Visit(const tree::BinaryOperator& node) { return HandleBinaryAndLogicalOperation(node); }
  Value Visit(const tree::LogicalOperator& node) { return HandleBinaryAndLogicalOperation(node); }

  Value HandleBinaryAndLogicalOperation(const auto& node) {
    const BinaryOperatorInfo* operation = ExpressionOperations::GetBinaryOperator(node.Op);
    if (!operation) throw std::runtime_error("Binary operator \"" + node.Op + "\" does not support");
    Value left = Compute(node.Left);
    if ((operation->Name == "||" && Flag(left)) || (operation->Name == "&&" && !Flag(left))) return left;
    return operation->ComputeResult(left, Compute(node.Right));
  }

  Value Visit(const tree::CallOperator& call) {
    const FunctionInfo* function = ExpressionOperations::GetFunction(call.Callee);
    if (!function) {
      throw std::runtime_error("Call expressions must be a known function. " +
                               std::string(tree::CalleeHelpers::ToString(call.Callee)) + " is unknown.");
    }
    std::vector<Value> arguments;
    for (const tree::Operand& argument : call.Args) arguments.push_back(Compute(argument));
    return function->ComputeResult({arguments, sdk.clock.ReliableLocalTime(), sdk.device.language.c_str()});
  }

  Value Visit(const tree::TernaryCondition& choice) {
    return Compute(Flag(Compute(choice.Test)) ? choice.Consequent : choice.Alternate);
  }

  const IVariablesStorage* FindStorage(std::string_view group) const {
    for (const IVariablesStorage* storage : storages)
      if (storage->GetGroupName() == group) return storage;
    return nullptr;
  }

  Value GetVariableFromStorage(const std::string& group, const std::string& entry) const {
    const IVariablesStorage* storage = FindStorage(group);
    if (!storage) throw std::runtime_error(CantFind(group, entry));
    std::optional<Value> value = storage->TryGetVariable(entry);
    if (!value) throw TraitDoesNotExist(CantFind(group, entry));
    if (!value->HasValue()) throw TraitNullException("Variable \"" + group + '.' + entry + "\" has no value yet.");
    return std::move(*value);
  }

  const SdkRuntime& sdk;
  const ITraitsGetter& traitsGetter;
  const VariablesStorages storages;
  std::string path;
};

// The formula's own text tells more than a stack of ours would.
void LogFailure(const Formula& formula, const std::exception& error) {
  QVDebug::Bundles.LogError("Verify condition is failed. Error message: \"{0}\".\nStacktrace:\n{1}",
                            {error.what(), "in formula " + formula.Raw});
}

}  // namespace
}  // namespace lumora::formulas

namespace lumora {

std::optional<GenericVariable> FormulaCalculator::EvaluateExpression(const Formula& formula,
                                                                     VariablesStorages storages) const {
  const Measured timer("EvaluateExpression()");
  try {
    return formulas::OperandComputer(sdk, traits, storages).Compute(formula.Expression);
  } catch (const TraitDoesNotExist&) {
  } catch (const TraitNullException&) {
  } catch (const std::exception& error) {
    formulas::LogFailure(formula, error);
  }
  return std::nullopt;
}

bool FormulaCalculator::EvaluatePredicateExpression(const Formula& condition, VariablesStorages storages) const {
  const auto result = EvaluateExpression(condition, storages);
  return result && result->HasValue() && ExpressionsHelper::GetBool(*result);
}

bool FormulaCalculator::IsTrue(const Formula& condition, VariablesStorages storages) const {
  try {
    return EvaluatePredicateExpression(condition, storages);
  } catch (const InvalidTypeException& error) {
    formulas::LogFailure(condition, error);
    return false;
  }
}

bool FormulaEvaluator::Evaluate() const {
  const auto calculator = formulaCalculator.lock();
  return calculator && calculator->EvaluatePredicateExpression(*formula);
}

}  // namespace lumora
