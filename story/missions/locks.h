#pragma once
#include <map>
#include <string>
#include <vector>

#include "story/map/storage/story_records.h"
#include "story/missions/actions/action_model.h"

namespace lumora {

// Which source of actions holds which person or object of the story. One that nobody holds is free for all.
// Unused in this game.
class LockObjectHandler {
 public:
  using Ids = std::vector<std::string>;

  bool ObjectLocked(const std::string& id) const { return lockObjects.contains(id); }
  bool CanProcess(const std::string& id, TriggeredBy source) const;     // it is free, or held by this source
  bool CanChangeLock(const std::string& id, TriggeredBy source) const;  // it is free, or its holder must give way
  bool TryChangeLock(const std::string& id, TriggeredBy source);
  bool TryRemoveLock(const std::string& id, TriggeredBy source);  // only its holder can
  void RemoveLock(const std::string& id) { lockObjects.erase(id); }
  void Clear() { lockObjects.clear(); }

  // --- the questions hold for all; the changes are made for each that allows it
  bool CanProcess(TriggeredBy source, const Ids& ids) const;
  bool CanChangeLock(TriggeredBy source, const Ids& ids) const;
  void TryChangeLock(TriggeredBy source, const Ids& ids);
  void TryRemoveLock(TriggeredBy source, const Ids& ids);

 private:
  std::map<std::string, TriggeredBy> lockObjects;
};

// A pair without a record is switched off.
class LockBehaviorHandler {
 public:
  void AddInteractedBehavior(const BehaviorInteractModel& record) { PutBehaviorRecord(behaviorActivity, record); }
  bool TryChangeBehavior(const BehaviorInteractModel& record);  // false when there is none to change
  bool BehaviorExist(const std::string& npc, const std::string& behavior) const;
  bool GetBehaviorActivity(const std::string& npc, const std::string& behavior) const;
  bool BehaviorsActive(const std::string& behavior, const std::vector<std::string>& npcs) const;  // for all

 private:
  std::vector<BehaviorInteractModel> behaviorActivity;
};

// Both begin empty with every map scene; nothing of them is saved.
class LockManager {
 public:
  LockObjectHandler& GetLockObjectHandler() { return lockObjectHandler; }
  LockBehaviorHandler& GetLockBehaviorHandler() { return lockBehaviorHandler; }

 private:
  LockObjectHandler lockObjectHandler;
  LockBehaviorHandler lockBehaviorHandler;
};

}  // namespace lumora
