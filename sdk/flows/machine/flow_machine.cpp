/*
 * Moves one run of a flow from node to node. The constructor puts it at the saved node or else at
 * the start node, but runs nothing; Activate then executes that node. A node that is done calls
 * Finish, which notes its output, and the loop in Run places, announces and executes the next one
 * until a node stays unfinished or the run is over. Handlers may end the run in between, so the
 * phase is read again before going on.
 */
#include "sdk/flows/machine/flow_machine.h"

#include <algorithm>
#include <stdexcept>

#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {
namespace {

// Sets a flag for its lifetime, also if a handler throws.
struct FlagWhileStepping {
  // The assignment yields the caller's bool itself, so this one expression both sets it and binds
  // the reference to it.
  explicit FlagWhileStepping(bool& flag) : flag(flag = true) {}
  ~FlagWhileStepping() { flag = false; }
  bool& flag;
};

std::string CannotRun(uint16_t node) {
  return "Node " + std::to_string(node) + " is missing, lacks a formula or is of a kind that doesn't run.";
}

}  // namespace

// The defaults are read before the flow is moved away, because state is declared ahead of model.
FlowMachine::FlowMachine(const FlowServices& services, std::shared_ptr<const ClientFlow> flow,
                         const FlowStateData* saved)
    : state(flow->DefaultVariables()), services(services), model(std::move(flow)) {
  try {
    if (saved) Restore(*saved);
  } catch (const std::invalid_argument& error) {
    QVDebug::Flows.LogError(
        "FlowMachine:: Flow \"{0}\", id: {1}, version: {2}. Failed to load state from node id: {3}.\n {4}",
        {model->Name, std::to_string(model->Id), std::to_string(model->Version),
         saved->NodeInfo ? std::to_string(saved->NodeInfo->NodeId) : "", error.what()});
  }
  if (const auto start = model->StartNodeId(); start && !stay.node) Place(*start);
}

void FlowMachine::Restore(const FlowStateData& saved) {
  if (!saved.NodeInfo) throw std::invalid_argument("\"NodeInfo\" can't be null");
  const FlowNodeInfo& info = *saved.NodeInfo;
  const liveops::FlowNode* node = model->Nodes.Find(info.NodeId);
  if (node && info.Type == NodeInfoType::WaitNode && !node->As<liveops::FlowNode::ActionWait>())
    throw std::invalid_argument("The node is no wait.");
  // Whatever can fail comes before the variables are taken over, so a refused state leaves the
  // defaults and no node, and the constructor goes on to the start node.
  if (!Place(info.NodeId)) throw std::invalid_argument(CannotRun(info.NodeId));
  // Place replaces the whole stay, so the saved time has to be set after it.
  stay.startedAt = info.NodeStartedAtUtc;
  state.Restore(saved.Variables);
}

void FlowMachine::Activate() {
  if (phase != Phase::Made) return;
  phase = Phase::Starting;
  OnBeforeStart.Fire();
  if (phase != Phase::Starting) return;
  phase = Phase::Running;
  if (!stay.node) return GiveUp("It has no start node.");
  Execute();
}

void FlowMachine::Deactivate(FlowTerminationReason reason) {
  // The exchange lets the first call through and no other, so OnTerminated fires once even if its
  // handlers call this again. The node stays set for them to read.
  if (std::exchange(phase, Phase::Over) == Phase::Over) return;
  stay.frames.End();
  stay.corrections.End();
  stay.watched.clear();
  OnTerminated.Fire({reason});
}

void FlowMachine::GiveUp(const std::string& why) {
  QVDebug::Flows.LogError("FlowMachine:: Flow \"{0}\", id: {1}, version: {2}. {3}",
                          {model->Name, std::to_string(model->Id), std::to_string(model->Version), why});
  Deactivate(FlowTerminationReason::FlowModelIsIncompatibleWithCurrentAppVersion);
}

bool FlowMachine::Place(uint16_t id) {
  const liveops::FlowNode* node = model->Nodes.Find(id);
  if (!node || !CanRun(*node)) return false;
  stay = {id, node};
  const int frame = services.sdk.behaviour.FrameCount();
  if (std::exchange(frameIndex, frame) != frame) oneFrameTransitionsCount = 0;
  ++oneFrameTransitionsCount;
  return true;
}

// Within a step the node only notes its output, and the loop further up the stack follows it.
void FlowMachine::Finish(uint16_t output) {
  stay.output = output;
  if (!isStepping) Run();
}

void FlowMachine::Run() {
  const FlagWhileStepping stepping(isStepping);
  while (IsRunning() && stay.output) {
    if (!Place(*stay.output)) return GiveUp(CannotRun(*stay.output));
    // With a limit of 5, the start node counts as 1 and four more placements in that frame are
    // executed; the sixth ends the run before its node does anything.
    if (oneFrameTransitionsCount > std::min(model->MaxCycleTransitions, MostTransitionsInAFrame))
      return Deactivate(FlowTerminationReason::MaxCycleTransitionsOverflow);
    OnNodeTransitedTo.Fire(*CurrentNode());
    if (IsRunning()) Execute();
  }
}

std::optional<QVFlowNode> FlowMachine::CurrentNode() const {
  if (!stay.node) return std::nullopt;
  return stay.node->Visit([](const auto& kind) { return QVFlowNode{kind.Value.Id, kind.Value.Name}; });
}

FlowStateData FlowMachine::GetStateData() const {
  FlowStateData data{.Variables = state.GetAllVariables()};
  if (stay.node) {
    const bool waits = stay.node->As<liveops::FlowNode::ActionWait>();
    data.NodeInfo = {waits ? NodeInfoType::WaitNode : NodeInfoType::Generic, stay.id, model->Version, stay.startedAt};
  }
  return data;
}

}  // namespace lumora
