#include "modules/level_map/map_levels_manager.h"

#include <algorithm>

#include "base/zembla_logger.h"

namespace lumora {
namespace {

LevelPlayerProfileEntity* Find(MapLevelsPlayerProfileEntity& saved, const LevelId& level) {
  const auto found = std::ranges::find(saved.LevelPlayerProfileEntities, level, &LevelPlayerProfileEntity::LevelId);
  return found == saved.LevelPlayerProfileEntities.end() ? nullptr : &*found;
}

void SetStatus(MapLevelsPlayerProfileEntity& saved, const LevelId& level, LevelStatus status) {
  if (LevelPlayerProfileEntity* const known = Find(saved, level)) {
    known->Status = status;
  } else {
    saved.LevelPlayerProfileEntities.push_back({status, level});
  }
}

}  // namespace

void MapLevelsManager::Inject(Injector& needs) {
  needs(profileManager);
  needs(levels);
  CheckLevels();
}

void MapLevelsManager::CheckLevels() {
  const auto saved = profileManager->GetOrEmpty<MapLevelsPlayerProfileEntity>();
  if (!saved->LevelPlayerProfileEntities.empty()) return;
  const Level first = levels->Get();
  if (!first) return ZemblaLogger::LogError("Levels not found in levels repository");
  SetStatus(*saved, first->levelId, LevelStatus::Active);
  profileManager->Save();
}

void MapLevelsManager::OnLevelCompletedHandler(const Level& completedLevel, const Level& nextLevel) {
  if (completedLevel->LevelType != LevelType::Default) return;
  const auto saved = profileManager->GetOrEmpty<MapLevelsPlayerProfileEntity>();
  SetStatus(*saved, completedLevel->levelId, LevelStatus::Passed);
  if (nextLevel && StatusOf(nextLevel->levelId) != LevelStatus::Passed)
    SetStatus(*saved, nextLevel->levelId, LevelStatus::JustUnlocked);
  profileManager->Save();
}

void MapLevelsManager::Unlock(const LevelId& level) {
  if (StatusOf(level) != LevelStatus::Locked) return;
  SetStatus(*profileManager->GetOrEmpty<MapLevelsPlayerProfileEntity>(), level, LevelStatus::JustUnlocked);
  profileManager->Save();
}

LevelStatus MapLevelsManager::StatusOf(const LevelId& level) const {
  const auto* const known = Find(*profileManager->GetOrEmpty<MapLevelsPlayerProfileEntity>(), level);
  return known ? known->Status : LevelStatus::Locked;
}

Level MapLevelsManager::Playable(const LevelId& level) const {
  return levels->Get([&](const BaseLevelConfigEntity& any) { return any.levelId == level; });
}

}  // namespace lumora
