#include "modules/separated_map/map_region_creator.h"

#include <algorithm>

#include "base/log.h"
#include "base/zembla_logger.h"
#include "engine/objects/world.h"

namespace lumora {

void MapRegionCreator::Inject(Injector& needs) {
  needs(container);
  needs(assets);
  views.Inject(needs);
}

Object& MapRegionCreator::Add(const std::string& templateName, Object& parent) const {
  const auto loaded = assets->Load<Template>(templateName);
  if (!loaded) throw std::runtime_error("There is no template \"" + templateName + '"');
  return Instantiate(*container, *loaded, &parent);
}

std::vector<LevelView*> MapRegionCreator::Create(std::vector<std::shared_ptr<MapLevelConfigEntity>> levels) {
  std::ranges::stable_sort(levels, {}, [](const auto& level) { return level->Index; });
  std::vector<LevelView*> made;
  for (const auto& level : levels)
    log::Guarded([&] {
      if (LevelView* const view = Create(level)) made.push_back(view);
    });
  return made;
}

LevelView* MapRegionCreator::Create(const std::shared_ptr<MapLevelConfigEntity>& level) {
  if (!places)
    places =
        *Add("LevelsContainerSeparated", container->Get<World>()->Create("MapRegionsCreator")).Get<LevelsContainer>();
  LevelHolderView* const holder = places->GetByIndex(level->Index);
  if (!holder) {
    ZemblaLogger::LogError("The map has no place for level {0}", {std::to_string(level->Index)});
    return nullptr;
  }
  holder->Owner().Parent()->SetActive(true);  // its region, with the ground
  LevelView* const view = views.Create(
      level, holder->Owner(), [this](const std::string& path, Object& parent) -> Object& { return Add(path, parent); });
  holder->view = view;
  return view;
}

}  // namespace lumora
