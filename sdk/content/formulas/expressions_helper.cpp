#include "sdk/content/formulas/expressions_helper.h"

#include <algorithm>
#include <cmath>

#include "backend/api/pelagon_common.h"

namespace lumora {
namespace {

using backend::pelagon::common::Operand;

template <class Variable>
const Variable& VariableOfKind(const GenericVariable& variable) {
  if (const Variable* held = variable.As<Variable>()) return *held;
  throw InvalidTypeException("Unable to cast " + VariableTypeUtils::ClassName(variable.Type()) + " to " +
                             VariableTypeUtils::ClassName(GenericVariable{Variable()}.Type()) + '.');
}

template <class Variable>
auto ValueOfKind(const GenericVariable& variable) {
  const Variable& held = VariableOfKind<Variable>(variable);
  if (!held) throw std::runtime_error(VariableTypeUtils::ClassName(variable.Type()) + " has no value.");
  return *held;
}

// Those that are there; not the arguments of a call.
std::vector<const Operand*> OperandsOf(const Operand& node) {
  std::vector<const Operand*> operands;
  const auto addOne = [&](const auto& each) {
    if (each) operands.push_back(&*each);
  };
  const auto add = [&](const auto&... each) { (addOne(each), ...); };
  if (const auto* unary = node.As<Operand::uo>()) add(unary->Value.Arg);
  if (const auto* binary = node.As<Operand::bo>()) add(binary->Value.Left, binary->Value.Right);
  if (const auto* logical = node.As<Operand::lo>()) add(logical->Value.Left, logical->Value.Right);
  if (const auto* choice = node.As<Operand::tc>())
    add(choice->Value.Alternate, choice->Value.Consequent, choice->Value.Test);
  return operands;
}

bool ReadsTheClock(const Operand* node) {
  if (const auto* call = node->As<Operand::co>()) return call->Value.Callee == backend::pelagon::common::Callee::Now;
  return std::ranges::any_of(OperandsOf(*node), ReadsTheClock);
}

void CollectMembers(const Operand& node, std::vector<std::string>& traits) {
  if (const auto* member = node.As<Operand::om>()) traits.push_back(member->Value.Group + '.' + member->Value.Entry);
  if (const auto* call = node.As<Operand::co>())
    for (const Operand& argument : call->Value.Args) CollectMembers(argument, traits);
  for (const Operand* operand : OperandsOf(node)) CollectMembers(*operand, traits);
}

}  // namespace

int64_t ExpressionsHelper::GetInt64(const GenericVariable& variable) { return ValueOfKind<Int64Variable>(variable); }
bool ExpressionsHelper::GetBool(const GenericVariable& variable) { return ValueOfKind<BoolVariable>(variable); }
DateTime ExpressionsHelper::GetDateTime(const GenericVariable& variable) {
  return ValueOfKind<DateTimeVariable>(variable);
}
const StringVariable& ExpressionsHelper::GetString(const GenericVariable& variable) {
  return VariableOfKind<StringVariable>(variable);
}

double ExpressionsHelper::GetFloat64(const GenericVariable& variable) {
  if (variable.Type() == VariableType::Int) return static_cast<double>(GetInt64(variable));
  if (variable.Type() == VariableType::Double) return ValueOfKind<Float64Variable>(variable);
  throw std::out_of_range(VariableTypeUtils::ClassName(variable.Type()) + " is not a number.");
}

bool ExpressionsHelper::IsZeroNumber(const GenericVariable& variable) {
  return std::abs(GetFloat64(variable)) < DOUBLE_TOLERANCE;
}

bool ExpressionsHelper::CachingResultIsPossible(const Formula& formula) { return !ReadsTheClock(&formula.Expression); }

void ExpressionsHelper::GetExpressionTraits(const Formula& formula, std::vector<std::string>& traits) {
  CollectMembers(formula.Expression, traits);
}

}  // namespace lumora
