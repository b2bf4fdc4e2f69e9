#include "modules/region_list/map_regions_view_manager.h"

#include <algorithm>

#include "engine/objects/scenes.h"
#include "engine/objects/world.h"
#include "engine/widgets/layout.h"
#include "engine/widgets/scroll_view.h"
#include "framework/commands/add_built_in_objects_to_pool_command.h"

namespace lumora {
namespace {

void ScrollTo(const RegionView& region, Object& list) {
  RebuildLayout(list);
  ScrollView& area = *list.InChildren<ScrollView>();
  const float seen = area.viewport->GetRect().height, hidden = area.content->GetRect().height - seen;
  if (hidden <= 0) return;
  const float middle = -area.content->ToLocal(region.Owner().Position()).y;  // from the upper end
  area.SetPosition({0, 1 - std::clamp((middle - seen / 2) / hidden, 0.0f, 1.0f)});
}

}  // namespace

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
  Object& list = InstantiateCached(*container, "RegionWithLevelContainer", &root);
  Object& content = *list.FindChild("ScrollArea/ViewPort/Content");
  const RegionView* seen = nullptr;
  int importance = 0;
  for (const auto& region : regions->GetAll()) {
    const RegionView& view = Create(region, content);
    const RegionStatus status = view.Entity().RegionStatus;
    const int own = status == RegionStatus::JustCompleted ? 3 : region->Index == playedRegion ? 2 : 1;
    if (status != RegionStatus::None && own >= importance) seen = &view, importance = own;
  }
  if (seen) ScrollTo(*seen, list);
  LetGo(*assets);
}

RegionView& MapRegionsViewManager::Create(const std::shared_ptr<MapRegionConfigEntity>& region, Object& content) {
  RegionView& view = *InstantiateCached(*container, region->TemplatePath, &content).Get<RegionView>();
  view.Set({region, mapRegions->StatusOf(region->Index), RegionStatus::Completed});
  const auto ofRegion = levels->GetAll(
      [&](const MapLevelConfigEntity& level) { return region->Holds(level.BaseLevelConfigEntity.levelId); });
  const auto instantiate = [this](const std::string& path, Object& parent) -> Object& {
    return InstantiateCached(*container, path, &parent);
  };
  for (const auto& level : ofRegion)
    if (LevelView* const button = views.Create(level, *view.levels, instantiate))
      button->Keep(button->Clicked.On([this, index = region->Index](auto&) { playedRegion = index; }));
  return view;
}

}  // namespace lumora
