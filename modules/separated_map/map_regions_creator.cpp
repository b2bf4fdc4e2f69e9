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
  Object& list = Add("RegionContainerSeparated", container->Get<World>()->Create("MapRegions"));
  content = list.FindChild("ScrollArea/ViewPort/Content");
}

// Regions come in the order of their indexes, so new places continue behind the last one.
RegionHolderView* MapRegionsCreator::HolderFor(int index) {
  int highest = 0;
  for (const auto& holder : holders) highest = std::max(highest, holder->Index);
  for (int added = 0; added < index - highest; ++added) {
    auto& holder = *Add("RegionViewHolder", *content).Get<RegionHolderView>();
    holder.Index = index + added;
    holders.emplace_back(holder);
  }
  const auto found = std::ranges::find_if(holders, [=](const auto& holder) { return holder->Index == index; });
  return found == holders.end() ? nullptr : found->Get();
}

RegionView* MapRegionsCreator::Create(const std::shared_ptr<MapRegionConfigEntity>& region) {
  OpenList();
  RegionHolderView* const holder = HolderFor(region->Index);
  if (!holder) return nullptr;
  RegionView& view = ViewOn<RegionView>(Add(region->TemplatePath, holder->Owner()));
  holder->view = view;
  const RegionStatus status = progress->StatusOf(region->Index);
  using enum RegionStatus;
  view.button->interactable = status == JustUnlocked || status == Open || status == JustCompleted;
  view.Set({region, status, Open});
  return &view;
}

}  // namespace lumora
