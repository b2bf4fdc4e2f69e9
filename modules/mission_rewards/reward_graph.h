#pragma once
#include <memory>

#include "engine/graphs/graph_owner.h"
#include "story/missions/story_service.h"

namespace lumora {

class Container;
class EventStartNode;

// Runs the graph that presents a reward. There is one for the whole game, and it shows one reward at a time.
class CustomFlowController final : public GraphOwner, public IStoryServiceInjectable {
 public:
  static CustomFlowController& Create(Container& container, const GraphAsset& graph);
  void Setup(const GraphAsset& graph);
  void Inject(Injector& needs) override;
  void InjectServices(const std::shared_ptr<IStoryService>& service) override;

  void StartFlow(std::function<void()> onEnd);  // which comes at once when the graph has no start node
  void StopFlow();                              // without it
  void Reset();

 private:
  std::shared_ptr<Container> story;
  Ref<EventStartNode> startNode;
  std::function<void()> onEnd;
};

}  // namespace lumora
