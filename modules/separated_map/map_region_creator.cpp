#include "modules/separated_map/map_region_creator.h"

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

std::vector<LevelView*> MapRegionCreator::Create(const std::vector<std::shared_ptr<MapLevelConfigEntity>>& levels) {
  std::vector<LevelView*> made;
  for (const auto& level : InOrder(levels))
    log::Guarded([&] {
      if (LevelView* const view = Create(level)) made.push_back(view);
    });
  return made;
}

// One region has one island, unless a published configuration has given it levels of another. That lies behind it.
void MapRegionCreator::Show(Object& island) const {
  constexpr float Distance = 12.9f;
  if (island.IsActiveSelf()) return;
  int shown = 0;
  places->Owner().ForEachChild([&](const Object& other) { shown += other.IsActiveSelf(); });
  island.SetLocalPosition({0, Distance * static_cast<float>(shown), 0});
  island.SetActive(true);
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
  Show(*holder->Owner().Parent());
  LevelView* const view = views.Create(
      level, holder->Owner(), [this](const std::string& path, Object& parent) -> Object& { return Add(path, parent); });
  holder->view = view;
  return view;
}

}  // namespace lumora
