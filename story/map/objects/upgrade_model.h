#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/geometry/vec3int.h"

// The looks of a map object, as its template tells them.
namespace lumora {

class Rig;
class Sprite;
class Template;

// A cell or size of an object that may be mirrored.
inline Vec3Int Flipped(Vec3Int cell, bool isFlipped) { return isFlipped ? Vec3Int{cell.y, cell.x, cell.z} : cell; }

// The pictures of a look from one side.
struct UpgradeViewState {
  std::shared_ptr<Sprite> staticView;
  std::shared_ptr<Sprite> cutoutMask, interactionMask;  // cut and cover the person who uses it
  void Describe(Fields& fields);
};

// One tile of a floor modifier.
struct MapModifierElementModel {
  Vec3Int elementPosition;  // from the modifier's cell
  std::shared_ptr<Sprite> elementSprite;

  Vec3Int GetElementPosition(bool isFlipped) const { return Flipped(elementPosition, isFlipped); }
  void Describe(Fields& fields);
};

// How a modifier's rig is dressed for each tile.
struct AnimationSettingsModel {
  std::string skinName = "default", attachmentName = "None";
  bool isReplaceAttachment = false;  // by the tile's own picture
  void Describe(Fields& fields);
};

struct CustomAnimationModel {
  std::string Name, Animation;  // as it is asked for; in the rig
  void Describe(Fields& fields);
};

using HitAreaPath = std::vector<Vec2>;  // one outline

// One look. The looks of an object form a tree: an upgrade leads to a child, a change of skin to a sibling.
struct BaseObjectUpgradeModel {
  std::string id = NextId();
  std::string parentStateId;  // empty for a root
  int stateIndex = 0;         // among its siblings: 0, 1, 2 ...
  std::string name;           // these two show when it is offered
  std::shared_ptr<Sprite> uiView;

  // --- what it shows
  bool isHidden = false;
  UpgradeViewState insideSpriteSet, outsideSpriteSet;
  Vec3Int cellSize{1, 1};
  std::vector<HitAreaPath> paths;  // where it can be tapped
  std::shared_ptr<Template> stateViewTemplate3D;
  std::vector<MapModifierElementModel> complexView;
  bool manualChunkCulling = false;
  Vec3 chunkCullingBounds;

  // --- its rig, and names of animations in it
  std::shared_ptr<Rig> skeletonAnimationTemplate;
  std::string idleAnimationName, startInteractionAnimationName, endInteractionAnimationName;
  std::string upgradeAnimationName;  // plays when the object takes this look
  bool upgradeAnimationLoop = false;
  float upgradeAnimationDurationSec = 0;  // of one that loops
  AnimationSettingsModel upgradeAnimationSettings;
  std::vector<CustomAnimationModel> customAnimations;
  bool customAnimationLoop = false;  // of the one that plays

  // --- only kept, for an editor
  std::shared_ptr<Sprite> hitArea;
  std::string upgradeAnimationPreview;
  int previewTextureWidth = 512, previewTextureHeight = 256, unixTimeStampUtc = -1;

  const std::shared_ptr<Sprite>& GetAnyStaticView() const {
    return insideSpriteSet.staticView ? insideSpriteSet.staticView : outsideSpriteSet.staticView;
  }
  bool IsAnimationValid(std::string_view animation) const {
    return skeletonAnimationTemplate && !animation.empty() && animation != "None";
  }
  void Describe(Fields& fields);

 private:
  static std::string NextId();
};

}  // namespace lumora
