/*
 * Reads and writes what describes a room, and lets a room's lock tell its listeners of changes.
 * Cells, sizes, colours and kinds go through converters, so that documents keep their stored form
 * while the code works with its own types.
 */
#include "story/map/rooms/group_model.h"

#include <utility>

#include "story/map/stored_form.h"

namespace lumora {

void FieldTraits<GroupElementModel>::Read(GroupElementModel& field, const Json& json, FieldReader& reader) {
  // Without a "size" member the whole value is taken as the size, so [6, 4] and {"size": [6, 4]}
  // read alike. Writing uses the long form.
  const Json* size = json.IsObject() ? json.Find("size") : nullptr;
  StoredSize::Read(field.size, size ? *size : json, reader);
}

void FieldTraits<GroupElementModel>::Write(const GroupElementModel& field, JsonWriter& out) {
  out.BeginObject();
  out.Key("size");
  StoredSize::Write(field.size, out);
  out.EndObject();
}

void MapSortingSubgroup::Describe(Fields& fields) {
  fields.Converted<StoredCell>("internalPivot", internalPivot);
  fields.Converted<StoredSize>("internalSize", internalSize);
  fields("type", type);
}

void GroupModel::Describe(Fields& fields) {
  fields("beginFadeTimeSec", beginFadeTimeSec);
  fields("bIsOutside", bIsOutside);
  fields.Converted<StoredColor>("debugColor", debugColor);
  fields.Converted<StoredKind<FloorLevel>>("floorLevel", floorLevel);
  fields.Converted<StoredKind<FloorLevelVisibility>>("floorLevelVisibility", floorLevelVisibility);
  fields("groupParts", groupParts);
  fields("id", id);
  fields("name", name);
  fields("placeholderPath", placeholderPath);
  fields("positionX", positionX);
  fields("positionY", positionY);
  fields("sortedSubgroupList", sortedSubgroupList);
  fields("zOrder", zOrder);
}

// Includes the current colour and outside status, which are not stored. A new field does not
// affect the hash until it is listed here.
int GroupModel::GetHashString() const {
  return HashOf({id, name, placeholderPath, NameOfKind(floorLevel), CellPosition().Text(), std::to_string(zOrder),
                 debugColor.Text(), NameOfKind(floorLevelVisibility), bIsOutside ? "True" : "False",
                 std::to_string(beginFadeTimeSec), NameOfKind(currentOutsideStatus), currentColor.Text()});
}

void MapGroupProgressModel::Fade() {
  // The exchange returns the old value, so a second call is silent, and listeners already find the
  // new one.
  if (!std::exchange(isFaded, true)) NotifyOnModelChanged();
}

void MapGroupProgressModel::Appear() {
  if (std::exchange(isFaded, false)) NotifyOnModelChanged();
}

std::shared_ptr<ISerializableModel> MapGroupProgressModel::GetClone() const {
  // ObjectsLoaded is not passed on: a clone starts with false.
  return std::make_shared<MapGroupProgressModel>(groupId, isFaded);
}

int MapGroupProgressModel::GetHashString() const { return HashOf({groupId, isFaded ? "True" : "False"}); }

bool MapGroupProgressModel::IsEqual(const ISerializableModel& other) const {
  const auto* progress = dynamic_cast<const MapGroupProgressModel*>(&other);
  return progress && progress->groupId == groupId && progress->isFaded == isFaded;
}

}  // namespace lumora
