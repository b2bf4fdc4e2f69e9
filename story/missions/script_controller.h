#pragma once
#include <memory>
#include <vector>

#include "engine/graphs/graph_owner.h"
#include "story/missions/node_manager.h"
#include "story/missions/story_service.h"

namespace lumora {

class Container;
class IPlayerProfileManager;
class LastingActionNode;
class MissionBaseNode;
class SignalBus;

// Runs the story's graph, of which it knows little: it tells the nodes what is completed, and the node managers about
// the nodes. There is one, and it outlives all maps.
class VarovUvazedeScriptController : public GraphOwner, public IStoryServiceInjectable {
 public:
  // On a new object that is named after the graph.
  static VarovUvazedeScriptController& Create(Container& story, const GraphAsset& graph);
  void Inject(Injector& needs) override;
  void Created() override;

  // Once this component has started: brings the saved progress into the graph, then starts at this mission, or else at
  // the start node.
  void LoadProgress(MissionBaseNode* startMission = nullptr);
  bool ProgressLoaded() const { return progressLoaded; }
  // For testers: the saved story is made to stand just before this mission, which then starts by itself. First its map
  // gets what the earlier ones change for good.
  void ReloadProgressForMission(MissionBaseNode& mission);

  // --- passed on to the managers
  void InjectServices(const std::shared_ptr<IStoryService>& service) override;
  void LoadCurrentVarovUvazedeScene();
  void SetSuspendedState(bool isSuspended);

 private:
  void Load(MissionBaseNode* startMission);
  void Prepare(GraphNode& node);
  void Watch(Graph& graph);
  void HandOver(GraphNode& node);
  Routine CatchUp(std::vector<LastingActionNode*> actions, MissionBaseNode& mission);

  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<Container> container;
  std::vector<std::shared_ptr<INodeManager>> nodeManagers;
  std::vector<Subscription> watching;
  Subscription entering;  // of the mission that testers have asked for
  Routines::Handle catchingUp;
  bool progressLoaded = false;
};

}  // namespace lumora
