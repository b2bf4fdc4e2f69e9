#include "modules/separated_map/map_regions_creator.h"

#include <algorithm>

#include "engine/objects/world.h"
#include "modules/level_map/view/level_views_factory.h"

namespace lumora {

void MapRegionsCreator::Inject(Injector& needs) {
  needs(container);
  needs(assets);
  needs(progress);
}

Object& MapRegionsCreator::Add(const std::string& templateName, Object& parent) const {
  const auto loaded = assets->Load<Template>(templateName);
  if (!loaded) throw std::runtime_error("There is no template \"" + templateName + '"');
  return Instantiate(*container, *loaded, &parent);
}

void MapRegionsCreator::OpenList() {
  if (content) return;
  holders.clear();
  list = Add("RegionContainerSeparated", container->Get<World>()->Create("MapRegions"));
  content = list->FindChild("ScrollArea/ViewPort/Content");
}

// Behind those of the regions before it. There are none for indexes that no region has.
RegionHolderView& MapRegionsCreator::HolderFor(int index) {
  const auto found = std::ranges::find_if(holders, [=](const auto& holder) { return holder->Index == index; });
  if (found != holders.end()) return **found;
  auto& holder = *Add("RegionViewHolder", *content).Get<RegionHolderView>();
  holder.Index = index;
  holders.emplace_back(holder);
  return holder;
}

RegionView& MapRegionsCreator::Create(const std::shared_ptr<MapRegionConfigEntity>& region) {
  OpenList();
  RegionHolderView& holder = HolderFor(region->Index);
  RegionView& view = ViewOn<RegionView>(Add(region->TemplatePath, holder.Owner()));
  holder.view = view;
  const RegionStatus status = progress->StatusOf(region->Index);
  view.button->interactable = status != RegionStatus::None && status != RegionStatus::Completed;
  view.Set({region, status, RegionStatus::Open});
  return view;
}

void MapRegionsCreator::ScrollTo(int playedRegion) const {
  if (list) ScrollToRegion(*list, playedRegion);
}

}  // namespace lumora
