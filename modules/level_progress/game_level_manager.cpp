#include "modules/level_progress/game_level_manager.h"

#include <algorithm>
#include <ranges>

#include "framework/profile/claim.h"
#include "framework/progress/complete_level.h"

namespace lumora {

// --- what is saved

void GameFieldPlayerProfileEntity::LevelCollection::Describe(Fields& fields) {
  fields("Context", Context);
  fields("Indexes", Indexes);
}

std::vector<LevelId> GameFieldPlayerProfileEntity::GetCompletedLevels(std::string context) const {
  if (context.empty()) context = LevelId::CONTEXT_MAIN;
  std::vector<LevelId> levels;
  const auto found = std::ranges::find(CompletedLevels, context, &LevelCollection::Context);
  if (found != CompletedLevels.end())
    for (const int index : found->Indexes) levels.push_back({index, context});
  return levels;
}

void GameFieldPlayerProfileEntity::AddCompletedLevel(LevelId level) {
  if (level.Context.empty()) level.Context = LevelId::CONTEXT_MAIN;
  auto found = std::ranges::find(CompletedLevels, level.Context, &LevelCollection::Context);
  if (found == CompletedLevels.end()) found = CompletedLevels.insert(found, {level.Context, {}});
  if (std::ranges::find(found->Indexes, level.Index) == found->Indexes.end()) found->Indexes.push_back(level.Index);
}

bool GameFieldPlayerProfile::IsFurtherThan(const BasePlayerProfile& other) const {
  const auto& theirs = dynamic_cast<const GameFieldPlayerProfile&>(other);
  const auto count = [](const GameFieldPlayerProfile& copy) {
    return copy.GameFieldPlayerProfileEntity.GetCompletedLevels(LevelId::CONTEXT_MAIN).size();
  };
  return count(*this) > count(theirs);
}

bool GameFieldPlayerProfile::Counts(const std::string& index) const {
  return std::ranges::any_of(GameFieldPlayerProfileEntity.GetCompletedLevels(LevelId::CONTEXT_MAIN),
                             [&](const LevelId& level) { return std::to_string(level.Index) == index; });
}

// --- all levels

void GameLevelManager::Inject(Injector& needs) {
  needs(levelConfigRepository);
  needs(playerProfileManager);
  needs(rewardManager);
  needs(seedManager);
  needs(signalBus);
}

void GameLevelManager::UpdateOrderedLevelCache() {
  std::vector<Level> levels = levelConfigRepository->GetAll();
  if (levels == configuredLevels) return;
  orderedLevelsCache = configuredLevels = std::move(levels);
  std::ranges::stable_sort(orderedLevelsCache, [](const Level& a, const Level& b) { return a->levelId < b->levelId; });
}

const std::vector<Level>& GameLevelManager::GetAllOrderedLevels() {
  UpdateOrderedLevelCache();
  return orderedLevelsCache;
}

Level GameLevelManager::Find(const LevelId& id) {
  return levelConfigRepository->Get([&](const BaseLevelConfigEntity& level) { return level.levelId == id; });
}

// --- the player's way through them

std::vector<LevelId> GameLevelManager::CompletedLevels() {
  const auto profile = playerProfileManager->GetOrEmpty<GameFieldPlayerProfile>();
  return profile->GameFieldPlayerProfileEntity.GetCompletedLevels(LevelId::CONTEXT_MAIN);
}

bool GameLevelManager::IsCompleted(const LevelId& id) {
  const auto completed = CompletedLevels();
  return std::ranges::find(completed, id) != completed.end();
}

bool GameLevelManager::WasCompletedBefore(const Level& level) { return level && IsCompleted(level->levelId); }

Level GameLevelManager::NextAfter(const LevelId& id) { return Find({id.Index + 1, id.Context}); }

Level GameLevelManager::GetNextLevel(const Level& level) { return level ? NextAfter(level->levelId) : nullptr; }

Level GameLevelManager::GetCurrentLevel() {
  const auto completed = CompletedLevels();
  for (const LevelId& won : completed | std::views::reverse) {
    if (const Level next = NextAfter(won)) return next;
    if (const Level last = Find(won)) return last;  // else it has gone since it was won
  }
  const auto& levels = GetAllOrderedLevels();
  return levels.empty() ? nullptr : levels.front();
}

int GameLevelManager::GetCurrentLevelIndex() {
  const Level current = GetCurrentLevel();
  if (!current) return 0;
  const auto& levels = GetAllOrderedLevels();
  const auto found = std::ranges::find(levels, current->levelId, &BaseLevelConfigEntity::levelId);
  return found == levels.end() ? 0 : static_cast<int>(found - levels.begin()) + 1;
}

void GameLevelManager::CompleteLevel(const Level& completed) {
  const Level level = completed ? Find(completed->levelId) : nullptr;
  if (level && !IsCompleted(level->levelId)) {
    const ClaimOf<GameFieldPlayerProfile> claim(std::to_string(level->levelId.Index));
    PayForLevel(*level, *rewardManager, *seedManager, *signalBus);
    const auto profile = playerProfileManager->GetOrEmpty<GameFieldPlayerProfile>();
    profile->GameFieldPlayerProfileEntity.AddCompletedLevel(level->levelId);
  }
  playerProfileManager->Save();
}

}  // namespace lumora
