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
  for (const Level& level : allLevels->GetAll())
    if (levelManager->WasCompletedBefore(level) && !IsRecorded(level)) Record(level);
  // A configuration without the level before it would leave it locked for ever.
  if (const Level current = levelManager->GetCurrentLevel()) levels->Unlock(current->levelId);
}

bool MapProgress::IsRecorded(const Level& won) const {
  const Level next = levelManager->GetNextLevel(won);
  return levels->StatusOf(won->levelId) == LevelStatus::Passed && !regions->IsMissing(won->levelId) &&
         !(next && levels->StatusOf(next->levelId) == LevelStatus::Locked);
}

}  // namespace lumora
