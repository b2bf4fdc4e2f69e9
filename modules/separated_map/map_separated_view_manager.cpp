#include "modules/separated_map/map_separated_view_manager.h"

#include "base/log.h"
#include "engine/objects/scenes.h"

namespace lumora {

void MapSeparatedViewManager::Inject(Injector& needs) {
  needs(signalBus);
  needs(sceneManager);
  needs(regions);
  needs(levels);
  needs(progress);
  needs(mapRegions);
  needs(mapLevels);
  needs(regionsCreator);
  needs(regionCreator);
}

void MapSeparatedViewManager::OpenMap() {
  progress->CatchUp();
  mapRegions->UnlockReachedRegions(*mapLevels);
  RefreshRegion();
  if (!ShowsLevels()) return OpenRegions();
  sceneManager->Load(LevelsSceneName, LoadMode::Single, [this] { BuildLevels(); });
}

void MapSeparatedViewManager::OpenRegions(const MapRequestSignal&) {
  sceneManager->Load(RegionsSceneName, LoadMode::Single, [this] { BuildRegions(); });
}

// A new configuration may have come with the loading screen. There the region may have other levels, or be gone.
void MapSeparatedViewManager::RefreshRegion() {
  if (!regionViewEntity) return;
  auto& region = regionViewEntity->MapRegionConfigEntity;
  region = regions->Get([index = region->Index](const auto& any) { return any.Index == index; });
  if (!region) regionViewEntity.reset();
}

// A region that was just finished celebrates in the list.
bool MapSeparatedViewManager::ShowsLevels() const {
  if (!regionViewEntity) return false;
  if (!expectedLevel) return true;
  const LevelStatus level = mapLevels->StatusOf(expectedLevel->LevelConfigEntity->BaseLevelConfigEntity.levelId);
  const RegionStatus region = mapRegions->StatusOf(regionViewEntity->MapRegionConfigEntity->Index);
  return level != LevelStatus::Passed || region != RegionStatus::JustCompleted;
}

void MapSeparatedViewManager::BuildRegions() {
  signalBus->Fire(OnRegionsEnteredSignal{});
  for (const auto& region : InOrder(regions->GetAll()))
    log::Guarded([&] {
      RegionView& view = regionsCreator->Create(region);
      view.Keep(view.Clicked.On([this](const RegionViewEntity& pressed) { regionViewEntity = pressed; }));
    });
  regionsCreator->ScrollTo(regionViewEntity ? regionViewEntity->MapRegionConfigEntity->Index : 0);
  expectedLevel.reset();
}

void MapSeparatedViewManager::BuildLevels() {
  signalBus->Fire(OnLevelsEnteredSignal{});
  const auto ofRegion = levels->GetAll([this](const MapLevelConfigEntity& level) {
    return regionViewEntity->MapRegionConfigEntity->Holds(level.BaseLevelConfigEntity.levelId);
  });
  for (LevelView* const view : regionCreator->Create(ofRegion))
    view->Keep(view->Clicked.On([this](const MapLevelViewEntity& pressed) { expectedLevel = pressed; }));
}

}  // namespace lumora
