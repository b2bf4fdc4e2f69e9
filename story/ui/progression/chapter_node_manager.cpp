#include "story/ui/progression/chapter_node_manager.h"

#include <algorithm>

#include "base/log.h"
#include "engine/draw/texture.h"
#include "engine/objects/scenes.h"
#include "engine/objects/world.h"
#include "engine/services/signals.h"
#include "framework/routines/async_processor.h"
#include "story/groundwork/services.h"
#include "story/missions/graph_queries.h"
#include "story/missions/people_actions/npc_presence.h"
#include "story/ui/progression/node_managers.h"

namespace lumora {

void ChapterNodeManager::Inject(Injector& needs) {
  needs(world);
  needs(container);
  needs(signalBus);
  needs(sceneManager);
  needs(projectContainer, "ProjectContainer");
  needs(asyncProcessor);
}

void ChapterNodeManager::ProcessNode(GraphNode& node) {
  auto* chapter = dynamic_cast<ChapterNode*>(&node);
  if (!chapter) return;
  listening.push_back(
      chapter->OnNodeEnter.On([this, chapter](auto&, auto&, auto context) { OnNodeEnter(*chapter, context); }));
  listening.push_back(chapter->OnNodeExit.On([this](auto&, auto&, auto context) { OnNodeExit(context); }));
  for (const MissionNodeBrackwater* mission : GetMissionsForChapter(*chapter))
    missionIdToChapter[mission->UniqueId()] = chapter;
  if (!chapter->IsCompleted() && !isPreloadingComplete) chapter->SetWaitForManualStart();
  allChapterNodes.push_back(chapter);
  if (isProgressRestored) ReportAllChapters();
}

void ChapterNodeManager::OnProgressRestored() {
  const auto isCompleted = [](const Ref<ChapterNode>& chapter) { return chapter->IsCompleted(); };
  if (!allChapterNodes.empty() && std::ranges::all_of(allChapterNodes, isCompleted)) {
    CurrentChapter = allChapterNodes.back();
    OnReloadCurrentVarovUvazedeScene();
  }
  isProgressRestored = true;
  ReportAllChapters();
}

void ChapterNodeManager::OnNodeEnter(ChapterNode& chapter, MissionBaseNode::NodeEnterContext context) {
  if (CurrentChapter != &chapter) LeaveCurrentChapter();
  CurrentChapter = chapter;
  nodeEnterIsActive = true;
  wasSkipped = context == MissionBaseNode::NodeEnterContext::FlowSkipped;
  if (wasSkipped) {
    waitFrames = 10;
    asyncProcessor->Process([this] { return AdvanceSkippedMissionRourine(); });
  } else {
    chapter.SetWaitForManualStart();
    asyncProcessor->ScheduleNextFrame([this] { AdvanceNodeEnter(); });
  }
}

// Or its repeatable missions would go on coming back, with their music, on the maps of other chapters.
void ChapterNodeManager::LeaveCurrentChapter() {
  if (const Ref<ChapterNode> chapter = std::exchange(CurrentChapter, nullptr))
    for (MissionNodeBrackwater* mission : GetMissionsForChapter(*chapter)) mission->StopRepeating();
}

// Usually the flow goes on into the next chapter meanwhile, which takes this one's place.
Routine ChapterNodeManager::AdvanceSkippedMissionRourine() {
  while (waitFrames-- > 0) co_await NextFrame();
  AdvanceNodeEnter();
}

void ChapterNodeManager::AdvanceNodeEnter() {
  if (isSuspended || !std::exchange(nodeEnterIsActive, false)) return;
  const ChapterModel& model = CurrentModel();
  projectContainer->Unbind<Sprite>("zudader_background");
  if (model.ZudaderBackground) projectContainer->Bind<Sprite>("zudader_background").Instance(model.ZudaderBackground);

  if (!isMapStale && world->ActiveScene().name == model.SceneName) return ExecuteMissionBody();
  isMapReady = false;
  if (isPreloadingComplete) return signalBus->Fire(OnLoadSceneForMissionSignal{model.SceneName});
  OnReloadCurrentVarovUvazedeScene();
}

void ChapterNodeManager::OnServicesInjected(const std::shared_ptr<IStoryService>& service) {
  if (!cameraKeeper)
    cameraKeeper = world->Create("CameraKeeper", world->PersistentScene().top.get()).Add<CameraKeeper>();
  log::Guarded([&] { cameraKeeper->Watch(service); });
  LoadNpc(*service, *container);
  isMapStale = false;
  isMapReady = !CurrentChapter || world->ActiveScene().name == CurrentModel().SceneName;  // else it is on its way
  signalBus->Fire(OnAssetsForMissionLoadedSignal{});
  ExecuteMissionBody();
}

void ChapterNodeManager::OnPreloadingCompleted() {
  if (std::exchange(isPreloadingComplete, true) || nodeEnterIsActive || !CurrentChapter) return;
  // A hasty player may be in a level by now: then the story begins when its map comes back.
  if (world->ActiveScene().name == CurrentModel().SceneName) ExecuteMissionBody();
}

void ChapterNodeManager::ExecuteMissionBody() {
  if (!isMapReady || !isPreloadingComplete || !CurrentChapter) return;
  if (isSuspended && nodeEnterIsActive) return;  // AdvanceNodeEnter comes back to it
  if (wasSkipped) {
    CurrentChapter->SetUnCompleted();
    CurrentChapter->Start();
  }
  CurrentChapter->ExecuteMissionBody();
}

void ChapterNodeManager::OnNodeExit(MissionBaseNode::NodeExitContext context) {
  if (context == MissionBaseNode::NodeExitContext::FlowSkipped || !CurrentChapter) return;
  signalBus->Fire(OnAllMissionForChapterUpdatedSignal{CurrentChapter->CommonModel(),
                                                      ModelsOf(GetMissionsForChapter(*CurrentChapter))});
}

void ChapterNodeManager::SetSuspendedState(bool suspended) {
  isSuspended = suspended;
  AdvanceNodeEnter();
}

void ChapterNodeManager::OnReloadCurrentVarovUvazedeScene() {
  sceneManager->LoadAsync(CurrentModel().SceneName, LoadMode::Single, {});
}

void ChapterNodeManager::OnProgressReloaded() {
  listening.clear();
  for (const auto& chapter : std::exchange(allChapterNodes, {}))
    for (IResetable* node : VarovUvazedeNavigationUtil::GetMissionChildNodes<IResetable>(*chapter)) node->ResetNode();
  missionIdToChapter.clear();
  LeaveCurrentChapter();
  isProgressRestored = isPreloadingComplete = nodeEnterIsActive = false;
  isMapStale = true;
}

std::vector<MissionNodeBrackwater*> ChapterNodeManager::GetMissionsForChapter(const ChapterNode& chapter) const {
  return CanvasUtils::GetAllNodesOfType<MissionNodeBrackwater>(&chapter.GetGraph());
}

ChapterNode* ChapterNodeManager::GetChapterForMission(const MissionNodeBrackwater& mission) const {
  const auto found = missionIdToChapter.find(mission.UniqueId());
  return found == missionIdToChapter.end() ? nullptr : found->second.Get();
}

void ChapterNodeManager::ReportAllChapters() { signalBus->Fire(OnAllChaptersUpdatedSignal{ModelsOf(allChapterNodes)}); }

const ChapterModel& ChapterNodeManager::CurrentModel() const {
  return *CurrentChapter->CommonModel()->GetSubModel<ChapterModel>();
}

}  // namespace lumora
