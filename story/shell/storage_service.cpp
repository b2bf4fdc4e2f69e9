/*
 * Passes the progress of groups and objects between a map scene and the player's profile. Each
 * save first changes the profile's record and then calls Save.
 */
#include "story/shell/storage_service.h"

#include "engine/objects/world.h"
#include "story/objects/object_profile.h"
#include "story/world/rooms/group_profile.h"

namespace lumora {

void StorageService::SaveCurrentGroupProgressData(const std::vector<MapGroup*>& groups) {
  if (!profile) return;
  profile->GetOrEmpty<GroupProgressPlayerProfile>()->SetGroupsObjects(groups);
  profile->Save();
}

void StorageService::SaveCurrentObjectProgressData(const std::vector<UpgradableMapObject*>& objects) {
  if (!profile) return;
  // Filed under the active scene's name, which LoadProgressObjectData looks up again, so save
  // before another scene becomes active.
  profile->GetOrEmpty<MapObjectProgressPlayerProfile>()->SetMapObjects(world.ActiveScene().name, objects);
  profile->Save();
}

GroupProgressMap StorageService::LoadProgressGroupData() const {
  return profile ? profile->GetOrEmpty<GroupProgressPlayerProfile>()->ProgressGroups() : GroupProgressMap();
}

ObjectProgressMap StorageService::LoadProgressObjectData() const {
  if (!profile) return {};
  return profile->GetOrEmpty<MapObjectProgressPlayerProfile>()->GetProgressModels(world.ActiveScene().name);
}

}  // namespace lumora
