#include "modules/whole_map/map_view_manager.h"

#include "base/log.h"
#include "base/zembla_logger.h"
#include "engine/objects/scenes.h"
#include "engine/objects/world.h"
#include "framework/commands/add_built_in_objects_to_pool_command.h"

namespace lumora {
namespace {

// The template with the places, on an object of its own in the scene.
template <class T>
T& PlacesOf(Container& container, const std::string& templateName, const std::string& name) {
  Object& parent = container.Get<World>()->Create(name);
  return *InstantiateCached(container, templateName, &parent).template Get<T>();
}

}  // namespace

void MapLevelsViewManager::Inject(Injector& needs) {
  needs(container);
  views.Inject(needs);
}

void MapLevelsViewManager::Create(const std::shared_ptr<MapLevelConfigEntity>& level) {
  if (!levels) levels = PlacesOf<LevelsContainer>(*container, "LevelsContainer", "MapLevelsViewManagerContainer");
  LevelHolderView* const holder = levels->GetByIndex(level->Index);
  if (!holder) return ZemblaLogger::LogError("The map has no place for level {0}", {std::to_string(level->Index)});
  holder->view = views.Create(level, holder->Owner(), [this](const std::string& path, Object& parent) -> Object& {
    return InstantiateCached(*container, path, &parent);
  });
}

void WholeMapRegionsViewManager::Inject(Injector& needs) {
  needs(container);
  needs(progress);
}

void WholeMapRegionsViewManager::Create(const std::shared_ptr<MapRegionConfigEntity>& region) {
  if (!regions) regions = PlacesOf<RegionsContainer>(*container, "RegionsContainer", "MapRegionsViewManagerContainer");
  RegionHolderView* const holder = regions->GetByIndex(region->Index);
  if (!holder) return;
  holder->view = ViewOn<RegionView>(InstantiateCached(*container, region->TemplatePath, &holder->Owner()));
  const RegionStatus status = progress->StatusOf(region->Index);
  if (status != RegionStatus::None) progress->SetStatus(region->Index, RegionStatus::None);
  holder->view->Set({region, status});
}

void MapViewManager::Inject(Injector& needs) {
  needs(container);
  needs(signalBus);
  needs(sceneManager);
  needs(progress);
  needs(mapLevels);
  needs(maps);
  needs(levels);
  needs(regions);
  needs(levelsView);
  needs(regionsView);
}

void MapViewManager::OpenMap() {
  progress->CatchUp();
  sceneManager->Load(SceneName, LoadMode::Single, [this] { Build(); });
}

void MapViewManager::Build() {
  Object& root = container->Get<World>()->Create("MapModuleSceneRoot");
  mapLevels->CheckLevels();
  signalBus->Fire(OnMapEnteredSignal{});
  signalBus->Fire(OnRegionsEnteredSignal{});  // they are here, too; gifts, lives and the bar below wait for it
  // What has no template does not keep the others away.
  if (const auto map = maps->Get()) log::Guarded([&] { InstantiateCached(*container, map->TemplatePath, &root); });
  for (const auto& level : InOrder(levels->GetAll())) log::Guarded([&] { levelsView->Create(level); });
  for (const auto& region : regions->GetAll()) log::Guarded([&] { regionsView->Create(region); });
}

}  // namespace lumora
