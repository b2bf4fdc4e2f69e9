#pragma once
#include <memory>
#include <vector>

#include "engine/services/container.h"
#include "framework/contracts/assets.h"
#include "modules/level_map/view/holders.h"
#include "modules/level_map/view/level_views_factory.h"

namespace lumora {

// Builds the levels of one region.
class MapRegionCreator {
 public:
  void Inject(Injector& needs);
  std::vector<LevelView*> Create(const std::vector<std::shared_ptr<MapLevelConfigEntity>>& levels);

 private:
  Object& Add(const std::string& templateName, Object& parent) const;
  LevelView* Create(const std::shared_ptr<MapLevelConfigEntity>& level);
  void Show(Object& island) const;

  std::shared_ptr<Container> container;
  std::shared_ptr<IAssetsManagerSync> assets;
  LevelViewsFactory views;
  Ref<LevelsContainer> places;  // goes with its scene
};

}  // namespace lumora
