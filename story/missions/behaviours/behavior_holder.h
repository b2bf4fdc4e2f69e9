#pragma once
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/graphs/graph_owner.h"
#include "story/missions/behaviours/behavior_nodes.h"

namespace lumora {

class Container;

// Runs behaviours, each in its own copy of its macro, and sees to it that nobody is in two of them.
class BehaviorHolder final : public GraphOwner, public IStoryServiceInjectable {
 public:
  static BehaviorHolder& Create(Container& container);  // for the rest of the game
  void Inject(Injector& needs) override;
  void InjectServices(const std::shared_ptr<IStoryService>& service) override;

  // Answers the copy's start node. Null, and a line in the log, for a macro that lacks one of its two ends.
  BehaviorStartNode* Add(std::shared_ptr<GraphAsset> macro);
  bool StartBehavior(BehaviorStartNode& start);  // false: one of its people is busy, or the holder does not run yet
  void InterruptAllBehaviors();
  Event<> BehaviorCompleted;

 private:
  struct BehaviorInfo {
    BehaviorStartNode& StartNode;
    BehaviorEndNode& EndNode;
    Subscription completion{};
  };

  void Watch(Graph& graph);
  void OnNodeAdded(GraphNode& node);
  void Complete(BehaviorInfo& info);

  std::shared_ptr<Container> container;
  std::shared_ptr<IStoryService> storyService;
  std::deque<BehaviorInfo> behaviors;
  std::map<std::string, const BehaviorInfo*> npcToBehaviors;  // those who are busy
};

}  // namespace lumora
