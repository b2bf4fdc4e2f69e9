#pragma once
#include <memory>

#include "engine/services/container.h"
#include "modules/level_map/map_player_profile.h"

namespace lumora {

// How each level stands on the map. A new manager opens a new player's first level.
class MapLevelsManager {
 public:
  void Inject(Injector& needs);

  void CheckLevels();
  void OnLevelCompletedHandler(const Level& completedLevel, const Level& nextLevel);  // the latter may be missing
  void Unlock(const LevelId& level);                                                  // one that is locked

  LevelStatus StatusOf(const LevelId& level) const;
  Level Playable(const LevelId& level) const;  // with all that it takes to play it; null when there is none

 private:
  std::shared_ptr<IPlayerProfileManager> profileManager;
  std::shared_ptr<IRepository<BaseLevelConfigEntity>> levels;
};

}  // namespace lumora
