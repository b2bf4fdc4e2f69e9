/*
 * Keeps the player's progress through the story: missions, people and the camera of each scene.
 * All methods work on one profile object obtained from the profile manager, and a second copy of
 * it serves as the backup. Changes touch only the profile in memory until Save writes it and
 * renews the backup; RestoreFromBackup goes the other way and drops whatever was changed since.
 */
#include "story/engine/progress/story_progress.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "story/world/camera/camera_manager.h"

namespace lumora {
namespace {

// Looks up without inserting, so that asking about an unknown id adds no entry to the profile.
template <class T>
T SavedOrZero(const OrderedMap<std::string, T>& map, const std::string& id) {
  const T* found = map.Find(id);
  return found ? *found : T();
}

}  // namespace

// The argument has been moved from by the time the profile is fetched, so the fetch goes through
// the member. That works because playerProfileManager is declared before progress.
StoryProgress::StoryProgress(std::shared_ptr<IPlayerProfileManager> profileManager)
    : playerProfileManager(std::move(profileManager)),
      progress(playerProfileManager->GetOrEmpty<StoryProgressPlayerProfile>()) {
  // Without this first copy, a restore before any Save would overwrite the profile with an empty
  // one.
  GetBackup();
}

void StoryProgress::Save() {
  playerProfileManager->Save();
  GetBackup();
}

void StoryProgress::RestoreFromBackup() {
  // Copies into the existing object instead of replacing it, so whoever shares the profile pointer
  // sees the restored values.
  progress->CopyFrom(&progressBackup);
  playerProfileManager->Save();
}

void StoryProgress::AddCompletedMissionId(const std::string& id, DateTime time) {
  if (id.empty()) return;
  // The list holds an id once, while the counter below rises each time: completing a mission twice
  // leaves one entry and raises the count by two.
  if (!std::ranges::count(progress->CompletedMissions, id)) progress->CompletedMissions.push_back(id);
  ++progress->MissionsCompleteCounter[id];
  progress->MissionsLastCompleteTime[id] = time;
}

void StoryProgress::SetAvailableMissionId(const std::string& id, DateTime time) {
  if (!id.empty() && !WasEverAvailable(id)) progress->MissionsFirstAvailableTime[id] = time;
}

DateTime StoryProgress::GetFirstAvailableTime(const std::string& id) const {
  return SavedOrZero(progress->MissionsFirstAvailableTime, id);
}

int StoryProgress::GetCompleteCount(const std::string& id) const {
  return SavedOrZero(progress->MissionsCompleteCounter, id);
}

DateTime StoryProgress::GetLastCompleteTime(const std::string& id) const {
  return SavedOrZero(progress->MissionsLastCompleteTime, id);
}

// Searches by scene and id together, as the same person may have an entry in several scenes. The
// pointer leads into the NpcModels vector, so it must not be kept across AddNpc or RemoveNpc.
NpcModelEntity* StoryProgress::FindNpc(const std::string& scene, const std::string& npc) const {
  for (NpcModelEntity& entry : progress->NpcModels)
    if (entry.SceneName == scene && entry.NpcID == npc) return &entry;
  return nullptr;
}

std::vector<NpcModelEntity> StoryProgress::GetAllNpcModelsPerScene(const std::string& scene) const {
  std::vector<NpcModelEntity> found = progress->NpcModels;
  std::erase_if(found, [&](const NpcModelEntity& entry) { return entry.SceneName != scene; });
  return found;
}

std::optional<NpcModelEntity> StoryProgress::GetNpc(const std::string& scene, const std::string& npc) const {
  const NpcModelEntity* entry = FindNpc(scene, npc);
  return entry ? std::optional(*entry) : std::nullopt;
}

void StoryProgress::AddNpc(const NpcModelEntity& entry) {
  if (!HasNpc(entry.SceneName, entry.NpcID)) return progress->NpcModels.push_back(entry);
  ZemblaLogger::LogError("Npc with id " + entry.NpcID + " is already added for scene " + entry.SceneName +
                         " reject adding");
}

// Removing somebody who is not there changes nothing and, unlike the updates, logs nothing.
void StoryProgress::RemoveNpc(const std::string& scene, const std::string& npc) {
  std::erase_if(progress->NpcModels, [&](const auto& entry) { return entry.SceneName == scene && entry.NpcID == npc; });
}

void StoryProgress::UpdateNpcPosition(const std::string& scene, const std::string& npc, Vec3 cell, FloorLevel floor,
                                      float rotation, bool clearAnimation) {
  NpcModelEntity* entry = FindNpc(scene, npc);
  if (!entry)
    return ZemblaLogger::LogError("Can't find npc to UpdateNpcPosition with id: " + npc + " and scene " + scene);
  entry->SpawnPosition = cell;
  entry->FlorLevel = floor;
  entry->SpawnRotation = rotation;
  // The animation is stored apart from the place, so a move keeps it unless the caller asks to
  // clear it.
  if (clearAnimation) entry->CustomAnimation = 0;
}

void StoryProgress::UpdateNpcCustomAnimation(const std::string& scene, const std::string& npc, int animation) {
  NpcModelEntity* entry = FindNpc(scene, npc);
  if (!entry)
    return ZemblaLogger::LogError("Can't find npc to UpdateAnimation with id: " + npc + " and scene " + scene);
  entry->CustomAnimation = animation;
}

void StoryProgress::SaveCamera(const std::string& scene, const CameraManager* camera) {
  if (!camera) return ZemblaLogger::LogError("StoryProgress :: camera is null");
  if (scene.empty()) return;
  progress->CameraPositions[scene] = camera->GetCameraPosition();
  progress->CameraZoom[scene] = camera->GetCameraOrthographicSize();
}

void StoryProgress::LoadCamera(const std::string& scene, CameraManager* camera) const {
  const Vec3* position = progress->CameraPositions.Find(scene);
  const float* size = progress->CameraZoom.Find(scene);
  // Position and zoom are needed together; with either missing, the camera stays as it is.
  if (!camera || !position || !size) return;
  camera->SetCameraPosition(*position);
  if (*size > 0) camera->SetCameraOrthographicSize(*size);  // a damaged one would show nothing
}

}  // namespace lumora
