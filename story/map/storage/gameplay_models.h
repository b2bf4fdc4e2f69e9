#pragma once
#include <memory>
#include <vector>

#include "story/map/objects/object_models.h"
#include "story/map/rooms/group_model.h"

namespace lumora {

// The progress of a whole map in one record, for tools. Unused in this game.
struct UserProgressModel {
  std::vector<std::shared_ptr<MapObjectProgressModel>> objectsProgress;
  std::vector<std::shared_ptr<MapGroupProgressModel>> groupsProgress;
  ObjectProgressMap objectsProgressMap;
  GroupProgressMap groupsProgressMap;

  // Fills the maps from the lists; of two with one id the later holds.
  void PrepareProgress() {
    for (const auto& progress : objectsProgress) objectsProgressMap[progress->objectId] = progress;
    for (const auto& progress : groupsProgress) groupsProgressMap[progress->groupId] = progress;
  }
};

struct GameplayModel {};

}  // namespace lumora
