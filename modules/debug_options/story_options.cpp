/*
 * Lets a chapter and one of its missions be chosen on the debug panel, and restarts the story's
 * progress at that mission. ReadChapters fills the lists from the story's graph, OfferMissions
 * shows those of the chosen chapter, and PlayMission turns the two indices back into a node. For
 * this, missions has one entry for each chapter option, in the same order, and its names and nodes
 * run in parallel. Separately, the panel's visibility holds and releases the map.
 */
#include "modules/debug_options/story_options.h"

#include <limits>

#include "base/log.h"
#include "engine/device/device.h"
#include "framework/contracts/levels.h"
#include "story/map/camera/camera_controller.h"
#include "story/missions/graph_queries.h"
#include "story/missions/nodes/mission_nodes.h"
#include "story/missions/script_controller.h"
#include "story/story_modules.h"
#include "story/ui/dialog/dialog_view.h"
#include "story/ui/progression/chapter_node_manager.h"

namespace lumora {
namespace {

const std::string Category = "Story Builder";

std::string ShownName(MissionBaseNode& node) {
  const auto& model = node.CommonModel();
  return model->Name.empty() ? model->UID() : model->Name;
}

// Those without a number go last.
double NumberIn(MissionBaseNode* mission) {
  // Takes the first run of digits: "Mission 9 of 100" gives 9, and so comes before "Mission 10",
  // which an order by text would put first. If the digits end the name, the length passed to
  // substr is too large, and substr cuts it to what is left.
  const std::string& name = mission->CommonModel()->Name;
  constexpr const char* Digits = "0123456789";
  const size_t start = name.find_first_of(Digits);
  if (start == name.npos) return std::numeric_limits<double>::infinity();
  return std::strtod(name.substr(start, name.find_first_not_of(Digits, start) - start).c_str(), nullptr);
}

}  // namespace

void StoryOptions::Initialize() {
  Panel().Add(chapter.AsOption(
      Category, "Chapter", 1, [this] { ReadChapters(); }, [this] { OfferMissions(); }));
  Panel().Add(mission.AsOption(Category, "Mission", 2, [] {}));
  Panel().Add(Category, "PlayMission", 3, [this] { PlayMission(); });
  Panel().Add(Category, "TurnOffTutorial", 0, [this] { TurnOffTutorial(); });
  Panel().Add(Category, "ClearApp", 0, [this] { ClearApp(); });
  visibility = Panel().visibilityChanged.On([this](bool visible) { HoldTheMap(visible); });
}

void StoryOptions::ReadChapters() {
  // The lists are built once. While the story's container cannot be found they stay empty, so a
  // later call tries again.
  if (!chapter.Options.empty()) return;
  const auto brackwater = Find<Container>(BrackwaterContainer);
  if (!brackwater) return;
  for (const Ref<ChapterNode>& node : brackwater->Get<ChapterNodeManager>()->GetAllChapters()) {
    std::vector<MissionBaseNode*> nodes = VarovUvazedeNavigationUtil::GetChapterMissions(*node);
    // Stable, so that missions without a number, which all compare equal, keep the order of the
    // graph.
    std::ranges::stable_sort(nodes, {}, NumberIn);
    ChapterMissions& listed = missions.emplace_back();
    for (MissionBaseNode* each : nodes) {
      std::string name = ShownName(*each);
      if (std::ranges::count(listed.names, name)) name += ' ' + each->UniqueId();  // or it could not be chosen
      listed.names.push_back(std::move(name));
      listed.nodes.emplace_back(each);
    }
    chapter.Options.push_back(ShownName(*node));
  }
  OfferMissions();
}

void StoryOptions::OfferMissions() {
  if (!chapter.GetSelection()) return;
  mission.Options = missions[static_cast<size_t>(chapter.Index)].names;
  // The old index belonged to another chapter's list and could lie beyond the end of this one.
  mission.Index = 0;
}

void StoryOptions::PlayMission() {
  auto* const story = world->First<VarovUvazedeScriptController>();
  if (!story || !chapter.GetSelection() || !mission.GetSelection()) return;
  const auto& nodes = missions[static_cast<size_t>(chapter.Index)].nodes;
  story->ReloadProgressForMission(*nodes[static_cast<size_t>(mission.Index)]);
  TurnOffTutorial();
  Panel().SetVisible(false);
}

void StoryOptions::TurnOffTutorial() {
  const auto tutorials = Find<IMapTutorialsManager>();
  if (!tutorials) return;
  tutorials->StopCurrentTutorial();
  tutorials->SetTutorialEnable(false);
}

// Only once the game has ended: it saves until then.
void StoryOptions::ClearApp() {
  const std::filesystem::path folder = Device::Current().persistentData;
  log::Info(folder.string());
  // The folder is captured by value, because this runs long after the method has returned. Its
  // contents are removed, but the folder itself stays.
  Device::Current().whenGameHasEnded = [folder] {
    for (const auto& entry : std::filesystem::directory_iterator(folder)) std::filesystem::remove_all(entry);
  };
  world->AskToQuit();
}

void StoryOptions::HoldTheMap(bool hold) {
  if (hold) {
    // What is found here is kept, so that the release reaches the same camera and dialog. Holds
    // and releases must alternate: a second hold in a row would store the zeroed zoom step as the
    // one to restore.
    heldCamera = world->First<CameraController>();
    heldDialog = world->First<DialogView>(Include::Inactive);  // the next one may begin meanwhile
    if (heldCamera) mouseZoomStep = std::exchange(heldCamera->mouseZoomStep, 0.0f);
  } else if (heldCamera) {
    heldCamera->mouseZoomStep = mouseZoomStep;
  }
  if (heldDialog) heldDialog->LockInput = hold;
}

}  // namespace lumora
