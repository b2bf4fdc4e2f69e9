#include "modules/level_map/map_regions_manager.h"

#include <algorithm>

#include "base/text.h"
#include "base/zembla_logger.h"

namespace lumora {
namespace {

RegionPlayerProfileEntity* Find(RegionPlayerProfile& saved, int region) {
  const auto found = std::ranges::find(saved.Regions, region, &RegionPlayerProfileEntity::RegionIndex);
  return found == saved.Regions.end() ? nullptr : &*found;
}

bool IsDone(const RegionPlayerProfileEntity& saved, const LevelId& level) {
  return saved.CompletedLevels && std::ranges::count(*saved.CompletedLevels, level) > 0;
}

}  // namespace

void MapRegionsManager::Inject(Injector& needs) {
  needs(regions);
  needs(profileManager);
  CheckRegionsPlayerProfile();
}

std::shared_ptr<MapRegionConfigEntity> MapRegionsManager::CheckRegionsPlayerProfile() {
  const auto saved = profileManager->GetOrEmpty<RegionPlayerProfile>();
  const auto all = regions->GetAll();
  if (all.empty()) return ZemblaLogger::LogError("Regions not found in regions repository"), nullptr;
  if (!saved->Regions.empty()) return nullptr;
  const auto first = *std::ranges::min_element(all, {}, [](const auto& region) { return region->Index; });
  saved->Regions.push_back({.RegionIndex = first->Index, .RegionStatus = RegionStatus::Open});
  profileManager->Save();
  return first;
}

void MapRegionsManager::OnLevelCompletedHandler(const Level& levelConfigEntity) {
  if (levelConfigEntity->LevelType != LevelType::Default) return;
  const LevelId& level = levelConfigEntity->levelId;
  const auto holders = regions->GetAll([&](const MapRegionConfigEntity& region) { return region.Holds(level); });
  if (holders.empty()) return ZemblaLogger::LogError("Not found regions with level {0}", {std::to_string(level.Index)});
  if (holders.size() > 1) {
    std::vector<std::string> indexes;
    for (const auto& region : holders) indexes.push_back(std::to_string(region->Index));
    ZemblaLogger::LogError("Found more then one region with level id = {0} regions indexes = {1}",
                           {std::to_string(level.Index), Join(indexes, "/")});
  }
  const auto saved = profileManager->GetOrEmpty<RegionPlayerProfile>();
  for (const auto& region : holders) {
    if (!Find(*saved, region->Index)) saved->Regions.push_back({.RegionIndex = region->Index});
    RegionPlayerProfileEntity& known = *Find(*saved, region->Index);
    if (IsDone(known, level)) continue;
    if (!known.CompletedLevels) known.CompletedLevels.emplace();
    known.CompletedLevels->push_back(level);
    // Counting them would be wrong once the configuration has moved levels to other regions.
    if (std::ranges::all_of(region->LevelIds, [&](const LevelId& own) { return IsDone(known, own); }))
      known.RegionStatus = RegionStatus::JustCompleted;
  }
  profileManager->Save();
}

void MapRegionsManager::UnlockReachedRegions(const MapLevelsManager& levels) {
  const auto isToPlay = [&](const LevelId& level) {
    const LevelStatus status = levels.StatusOf(level);
    return status == LevelStatus::Active || status == LevelStatus::JustUnlocked;
  };
  const auto isUnlocked = [&](const LevelId& level) {
    return isToPlay(level) || levels.StatusOf(level) == LevelStatus::Passed;
  };
  for (const auto& region : regions->GetAll()) {
    const RegionStatus status = StatusOf(region->Index);
    if ((status == RegionStatus::None && std::ranges::any_of(region->LevelIds, isUnlocked)) ||
        (status == RegionStatus::Completed && std::ranges::any_of(region->LevelIds, isToPlay)))
      SetStatus(region->Index, RegionStatus::JustUnlocked);
  }
}

RegionStatus MapRegionsManager::StatusOf(int region) const {
  const auto* const known = Find(*profileManager->GetOrEmpty<RegionPlayerProfile>(), region);
  return known ? known->RegionStatus : RegionStatus::None;
}

void MapRegionsManager::SetStatus(int region, RegionStatus status) {
  const auto saved = profileManager->GetOrEmpty<RegionPlayerProfile>();
  if (!Find(*saved, region)) saved->Regions.push_back({.RegionIndex = region});
  Find(*saved, region)->RegionStatus = status;
  profileManager->Save();
}

bool MapRegionsManager::IsMissing(const LevelId& completed) const {
  const auto saved = profileManager->GetOrEmpty<RegionPlayerProfile>();
  return std::ranges::any_of(regions->GetAll(), [&](const auto& region) {
    const auto* const known = Find(*saved, region->Index);
    return region->Holds(completed) && !(known && IsDone(*known, completed));
  });
}

}  // namespace lumora
