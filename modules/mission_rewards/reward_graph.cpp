/*
 * Runs a graph on an object of its own and calls back when it ends. `Create` builds the
 * controller, and `Setup` equips the nodes and finds the start node, without which `StartFlow`
 * just calls back. `StopFlow` ends a run without calling back.
 */
#include "modules/mission_rewards/reward_graph.h"

#include "base/zembla_logger.h"
#include "engine/graphs/graph_asset.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "framework/contracts/callbacks.h"
#include "story/missions/actions/action_node.h"
#include "story/missions/graph_queries.h"
#include "story/missions/nodes/flow_nodes.h"
#include "story/story_modules.h"

namespace lumora {

CustomFlowController& CustomFlowController::Create(Container& container, const GraphAsset& graph) {
  World& world = *container.Get<World>();
  auto& controller = AddInjected<CustomFlowController>(container, world.Create(graph.name));
  world.MoveToScene(controller.Owner(), world.PersistentScene());
  controller.Setup(graph);
  return controller;
}

void CustomFlowController::Inject(Injector& needs) { needs(story, VarovUvazedeModuleContainer); }

void CustomFlowController::Setup(const GraphAsset& graph) {
  SetGraph(graph);
  for (GraphNode* node : CanvasUtils::GetAllNodes(&GetGraph())) story->Inject(*node);
  const auto starts = CanvasUtils::GetAllNodesOfType<EventStartNode>(&GetGraph());
  if (starts.empty()) return ZemblaLogger::LogError("CustomFlowController:: Can't find start node.");
  startNode = starts.front();
  // Empties `onEnd` before calling it, so a callback that starts the next flow does not have its
  // own callback wiped.
  Keep(finished.On([this](bool) { Call(std::exchange(onEnd, nullptr)); }));
}

void CustomFlowController::InjectServices(const std::shared_ptr<IStoryService>& service) {
  for (auto* action : CanvasUtils::GetAllNodesOfType<BaseActionNode>(&GetGraph())) action->InjectServices(service);
}

void CustomFlowController::StartFlow(std::function<void()> then) {
  if (!startNode) return Call(then);
  // Stored before the graph starts, as the graph may finish within this call.
  onEnd = std::move(then);
  WhenStarted([this] {
    StartGraph();
    startNode->Start();
  });
}

void CustomFlowController::StopFlow() {
  // Cleared first, so that a `finished` signal from the stop has nothing to call.
  onEnd = nullptr;
  Finish(false);
}

void CustomFlowController::Reset() {
  for (auto* node : CanvasUtils::GetAllNodesOfType<IResetable>(&GetGraph())) node->ResetNode();
}

}  // namespace lumora
