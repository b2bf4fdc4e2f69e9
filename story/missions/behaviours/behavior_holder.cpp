/*
 * Keeps one graph into which each registered behaviour's macro is nested, and books people for the
 * behaviours that run. Nodes are injected as they enter the graph or a nested one, and given the
 * story service once it is known. Starting a behaviour books its people and subscribes to its end
 * node; completion frees them, stops the start node and then tells listeners. An interruption
 * frees everyone without that event.
 */
#include "story/missions/behaviours/behavior_holder.h"

#include <algorithm>
#include <stdexcept>

#include "base/log.h"
#include "engine/assets/assets.h"
#include "engine/graphs/graph_asset.h"
#include "engine/graphs/macro.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "story/missions/graph_queries.h"

namespace lumora {

BehaviorHolder& BehaviorHolder::Create(Container& container) {
  World& world = *container.Get<World>();
  const auto graph = world.Use<Assets>().Resources().Load<GraphAsset>("AmbientBehavior/BehaviorHolder");
  // Thrown before anything is created, so a failure leaves no half-made object in the world.
  if (!graph) throw std::runtime_error("There is no graph AmbientBehavior/BehaviorHolder");
  auto& holder = AddInjected<BehaviorHolder>(container, world.Create("BehaviorHolder"));
  world.MoveToScene(holder.Owner(), world.PersistentScene());
  holder.SetGraph(*graph);
  holder.Watch(holder.GetGraph());
  return holder;
}

void BehaviorHolder::Inject(Injector& needs) { needs(container); }

void BehaviorHolder::InjectServices(const std::shared_ptr<IStoryService>& service) {
  storyService = service;
  // Serves the nodes that are there already. Later ones get the stored service in OnNodeAdded.
  for (auto* node : CanvasUtils::GetAllNodesOfType<IStoryServiceInjectable>(&GetGraph())) node->InjectServices(service);
}

void BehaviorHolder::Watch(Graph& graph) {
  Keep(graph.nodeAdded.On([this](GraphNode& node) { OnNodeAdded(node); }));
  // Nodes present before the subscription are passed through the same handler by hand.
  for (const auto& node : graph.Nodes()) OnNodeAdded(*node);
}

void BehaviorHolder::OnNodeAdded(GraphNode& node) {
  container->Inject(node);
  if (auto* served = dynamic_cast<IStoryServiceInjectable*>(&node); served && storyService)
    served->InjectServices(storyService);
  // Descends into nested graphs at whatever depth, so nodes added inside a macro later are
  // supplied too.
  if (const auto* macro = dynamic_cast<MacroNode*>(&node); macro && macro->Nested()) Watch(*macro->Nested());
}

BehaviorStartNode* BehaviorHolder::Add(std::shared_ptr<GraphAsset> macro) {
  if (!macro) return log::Error("Can't start behavior, asset is null "), nullptr;
  // The macro is set in the callback, and the nested copy is then asked for its nodes.
  const Graph* copy = GetGraph().Add<MacroNode>([&](MacroNode& node) { node.macro = macro; }).Nested();
  const auto ends = CanvasUtils::GetAllNodesOfType<BehaviorEndNode>(copy);
  const auto starts = CanvasUtils::GetAllNodesOfType<BehaviorStartNode>(copy);
  if (ends.empty()) log::Error("Can't start behavior " + macro->name + " there is no BehaviorEndNode");
  if (starts.empty()) log::Error("Can't start behavior " + macro->name + " there is no BehaviorStartNode");
  if (ends.empty() || starts.empty()) return nullptr;
  // If a macro has several start or end nodes, the first of each is used. The deque matters: its
  // elements stay in place on push_back, and both npcToBehaviors and the completion callbacks keep
  // references to them.
  behaviors.push_back({*starts[0], *ends[0]});
  return starts[0];
}

bool BehaviorHolder::StartBehavior(BehaviorStartNode& start) {
  if (!HasStarted()) return false;
  const auto found = std::ranges::find(behaviors, &start, [](const BehaviorInfo& info) { return &info.StartNode; });
  if (found == behaviors.end()) return log::Error("Can't find registered behavior " + start.GetGraph().Name()), false;
  const std::vector<std::string> people = start.Model().InvolvedNPC;
  // One busy person is enough to refuse. If Ada is in a running behaviour, one for Ada and Bo does
  // not start, and Bo stays free.
  if (std::ranges::any_of(people, [this](const std::string& name) { return npcToBehaviors.contains(name); }))
    return false;

  BehaviorInfo& info = *found;
  for (const std::string& name : people) npcToBehaviors[name] = &info;
  // Subscribed before the start, so that the end cannot be missed.
  info.completion = info.EndNode.OnBehaviorCompleted.On([this, &info](const BehaviorModel&) { Complete(info); });
  start.StartNode();
  return true;
}

void BehaviorHolder::Complete(BehaviorInfo& info) {
  info.completion.End();
  // People are released before the event fires, so a listener finds them free.
  std::erase_if(npcToBehaviors, [&](const auto& busy) { return busy.second == &info; });
  info.StartNode.StopNode();
  BehaviorCompleted.Fire();
}

void BehaviorHolder::InterruptAllBehaviors() {
  for (BehaviorInfo& info : behaviors) info.StartNode.StopNode();
  npcToBehaviors.clear();
}

}  // namespace lumora
