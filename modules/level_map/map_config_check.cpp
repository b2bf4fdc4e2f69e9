#include "modules/level_map/map_config_check.h"

#include <set>

#include "framework/config/config_check.h"
#include "modules/level_map/map_configuration.h"
#include "modules/puzzle/config_checks.h"

namespace lumora {
namespace {

template <class TAsset>
std::shared_ptr<TAsset> LoadBuiltIn(Container& module) {
  return module.Get<IAssetsManagerSync>()->Load<TAsset>(std::string(ShortTypeName<TAsset>()));
}

// The places and templates are those of the built-in map, since no others are in the game.
void CheckPublishedLevels(Container& module, const QVConfigGroup& levels) {
  std::set<int> places;
  std::set<std::string> looks;
  for (const auto& level : LoadBuiltIn<MapLevelConfigScriptableObject>(module)->Config) {
    places.insert(level.Index);
    for (const MapLevelTemplatesConfig& look : level.TemplatesConfig) looks.insert(look.TemplatePath);
  }
  CheckEach(levels, [&](const QVConfigGroup& node) {
    const auto level = node.ToObject<MapLevelConfigEntity>();
    if (!places.contains(level.Index)) Refuse(node, "Index", "the map has no such place");
    using enum LevelStatus;
    for (const LevelStatus status : {Active, Passed, JustUnlocked, Locked}) {
      const std::string* const look = level.TemplateFor(status);
      if (!look || !looks.contains(*look))
        Refuse(node, "TemplatesConfig",
               "a level with the status " + std::to_string(static_cast<int>(status)) + " needs a template of the map");
    }
  });
}

void CheckPublishedRegions(Container& module, const QVConfigGroup& regions) {
  std::set<std::string> looks;
  for (const auto& region : LoadBuiltIn<RegionConfigScriptableObject>(module)->Config)
    looks.insert(region.TemplatePath);
  CheckEach(regions, [&](const QVConfigGroup& region) {
    if (!looks.contains(region.GetString("TemplatePath")))
      Refuse(region, "TemplatePath", "the map has no such template");
  });
}

void CheckLevel(Container& module, const LevelId& level, const QVConfigGroup& published) {
  const std::string name = "level " + std::to_string(level.Index);
  const auto refuse = [&](const char* list, const std::string& reason) {
    if (!published.GetNode(list).Groups().empty()) Refuse(published, list, reason);
    Refuse(QVConfig::GetNode(LevelsNode).value(), "",
           reason + ": it needs one in content/map.json, and players a new build");
  };
  if (!module.Get<IRepository<MapLevelConfigEntity>>()->Get(
          [&](const MapLevelConfigEntity& place) { return place.BaseLevelConfigEntity.levelId == level; }))
    refuse("levels", name + " has no place on the map");
  if (!module.Get<IRepository<MapRegionConfigEntity>>()->Get(
          [&](const MapRegionConfigEntity& region) { return region.Holds(level); }))
    refuse("regions", name + " stands in no region");
}

}  // namespace

void CheckMapOfLevels(Container& module) {
  const QVConfigGroup published = QVConfig::GetNode("map_module_config").value();
  CheckPublishedLevels(module, published.GetNode("levels"));
  CheckPublishedRegions(module, published.GetNode("regions"));
  for (const Level& level : module.Get<IRepository<BaseLevelConfigEntity>>()->GetAll())
    if (level->levelId.Index > 0) CheckLevel(module, level->levelId, published);
}

}  // namespace lumora
