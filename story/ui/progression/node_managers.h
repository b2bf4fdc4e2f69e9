#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/alive.h"
#include "framework/contracts/story.h"
#include "story/missions/node_manager.h"
#include "story/missions/nodes/story_node.h"

// The small ones among the game's node managers, and what all share.
namespace lumora {

class Injector;
class SignalBus;
class World;
struct IServices;

template <class Nodes>
MissionModels ModelsOf(const Nodes& missions) {
  MissionModels models;
  for (const auto& mission : missions) models.push_back(mission->CommonModel());
  return models;
}

// Whether the map hears the player and keeps the camera within its bounds. During a mission it does neither.
void SetPlayerInControl(IServices& services, bool on);

// Hands the story's service to all nodes of one class.
template <class T>
class GenericNodeManager : public INodeManager {
 public:
  void ProcessNode(GraphNode& node) override {
    if (T* fits = dynamic_cast<T*>(&node)) actionNodes.push_back(fits);
  }
  void OnServicesInjected(const std::shared_ptr<IStoryService>& service) override {
    for (const Ref<T>& node : actionNodes) node->InjectServices(service);
  }
  void OnProgressReloaded() override { actionNodes.clear(); }

 private:
  std::vector<Ref<T>> actionNodes;
};

// Tells which missions hold a node of some kind: when progress is restored, and for each that comes later.
class MissionReportingNodeManager : public INodeManager {
 public:
  void Inject(Injector& needs);
  void ProcessNode(GraphNode& node) override;
  void OnProgressRestored() override;
  void OnProgressReloaded() override;

 protected:
  virtual bool Takes(const GraphNode& node) const = 0;
  virtual void Announce(MissionModels missions) = 0;

  std::shared_ptr<SignalBus> signalBus;
  std::vector<Ref<GraphNode>> nodes;

 private:
  void Report();

  bool isProgressRestored = false;
};

// Also passes the player's pick to the choice that runs.
class ChoiceNodeManager : public MissionReportingNodeManager {
 public:
  void StartChoice(const std::string& choiceId);

 private:
  bool Takes(const GraphNode& node) const override;
  void Announce(MissionModels missions) override;
};

class UpgradeNodeManager : public MissionReportingNodeManager {
  bool Takes(const GraphNode& node) const override;
  void Announce(MissionModels missions) override;
};

// Keeps what a mission does to the map out of the profile until the mission is over. Does nothing without a map.
class WorldLockHelper {
 public:
  void Inject(Injector& needs);
  void SetWorldSaveLockedState(bool saveLocked);
  void ClearRequestedSaves();

 private:
  std::shared_ptr<World> world;
};

}  // namespace lumora
