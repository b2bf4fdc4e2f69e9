#include "modules/level_map/map_progress.h"

namespace lumora {

void MapProgress::Inject(Injector& needs) {
  needs(levelManager);
  needs(allLevels);
  needs(levels);
  needs(regions);
}

void MapProgress::Record(const Level& won) {
  if (!won) return;
  levels->OnLevelCompletedHandler(won, levelManager->GetNextLevel(won));
  regions->OnLevelCompletedHandler(won);
}

void MapProgress::CatchUp() {
  for (const Level& level : allLevels->GetAll()) {
    const LevelId& id = level->levelId;
    if (!levelManager->WasCompletedBefore(level)) continue;
    if (levels->StatusOf(id) != LevelStatus::Passed || regions->IsMissing(id)) Record(level);
  }
}

}  // namespace lumora
