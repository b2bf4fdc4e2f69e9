#include "story/ui/progression/mission_end_managers.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/views.h"
#include "story/groundwork/services.h"
#include "story/missions/mission_models.h"
#include "story/missions/nodes/flow_nodes.h"
#include "story/missions/progress/story_progress.h"
#include "story/ui/progression/mission_node_manager.h"
#include "story/ui/progression/node_managers.h"

namespace lumora {

void MissionFinishedNodeManager::Inject(Injector& needs) {
  needs(signalBus);
  needs(worldLockHelper);
  needs(missionNodeManager);
  needs(timeManager);
  needs.Optional(fpsCounterManager);
  needs(container);
}

void MissionFinishedNodeManager::ProcessNode(GraphNode& node) {
  if (auto* complete = dynamic_cast<MissionCompleteNode*>(&node))
    listening.push_back(complete->OnMissionFinished.On([this](auto& model, auto&) { OnMissionFinished(model); }));
}

void MissionFinishedNodeManager::OnMissionFinished(const std::shared_ptr<MissionCommonModel>& model) {
  if (!model || !storyService) return ZemblaLogger::LogError("A mission has completed without its model or a map");
  StoryProgress& progress = storyService->GetStoryProgress();
  const bool isAnswer = model->GetSubModel<AnswerModel>();
  if (!isAnswer) progress.KeepChanges();
  // At each start after the story's end, the last chapter is entered again, and ends again.
  const bool isOldChapter =
      model->GetSubModel<ChapterModel>() && std::ranges::count(progress.GetAllCompletedMissions(), model->UID());
  if (!isOldChapter) progress.AddCompletedMissionId(model->UID(), timeManager->GetCurrentTime(), isAnswer);
  const Transaction reward = isAnswer ? nullptr : Save();
  missionNodeManager->EndMission(*model);

  IFPSCounter::Frames frames{-1, -1};
  if (!missionNodeManager->Running()) {
    SetPlayerInControl(storyService->GetAppServices(), true);
    if (fpsCounterManager) frames = fpsCounterManager->StopFPSCounter();
  }
  signalBus->Fire(OnMissionCompletedSignal{model, reward, frames.Average, frames.Minimum});
  signalBus->Fire(OnMissionNodeCompletedSignal{model});
  OnMissionCompleted.Fire(model);
}

// All in one frame, and so in one write.
Transaction MissionFinishedNodeManager::Save() {
  const IServices& services = storyService->GetAppServices();
  storyService->GetStoryProgress().SaveCamera(services.GetCurrentSceneName(), services.Camera.get());
  storyService->GetStoryProgress().Save();
  worldLockHelper->SetWorldSaveLockedState(false);
  return container->Get<IMissionRewardsFlowManager>()->ApplyPendingRewards();
}

void MissionRestartManager::Inject(Injector& needs) {
  needs(signalBus);
  needs(missionManager);
  needs(worldLockHelper);
  needs(playerProfileManager);
}

void MissionRestartManager::OnProgressReloaded() {
  StopRunningMissions();
  if (storyService) storyService->GetStoryProgress().DropChanges();
}

void MissionRestartManager::RestartLastActiveMission() {
  StopRunningMissions();
  MissionBaseNode* mission = missionManager->LastActiveMission();
  const auto& completed = playerProfileManager->GetOrEmpty<StoryProgressPlayerProfile>()->CompletedMissions;
  if (!mission && !completed.empty()) mission = missionManager->GetMissionNodeById(completed.back());
  if (!mission) return;
  mission->SetUnCompleted();
  mission->Start();
  mission->ExecuteMissionBody();
}

void MissionRestartManager::StopRunningMissions() {
  while (MissionBaseNode* mission = missionManager->ActiveMission()) {
    worldLockHelper->ClearRequestedSaves();
    missionManager->ResetMission(*mission);
    missionManager->ValidateMission(*mission);
    mission->SetUnCompleted();
    mission->StopExecuting();
    missionManager->EndMission(*mission->CommonModel());
    signalBus->Fire(OnMissionCanceledSignal{mission->CommonModel()});
  }
}

}  // namespace lumora
