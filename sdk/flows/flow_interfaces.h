#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "base/event.h"
#include "sdk/flows/flow_types.h"
#include "sdk/flows/machine/flow_state_data.h"

// Flows, as prediction sees them. Any of these calls may move a flow on, or end it, before it returns.
namespace lumora {

// One model of a flow, through all its runs.
class IRuntimeFlow {
 public:
  virtual ~IRuntimeFlow() = default;

  Event<> OnBeforeStart;
  Event<FlowTerminationArgs, const FlowStateData&> OnTerminated;  // with the final values, overrides applied
  Event<const QVFlowNode&> OnNodeTransitedTo;
  Event<const std::string&, const GenericVariable&> OnVariableChanged;

  virtual int64_t Id() const = 0;
  virtual uint32_t Version() const = 0;
  virtual FlowStateEnum StateEnum() const = 0;

  // These need a flow that is active; else they log an error. Setting answers whether the flow declares the variable.
  virtual bool SetFlowVariable(const std::string& name, const GenericVariable& value) = 0;
  virtual std::optional<GenericVariable> TryGetVariable(const std::string& name) = 0;
  // An overrider is held until it is removed, or until the run ends.
  virtual void AddVariablesOverrider(std::shared_ptr<IFlowVariablesOverrider> overrider) = 0;
  virtual void RemoveVariablesOverrider(const IFlowVariablesOverrider& overrider) = 0;
};

class IFlowsController {
 public:
  virtual ~IFlowsController() = default;

  Event<std::shared_ptr<IRuntimeFlow>> OnFlowAdded;  // before it is judged and started
  Event<int64_t> OnFlowRemoved;

  virtual std::shared_ptr<IRuntimeFlow> TryGetIRuntimeFlowById(int64_t id) = 0;  // or null
};

}  // namespace lumora
