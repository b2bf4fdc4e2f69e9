#pragma once
#include <vector>

#include "story/objects/object_models.h"
#include "story/world/rooms/group_model.h"

namespace lumora {

class IPlayerProfileManager;
class MapGroup;
class UpgradableMapObject;
class World;

// Where a map scene keeps what it stores.
class StorageService {
 public:
  StorageService(World& world, std::shared_ptr<IPlayerProfileManager> profile)
      : world(world), profile(std::move(profile)) {}

  // --- in the player's profile; without one nothing is saved and nothing found. Objects are those of the active scene.
  void SaveCurrentGroupProgressData(const std::vector<MapGroup*>& groups);
  void SaveCurrentObjectProgressData(const std::vector<UpgradableMapObject*>& objects);
  GroupProgressMap LoadProgressGroupData() const;
  ObjectProgressMap LoadProgressObjectData() const;

 private:
  World& world;
  const std::shared_ptr<IPlayerProfileManager> profile;
};

}  // namespace lumora
