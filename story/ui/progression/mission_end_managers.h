#pragma once
#include <memory>
#include <vector>

#include "base/event.h"
#include "framework/contracts/services.h"
#include "story/missions/node_manager.h"

// The two ways in which a running mission ends.
namespace lumora {

class Container;
class Injector;
class MissionCommonModel;
class MissionNodeManager;
class SignalBus;
class WorldLockHelper;
struct IFPSCounter;
struct TransactionEntity;

// When the flow completes a mission or a chapter: saves that with all that it has changed, gives the map back to the
// player, and announces it. An answer's mission is saved with the one that asks.
class MissionFinishedNodeManager : public INodeManager {
 public:
  void Inject(Injector& needs);
  void ProcessNode(GraphNode& node) override;
  void OnServicesInjected(const std::shared_ptr<IStoryService>& service) override { storyService = service; }
  void OnProgressReloaded() override { listening.clear(); }

  Event<const std::shared_ptr<MissionCommonModel>&> OnMissionCompleted;  // last of all

 private:
  void OnMissionFinished(const std::shared_ptr<MissionCommonModel>& model);
  std::shared_ptr<TransactionEntity> Save();  // answers the reward

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<WorldLockHelper> worldLockHelper;
  std::shared_ptr<MissionNodeManager> missionNodeManager;
  std::shared_ptr<ITimeManager> timeManager;
  std::shared_ptr<IFPSCounter> fpsCounterManager;  // may be null
  std::shared_ptr<Container> container;
  std::shared_ptr<IStoryService> storyService;
  std::vector<Subscription> listening;
};

// Breaks the running mission off, and with an answer's the one that asks. The map stays locked until the next one
// completes.
class MissionRestartManager : public INodeManager {
 public:
  void Inject(Injector& needs);
  void OnServicesInjected(const std::shared_ptr<IStoryService>& service) override { storyService = service; }
  void OnProgressReloaded() override;

  // Plays the mission that was started last again, or else the one that was completed last. It stays saved as it is.
  void RestartLastActiveMission();

 private:
  void StopRunningMissions();

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<MissionNodeManager> missionManager;
  std::shared_ptr<WorldLockHelper> worldLockHelper;
  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
  std::shared_ptr<IStoryService> storyService;
};

}  // namespace lumora
