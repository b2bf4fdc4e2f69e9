#pragma once
#include <memory>
#include <optional>

#include "engine/services/container.h"
#include "modules/level_map/map_progress.h"
#include "modules/separated_map/map_region_creator.h"
#include "modules/separated_map/map_regions_creator.h"

namespace lumora {

// Shows the list of regions, or the levels of one, whichever the player comes from.
class MapSeparatedViewManager : public IMapViewManager {
 public:
  static constexpr const char* RegionsSceneName = "RegionsSceneSeparated";
  static constexpr const char* LevelsSceneName = "RegionSceneSeparated";

  void Inject(Injector& needs);
  void OpenMap() override;
  void OpenRegions(const MapRequestSignal& = {});

 private:
  void RefreshRegion();
  bool ShowsLevels() const;
  void BuildRegions();
  void BuildLevels();

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ISceneManager> sceneManager;
  std::shared_ptr<IRepository<MapRegionConfigEntity>> regions;
  std::shared_ptr<IRepository<MapLevelConfigEntity>> levels;
  std::shared_ptr<MapProgress> progress;
  std::shared_ptr<MapRegionsManager> mapRegions;
  std::shared_ptr<MapLevelsManager> mapLevels;
  std::shared_ptr<MapRegionsCreator> regionsCreator;
  std::shared_ptr<MapRegionCreator> regionCreator;

  // What the player pressed last. The list of regions forgets the level.
  std::optional<MapLevelViewEntity> expectedLevel;
  std::optional<RegionViewEntity> regionViewEntity;
};

}  // namespace lumora
