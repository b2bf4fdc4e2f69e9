#include "modules/region_list/map_regions_view_manager.h"

#include "base/log.h"
#include "engine/objects/scenes.h"
#include "engine/objects/world.h"
#include "framework/commands/add_built_in_objects_to_pool_command.h"

namespace lumora {

void MapRegionsViewManager::Inject(Injector& needs) {
  needs(container);
  needs(signalBus);
  needs(sceneManager);
  needs(assets);
  needs(regions);
  needs(levels);
  needs(progress);
  needs(mapRegions);
  needs(mapLevels);
  views.Inject(needs);
}

void MapRegionsViewManager::OpenMap() {
  progress->CatchUp();
  mapRegions->UnlockReachedRegions(*mapLevels);
  sceneManager->Load(SceneName, LoadMode::Single, [this] { Build(); });
}

void MapRegionsViewManager::Build() {
  Object& root = container->Get<World>()->Create("MapModuleSceneRoot");
  signalBus->Fire(OnRegionsEnteredSignal{});
  Object& list = InstantiateCached(*container, "RegionsWithLevelContainer", &root);
  Object& content = *list.FindChild("ScrollArea/ViewPort/Content");
  for (const auto& region : InOrder(regions->GetAll())) log::Guarded([&] { Create(region, content); });
  ScrollToRegion(list, playedRegion);
  LetGo(*assets);
}

void MapRegionsViewManager::Create(const std::shared_ptr<MapRegionConfigEntity>& region, Object& content) {
  RegionView& view = ViewOn<RegionView>(InstantiateCached(*container, region->TemplatePath, &content));
  view.Set({region, mapRegions->StatusOf(region->Index), RegionStatus::Completed});
  const auto ofRegion = levels->GetAll(
      [&](const MapLevelConfigEntity& level) { return region->Holds(level.BaseLevelConfigEntity.levelId); });
  const auto instantiate = [this](const std::string& path, Object& parent) -> Object& {
    return InstantiateCached(*container, path, &parent);
  };
  for (const auto& level : InOrder(ofRegion))
    log::Guarded([&] {
      if (LevelView* const button = views.Create(level, *view.levels, instantiate))
        button->Keep(button->Clicked.On([this, index = region->Index](auto&) { playedRegion = index; }));
    });
}

}  // namespace lumora
