#include "sdk/flows/flows_controller.h"

#include "sdk/core/logging/qv_debug.h"
#include "sdk/session/analytics/traits_controller.h"

namespace lumora {
namespace {

FlowStateEnum FlowStateAfter(FlowTerminationReason reason) {
  switch (reason) {
    case FlowTerminationReason::FlowModelUpdated:
      return FlowStateEnum::NotDefined;
    case FlowTerminationReason::UsedTraitsOrEventsDoNotExist:
      return FlowStateEnum::UsedTraitsOrEventsDoNotExist;
    case FlowTerminationReason::FlowModelIsIncompatibleWithCurrentAppVersion:
      return FlowStateEnum::FlowModelIsIncompatibleWithCurrentAppVersion;
    default:
      return FlowStateEnum::NotActive;
  }
}

// `verb` and `where` are "set" and "to", or "get" and "from".
bool HasVariablesToUse(const RuntimeFlow* flow, int64_t id, const std::string& name, const std::string& verb,
                       const std::string& where) {
  const std::string cannot = "FlowsController:: Can't " + verb + " variable \"{0}\" " + where;
  if (!flow) {
    QVDebug::Flows.LogError(cannot + " nonexistent flow with id \"{1}\".", {name, std::to_string(id)});
  } else if (flow->StateEnum() != FlowStateEnum::Active) {
    QVDebug::Flows.LogError(cannot + " flow with id \"{1}\" which have state state: \"{2}\".",
                            {name, std::to_string(id), std::string(ToText(flow->StateEnum()))});
  }
  return flow && flow->StateEnum() == FlowStateEnum::Active;
}

}  // namespace

void FlowControllerState::Describe(Fields& fields) {
  BaseControllerState::Describe(fields);
  fields("FlowData", FlowData);
}

FlowsController::FlowsController(SdkRuntime& sdk, TraitsController& traits, const FormulaCalculator& formulaCalculator,
                                 FileStorageController& files)
    : ControllerWithSaveRoutine(sdk, {sdk.paths.User.Flow}),
      services{sdk, traits, formulaCalculator},
      downloader(sdk.Build<FlowsDownloaderController>(files, FileSource::Flow, &liveops::FlowsRemote::Flows)),
      loader(
          sdk, files, FileSource::Flow, [](const std::string& text) { return std::make_shared<ClientFlow>(text); },
          [](const auto& model) {
            return FlowFilesOperator::Identity{model->Id, model->Version};
          }) {
  Load();
  for (const auto& [id, record] : State.FlowData) records[record.Id] = std::make_shared<Record>(record);
  watchingTraits = traits.OnTraitChanged.On([this](const std::string& path) {
    if (!isProcessingStarted) return;
    for (const auto& machine : Machines()) machine->TraitWasChanged(path);
  });
  sdk.dispatcher.RunInMainThreadAndWaitForCallback(
      [&] { awaitingInit = sdk.OnInit.On([this] { TellEndsDuringInit(); }); });
}

FlowsController::~FlowsController() {
  for (const auto& [id, flow] : currentFlows) flow->DropMachine();  // the game may keep the flow
}

// --- running

void FlowsController::StartProcessing() {
  if (isProcessingStarted) return QVDebug::Flows.LogError("FlowsController:: Flows Controller already initialized.");
  for (const auto& machine : Machines()) machine->Activate();
  isProcessingStarted = true;
  for (const auto& machine : Machines()) machine->Activate();  // those that handlers have activated meanwhile
  DownloadRemoteBundles();
}

void FlowsController::AnalyticsEventPreRaised(int64_t eventId, const AnalyticsCustomVariables& variables) {
  if (!isProcessingStarted) return;
  for (const auto& machine : Machines()) machine->EventWasRaised(eventId, variables);
}

std::vector<std::shared_ptr<FlowMachine>> FlowsController::Machines() const {
  std::vector<std::shared_ptr<FlowMachine>> machines;
  for (const auto& [id, flow] : currentFlows)
    if (auto machine = flow->Machine()) machines.push_back(std::move(machine));
  return machines;
}

std::shared_ptr<RuntimeFlow> FlowsController::TryGetFlowById(int64_t id) const {
  const Flow* found = currentFlows.Find(id);
  return found ? *found : nullptr;
}

std::vector<std::shared_ptr<QVFlow>> FlowsController::GetAvailableApiFlows() const {
  std::vector<std::shared_ptr<QVFlow>> flows;
  for (const auto& [id, flow] : currentFlows) flows.push_back(flow->GetApiFlow());
  return flows;
}

bool FlowsController::SetFlowVariable(int64_t id, const std::string& name, const GenericVariable& value) {
  const Flow flow = TryGetFlowById(id);
  return HasVariablesToUse(flow.get(), id, name, "set", "to") && flow->SetFlowVariable(name, value);
}

std::optional<GenericVariable> FlowsController::GetFlowVariable(int64_t id, const std::string& name) {
  const Flow flow = TryGetFlowById(id);
  if (!HasVariablesToUse(flow.get(), id, name, "get", "from")) return std::nullopt;
  auto value = flow->TryGetVariable(name);
  if (!value)
    QVDebug::Flows.LogError("FlowsController:: Can't find variable \"{0}\" in flow with id \"{1}\" .",
                            {name, std::to_string(id)});
  return value;
}

// --- beginning

void FlowsController::AddAndProcessFlow(Flow flow) {
  Record& record = *flow->StateData;
  if (std::exchange(record.ModelVersion, flow->Version()) != flow->Version()) Save();
  currentFlows[flow->Id()] = flow;
  OnFlowAdded.Fire(flow);
  if (record.StateEnum == FlowStateEnum::NotActive || !Admit(*flow)) return;
  if (record.StateEnum != FlowStateEnum::Active) Judge(*flow, false);
  if (record.StateEnum == FlowStateEnum::Active) CreateStateMachine(*flow);
}

FlowActivationResult FlowsController::Activate(int64_t id, bool ignoreTargetFormula) {
  const Flow flow = TryGetFlowById(id);
  if (!flow) return FlowActivationResult::FlowNotExists;
  if (flow->StateEnum() == FlowStateEnum::Active) return FlowActivationResult::AlreadyActive;
  if (!Admit(*flow)) return FlowActivationResult::IncompatibleWithCurrentAppVersion;
  Judge(*flow, ignoreTargetFormula);
  if (flow->StateEnum() != FlowStateEnum::Active) return FlowActivationResult::InitialConditionsAreNotSatisfied;
  CreateStateMachine(*flow);
  return FlowActivationResult::Success;
}

// Ends a flow that cannot run here.
bool FlowsController::Admit(RuntimeFlow& flow) {
  if (!flow.Model->InitializeFlowNodesAndFormulas()) {
    TryToTerminateFlow(flow, FlowTerminationReason::FlowModelIsIncompatibleWithCurrentAppVersion);
    return false;
  }
  if (flow.IsBundledFlow) return true;

  Record& record = *flow.StateData;
  const auto checkedWith = [&] {
    return std::pair(record.CheckedWithAnalyticsVersion, record.CheckedWithTraitsVersion);
  };
  const auto before = checkedWith();
  const bool allExist = availabilityEvaluator.UsedEventsAndTraitsExist(*flow.Model, record);
  if (checkedWith() != before) Save();
  if (!allExist) TryToTerminateFlow(flow, FlowTerminationReason::UsedTraitsOrEventsDoNotExist);
  return allExist;
}

void FlowsController::Judge(RuntimeFlow& flow, bool ignoreTargetFormula) {
  const bool enters = availabilityEvaluator.IsInitialConditionsSatisfied(*flow.Model, ignoreTargetFormula);
  SetState(*flow.StateData, enters ? FlowStateEnum::Active : FlowStateEnum::NotActive);
}

void FlowsController::CreateStateMachine(RuntimeFlow& flow) {
  flow.CreateMachine(services);
  if (isProcessingStarted) flow.Machine()->Activate();
}

// --- ending

void FlowsController::Deactivate(int64_t id) {
  if (const Flow flow = TryGetFlowById(id); flow && flow->StateEnum() == FlowStateEnum::Active)
    flow->StopAndRemoveFlowMachine(FlowTerminationReason::StoppedManually);
}

void FlowsController::TryToTerminateFlow(RuntimeFlow& flow, FlowTerminationReason reason) {
  if (flow.StateEnum() == FlowStateEnum::Active) return flow.StopAndRemoveFlowMachine(reason);
  SetState(*flow.StateData, FlowStateAfter(reason));
}

void FlowsController::HandleTerminate(Record& record, FlowTerminationReason reason) {
  const std::optional<FlowStateData> last = std::exchange(record.StateMachineState, std::nullopt);
  SetState(record, FlowStateAfter(reason));
  if (isProcessingStarted) return;
  TerminationArgs& args = untoldEnds.emplace_back(record.Id, TerminationArgs{reason}).second;
  if (last) args.Variables.Freeze(last->Variables);
  if (sdk.isInitialized) TellEndsDuringInit();
}

void FlowsController::TellEndsDuringInit() {
  for (const auto& [id, args] : std::exchange(untoldEnds, {}))
    SafeCallback::Fire(sdk.Use<GameHandlers>().OnFlowTerminatedDuringInit, id, args);
}

void FlowsController::ModelUpdated(RuntimeFlow& flow) {
  TryToTerminateFlow(flow, FlowTerminationReason::FlowModelUpdated);
  flow.StateData->CheckedWithTraitsVersion = flow.StateData->CheckedWithAnalyticsVersion = std::nullopt;
  Save();
}

// --- saving

void FlowsController::SetState(Record& record, FlowStateEnum state) {
  if (std::exchange(record.StateEnum, state) != state) Save();
}

std::shared_ptr<FlowSerializationData> FlowsController::GetData(int64_t id) {
  std::shared_ptr<Record>& record = records[id];
  if (!record) {
    record = std::make_shared<Record>(Record{.Id = id});
    Save();
  }
  return record;
}

void FlowsController::ActionBeforeSave() {
  if (!needSave) return;
  for (const auto& [id, flow] : currentFlows) flow->UpdateSerializedCurrentNodeInfo();
  State.FlowData.Clear();
  for (const auto& [id, record] : records) State.FlowData[std::to_string(id)] = *record;
}

}  // namespace lumora
