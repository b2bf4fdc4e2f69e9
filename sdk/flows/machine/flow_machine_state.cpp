/*
 * Looks variables up through the overriders before the flow's own values, and tells listeners of
 * changes. Writes go to the own values alone, so a shadowed variable takes a new value that shows
 * once the overrider is gone.
 */
#include "sdk/flows/machine/flow_machine_state.h"

#include "sdk/core/logging/qv_debug.h"

namespace lumora {

std::optional<GenericVariable> FlowMachineState::TryGetVariable(std::string_view name) const {
  for (const auto& overrider : variableOverrides)
    if (auto value = overrider->TryGetVariable(name)) return value;
  const GenericVariable* own = variables.Find(name);
  return own ? std::optional(*own) : std::nullopt;
}

FlowVariables FlowMachineState::GetActualVariables() const {
  FlowVariables actual = variables;
  // The names come from the own variables, so the lookup finds at least the own value and the
  // dereference holds.
  for (auto& [name, value] : actual) value = *TryGetVariable(name);
  return actual;
}

bool FlowMachineState::SetFlowVariable(const std::string& name, const GenericVariable& value) {
  GenericVariable* variable = variables.Find(name);
  if (!variable) return false;
  if (variable->SetValue(value)) {
    OnVariableChanged.Fire(name, value);
  } else {
    QVDebug::Flows.LogError("FlowMachineState:: Can't set flow variable \"{0}\" ({1}) to \"{2}\" ({3}). ",
                            {name, VariableTypeUtils::ClassName(variable->Type()), value.Text(),
                             VariableTypeUtils::ClassName(value.Type())});
  }
  return true;
}

void FlowMachineState::AddVariablesOverrider(std::shared_ptr<IFlowVariablesOverrider> overrider) {
  variableOverrides.push_back(overrider);
  for (const auto& [name, value] : overrider->GetVariables()) OnVariableChanged.Fire(name, value);
}

void FlowMachineState::RemoveVariableOverrider(const IFlowVariablesOverrider& overrider) {
  // The list may hold the last reference to the overrider, so its names are read before the erase.
  const FlowVariables shadowed = overrider.GetVariables();
  std::erase_if(variableOverrides, [&](const auto& attached) { return attached.get() == &overrider; });
  // If 5 shadowed an own n of 1, this announces n as 1. Names that nobody else knows are passed
  // over.
  for (const auto& [name, gone] : shadowed)
    if (const auto value = TryGetVariable(name)) OnVariableChanged.Fire(name, *value);
}

}  // namespace lumora
