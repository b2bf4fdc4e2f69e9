/*
 * Decides who may act on an id and remembers which behaviours of a person are switched on. An id
 * without an entry is free; a held one changes hands only as the table in MayTakeOver permits. The
 * methods for lists rest on those for one id. The behaviour records are kept apart and have no
 * influence on the locks.
 */
#include "story/missions/locks.h"

#include <algorithm>

namespace lumora {
namespace {

bool MayTakeOver(TriggeredBy source, TriggeredBy holder) {
  using enum TriggeredBy;
  // A row belongs to the holder and lists who may displace it. Mission can take over from
  // InputScenario, but DefaultBehavior cannot take over from InputBehavior. Mission's row is
  // empty, so even a second request by Mission is refused. A holder without a row makes at()
  // throw.
  static const std::map<TriggeredBy, std::vector<TriggeredBy>> lockMap = {
      {Mission, {}},
      {InputBehavior, {InputBehavior, Mission}},
      {InputScenario, {InputBehavior, Mission}},
      {DefaultScenario, {InputBehavior, Mission, InputScenario}},
      {DefaultBehavior, {InputBehavior, Mission, DefaultScenario, InputScenario}},
  };
  return std::ranges::count(lockMap.at(holder), source) > 0;
}

}  // namespace

bool LockObjectHandler::CanProcess(const std::string& id, TriggeredBy source) const {
  // Asking ObjectLocked first keeps at() from throwing for a free id.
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

// Also false for a free id, as there is nothing to erase.
bool LockObjectHandler::TryRemoveLock(const std::string& id, TriggeredBy source) {
  return CanProcess(id, source) && lockObjects.erase(id) > 0;
}

bool LockObjectHandler::CanProcess(TriggeredBy source, const Ids& ids) const {
  return std::ranges::all_of(ids, [&](const std::string& id) { return CanProcess(id, source); });
}

bool LockObjectHandler::CanChangeLock(TriggeredBy source, const Ids& ids) const {
  return std::ranges::all_of(ids, [&](const std::string& id) { return CanChangeLock(id, source); });
}

// Refusals are not reported, and some ids may change while others do not. For all or nothing, ask
// CanChangeLock for the list first.
void LockObjectHandler::TryChangeLock(TriggeredBy source, const Ids& ids) {
  for (const std::string& id : ids) TryChangeLock(id, source);
}

void LockObjectHandler::TryRemoveLock(TriggeredBy source, const Ids& ids) {
  for (const std::string& id : ids) TryRemoveLock(id, source);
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

// True for an empty list; one person without a record makes it false.
bool LockBehaviorHandler::BehaviorsActive(const std::string& behavior, const std::vector<std::string>& npcs) const {
  return std::ranges::all_of(npcs, [&](const std::string& npc) { return GetBehaviorActivity(npc, behavior); });
}

}  // namespace lumora
