#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/describe.h"

// The older form of progress: a record for each story, in files of the storage service beside the profile. Unused in
// this game, but for the records of behaviours.
namespace lumora {

class StorageService;

struct Vector3IntForSerialisation {
  int x = 0, y = 0, z = 0;
  void Describe(Fields& fields);
  bool operator==(const Vector3IntForSerialisation&) const = default;
};

struct AvailableMissionModel {
  std::string StoryID, ChapterID, MissionID;
  void Describe(Fields& fields);
};

struct AvailableChapterModel {
  std::string StoryID;
  std::vector<std::string> ActiveChapterIDs;
  void Describe(Fields& fields);
};

struct AvailableNpcModel {
  std::string NpcID;
  Vector3IntForSerialisation SpawnPosition;
  float SpawnRotation = 0;
  int customAnimation = 0;
  void Describe(Fields& fields);
};

// Whether one behaviour is switched on for one person.
struct BehaviorInteractModel {
  std::string BehaviorID;
  bool IsActive = false;
  std::string NpcID;
  void Describe(Fields& fields);
};

// Adds the record, or switches the one for the same person and behaviour.
void PutBehaviorRecord(std::vector<BehaviorInteractModel>& records, const BehaviorInteractModel& record);
const BehaviorInteractModel* FindBehaviorRecord(const std::vector<BehaviorInteractModel>& records,
                                                const std::string& npc, const std::string& behavior);  // may be null

struct StoryProgressData {
  std::string StoryID;
  std::vector<std::string> CompletedMissions;
  std::vector<AvailableMissionModel> AvailableMissions;
  std::vector<AvailableNpcModel> AvailableNpcs;
  std::vector<BehaviorInteractModel> BehaviorActivity;

  bool StoryLoaded() const { return !CompletedMissions.empty() || !AvailableMissions.empty(); }
  bool NpcExist(const std::string& npc) const;

  // --- each tells whether it has changed something
  bool AddNpc(const AvailableNpcModel& npc);
  bool RemoveNpc(const std::string& npc);
  bool UpdateNpc(const AvailableNpcModel& npc);  // place and rotation
  bool TryToAddBehavior(const BehaviorInteractModel& record);
  bool RemoveCompletedMission(const std::string& chapter, const std::string& mission);  // from the available ones
};

class BaseProgressManager {
 public:
  explicit BaseProgressManager(std::shared_ptr<StorageService> storage) : storageService(std::move(storage)) {}

  StoryProgressData* GetStoryData(const std::string& story);  // null when there is none; holds until more are added
  void AddProgressData(const std::vector<StoryProgressData>& records);
  bool HasStories() const;
  const std::vector<StoryProgressData>& GetProgressData() const { return progressData; }

 protected:
  const std::shared_ptr<StorageService> storageService;
  std::vector<StoryProgressData> progressData;
};

// Every change saves the people of the story that it was made in.
class NpcProgressManager : public BaseProgressManager {
 public:
  using BaseProgressManager::BaseProgressManager;

  std::map<std::string, std::vector<AvailableNpcModel>> GetAllAvailableNpc() const;  // by story
  std::vector<AvailableNpcModel> GetAvailableNpc(const std::string& story) const;
  void AddNpc(const std::string& story, const std::string& npc, Vector3IntForSerialisation cell, float rotation);
  void RemoveNpc(const std::string& story, const std::string& npc);

  // --- in all stories that the person is in
  void UpdateNpcPosition(const std::string& npc, Vector3IntForSerialisation cell, float rotation);
  void UpdateNpcCustomAnimation(const std::string& npc, int animation);

 private:
  void Save(const StoryProgressData& record);
};

}  // namespace lumora
