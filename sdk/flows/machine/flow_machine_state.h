#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/event.h"
#include "sdk/content/formulas/formula_calculator.h"
#include "sdk/flows/machine/flow_state_data.h"

namespace lumora {

// The variables of one run of a flow, as its formulas read them: overriders first, in the order they were added.
class FlowMachineState : public IVariablesStorage {
 public:
  static constexpr std::string_view FLOW_VARIABLE_PREFIX = "$flow";

  explicit FlowMachineState(FlowVariables variables) : variables(std::move(variables)) {}
  void Restore(FlowVariables saved) { variables = std::move(saved); }

  std::string_view GetGroupName() const override { return FLOW_VARIABLE_PREFIX; }
  std::optional<GenericVariable> TryGetVariable(std::string_view name) const override;
  const FlowVariables& GetAllVariables() const { return variables; }  // without overrides
  FlowVariables GetActualVariables() const;                           // the same names, with overrides

  // Whether the flow declares it. A value of another kind is logged, and changes nothing.
  bool SetFlowVariable(const std::string& name, const GenericVariable& value);
  void AddVariablesOverrider(std::shared_ptr<IFlowVariablesOverrider> overrider);
  void RemoveVariableOverrider(const IFlowVariablesOverrider& overrider);
  Event<const std::string&, const GenericVariable&> OnVariableChanged;

 private:
  FlowVariables variables;
  std::vector<std::shared_ptr<IFlowVariablesOverrider>> variableOverrides;
};

}  // namespace lumora
