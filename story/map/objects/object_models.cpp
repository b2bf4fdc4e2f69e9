#include "story/map/objects/object_models.h"

#include "engine/draw/texture.h"
#include "story/map/stored_form.h"

namespace lumora {

void MapObjectModel::Describe(Fields& fields) {
  fields("availableForInteraction", availableForInteraction);
  fields.Converted<StoredCell>("cellPosition", cellPosition);
  fields.Converted<StoredSize>("complexSize", complexSize);
  fields("depthLayer", depthLayer);
  fields("depthStrength", depthStrength);
  fields("flip", flip);
  fields.Converted<StoredKind<FloorLevel>>("floorLevel", floorLevel);
  fields("id", id);
  fields.Converted<StoredKind<InteractionPointType>>("interactionPoint", interactionPoint);
  fields("isEditorCollider", isEditorCollider);
  fields("name", name);
  fields("object3dPreviewSprite", object3dPreviewSprite);
  fields("openUiAlias", openUiAlias);
  fields("outdoorObject", outdoorObject);
  fields("templatePath", templatePath);
  fields.Converted<StoredSize>("size", size);
  fields("stencilMaskRefValue", stencilMaskRefValue);
  fields("tag", tag);
  fields.Converted<StoredKind<FloorLevel>>("teleportationLevel", teleportationLevel);
  fields.Converted<StoredKind<ObjectType>>("type", type);
  fields("shouldGenerateObstacle", shouldGenerateObstacle);
}

void MapObjectModel::SetBorderValue(bool isNearBlockedPlace) {
  isPointNearBlockedPlace = isNearBlockedPlace;
  OnModelUpdated.Fire();
}

bool MapObjectModel::IsOutsideObject() const {
  return type == ObjectType::Wall || type == ObjectType::Door || type == ObjectType::Window;
}

bool MapObjectModel::IsUnsortableByDepth() const {
  return !IsOutsideObject() && type != ObjectType::Default && type != ObjectType::Chair && type != ObjectType::Stairs;
}

std::vector<Vec3Int> MapObjectModel::GetFlippedComplexSize() const {
  std::vector<Vec3Int> sizes = complexSize;
  for (Vec3Int& part : sizes) part = Flipped(part, flip);
  return sizes;
}

InteractionPointType MapObjectModel::GetFlippedInteractionPoint() const {
  using enum InteractionPointType;
  constexpr InteractionPointType mirrored[] = {Default, UpLeft, UpRight, DownLeft, DownRight};
  return flip ? mirrored[static_cast<size_t>(interactionPoint)] : interactionPoint;
}

InteractionPointType MapObjectModel::GetInteractionPoint() const {
  return actionInteractionPoint == InteractionPointType::Default ? GetFlippedInteractionPoint()
                                                                 : actionInteractionPoint;
}

// An object that is brought back from a clone must block the way as it did.
std::shared_ptr<ISerializableModel> MapObjectModel::GetClone() const {
  const auto clone = std::make_shared<MapObjectModel>(*this);
  clone->actionInteractionPoint = {};
  clone->isPointNearBlockedPlace = false;
  return clone;
}

MapObjectModel MapObjectModel::MinimalCopy() const {
  MapObjectModel copy;
  const auto take = [&](auto... field) { ((copy.*field = this->*field), ...); };
  using M = MapObjectModel;
  take(&M::id, &M::name, &M::type, &M::depthLayer, &M::size, &M::cellPosition, &M::outdoorObject, &M::interactionPoint,
       &M::floorLevel, &M::flip, &M::availableForInteraction, &M::templatePath, &M::tag, &M::openUiAlias);
  return copy;
}

int MapObjectModel::GetHashString() const {
  std::string parts;
  for (const Vec3Int part : complexSize) parts += part.Text();
  return HashOf({id, name, NameOfKind(type), NameOfKind(floorLevel), std::to_string(static_cast<int>(depthLayer)),
                 cellPosition.Text(), size.Text(), std::to_string(outdoorObject), NameOfKind(interactionPoint),
                 std::to_string(availableForInteraction), parts, std::to_string(flip), NameOfKind(teleportationLevel),
                 openUiAlias, tag});
}

MapObjectProgressModel::MapObjectProgressModel(std::string objectId, std::string upgradeId, int upgradeLevel,
                                               HiddenState hiddenState,
                                               std::optional<ObjectAnimationState> animationState)
    : objectId(std::move(objectId)),
      upgradeId(std::move(upgradeId)),
      upgradeLevel(upgradeLevel),
      hiddenState(hiddenState),
      animationState(animationState) {}

void MapObjectProgressModel::Upgrade(std::string id, int level) {
  upgradeId = std::move(id);
  if (level >= 0) upgradeLevel = level;
  NotifyOnModelChanged();
}

void MapObjectProgressModel::UpdateAnimation(const std::optional<ObjectAnimationState>& state) {
  if (!state || state != animationState) Set(&MapObjectProgressModel::animationState, state);
}

bool MapObjectProgressModel::IsHidden(bool currentHidden) const {
  return hiddenState == HiddenState::Default ? currentHidden : hiddenState == HiddenState::HideObject;
}

std::shared_ptr<ISerializableModel> MapObjectProgressModel::GetClone() const {
  return std::make_shared<MapObjectProgressModel>(*this);
}

int MapObjectProgressModel::GetHashString() const {
  return HashOf({objectId, upgradeId, std::to_string(upgradeLevel), NameOfKind(hiddenState)});
}

}  // namespace lumora
