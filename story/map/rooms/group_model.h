#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "story/groundwork/map_kinds.h"
#include "story/map/map_models.h"

namespace lumora {

class Sprite;

// One rectangle of a room, spanned from the room's anchor. Documents write {"size": [6, 4]}, or just [6, 4].
struct GroupElementModel {
  Vec3Int size;
};
template <>
struct FieldTraits<GroupElementModel> {
  static void Read(GroupElementModel& field, const Json& json, FieldReader& reader);
  static void Write(const GroupElementModel& field, JsonWriter& out);
};

enum class SortingSubgroupTypes { Default, DeepObjectDemand };

// A rectangle of a room that an editor keeps.
struct MapSortingSubgroup {
  Vec3Int internalPivot, internalSize{1, 1};
  SortingSubgroupTypes type{};
  int Index = 0;
  void Describe(Fields& fields);
};

// What a room is.
struct GroupModel : ISerializableModel {
  static constexpr float FADE_ANIMATION_DURATION_SEC = 3;

  std::string id, name;
  FloorLevel floorLevel = FloorLevel::Main;
  int positionX = 0, positionY = 0;  // the anchor
  std::vector<GroupElementModel> groupParts;
  bool bIsOutside = false;
  std::string placeholderPath;  // of the template that stands for its objects while it is locked
  FloorLevelVisibility floorLevelVisibility{};
  int beginFadeTimeSec = 0;  // since 1970
  Color debugColor;          // these three are an editor's
  int zOrder = 0;
  std::vector<MapSortingSubgroup> sortedSubgroupList;

  // --- never stored
  std::vector<Vec3Int> groupTiles;
  Color currentColor;
  std::shared_ptr<Sprite> currentSprite;
  OutsideStatus currentOutsideStatus{};

  Vec3Int CellPosition() const { return {positionX, positionY}; }
  void SetupFade(int currentTimeSec) { Set(&GroupModel::beginFadeTimeSec, currentTimeSec); }

  void Describe(Fields& fields);
  std::string GetGUID() const override { return id; }
  std::shared_ptr<ISerializableModel> GetClone() const override { return std::make_shared<GroupModel>(*this); }
  int GetHashString() const override;
  bool IsEqual(const ISerializableModel&) const override { return false; }
};

// Whether a room is locked ("faded").
class MapGroupProgressModel : public ISerializableModel {
 public:
  MapGroupProgressModel(std::string groupId, bool isFaded) : groupId(std::move(groupId)), isFaded(isFaded) {}

  const std::string groupId;
  bool ObjectsLoaded = false;  // never saved

  bool IsFaded() const { return isFaded; }
  void Fade();  // both tell only of a real change
  void Appear();

  std::string GetGUID() const override { return groupId; }
  std::shared_ptr<ISerializableModel> GetClone() const override;
  int GetHashString() const override;
  bool IsEqual(const ISerializableModel& other) const override;

 private:
  bool isFaded;
};
using GroupProgressMap = std::map<std::string, std::shared_ptr<MapGroupProgressModel>>;

}  // namespace lumora
