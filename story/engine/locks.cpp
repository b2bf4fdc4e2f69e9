#include "story/engine/locks.h"

#include <algorithm>

namespace lumora {
namespace {

bool MayTakeOver(TriggeredBy source, TriggeredBy holder) {
  using enum TriggeredBy;
  static const std::map<TriggeredBy, std::vector<TriggeredBy>> lockMap = {
      {Mission, {}},
      {InputBehavior, {InputBehavior, Mission}},
      {InputScenario, {InputBehavior, Mission}},
      {DefaultScenario, {InputBehavior, Mission, InputScenario}},
      {DefaultBehavior, {InputBehavior, Mission, DefaultScenario, InputScenario}},
  };
  return std::ranges::count(lockMap.at(holder), source) > 0;
}

template <class Records>
auto* FindBehaviorRecord(Records& records, const std::string& npc, const std::string& behavior) {
  const auto found = std::ranges::find_if(records, [&](const BehaviorInteractModel& record) {
    return record.NpcID == npc && record.BehaviorID == behavior;
  });
  return found == records.end() ? nullptr : &*found;
}

}  // namespace

bool LockObjectHandler::CanProcess(const std::string& id, TriggeredBy source) const {
  return !ObjectLocked(id) || lockObjects.at(id) == source;
}

bool LockObjectHandler::CanChangeLock(const std::string& id, TriggeredBy source) const {
  return !ObjectLocked(id) || MayTakeOver(source, lockObjects.at(id));
}

bool LockObjectHandler::TryChangeLock(const std::string& id, TriggeredBy source) {
  if (!CanChangeLock(id, source)) return false;
  lockObjects[id] = source;
  return true;
}

bool LockObjectHandler::TryRemoveLock(const std::string& id, TriggeredBy source) {
  return CanProcess(id, source) && lockObjects.erase(id) > 0;
}

bool LockObjectHandler::CanProcess(TriggeredBy source, const Ids& ids) const {
  return std::ranges::all_of(ids, [&](const std::string& id) { return CanProcess(id, source); });
}

bool LockObjectHandler::CanChangeLock(TriggeredBy source, const Ids& ids) const {
  return std::ranges::all_of(ids, [&](const std::string& id) { return CanChangeLock(id, source); });
}

void LockObjectHandler::TryChangeLock(TriggeredBy source, const Ids& ids) {
  for (const std::string& id : ids) TryChangeLock(id, source);
}

void LockObjectHandler::TryRemoveLock(TriggeredBy source, const Ids& ids) {
  for (const std::string& id : ids) TryRemoveLock(id, source);
}

void BehaviorInteractModel::Describe(Fields& fields) {
  fields("BehaviorID", BehaviorID);
  fields("IsActive", IsActive);
  fields("NpcID", NpcID);
}

void PutBehaviorRecord(std::vector<BehaviorInteractModel>& records, const BehaviorInteractModel& record) {
  BehaviorInteractModel* known = FindBehaviorRecord(records, record.NpcID, record.BehaviorID);
  if (!known) return records.push_back(record);
  known->IsActive = record.IsActive;
}

bool LockBehaviorHandler::TryChangeBehavior(const BehaviorInteractModel& record) {
  if (!BehaviorExist(record.NpcID, record.BehaviorID)) return false;
  AddInteractedBehavior(record);
  return true;
}

bool LockBehaviorHandler::BehaviorExist(const std::string& npc, const std::string& behavior) const {
  return FindBehaviorRecord(behaviorActivity, npc, behavior) != nullptr;
}

bool LockBehaviorHandler::GetBehaviorActivity(const std::string& npc, const std::string& behavior) const {
  const BehaviorInteractModel* record = FindBehaviorRecord(behaviorActivity, npc, behavior);
  return record && record->IsActive;
}

bool LockBehaviorHandler::BehaviorsActive(const std::string& behavior, const std::vector<std::string>& npcs) const {
  return std::ranges::all_of(npcs, [&](const std::string& npc) { return GetBehaviorActivity(npc, behavior); });
}

}  // namespace lumora
