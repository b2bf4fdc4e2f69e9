#include "story/map/storage/story_records.h"

#include <algorithm>

#include "story/map/storage/storage_service.h"

namespace lumora {

void Vector3IntForSerialisation::Describe(Fields& fields) {
  fields("x", x);
  fields("y", y);
  fields("z", z);
}

void AvailableMissionModel::Describe(Fields& fields) {
  fields("StoryID", StoryID);
  fields("ChapterID", ChapterID);
  fields("MissionID", MissionID);
}

void AvailableChapterModel::Describe(Fields& fields) {
  fields("StoryID", StoryID);
  fields("ActiveChapterIDs", ActiveChapterIDs);
}

void AvailableNpcModel::Describe(Fields& fields) {
  fields("NpcID", NpcID);
  fields("SpawnPosition", SpawnPosition);
  fields("SpawnRotation", SpawnRotation);
  fields("customAnimation", customAnimation);
}

void BehaviorInteractModel::Describe(Fields& fields) {
  fields("BehaviorID", BehaviorID);
  fields("IsActive", IsActive);
  fields("NpcID", NpcID);
}

const BehaviorInteractModel* FindBehaviorRecord(const std::vector<BehaviorInteractModel>& records,
                                                const std::string& npc, const std::string& behavior) {
  const auto found = std::ranges::find_if(records, [&](const BehaviorInteractModel& record) {
    return record.NpcID == npc && record.BehaviorID == behavior;
  });
  return found == records.end() ? nullptr : &*found;
}

void PutBehaviorRecord(std::vector<BehaviorInteractModel>& records, const BehaviorInteractModel& record) {
  const BehaviorInteractModel* known = FindBehaviorRecord(records, record.NpcID, record.BehaviorID);
  if (!known) return records.push_back(record);
  records[known - records.data()].IsActive = record.IsActive;
}

bool StoryProgressData::NpcExist(const std::string& npc) const {
  return std::ranges::count(AvailableNpcs, npc, &AvailableNpcModel::NpcID) > 0;
}

bool StoryProgressData::AddNpc(const AvailableNpcModel& npc) {
  if (NpcExist(npc.NpcID)) return false;
  AvailableNpcs.push_back(npc);
  return true;
}

bool StoryProgressData::RemoveNpc(const std::string& npc) {
  return std::erase_if(AvailableNpcs, [&](const AvailableNpcModel& model) { return model.NpcID == npc; }) > 0;
}

bool StoryProgressData::UpdateNpc(const AvailableNpcModel& npc) {
  const auto known = std::ranges::find(AvailableNpcs, npc.NpcID, &AvailableNpcModel::NpcID);
  if (known == AvailableNpcs.end()) return false;
  known->SpawnPosition = npc.SpawnPosition;
  known->SpawnRotation = npc.SpawnRotation;
  return true;
}

bool StoryProgressData::TryToAddBehavior(const BehaviorInteractModel& record) {
  PutBehaviorRecord(BehaviorActivity, record);
  return true;
}

bool StoryProgressData::RemoveCompletedMission(const std::string& chapter, const std::string& mission) {
  const auto found = std::ranges::find_if(
      AvailableMissions, [&](const auto& model) { return model.ChapterID == chapter && model.MissionID == mission; });
  if (found == AvailableMissions.end()) return false;
  AvailableMissions.erase(found);
  return true;
}

StoryProgressData* BaseProgressManager::GetStoryData(const std::string& story) {
  const auto found = std::ranges::find(progressData, story, &StoryProgressData::StoryID);
  return found == progressData.end() ? nullptr : &*found;
}

void BaseProgressManager::AddProgressData(const std::vector<StoryProgressData>& records) {
  progressData.insert(progressData.end(), records.begin(), records.end());
}

bool BaseProgressManager::HasStories() const {
  return std::ranges::any_of(progressData, &StoryProgressData::StoryLoaded);
}

std::map<std::string, std::vector<AvailableNpcModel>> NpcProgressManager::GetAllAvailableNpc() const {
  std::map<std::string, std::vector<AvailableNpcModel>> all;
  for (const StoryProgressData& record : progressData) all[record.StoryID] = record.AvailableNpcs;
  return all;
}

std::vector<AvailableNpcModel> NpcProgressManager::GetAvailableNpc(const std::string& story) const {
  std::vector<AvailableNpcModel> found;
  for (const StoryProgressData& record : progressData)
    if (record.StoryID == story) found.insert(found.end(), record.AvailableNpcs.begin(), record.AvailableNpcs.end());
  return found;
}

void NpcProgressManager::AddNpc(const std::string& story, const std::string& npc, Vector3IntForSerialisation cell,
                                float rotation) {
  if (StoryProgressData* record = GetStoryData(story); record && record->AddNpc({npc, cell, rotation})) Save(*record);
}

void NpcProgressManager::RemoveNpc(const std::string& story, const std::string& npc) {
  if (StoryProgressData* record = GetStoryData(story); record && record->RemoveNpc(npc)) Save(*record);
}

void NpcProgressManager::UpdateNpcPosition(const std::string& npc, Vector3IntForSerialisation cell, float rotation) {
  for (StoryProgressData& record : progressData)
    if (record.UpdateNpc({npc, cell, rotation})) Save(record);
}

void NpcProgressManager::UpdateNpcCustomAnimation(const std::string& npc, int animation) {
  for (StoryProgressData& record : progressData) {
    for (AvailableNpcModel& model : record.AvailableNpcs) {
      if (model.NpcID != npc) continue;
      model.customAnimation = animation;
      Save(record);
    }
  }
}

void NpcProgressManager::Save(const StoryProgressData& record) {
  storageService->SaveCurrentNpcs(record.StoryID, record.AvailableNpcs);
}

}  // namespace lumora
