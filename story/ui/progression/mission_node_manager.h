#pragma once
#include <memory>
#include <string>
#include <vector>

#include "story/missions/node_manager.h"
#include "story/missions/nodes/mission_nodes.h"

namespace lumora {

class SignalBus;
class WorldLockHelper;
struct IFPSCounter;

// Starts missions: an automatic one when the flow reaches it, a manual one when the player has paid. From its start the
// map ignores the player and saves nothing; MissionFinishedNodeManager ends that.
class MissionNodeManager : public INodeManager, public IMissions {
 public:
  void Inject(Injector& needs);
  void ProcessNode(GraphNode& node) override;
  void OnServicesInjected(const std::shared_ptr<IStoryService>& service) override;
  void OnProgressReloaded() override;
  void SetSuspendedState(bool suspended) override;  // meanwhile no automatic mission starts
  MissionModel Running() override { return activeMissions.empty() ? nullptr : activeMissions.front()->CommonModel(); }

  // --- for a manual mission that is ready; other ids do nothing
  void PreStartMission(const std::string& missionId);  // it is paid for: its window no longer closes
  void StartManualMission(const std::string& missionId, std::shared_ptr<TransactionEntity> transaction);

  MissionBaseNode* GetMissionNodeById(const std::string& missionId) const;
  // An answer's mission, and when that has ended the one that asks.
  MissionBaseNode* ActiveMission() const { return activeMissions.empty() ? nullptr : activeMissions.back().Get(); }
  MissionBaseNode* LastActiveMission() const { return lastActiveMission.Get(); }
  void ResetMission(const MissionBaseNode& mission);     // its actions undo what they did, the last one first
  void ValidateMission(const MissionBaseNode& mission);  // they put the map in order before they next run
  void EndMission(const IMissionCommonModel& model);     // if it runs: a chapter does not

 private:
  using Missions = std::vector<Ref<MissionBaseNode>>;
  static MissionBaseNode* Find(const Missions& missions, const std::string& id);
  void OnNodeEnter(MissionBaseNode& mission, MissionBaseNode::NodeEnterContext context);
  void OnNodeExit(MissionBaseNode& mission, MissionBaseNode::NodeExitContext context);
  void UpdateMissionStates();
  void UpdateMissionState(MissionBaseNode& mission);
  void ReportReadyMissions();

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<WorldLockHelper> worldLockHelper;
  std::shared_ptr<ITimeManager> timeManager;
  std::shared_ptr<IFPSCounter> fpsCounter;  // may be null
  std::shared_ptr<IStoryService> storyService;

  Missions allMissions, readyToStartManualMissions;
  Missions allActiveMissions;  // have run, and were not entered since
  Missions suspendedMissions;  // start when the story is resumed
  Missions activeMissions;     // run now, an answer's after the one that asks
  Ref<MissionBaseNode> lastActiveMission;
  std::shared_ptr<TransactionEntity> signalTransaction;  // of the last manual start
  std::vector<Subscription> listening;
  Subscription returning;  // of the player, who may have set the device's clock
  bool isSuspended = false;
};

}  // namespace lumora
