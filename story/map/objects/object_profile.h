#pragma once
#include <string>
#include <vector>

#include "framework/contracts/services.h"
#include "story/map/objects/object_models.h"

namespace lumora {

class UpgradableMapObject;

struct MapObjectEntity {
  HiddenState hiddenState{};
  std::string ObjectId, UpgradeId;
  int UpgradeLevel = 0;
  int StateName = 0;  // of its animation
  float StateNormalizedTime = 0;
  std::string SceneName;  // empty: of every map, until the next save
  void Describe(Fields& fields);
};

// What is saved of the objects of all maps.
struct MapObjectProgressPlayerProfile : ProfilePartOf<ProfileLine::Story> {
  static constexpr NameOf<MapObjectProgressPlayerProfile> FullName =
      "VarovUvazede.Scripts.Gameplay.Environment.Objects.MapObjectProgressPlayerProfile";

  std::vector<MapObjectEntity> mapObjectEntities;

  void SetMapObjects(const std::string& scene, const std::vector<UpgradableMapObject*>& objects);  // all of that map
  ObjectProgressMap GetProgressModels(const std::string& scene) const;

  void Describe(Fields& fields) override { fields("mapObjectEntities", mapObjectEntities); }
};

}  // namespace lumora
