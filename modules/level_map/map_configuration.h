#pragma once
#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "framework/config/default_scriptable_object_repository.h"
#include "framework/contracts/levels.h"

// What the configuration tells about the map of regions and levels. The build makes it of content/map.json.
namespace lumora {

struct MapRegionConfigEntity : BaseRegionConfigEntity {
  static constexpr NameOf<MapRegionConfigEntity> FullName = "Zembla.Modules.Map.Entities.Configs.MapRegionConfigEntity";
  std::string Name;
  int Index = 0;             // the player meets them in its order
  std::string TemplatePath;  // how it looks
  std::vector<LevelId> LevelIds;

  bool Holds(const LevelId& level) const;
  void Describe(Fields& fields);
};

struct MapLevelTemplatesConfig {
  lumora::LevelStatus LevelStatus = lumora::LevelStatus::None;
  std::string TemplatePath;
  void Describe(Fields& fields);
};

// Which level a place of the map stands for. What can be played is found by its id (MapLevelsManager).
struct LevelOfMap : BaseLevelConfigEntity {
  void Describe(Fields& fields);
};

struct MapLevelConfigEntity : BaseMapLevelConfigEntity {
  static constexpr NameOf<MapLevelConfigEntity> FullName = "Zembla.Modules.Map.Entities.Configs.MapLevelConfigEntity";
  int Index = 0;  // its place on the map, and the number that players read
  LevelOfMap BaseLevelConfigEntity;
  std::vector<MapLevelTemplatesConfig> TemplatesConfig;  // for each status
  std::string RewardId;

  const std::string* TemplateFor(LevelStatus status) const;  // null: there is none
  void Describe(Fields& fields);
};

struct MapConfigEntity : BaseMapConfigEntity {
  static constexpr NameOf<MapConfigEntity> FullName = "Zembla.Modules.Map.Entities.Configs.MapConfigEntity";
  std::string TemplatePath;                    // the ground of the whole map
  std::vector<MapRegionConfigEntity> Regions;  // only kept
  void Describe(Fields& fields);
};

// In the player's order, whatever that of the configuration. The camera stays with the last open level.
template <class T>
std::vector<std::shared_ptr<T>> InOrder(std::vector<std::shared_ptr<T>> entities) {
  std::ranges::stable_sort(entities, {}, [](const auto& entity) { return entity->Index; });
  return entities;
}

// What the game brings along.
struct RegionConfigScriptableObject : ScriptableObjectDataForRepository<MapRegionConfigEntity> {};
struct MapLevelConfigScriptableObject : ScriptableObjectDataForRepository<MapLevelConfigEntity> {};
struct MapConfigScriptableObjectDataForRepository : ScriptableObjectDataForRepository<MapConfigEntity> {};

}  // namespace lumora
