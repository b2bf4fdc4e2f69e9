#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "story/missions/progress/story_profile.h"

namespace lumora {

class CameraManager;

// Reads and changes the story's part of the profile. Changes reach the disk with Save(), or when anybody else saves.
class StoryProgress {
 public:
  explicit StoryProgress(std::shared_ptr<IPlayerProfileManager> profileManager);

  void Save();  // and takes a backup
  void GetBackup() { progressBackup.CopyFrom(progress.get()); }

  // --- a running mission. What changes on its way stays beside the profile, whoever saves that; only reading here
  // tells of it. The camera is no part of this.
  void HoldChanges();  // from now on; an answer's mission belongs to the one that asks
  void KeepChanges();  // they come into the profile
  void DropChanges();  // as if they had never been
  bool HoldsChanges() const { return withHeldChanges.has_value(); }

  // --- missions and chapters. Empty ids are ignored; what is unknown answers false, 0 or the earliest time.
  const std::vector<std::string>& GetAllCompletedMissions() const { return Now().CompletedMissions; }
  void AddCompletedMissionId(const std::string& id, DateTime time, bool isAnswer = false);
  void SetAvailableMissionId(const std::string& id, DateTime time);  // only the first time counts
  bool WasEverAvailable(const std::string& id) const { return Now().MissionsFirstAvailableTime.Contains(id); }
  DateTime GetFirstAvailableTime(const std::string& id) const;
  int GetCompleteCount(const std::string& id) const;
  DateTime GetLastCompleteTime(const std::string& id) const;
  static DateTime GetDateTime(double seconds) { return DateTime::FromUnixSeconds(seconds); }

  // --- people, once for each scene. Adding one again, or updating one who is not there, is only logged.
  std::vector<NpcModelEntity> GetAllNpcModelsPerScene(const std::string& scene) const;
  bool HasNpc(const std::string& scene, const std::string& npc) const { return FindNpc(scene, npc) != nullptr; }
  void AddNpc(const NpcModelEntity& entry);
  void RemoveNpc(const std::string& scene, const std::string& npc);
  void UpdateNpcPosition(const std::string& scene, const std::string& npc, Vec3 cell, FloorLevel floor, float rotation,
                         bool clearAnimation);
  void UpdateNpcCustomAnimation(const std::string& scene, const std::string& npc, int animation);

  // --- the camera of each scene
  void SaveCamera(const std::string& scene, const CameraManager* camera);
  void LoadCamera(const std::string& scene, CameraManager* camera) const;

  // --- unused in this game
  void RestoreFromBackup();  // and saves
  static double GetUTCTime(DateTime time) { return time.UnixSeconds(); }
  std::optional<NpcModelEntity> GetNpc(const std::string& scene, const std::string& npc) const;

 private:
  using Change = std::function<void(StoryProgressPlayerProfile&)>;
  void Apply(Change change);
  void ChangeNpc(const std::string& scene, const std::string& npc, std::function<void(NpcModelEntity&)> change);
  const StoryProgressPlayerProfile& Now() const { return withHeldChanges ? *withHeldChanges : *progress; }
  const NpcModelEntity* FindNpc(const std::string& scene, const std::string& npc) const;

  const std::shared_ptr<IPlayerProfileManager> playerProfileManager;
  const std::shared_ptr<StoryProgressPlayerProfile> progress;
  StoryProgressPlayerProfile progressBackup;
  std::optional<StoryProgressPlayerProfile> withHeldChanges;
  std::vector<Change> heldChanges;
};

}  // namespace lumora
