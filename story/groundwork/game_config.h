/*
 * Declares the settings shared by all maps and the record of one asset bundle. GameConfigModel is
 * an asset found at Path: Describe names its fields, Check brings the bundle paths into one form,
 * and the getters then pick a material for a type of object. The editor's methods change the
 * bundle list in memory, and Refresh tells listeners about it.
 */
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "engine/assets/asset.h"
#include "story/groundwork/map_kinds.h"

namespace lumora {

// Declared only by name, since the model holds these three through shared pointers.
class Material;
class Sprite;
class Template;

enum class BundleType { SceneRoot, Group, Update, Placeholder, Character };
// Indexed by the number of the enumerator, so a new BundleType needs its name at the same place in
// this list.
template <>
inline constexpr std::string_view EnumNames<BundleType>[] = {"SceneRoot", "Group", "Update", "Placeholder",
                                                             "Character"};

// One asset bundle of the story.
struct VarovUvazedeAssetBundleInformation {
  std::string identifier;
  std::string bundlePath;       // with "/" between its folders, however it was given
  std::string parentSceneName;  // of the map that it belongs to; empty for none
  BundleType bundleType = BundleType::SceneRoot;
  bool loadOnStart = false;

  void Describe(Fields& fields);
  std::string ToString() const;
};

// The fixed settings of all maps.
class GameConfigModel : public Asset {
 public:
  static constexpr std::string_view Path = "Configs/GameConfig/GameConfig";
  static constexpr float Z_ORDER_DELTA_MULTIPLIER = 2;
  static constexpr Color EMPTY_COLOR{0, 0, 0, 0}, FADE_COLOR{0.1953125f, 0.1953125f, 0.1953125f, 1};
  static constexpr Vec3 NPC_Z_OFFSET{0, 0, -1};
  static constexpr std::string_view FADE_PROPERTY_NAME = "_FadeIntensivity", ALPHA_PROPERTY_NAME = "_Intensivity",
                                    STENCIL_PROPERTY_NAME = "_StencilRef", HIT_AREA_LAYER_MASK_NAME = "HitAreaCollider";
  // At 256 pixels per unit, a tile of 256 by 128 pixels measures 1 by 0.5 units.
  static constexpr int TEXTURE_WIDTH_PER_TILE = 256, TEXTURE_HEIGHT_PER_TILE = 128, TEXTURE_PIXEL_PER_UNIT = 256;

  void Describe(Fields& fields) override;
  void Check(const Json&) override;

  float behaviorIdleTimeout = 0, outdoorIndoorTransitionTime = 0;  // seconds
  bool loadAssetsFromAssetBundles = false;
  // Change it through the methods below; a path written here directly keeps its backslashes.
  std::vector<VarovUvazedeAssetBundleInformation> bundlesPriorityList;
  std::shared_ptr<Sprite> emptyTileSprite;
  std::shared_ptr<Template> floorTemplate;

  // --- materials
  std::shared_ptr<Material> GetObjectDefaultMaterial(ObjectType type) const;
  std::shared_ptr<Material> GetObjectStencilMaskMaterial(ObjectType type) const;
  std::shared_ptr<Material> GetOutsideMaterial(ObjectType type) const;
  // The getters above hand out these, except for the fade, select and alpha mask materials, which
  // are read directly.
  std::shared_ptr<Material> mapObjectDefaultMaterial, mapObjectOutsideMaterial, mapObjectFadetMaterial,
      mapObjectSelectMaterial, doorDefaultMaterial, doorOutsideMaterial, doorStencilMaskMaterial, wallDefaultMaterial,
      seatableObjectAlphaMaskMaterial, seatableObjectStencilMaskMaterial;

  // --- for an editor
  void SetBundlesPriority(const std::vector<VarovUvazedeAssetBundleInformation>& bundles);
  void AddBundle(VarovUvazedeAssetBundleInformation bundle);
  void RemoveBundle(std::string_view bundlePath);  // the first; these two ignore what is not there
  void RemoveBundleAt(int index);
  // Setting, adding or removing bundles does not fire the event, so call this once the changes are
  // done.
  void Refresh() { OnModelUpfated.Fire(); }
  Event<> OnModelUpfated;
};

}  // namespace lumora
