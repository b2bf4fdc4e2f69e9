/*
 * Converts between the profile's flat list of locked rooms and the progress models that the map
 * works with.
 */
#include "story/map/rooms/group_profile.h"

#include "story/map/rooms/map_group.h"

namespace lumora {

void GroupEntity::Describe(Fields& fields) {
  fields("GroupId", GroupId);
  fields("IsFaded", IsFaded);
}

GroupProgressMap GroupProgressPlayerProfile::ProgressGroups() const {
  GroupProgressMap models;
  for (const auto& [id, isFaded] : groupEntities) models[id] = std::make_shared<MapGroupProgressModel>(id, isFaded);
  return models;
}

void GroupProgressPlayerProfile::SetGroupsObjects(const std::vector<MapGroup*>& groups) {
  for (const MapGroup* group : groups) {
    const auto& progress = group->ProgressModel;
    // A room without usable progress is entered under its own id as unlocked.
    const GroupEntity entry = progress && !progress->groupId.empty()
                                  ? GroupEntity{progress->groupId, progress->IsFaded()}
                                  : GroupEntity{group->model.id, false};
    // The old entry goes first, so a room saved repeatedly keeps one entry, now at the end.
    std::erase_if(groupEntities, [&](const GroupEntity& old) { return old.GroupId == entry.GroupId; });
    groupEntities.push_back(entry);
  }
}

}  // namespace lumora
