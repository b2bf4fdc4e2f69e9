#pragma once
#include <memory>

#include "engine/services/container.h"
#include "modules/level_map/map_configuration.h"
#include "modules/level_map/map_levels_manager.h"

namespace lumora {

// How each region stands, and which of its levels are done. A new manager opens a new player's first region.
class MapRegionsManager {
 public:
  void Inject(Injector& needs);

  std::shared_ptr<MapRegionConfigEntity> CheckRegionsPlayerProfile();  // the region that it has opened, or null
  void OnLevelCompletedHandler(const Level& levelConfigEntity);
  // Those without a status that hold an unlocked level, and completed ones that have got a new one to play.
  void UnlockReachedRegions(const MapLevelsManager& levels);

  RegionStatus StatusOf(int region) const;
  void SetStatus(int region, RegionStatus status);
  bool IsMissing(const LevelId& completed) const;  // from the done levels of a region that holds it

 private:
  std::shared_ptr<IRepository<MapRegionConfigEntity>> regions;
  std::shared_ptr<IPlayerProfileManager> profileManager;
};

}  // namespace lumora
