/*
 * Runs one flow: it builds the machine from the saved record, passes the machine's events on, and
 * closes the run. CreateMachine has to come first; until then, and again after the run, calls for
 * variables log an error and answer nothing. Events go to the inner listeners and then to the game
 * through api. A termination arrives in EndRun, which stores the last state and drops the machine
 * before it tells the others.
 */
#include "sdk/flows/runtime_flow.h"

#include "sdk/core/logging/qv_debug.h"
#include "sdk/flows/flows_controller.h"

namespace lumora {

void FlowSerializationData::Describe(Fields& fields) {
  fields("Id", Id);
  fields("StateEnum", StateEnum);
  fields("IsDeletedFromServer", IsDeletedFromServer);
  fields("CheckedWithTraitsVersion", CheckedWithTraitsVersion);
  fields("CheckedWithAnalyticsVersion", CheckedWithAnalyticsVersion);
  fields("StateMachineState", StateMachineState);
  fields("ModelVersion", ModelVersion);
}

RuntimeFlow::RuntimeFlow(std::weak_ptr<FlowsController> controller, std::shared_ptr<FlowSerializationData> record,
                         std::shared_ptr<ClientFlow> model, bool isBundled)
    : controller(std::move(controller)),
      StateData(std::move(record)),
      Model(std::move(model)),
      IsBundledFlow(isBundled) {}

void RuntimeFlow::Save() const { controller.lock()->Save(); }

// --- the machine

void RuntimeFlow::CreateMachine(const FlowServices& services) {
  if (machine) {
    return QVDebug::Flows.LogError("RuntimeFlow:: Can't create second state machine for flow \"{0}\" (id: {1})",
                                   {Model->Name, std::to_string(Id())});
  }
  const std::optional<FlowStateData>& saved = StateData->StateMachineState;
  // A saved node must belong to this model's version: saved at version 3 with a model of version
  // 4, the flow starts afresh. A saved state without a node, or without a version, is still used.
  const bool isFresh = !saved || (saved->NodeInfo && saved->NodeInfo->Version.value_or(Version()) != Version());
  machine = std::make_shared<FlowMachine>(services, Model, isFresh ? nullptr : &*saved);
  if (isFresh) Save();
  Listen();
}

// Prediction hears of everything before the game does, and the game before the flow goes on. A handler may end the run;
// the others then hear no more of it.
void RuntimeFlow::Listen() {
  // Only compared: once a handler has ended the run, machine no longer equals it, and the
  // remaining calls are skipped.
  const FlowMachine* const run = machine.get();
  listening.push_back(machine->OnBeforeStart.On([this, run] {
    // Keeps this flow alive until the handlers are done, as one of them may drop the last other
    // reference.
    const auto held = shared_from_this();
    OnBeforeStart.Fire();
    if (machine.get() == run) SafeCallback::Fire(api.OnBeforeStart);
  }));
  listening.push_back(machine->OnNodeTransitedTo.On([this, run](const QVFlowNode& node) {
    const auto held = shared_from_this();
    Save();
    OnNodeTransitedTo.Fire(node);
    if (machine.get() == run) SafeCallback::Fire(api.OnNodeTransitedTo, node);
  }));
  listening.push_back(
      machine->state.OnVariableChanged.On([this, run](const std::string& name, const GenericVariable& value) {
        const auto held = shared_from_this();
        Save();
        OnVariableChanged.Fire(name, value);
        if (machine.get() == run) SafeCallback::Fire(api.OnVariableChanged, name);
        if (machine.get() == run) Machine()->VariableWasChanged(name);
      }));
  listening.push_back(machine->OnWaitCorrected.On([this] { Save(); }));
  // The args are copied, since EndRun drops the machine that sent them.
  listening.push_back(machine->OnTerminated.On([this](FlowTerminationArgs args) { EndRun(args); }));
}

std::shared_ptr<FlowMachine> RuntimeFlow::RequiredMachine() const {
  if (!machine)
    QVDebug::Flows.LogError("RuntimeFlow:: Can't get state machine conditions for flow {0}.", {std::to_string(Id())});
  return machine;
}

void RuntimeFlow::UpdateSerializedCurrentNodeInfo() {
  if (machine) StateData->StateMachineState = machine->GetStateData();
}

void RuntimeFlow::DropMachine() {
  listening.clear();
  machine.reset();
}

void RuntimeFlow::StopAndRemoveFlowMachine(FlowTerminationReason reason) {
  // Without a machine nothing would raise OnTerminated, so EndRun is called directly and works
  // from the record.
  machine ? Machine()->Deactivate(reason) : EndRun({reason});
}

// All is in order before anybody hears of it, so that a handler can begin the next run.
void RuntimeFlow::EndRun(FlowTerminationArgs args) {
  const auto held = shared_from_this();
  // Has to come before DropMachine, as it reads the machine.
  UpdateSerializedCurrentNodeInfo();
  FlowStateData last = StateData->StateMachineState.value_or(FlowStateData());
  if (machine) last.Variables = machine->state.GetActualVariables();
  DropMachine();
  // Emptying the cache makes the next run build new handles, while those the game holds are frozen
  // at the last values.
  TerminationArgs forTheGame{args.Reason, std::exchange(api.cachedVariables, {})};
  forTheGame.Variables.Freeze(last.Variables);

  controller.lock()->HandleTerminate(*StateData, args.Reason);
  OnTerminated.Fire(args, last);
  SafeCallback::Fire(api.OnTerminated, forTheGame);
}

// --- variables

bool RuntimeFlow::SetFlowVariable(const std::string& name, const GenericVariable& value) {
  // Held locally, because a handler of the change may end the run and reset the member before this
  // returns.
  const auto run = RequiredMachine();
  return run && run->state.SetFlowVariable(name, value);
}

std::optional<GenericVariable> RuntimeFlow::TryGetVariable(const std::string& name) {
  const auto run = RequiredMachine();
  return run ? run->state.TryGetVariable(name) : std::nullopt;
}

void RuntimeFlow::AddVariablesOverrider(std::shared_ptr<IFlowVariablesOverrider> overrider) {
  // The overrider goes to the state of this machine, so a later run needs it added again.
  if (const auto run = RequiredMachine()) run->state.AddVariablesOverrider(std::move(overrider));
}

void RuntimeFlow::RemoveVariablesOverrider(const IFlowVariablesOverrider& overrider) {
  if (const auto run = RequiredMachine()) run->state.RemoveVariableOverrider(overrider);
}

}  // namespace lumora
