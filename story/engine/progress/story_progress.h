#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "story/engine/progress/story_profile.h"

namespace lumora {

class CameraManager;

// Reads and changes the story's part of the profile. Changes reach the disk with Save(), or when anybody else saves.
class StoryProgress {
 public:
  explicit StoryProgress(std::shared_ptr<IPlayerProfileManager> profileManager);

  void Save();  // and takes a backup
  void GetBackup() { progressBackup.CopyFrom(progress.get()); }
  void RestoreFromBackup();  // and saves

  // --- missions and chapters. Empty ids are ignored; what is unknown answers false, 0 or the earliest time.
  const std::vector<std::string>& GetAllCompletedMissions() const { return progress->CompletedMissions; }
  void AddCompletedMissionId(const std::string& id, DateTime time);
  void SetAvailableMissionId(const std::string& id, DateTime time);  // only the first time counts
  bool WasEverAvailable(const std::string& id) const { return progress->MissionsFirstAvailableTime.Contains(id); }
  DateTime GetFirstAvailableTime(const std::string& id) const;
  int GetCompleteCount(const std::string& id) const;
  DateTime GetLastCompleteTime(const std::string& id) const;
  static double GetUTCTime(DateTime time) { return time.UnixSeconds(); }
  static DateTime GetDateTime(double seconds) { return DateTime::FromUnixSeconds(seconds); }

  // --- people, once for each scene. Adding one again, or updating one who is not there, is only logged.
  std::vector<NpcModelEntity> GetAllNpcModelsPerScene(const std::string& scene) const;
  std::optional<NpcModelEntity> GetNpc(const std::string& scene, const std::string& npc) const;
  bool HasNpc(const std::string& scene, const std::string& npc) const { return FindNpc(scene, npc) != nullptr; }
  void AddNpc(const NpcModelEntity& entry);
  void RemoveNpc(const std::string& scene, const std::string& npc);
  void UpdateNpcPosition(const std::string& scene, const std::string& npc, Vec3 cell, FloorLevel floor, float rotation,
                         bool clearAnimation);
  void UpdateNpcCustomAnimation(const std::string& scene, const std::string& npc, int animation);

  // --- the camera of each scene
  void SaveCamera(const std::string& scene, const CameraManager* camera);
  void LoadCamera(const std::string& scene, CameraManager* camera) const;

 private:
  NpcModelEntity* FindNpc(const std::string& scene, const std::string& npc) const;

  const std::shared_ptr<IPlayerProfileManager> playerProfileManager;
  const std::shared_ptr<StoryProgressPlayerProfile> progress;
  StoryProgressPlayerProfile progressBackup;
};

}  // namespace lumora
