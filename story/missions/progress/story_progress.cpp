#include "story/missions/progress/story_progress.h"

#include <algorithm>
#include <utility>

#include "base/zembla_logger.h"
#include "story/map/camera/camera_manager.h"

namespace lumora {
namespace {

template <class T>
T SavedOrZero(const OrderedMap<std::string, T>& map, const std::string& id) {
  const T* found = map.Find(id);
  return found ? *found : T();
}

// Null when there is no entry.
template <class Progress>
auto* EntryOf(Progress& progress, const std::string& scene, const std::string& npc) {
  const auto found = std::ranges::find_if(
      progress.NpcModels, [&](const auto& entry) { return entry.SceneName == scene && entry.NpcID == npc; });
  return found == progress.NpcModels.end() ? nullptr : &*found;
}

}  // namespace

StoryProgress::StoryProgress(std::shared_ptr<IPlayerProfileManager> profileManager)
    : playerProfileManager(std::move(profileManager)),
      progress(playerProfileManager->GetOrEmpty<StoryProgressPlayerProfile>()) {
  GetBackup();
}

void StoryProgress::Save() {
  playerProfileManager->Save();
  GetBackup();
}

void StoryProgress::RestoreFromBackup() {
  progress->CopyFrom(&progressBackup);
  playerProfileManager->Save();
}

// --- a running mission

void StoryProgress::HoldChanges() {
  if (!withHeldChanges) withHeldChanges = *progress;
}

// One by one, for others may have changed the profile meanwhile.
void StoryProgress::KeepChanges() {
  withHeldChanges.reset();
  for (const Change& change : std::exchange(heldChanges, {})) change(*progress);
}

void StoryProgress::DropChanges() {
  withHeldChanges.reset();
  heldChanges.clear();
}

void StoryProgress::Apply(Change change) {
  change(withHeldChanges ? *withHeldChanges : *progress);
  if (withHeldChanges) heldChanges.push_back(std::move(change));
}

// --- missions

void StoryProgress::AddCompletedMissionId(const std::string& id, DateTime time, bool isAnswer) {
  if (id.empty()) return;
  Apply([=](StoryProgressPlayerProfile& story) {
    if (!std::ranges::count(story.CompletedMissions, id)) {
      story.CompletedMissions.push_back(id);
      if (isAnswer) story.CompletedAnswers.push_back(id);
    }
    ++story.MissionsCompleteCounter[id];
    story.MissionsLastCompleteTime[id] = time;
  });
}

void StoryProgress::SetAvailableMissionId(const std::string& id, DateTime time) {
  if (!id.empty() && !WasEverAvailable(id))
    Apply([=](StoryProgressPlayerProfile& story) { story.MissionsFirstAvailableTime[id] = time; });
}

DateTime StoryProgress::GetFirstAvailableTime(const std::string& id) const {
  return SavedOrZero(Now().MissionsFirstAvailableTime, id);
}

int StoryProgress::GetCompleteCount(const std::string& id) const {
  return SavedOrZero(Now().MissionsCompleteCounter, id);
}

DateTime StoryProgress::GetLastCompleteTime(const std::string& id) const {
  return SavedOrZero(Now().MissionsLastCompleteTime, id);
}

// --- people

const NpcModelEntity* StoryProgress::FindNpc(const std::string& scene, const std::string& npc) const {
  return EntryOf(Now(), scene, npc);
}

std::vector<NpcModelEntity> StoryProgress::GetAllNpcModelsPerScene(const std::string& scene) const {
  std::vector<NpcModelEntity> found = Now().NpcModels;
  std::erase_if(found, [&](const NpcModelEntity& entry) { return entry.SceneName != scene; });
  return found;
}

std::optional<NpcModelEntity> StoryProgress::GetNpc(const std::string& scene, const std::string& npc) const {
  const NpcModelEntity* entry = FindNpc(scene, npc);
  return entry ? std::optional(*entry) : std::nullopt;
}

void StoryProgress::AddNpc(const NpcModelEntity& entry) {
  if (HasNpc(entry.SceneName, entry.NpcID))
    return ZemblaLogger::LogError("Npc with id " + entry.NpcID + " is already added for scene " + entry.SceneName +
                                  " reject adding");
  Apply([=](StoryProgressPlayerProfile& story) {
    if (!EntryOf(story, entry.SceneName, entry.NpcID)) story.NpcModels.push_back(entry);
  });
}

void StoryProgress::RemoveNpc(const std::string& scene, const std::string& npc) {
  Apply([=](StoryProgressPlayerProfile& story) {
    std::erase_if(story.NpcModels, [&](const auto& entry) { return entry.SceneName == scene && entry.NpcID == npc; });
  });
}

void StoryProgress::ChangeNpc(const std::string& scene, const std::string& npc,
                              std::function<void(NpcModelEntity&)> change) {
  Apply([=, change = std::move(change)](StoryProgressPlayerProfile& story) {
    if (NpcModelEntity* entry = EntryOf(story, scene, npc)) change(*entry);
  });
}

void StoryProgress::UpdateNpcPosition(const std::string& scene, const std::string& npc, Vec3 cell, FloorLevel floor,
                                      float rotation, bool clearAnimation) {
  if (!HasNpc(scene, npc))
    return ZemblaLogger::LogError("Can't find npc to UpdateNpcPosition with id: " + npc + " and scene " + scene);
  ChangeNpc(scene, npc, [=](NpcModelEntity& entry) {
    entry.SpawnPosition = cell;
    entry.FlorLevel = floor;
    entry.SpawnRotation = rotation;
    if (clearAnimation) entry.CustomAnimation = 0;
  });
}

void StoryProgress::UpdateNpcCustomAnimation(const std::string& scene, const std::string& npc, int animation) {
  if (!HasNpc(scene, npc))
    return ZemblaLogger::LogError("Can't find npc to UpdateAnimation with id: " + npc + " and scene " + scene);
  ChangeNpc(scene, npc, [=](NpcModelEntity& entry) { entry.CustomAnimation = animation; });
}

// --- the camera

void StoryProgress::SaveCamera(const std::string& scene, const CameraManager* camera) {
  if (!camera) return ZemblaLogger::LogError("StoryProgress :: camera is null");
  if (scene.empty()) return;
  progress->CameraPositions[scene] = camera->GetCameraPosition();
  progress->CameraZoom[scene] = camera->GetCameraOrthographicSize();
}

void StoryProgress::LoadCamera(const std::string& scene, CameraManager* camera) const {
  const Vec3* position = progress->CameraPositions.Find(scene);
  const float* size = progress->CameraZoom.Find(scene);
  if (!camera || !position || !size) return;
  camera->SetCameraPosition(*position);
  if (*size > 0) camera->SetCameraOrthographicSize(*size);  // a damaged one would show nothing
}

}  // namespace lumora
