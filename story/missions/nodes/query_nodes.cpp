#include "story/missions/nodes/query_nodes.h"

#include <algorithm>

#include "engine/objects/world.h"
#include "story/groundwork/services.h"
#include "story/missions/progress/story_progress.h"

namespace lumora {

void GetMissionStateNode::RegisterPorts(Ports& ports) {
  ports.In("mission_id", missionId);
  ports.Out("Mission State", [this] { return GetMissionState(); });
}

MissionState GetMissionStateNode::GetMissionState() const {
  if (!storyService) return MissionState::Locked;
  const StoryProgress& progress = storyService->GetStoryProgress();
  const std::string id = missionId();
  if (std::ranges::count(progress.GetAllCompletedMissions(), id)) return MissionState::Completed;
  return progress.WasEverAvailable(id) ? MissionState::Available : MissionState::Locked;
}

void IsCurrentSceneNode::RegisterPorts(Ports& ports) {
  ports.In("Required Scene", inputScene);
  ports.Out("is_current_scene", [this] { return IsCurrentScene(); });
}

bool IsCurrentSceneNode::IsCurrentScene() const {
  const std::string current =
      storyService ? storyService->GetAppServices().GetCurrentSceneName() : GetWorld().ActiveScene().name;
  return !current.empty() && current == inputScene().name;
}

void SceneObjectDataNode::RegisterPorts(Ports& ports) {
  ports.Out("scene_object_data", [this] { return objectData; });
}

void SelectNpcNode::RegisterPorts(Ports& ports) {
  ports.Out("NPC Id", [this] { return npcName; });
}

}  // namespace lumora
