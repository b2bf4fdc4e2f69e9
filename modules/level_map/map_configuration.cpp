#include "modules/level_map/map_configuration.h"

#include <algorithm>

namespace lumora {

bool MapRegionConfigEntity::Holds(const LevelId& level) const { return std::ranges::count(LevelIds, level) > 0; }

void MapRegionConfigEntity::Describe(Fields& fields) {
  fields("Name", Name);
  fields("Index", Index);
  fields("TemplatePath", TemplatePath);
  fields("LevelIds", LevelIds);
}

void MapLevelTemplatesConfig::Describe(Fields& fields) {
  fields("LevelStatus", LevelStatus);
  fields("TemplatePath", TemplatePath);
}

void LevelOfMap::Describe(Fields& fields) {
  fields("LevelType", LevelType);
  fields("RewardId", RewardId);
  fields("levelId", levelId);
}

const std::string* MapLevelConfigEntity::TemplateFor(LevelStatus status) const {
  const auto found = std::ranges::find(TemplatesConfig, status, &MapLevelTemplatesConfig::LevelStatus);
  return found == TemplatesConfig.end() ? nullptr : &found->TemplatePath;
}

void MapLevelConfigEntity::Describe(Fields& fields) {
  fields("Index", Index);
  fields("BaseLevelConfigEntity", BaseLevelConfigEntity);
  fields("TemplatesConfig", TemplatesConfig);
  fields("RewardId", RewardId);
}

void MapConfigEntity::Describe(Fields& fields) {
  fields("TemplatePath", TemplatePath);
  fields("Regions", Regions);
}

}  // namespace lumora
