#pragma once
#include <memory>

#include "engine/services/container.h"
#include "modules/level_map/map_progress.h"
#include "modules/level_map/view/holders.h"
#include "modules/level_map/view/level_views_factory.h"

namespace lumora {

// Puts the levels into their places on the whole map.
class MapLevelsViewManager {
 public:
  void Inject(Injector& needs);
  void Create(const std::shared_ptr<MapLevelConfigEntity>& level);

 private:
  std::shared_ptr<Container> container;
  LevelViewsFactory views;
  Ref<LevelsContainer> levels;  // goes with its scene
};

// And the regions.
class WholeMapRegionsViewManager {
 public:
  void Inject(Injector& needs);
  void Create(const std::shared_ptr<MapRegionConfigEntity>& region);

 private:
  std::shared_ptr<Container> container;
  std::shared_ptr<MapRegionsManager> progress;
  Ref<RegionsContainer> regions;
};

// Shows all regions with their levels as one large map.
class MapViewManager : public IMapViewManager {
 public:
  static constexpr const char* SceneName = "MapScene";

  void Inject(Injector& needs);
  void OpenMap() override;

 private:
  void Build();

  std::shared_ptr<Container> container;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ISceneManager> sceneManager;
  std::shared_ptr<MapProgress> progress;
  std::shared_ptr<MapLevelsManager> mapLevels;
  std::shared_ptr<IRepository<MapConfigEntity>> maps;
  std::shared_ptr<IRepository<MapLevelConfigEntity>> levels;
  std::shared_ptr<IRepository<MapRegionConfigEntity>> regions;
  std::shared_ptr<MapLevelsViewManager> levelsView;
  std::shared_ptr<WholeMapRegionsViewManager> regionsView;
};

}  // namespace lumora
