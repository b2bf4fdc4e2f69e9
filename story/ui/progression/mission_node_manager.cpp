/*
 * Carries a mission from the moment the flow enters its node until it ends. ProcessNode subscribes
 * to the mission nodes; entering one undoes or validates earlier effects, records the mission as
 * available, and then runs its body, queues it while the story is suspended, or lists it as ready
 * for a manual start. Leaving the node by the normal flow counts as the start: the mission joins
 * the active lists, world saves are locked and the player loses control. The state shown on the
 * nodes is copied from the story's progress, so nothing is copied until the service has been
 * injected.
 */
#include "story/ui/progression/mission_node_manager.h"

#include <algorithm>
#include <ranges>

#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/views.h"
#include "story/missions/graph_queries.h"
#include "story/missions/people_actions/reset_action.h"
#include "story/missions/progress/story_progress.h"
#include "story/ui/progression/node_managers.h"

namespace lumora {
namespace {

const MissionConcreteModel* ConcreteModelOf(MissionBaseNode& mission) {
  return mission.CommonModel()->GetSubModel<MissionConcreteModel>();
}

// For one that comes back by itself, at any moment: those whom it placed last time have long gone their own ways.
void ResetAllButPeople(const MissionBaseNode& mission) {
  const auto nodes = VarovUvazedeNavigationUtil::GetMissionChildNodes<IResetable>(mission);
  for (IResetable* node : nodes | std::views::reverse)
    if (!dynamic_cast<ResetActionNode*>(node)) node->ResetNode();
}

// In earlier versions, the end of an answer's mission saved what the one that asks had done to the map until then.
bool WasBrokenOffAfterAnAnswer(const MissionBaseNode& mission) {
  const auto answers = VarovUvazedeNavigationUtil::GetMissionChildNodes<MissionBaseNode>(mission);
  // One completed answer is enough. A mission without missions inside it gives false.
  return std::ranges::any_of(answers, &MissionBaseNode::IsCompleted);
}

}  // namespace

void MissionNodeManager::Inject(Injector& needs) {
  needs(signalBus);
  needs(worldLockHelper);
  needs(timeManager);
  needs.Optional(fpsCounter);
  std::shared_ptr<World> world;
  needs(world);
  // Availability is measured against the current time, which moves on while the program is in the
  // background, so all missions are refreshed on return.
  returning = world->focusChanged.On([this](bool focused) {
    if (focused) UpdateMissionStates();
  });
}

void MissionNodeManager::ProcessNode(GraphNode& node) {
  auto* mission = dynamic_cast<MissionBaseNode*>(&node);
  // A chapter is a mission node too, but without a concrete model. This check is what lets
  // OnNodeEnter and OnNodeExit dereference that model unchecked.
  if (!mission || !ConcreteModelOf(*mission)) return;
  if (!mission->IsCompleted()) mission->SetWaitForManualStart();
  listening.push_back(mission->OnNodeEnter.On([this](auto&, auto& node, auto context) { OnNodeEnter(node, context); }));
  listening.push_back(mission->OnNodeExit.On([this](auto&, auto& node, auto context) { OnNodeExit(node, context); }));
  allMissions.push_back(mission);
  // Does nothing if the service is not there yet; OnServicesInjected then catches up for all
  // missions gathered so far.
  UpdateMissionState(*mission);
}

void MissionNodeManager::OnServicesInjected(const std::shared_ptr<IStoryService>& service) {
  storyService = service;
  UpdateMissionStates();
}

void MissionNodeManager::OnProgressReloaded() {
  // Listeners are told of an empty list before the nodes are let go. The two lists of active
  // missions are left alone here: EndMission and OnNodeEnter take missions off them.
  readyToStartManualMissions.clear();
  ReportReadyMissions();
  listening.clear();
  allMissions.clear();
  suspendedMissions.clear();
}

void MissionNodeManager::SetSuspendedState(bool suspended) {
  isSuspended = suspended;
  if (suspended) return;
  // The queue is moved out before the loop. A body that suspends the story again and queues a
  // further mission then adds to a new list and not to the one being walked.
  for (const auto& mission : std::exchange(suspendedMissions, {}))
    if (mission) mission->ExecuteMissionBody();
}

void MissionNodeManager::OnNodeEnter(MissionBaseNode& mission, MissionBaseNode::NodeEnterContext context) {
  if (context == MissionBaseNode::NodeEnterContext::FlowSkipped) return;
  const MissionConcreteModel& model = *ConcreteModelOf(mission);
  signalBus->Fire(SetDefaultMusicSignal{model.DefaultMusic, model.DefaultAmbientSound});
  // Being on this list means that the mission has run since it was last entered, so its effects
  // are undone before it can run again. On a first entry nothing is erased and nothing reset.
  if (std::erase(allActiveMissions, &mission) > 0)
    context == MissionBaseNode::NodeEnterContext::Custom ? ResetAllButPeople(mission) : ResetMission(mission);
  if (!storyService) throw std::logic_error("The mission " + mission.UniqueId() + " is entered before a map plays");
  const bool wasPlayed = storyService->GetStoryProgress().GetCompleteCount(mission.UniqueId()) > 0;
  if (wasPlayed || WasBrokenOffAfterAnAnswer(mission)) ValidateMission(mission);

  // Progress is written before the node is updated from it; the other way round the node would
  // show the state from before this entry.
  storyService->GetStoryProgress().SetAvailableMissionId(mission.CommonModel()->UID(), timeManager->GetCurrentTime());
  storyService->GetStoryProgress().Save();
  UpdateMissionState(mission);

  // Suspension holds back automatic missions alone. A manual one is listed as ready all the same,
  // since it waits for the player anyway.
  if (model.MissionType != MissionType::ManualActivation)
    return isSuspended ? suspendedMissions.push_back(mission) : mission.ExecuteMissionBody();
  if (!Find(readyToStartManualMissions, mission.UniqueId())) readyToStartManualMissions.push_back(mission);
  ReportReadyMissions();
}

void MissionNodeManager::PreStartMission(const std::string& missionId) {
  if (MissionBaseNode* mission = Find(readyToStartManualMissions, missionId)) mission->SetPreStartedState(true);
}

void MissionNodeManager::StartManualMission(const std::string& missionId,
                                            std::shared_ptr<TransactionEntity> transaction) {
  // Has to be in place before the body runs, because that leads to OnNodeExit, which sends the
  // transaction along with OnMissionStartedSignal.
  signalTransaction = std::move(transaction);
  if (MissionBaseNode* mission = Find(readyToStartManualMissions, missionId)) mission->ExecuteMissionBody();
}

void MissionNodeManager::OnNodeExit(MissionBaseNode& mission, MissionBaseNode::NodeExitContext context) {
  if (context == MissionBaseNode::NodeExitContext::FlowSkipped) return;
  // A manual mission leaves the ready list on any exit but a skip, while the start further down
  // needs an exit by the flow.
  if (ConcreteModelOf(mission)->MissionType == MissionType::ManualActivation) {
    std::erase(readyToStartManualMissions, &mission);
    ReportReadyMissions();
  }
  if (context != MissionBaseNode::NodeExitContext::Flow) return;

  // Must come before the mission is added below. An answer's mission finds the one that asks
  // already running, so lastActiveMission stays with the latter.
  if (!Running()) {
    lastActiveMission = mission;
    if (fpsCounter) fpsCounter->StartFPSCounter();
  }
  // Both lists are filled before the signal goes out, so that a listener who asks Running() gets a
  // mission and not null.
  activeMissions.push_back(mission);
  allActiveMissions.push_back(mission);
  worldLockHelper->SetWorldSaveLockedState(true);
  signalBus->Fire(OnMissionStartedSignal{mission.CommonModel(), signalTransaction});
  if (storyService) {
    SetPlayerInControl(storyService->GetAppServices(), false);
    storyService->GetStoryProgress().HoldChanges();
  }
  mission.SetMissionActiveState(true);
}

void MissionNodeManager::ResetMission(const MissionBaseNode& mission) {
  const auto nodes = VarovUvazedeNavigationUtil::GetMissionChildNodes<IResetable>(mission);
  for (IResetable* node : nodes | std::views::reverse) node->ResetNode();
}

void MissionNodeManager::ValidateMission(const MissionBaseNode& mission) {
  for (IValidable* node : VarovUvazedeNavigationUtil::GetMissionChildNodes<IValidable>(mission)) node->ValidateNode();
}

void MissionNodeManager::EndMission(const IMissionCommonModel& model) {
  // Compares the model's address, not its id, and passes over entries whose node is gone.
  const auto found = std::ranges::find_if(
      activeMissions, [&](const auto& mission) { return mission && mission->CommonModel().get() == &model; });
  if (found == activeMissions.end()) return;
  // The node is fetched first because the erase invalidates the iterator. The mission stays in
  // allActiveMissions, so its next entry still resets it.
  MissionBaseNode& mission = **found;
  activeMissions.erase(found);
  mission.SetMissionActiveState(false);
  UpdateMissionState(mission);
}

void MissionNodeManager::UpdateMissionStates() {
  for (const auto& mission : allMissions) UpdateMissionState(*mission);
}

void MissionNodeManager::UpdateMissionState(MissionBaseNode& mission) {
  if (!storyService) return;
  const StoryProgress& progress = storyService->GetStoryProgress();
  const std::string id = mission.CommonModel()->UID();
  mission.SetAvailableState(progress.WasEverAvailable(id), progress.GetFirstAvailableTime(id),
                            timeManager->GetCurrentTime());
  mission.SetCompleteState(progress.GetCompleteCount(id), progress.GetLastCompleteTime(id));
}

MissionBaseNode* MissionNodeManager::GetMissionNodeById(const std::string& missionId) const {
  return Find(allMissions, missionId);
}

MissionBaseNode* MissionNodeManager::Find(const Missions& missions, const std::string& id) {
  for (const auto& mission : missions)
    if (mission->CommonModel()->UID() == id) return mission.Get();
  return nullptr;
}

// Sends the whole list each time, not the change: an empty one means that no manual mission is
// ready.
void MissionNodeManager::ReportReadyMissions() {
  signalBus->Fire(OnManualMissionUpdatedSignal{ModelsOf(readyToStartManualMissions)});
}

}  // namespace lumora
