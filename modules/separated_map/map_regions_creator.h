#pragma once
#include <memory>

#include "engine/services/container.h"
#include "framework/contracts/assets.h"
#include "modules/level_map/view/holders.h"

namespace lumora {

// Builds the list of regions, from its bundle as it needs it.
class MapRegionsCreator {
 public:
  void Inject(Injector& needs);
  RegionView& Create(const std::shared_ptr<MapRegionConfigEntity>& region);  // they come in their order
  void ScrollTo(int playedRegion) const;

 private:
  void OpenList();
  RegionHolderView& HolderFor(int index);
  Object& Add(const std::string& templateName, Object& parent) const;

  std::shared_ptr<Container> container;
  std::shared_ptr<IAssetsManagerSync> assets;
  std::shared_ptr<MapRegionsManager> progress;
  Ref<Object> list, content;  // go with their scene
  std::vector<Ref<RegionHolderView>> holders;
};

}  // namespace lumora
