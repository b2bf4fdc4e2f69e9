/*
 * Gives the game its view of the flows. A QVFlow reads the record, model and machine of the
 * RuntimeFlow it is part of, and sends changes through the controller by the flow's id. It reaches
 * that controller by a weak pointer, which has to be locked and checked at each use. The static
 * functions that need a controller get it from AfterInit, and do nothing when that gives null.
 */
#include "sdk/flows/qv_flows.h"

#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_state_checker.h"
#include "sdk/flows/flows_controller.h"
#include "sdk/flows/runtime_flow.h"

namespace lumora {

int64_t QVFlow::Id() const { return runtimeData.Id(); }
const std::string& QVFlow::Name() const { return runtimeData.Model->Name; }
FlowStateEnum QVFlow::State() const { return runtimeData.StateEnum(); }

std::vector<std::string> QVFlow::Tags() const {
  std::vector<std::string> keys;
  for (const auto& tag : runtimeData.Model->Tags) keys.push_back(tag.Key);
  return keys;
}

bool QVFlow::IsActiveFor(std::string_view complaint) const {
  if (State() != FlowStateEnum::Active) QVDebug::AppFlow.LogError(complaint, {Name()});
  return State() == FlowStateEnum::Active;
}

std::optional<QVFlowNode> QVFlow::CurrentNode() const {
  if (!IsActiveFor("Can't get current node from flow \"{0}\" when it is not active.")) return std::nullopt;
  // An active state alone does not ensure a machine; without one, RequiredMachine logs its own
  // error and the answer is empty.
  const auto machine = runtimeData.RequiredMachine();
  return machine ? machine->CurrentNode() : std::nullopt;
}

QVFlowVariables QVFlow::Variables() {
  if (!IsActiveFor("Can't get variables from flow \"{0}\" when it is not active.")) return {};
  const auto machine = runtimeData.RequiredMachine();
  // Later calls in the same run share the handles made below; EndRun takes them out of the cache,
  // so the next run gets new ones.
  if (!machine || !cachedVariables.Empty()) return cachedVariables;

  for (const auto& variable : machine->state.GetAllVariables()) {
    // Captures the id and a weak controller, not this flow, so a handle that the game keeps does
    // nothing once the controller is gone.
    const auto set = [owner = runtimeData.controller, id = Id(), name = variable.first](const GenericVariable& value) {
      if (const auto controller = owner.lock()) controller->SetFlowVariable(id, name, value);
    };
    const auto get = [owner = runtimeData.controller, id = Id(), name = variable.first] {
      const auto controller = owner.lock();
      return controller ? controller->GetFlowVariable(id, name) : std::nullopt;
    };
    cachedVariables[variable.first] = ApiAbstractVariableFactory::TransformToApiVariable(variable.second, set, get);
  }
  return cachedVariables;
}

FlowActivationResult QVFlow::Activate(bool ignoreTargetFormula) {
  const auto controller = runtimeData.controller.lock();
  if (!controller) return FlowActivationResult::FlowNotExists;
  if (State() != FlowStateEnum::Active) return controller->Activate(Id(), ignoreTargetFormula);
  QVDebug::AppFlow.LogError("Can't activate flow \"{0}\" when it is already activated.", {Name()});
  return FlowActivationResult::AlreadyActive;
}

FlowActivationResult QVFlow::Reactivate(bool ignoreTargetFormula) {
  // Activate refuses a flow that is still active with AlreadyActive, so the current run has to end
  // first.
  if (State() == FlowStateEnum::Active) Deactivate();
  return Activate(ignoreTargetFormula);
}

void QVFlow::Deactivate() {
  const auto controller = runtimeData.controller.lock();
  // The controller is tested first: once it is gone, no complaint is logged.
  if (controller && IsActiveFor("Can't deactivate flow \"{0}\" when it is not active.")) controller->Deactivate(Id());
}

std::vector<std::shared_ptr<QVFlow>> QVFlows::GetAvailableFlows() {
  auto* flows = AfterInit<FlowsController>("get available flows");
  return flows ? flows->GetAvailableApiFlows() : std::vector<std::shared_ptr<QVFlow>>();
}

void QVFlows::DownloadRemoteUpdates() {
  if (auto* flows = AfterInit<FlowsController>("force flows downloading")) flows->DownloadRemoteBundles();
}

bool QVFlows::ApplyLocalUpdates() {
  auto* flows = AfterInit<FlowsController>("get flow updates");
  return flows && flows->CheckUpdates();
}

// Taken from the runtime and not through AfterInit, so that listening works before Init.
Event<int64_t, const TerminationArgs&>& QVFlows::OnFlowTerminatedDuringInit() {
  return SdkRuntime::Required().Use<FlowsController::GameHandlers>().OnFlowTerminatedDuringInit;
}

Event<int64_t>& QVFlows::OnFlowDownloaded() {
  return SdkRuntime::Required().Use<FlowsController::GameHandlers>().OnFlowDownloaded;
}

}  // namespace lumora
