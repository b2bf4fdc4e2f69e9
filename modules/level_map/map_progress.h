#pragma once
#include <memory>

#include "engine/services/container.h"
#include "modules/level_map/map_levels_manager.h"
#include "modules/level_map/map_regions_manager.h"

namespace lumora {

// Keeps the map in step with the levels that are won.
class MapProgress {
 public:
  void Inject(Injector& needs);

  void OnLevelCompleted(const OnLevelCompletedSignal& signal) { Record(signal.LevelConfig); }
  // Before a map opens: takes in what was won where nobody told the map, as in an older version, or right before the
  // game was killed; and opens what a newer version has put behind the last level.
  void CatchUp();

 private:
  void Record(const Level& won);
  bool IsRecorded(const Level& won) const;

  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<IRepository<BaseLevelConfigEntity>> allLevels;
  std::shared_ptr<MapLevelsManager> levels;
  std::shared_ptr<MapRegionsManager> regions;
};

}  // namespace lumora
