#include "story/map/objects/object_profile.h"

#include "base/zembla_logger.h"
#include "engine/objects/value_fields.h"
#include "story/map/objects/upgradable_map_object.h"

namespace lumora {
namespace {

void ReportMissingObjectId(const std::string& error, const std::vector<std::string>& details) {
  for (const std::string& line : details) ZemblaLogger::CrashlyticsLogRequired().Fire(line);
  ZemblaLogger::LogError(error);
}

bool BelongsTo(const MapObjectEntity& entity, const std::string& scene) {
  return entity.SceneName.empty() || entity.SceneName == scene;
}

}  // namespace

void MapObjectEntity::Describe(Fields& fields) {
  fields.Converted<EnumAsNumber<HiddenState>>("hiddenState", hiddenState);
  fields("ObjectId", ObjectId);
  fields("UpgradeId", UpgradeId);
  fields("UpgradeLevel", UpgradeLevel);
  fields("StateName", StateName);
  fields("StateNormalizedTime", StateNormalizedTime);
  fields("SceneName", SceneName);
}

void MapObjectProgressPlayerProfile::SetMapObjects(const std::string& scene,
                                                   const std::vector<UpgradableMapObject*>& objects) {
  std::erase_if(mapObjectEntities, [&](const MapObjectEntity& entity) { return BelongsTo(entity, scene); });
  for (const UpgradableMapObject* object : objects) {
    auto progress = object->ProgressModel;
    if (!progress || progress->objectId.empty()) progress = object->NewProgress();
    const auto animation = progress->animationState.value_or(ObjectAnimationState());
    const std::string& id = object->model.id;
    mapObjectEntities.push_back({progress->hiddenState, id, progress->upgradeId, progress->upgradeLevel,
                                 animation.StateName, animation.StateNormalizedTime, scene});
    if (id.empty())
      ReportMissingObjectId(
          "Trying to save object with missing id",
          {"Scene name: " + scene, "Progress model id: " + progress->objectId, "ObjectModel.GetGUID(): " + id,
           "Upgrade level: " + std::to_string(progress->upgradeLevel), "Upgrade id: " + progress->upgradeId, ""});
  }
}

ObjectProgressMap MapObjectProgressPlayerProfile::GetProgressModels(const std::string& scene) const {
  ObjectProgressMap models;
  for (const MapObjectEntity& entity : mapObjectEntities) {
    if (!BelongsTo(entity, scene)) continue;
    if (entity.ObjectId.empty()) {
      ReportMissingObjectId("Trying to load object with missing id",
                            {"Scene name: " + entity.SceneName, "Upgrade id: " + entity.UpgradeId,
                             "Upgrade level: " + std::to_string(entity.UpgradeLevel)});
      continue;
    }
    models[entity.ObjectId] = std::make_shared<MapObjectProgressModel>(
        entity.ObjectId, entity.UpgradeId, entity.UpgradeLevel, entity.hiddenState,
        ObjectAnimationState{entity.StateName, entity.StateNormalizedTime});
  }
  return models;
}

}  // namespace lumora
