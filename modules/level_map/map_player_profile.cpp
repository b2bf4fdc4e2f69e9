#include "modules/level_map/map_player_profile.h"

namespace lumora {

void LevelPlayerProfileEntity::Describe(Fields& fields) {
  fields("Status", Status);
  fields("LevelId", LevelId);
}

void MapLevelsPlayerProfileEntity::Describe(Fields& fields) {
  fields("LevelPlayerProfileEntities", LevelPlayerProfileEntities);
  fields("LastShownTransition", LastShownTransition);
}

void RegionPlayerProfileEntity::Describe(Fields& fields) {
  fields("RegionIndex", RegionIndex);
  fields("CompletedLevels", CompletedLevels);
  fields("RegionStatus", RegionStatus);
}

}  // namespace lumora
