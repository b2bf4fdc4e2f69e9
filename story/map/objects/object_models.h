#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "story/groundwork/map_kinds.h"
#include "story/map/map_models.h"
#include "story/map/objects/upgrade_model.h"

// Where a map object stands, and how far the player has brought it.
namespace lumora {

enum class ObjectDepthLayer { TheLowest = -2, Lower, Default, Higher, TheHighest };

enum class HiddenState { Default /*as its look says*/, ShowObject, HideObject };
template <>
inline constexpr std::string_view EnumNames<HiddenState>[] = {"Default", "ShowObject", "HideObject"};

struct MapObjectModel : ISerializableModel {
  static constexpr float FADE_ANIMATION_DURATION_SEC = 3, OUTSIDE_ANIMATION_DURATION_SEC = 3;
  static constexpr const char* NO_TAG = "Default";

  std::string id;            // unique in its scene
  std::string name;          // for the log
  std::string tag = NO_TAG;  // objects of one tag change their look together
  ObjectType type{};

  FloorLevel floorLevel = FloorLevel::Basement2;
  Vec3Int cellPosition;
  Vec3Int size{1, 1};                // these three as they are before the flip
  std::vector<Vec3Int> complexSize;  // of a modifier
  InteractionPointType interactionPoint{};
  bool flip = false;
  FloorLevel teleportationLevel{};  // where stairs lead

  bool availableForInteraction = false, shouldGenerateObstacle = false;
  bool isEditorCollider = false;  // it has a tap area of its own, and takes none from its looks
  std::string openUiAlias;        // of the screen that a tap opens
  int stencilMaskRefValue = 0;

  // --- only kept
  ObjectDepthLayer depthLayer = ObjectDepthLayer::Default;
  float depthStrength = 1;
  bool outdoorObject = false;
  std::shared_ptr<Sprite> object3dPreviewSprite;
  std::string templatePath;

  // --- never stored
  InteractionPointType actionInteractionPoint{};  // for one action, in place of its own; never flipped
  void SetBorderValue(bool isNearBlockedPlace);
  struct Updates : Event<> {  // a copy has no listeners
    Updates() = default;
    Updates(const Updates&) : Event() {}
    Updates& operator=(const Updates&) { return *this; }
  } OnModelUpdated;  // by SetBorderValue() only

  bool IsDefaultDepthLayer() const { return depthLayer == ObjectDepthLayer::Default; }
  bool IsUnsortableByDepth() const;
  bool IsSortableByDepth() const { return !IsUnsortableByDepth() && (size.x > 1 || size.y > 1); }
  bool IsObstacleObject() const { return shouldGenerateObstacle; }
  bool IsOutsideObject() const;  // walls, doors and windows
  bool IsPointNearBlockedPlace() const { return IsOutsideObject() && isPointNearBlockedPlace; }
  bool IsInteractableObject() const { return availableForInteraction && type != ObjectType::Wall; }

  Vec3Int GetCellPosition() const { return Flat(cellPosition); }
  Vec3Int GetFlippedSize() const { return Flipped(Flat(size), flip); }
  std::vector<Vec3Int> GetFlippedComplexSize() const;
  InteractionPointType GetFlippedInteractionPoint() const;
  InteractionPointType GetInteractionPoint() const;

  MapObjectModel MinimalCopy() const;  // what another object needs to take its place
  void Describe(Fields& fields);
  std::string GetGUID() const override { return id; }
  std::shared_ptr<ISerializableModel> GetClone() const override;
  int GetHashString() const override;

 private:
  bool isPointNearBlockedPlace = false;
};

// Where the animation of a 3D object stands.
struct ObjectAnimationState {
  int StateName = 0;  // the hash of its animator's state; 0: none
  float StateNormalizedTime = 0;
  bool operator==(const ObjectAnimationState&) const = default;
};

// Whoever saves it listens to OnModelChanged.
struct MapObjectProgressModel : ISerializableModel {
  MapObjectProgressModel() = default;
  MapObjectProgressModel(std::string objectId, std::string upgradeId, int upgradeLevel = 0,
                         HiddenState hiddenState = {}, std::optional<ObjectAnimationState> animationState = {});

  std::string objectId, upgradeId;
  int upgradeLevel = 0;  // how often its look has changed
  HiddenState hiddenState{};
  std::optional<ObjectAnimationState> animationState;

  void Upgrade(std::string id, int level);  // a negative level keeps the old one
  void UpdateAnimation(const std::optional<ObjectAnimationState>& state);
  bool IsHidden(bool currentHidden) const;

  std::string GetGUID() const override { return objectId; }
  std::shared_ptr<ISerializableModel> GetClone() const override;
  int GetHashString() const override;
};
using ObjectProgressMap = std::map<std::string, std::shared_ptr<MapObjectProgressModel>>;

}  // namespace lumora
