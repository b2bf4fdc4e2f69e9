/*
 * Gives the game typed handles on flow variables, and at a run's end swaps their getters for fixed
 * answers.
 */
#include "sdk/flows/qv_flow_variables.h"

namespace lumora {

void QVFlowVariables::Freeze(const OrderedMap<std::string, GenericVariable>& values) {
  for (const auto& entry : values) {
    const auto get = [value = entry.second] { return value; };
    auto& variable = (*this)[entry.first];
    if (variable) {
      // The object stays the same, so a handle the game kept answers the final value too.
      variable->SetVariableGetter(get);
    } else {
      variable = ApiAbstractVariableFactory::TransformToApiVariable(entry.second, {}, get);
    }
  }
}

std::shared_ptr<QVAbstractFlowVariable> ApiAbstractVariableFactory::TransformToApiVariable(
    const GenericVariable& ofThisKind, QVAbstractFlowVariable::Setter set, QVAbstractFlowVariable::Getter get) {
  // Only the kind counts: an empty optional of int64_t still gives an int64_t handle.
  return std::visit(
      [&]<class T>(const std::optional<T>&) -> std::shared_ptr<QVAbstractFlowVariable> {
        return std::make_shared<QVTypedFlowVariable<T>>(std::move(get), std::move(set));
      },
      ofThisKind.value);
}

}  // namespace lumora
