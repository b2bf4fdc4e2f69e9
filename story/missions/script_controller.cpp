#include "story/missions/script_controller.h"

#include <algorithm>

#include "base/log.h"
#include "base/zembla_logger.h"
#include "engine/graphs/graph_asset.h"
#include "engine/graphs/macro.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "story/missions/actions/choice.h"
#include "story/missions/graph_queries.h"
#include "story/missions/nodes/flow_nodes.h"
#include "story/missions/nodes/mission_nodes.h"
#include "story/missions/progress/story_profile.h"

namespace lumora {
namespace {

// In their order. Of a choice's answers, only the right one counts.
std::vector<LastingActionNode*> LastingActionsOf(const MissionBaseNode& mission) {
  using namespace VarovUvazedeNavigationUtil;
  const auto choices = GetMissionChildNodes<ChoiceActionNode>(mission);
  auto actions = GetMissionChildNodes<LastingActionNode>(mission);
  std::erase_if(actions, [&](const LastingActionNode* action) {
    const std::string id = GetCurrentMission(action->GetGraph())->UniqueId();
    return std::ranges::any_of(choices, [&](const auto* choice) { return choice->IsWrong(id); });
  });
  return actions;
}

}  // namespace

VarovUvazedeScriptController& VarovUvazedeScriptController::Create(Container& story, const GraphAsset& graph) {
  auto& controller = AddInjected<VarovUvazedeScriptController>(story, story.Get<World>()->Create(graph.name));
  controller.SetGraph(graph);
  return controller;
}

void VarovUvazedeScriptController::Inject(Injector& needs) {
  needs(playerProfileManager);
  needs(signalBus);
  needs(container);
  needs.All(nodeManagers);
}

void VarovUvazedeScriptController::Created() { GetWorld().MoveToScene(Owner(), GetWorld().PersistentScene()); }

void VarovUvazedeScriptController::LoadProgress(MissionBaseNode* startMission) {
  WhenStarted([this, startMission] { Load(startMission); });
}

void VarovUvazedeScriptController::Load(MissionBaseNode* startMission) {
  watching.clear();
  Watch(GetGraph());
  const std::vector<std::string> completed =
      playerProfileManager->GetOrEmpty<StoryProgressPlayerProfile>()->CompletedMissions;
  EventStartNode* startNode = nullptr;
  for (GraphNode* node : CanvasUtils::GetAllNodes(&GetGraph())) {
    Prepare(*node);
    if (auto* mission = dynamic_cast<MissionBaseNode*>(node)) {
      std::ranges::count(completed, mission->UniqueId()) ? mission->SetCompleted() : mission->SetUnCompleted();
      mission->StopExecuting();
    } else if (auto* start = dynamic_cast<EventStartNode*>(node); start && startNode) {
      ZemblaLogger::LogError("It must be only one startNode");
    } else if (start) {
      startNode = start;
    }
    HandOver(*node);
  }
  for (const auto& manager : nodeManagers) manager->OnProgressRestored();
  progressLoaded = true;

  if (startMission) return startMission->Start();
  if (startNode) return startNode->Start();
  ZemblaLogger::LogError("StartNode not found");
}

void VarovUvazedeScriptController::Prepare(GraphNode& node) {
  container->Inject(node);
  if (const auto* macro = dynamic_cast<MacroNode*>(&node); macro && macro->Nested()) Watch(*macro->Nested());
}

void VarovUvazedeScriptController::Watch(Graph& graph) {
  watching.push_back(graph.nodeAdded.On([this](GraphNode& node) {
    Prepare(node);
    HandOver(node);
  }));
}

void VarovUvazedeScriptController::HandOver(GraphNode& node) {
  for (const auto& manager : nodeManagers) manager->ProcessNode(node);
}

void VarovUvazedeScriptController::ReloadProgressForMission(MissionBaseNode& mission) {
  ChapterNode* const chapter = VarovUvazedeNavigationUtil::GetParentChapter(mission, GetGraph());
  const auto saved = playerProfileManager->GetOrEmpty<StoryProgressPlayerProfile>();
  saved->CompletedChoices.clear();
  saved->CompletedMissions.clear();
  saved->CompletedAnswers.clear();
  for (const auto& manager : nodeManagers) manager->OnProgressReloaded();
  saved->CompletedMissions = VarovUvazedeNavigationUtil::GetUidsOfPrerequiredMissions(mission);
  const auto before = VarovUvazedeNavigationUtil::GetPrerequiredMissions(mission);
  for (MissionBaseNode* earlier : before) {
    if (earlier->CommonModel()->GetSubModel<AnswerModel>()) saved->CompletedAnswers.push_back(earlier->UniqueId());
    ++saved->MissionsCompleteCounter[earlier->UniqueId()];  // for when the story is wound back
  }
  playerProfileManager->Save();
  LoadProgress(chapter);

  std::vector<LastingActionNode*> skipped;
  for (const MissionBaseNode* earlier : before)
    if (chapter && chapter == VarovUvazedeNavigationUtil::GetParentChapter(*earlier, GetGraph()))
      std::ranges::copy(LastingActionsOf(*earlier), std::back_inserter(skipped));
  catchingUp.Stop();
  entering = mission.OnNodeEnter.On([=, this](auto&, MissionBaseNode& entered, auto) {
    entered.SetWaitForManualStart();
    catchingUp = Run([=, this, &entered] { return CatchUp(skipped, entered); });
    entering.End();
  });

  signalBus->Fire(OnPreloaderCompletePopupClosedSignal{});
  mission.ExecuteMissionBody();
}

// The objects of a room come in the frame after it was opened.
Routine VarovUvazedeScriptController::CatchUp(std::vector<LastingActionNode*> actions, MissionBaseNode& mission) {
  for (LastingActionNode* action : actions) {
    log::Guarded([&] { action->CatchUp(); });
    co_await NextFrame();
    co_await EndOfFrame();
  }
  mission.ExecuteMissionBody();
}

void VarovUvazedeScriptController::InjectServices(const std::shared_ptr<IStoryService>& service) {
  for (const auto& manager : nodeManagers) manager->OnServicesInjected(service);
}

void VarovUvazedeScriptController::LoadCurrentVarovUvazedeScene() {
  for (const auto& manager : nodeManagers) manager->OnReloadCurrentVarovUvazedeScene();
}

void VarovUvazedeScriptController::SetSuspendedState(bool isSuspended) {
  for (const auto& manager : nodeManagers) manager->SetSuspendedState(isSuspended);
}

}  // namespace lumora
