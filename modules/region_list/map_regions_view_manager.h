#pragma once
#include <memory>

#include "engine/services/container.h"
#include "framework/contracts/assets.h"
#include "modules/level_map/map_progress.h"
#include "modules/level_map/view/level_views_factory.h"
#include "modules/level_map/view/region_view.h"

namespace lumora {

// Shows the regions with their levels as one list: at the region that was just finished, or else where the player comes
// from, or else at the newest one.
class MapRegionsViewManager : public IMapViewManager {
 public:
  static constexpr const char* SceneName = "RegionsWithLevelsScene";

  void Inject(Injector& needs);
  void OpenMap() override;

 private:
  void Build();
  void Create(const std::shared_ptr<MapRegionConfigEntity>& region, Object& content);

  std::shared_ptr<Container> container;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ISceneManager> sceneManager;
  std::shared_ptr<IAssetsManagerAsync> assets;
  std::shared_ptr<IRepository<MapRegionConfigEntity>> regions;
  std::shared_ptr<IRepository<MapLevelConfigEntity>> levels;
  std::shared_ptr<MapProgress> progress;
  std::shared_ptr<MapRegionsManager> mapRegions;
  std::shared_ptr<MapLevelsManager> mapLevels;
  LevelViewsFactory views;
  int playedRegion = 0;  // the index of the one whose level was pressed last
};

}  // namespace lumora
