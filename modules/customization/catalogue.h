#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/ordered_map.h"
#include "engine/draw/material.h"
#include "engine/objects/template.h"
#include "framework/contracts/customization.h"
#include "framework/module_frame/modules_settings.h"

// What the player's figure can wear: the asset that lists it, and the form in which the game asks.
namespace lumora {

template <>
inline constexpr std::string_view EnumNames<ApplicableToGender>[] = {"Male", "Female", "Both"};
template <>
inline constexpr std::string_view EnumNames<CustomizationCategoryDisplayType>[] = {"Icon", "Color"};

enum class PlayerCustomizationType { Mesh, SkinnedMesh, Material };
template <>
inline constexpr std::string_view EnumNames<PlayerCustomizationType>[] = {"Mesh", "SkinnedMesh", "Material"};

// One thing that putting an item on does.
struct PlayerCustomizationElement {
  PlayerCustomizationType Type{};
  std::shared_ptr<Template> MeshSceneObject;  // of both kinds of mesh
  // --- a Mesh hangs on one bone
  std::string Parent;
  Vec3 MeshOffset, MeshRotation;  // degrees
  // --- a SkinnedMesh bends with several, in the order in which the mesh names them
  std::string RootBone;
  std::vector<std::string> Bones;
  // --- a Material takes over the values of another, and so changes all that shares it
  std::shared_ptr<Material> MaterialToModify, SourceMaterial;

  void Describe(Fields& fields);
};

class PlayerCustomizationEntity final : public IPlayerCustomizationEntity {
 public:
  using Granted = std::function<bool(PlayerCustomizationEntity&)>;

  std::vector<PlayerCustomizationElement> Items;

  std::string Id() override { return id; }
  std::shared_ptr<Sprite> Icon() override { return icon; }
  Color IconColor() override { return iconColor; }
  int Order() override { return order; }
  ApplicableToGender AvailableForGender() override { return availableForGender; }
  bool IsGranted() override { return isGranted && isGranted(*this); }

  bool IsDefault() const { return isDefault; }
  bool IsGrantedByDefault() const { return isGrantedByDefault; }
  bool Fits(Gender gender) const;
  void SetIsGrantedPredicate(Granted predicate) { isGranted = std::move(predicate); }

  void Describe(Fields& fields);

 private:
  std::string id;
  int order = 0;
  std::shared_ptr<Sprite> icon;
  Color iconColor;
  ApplicableToGender availableForGender{};
  bool isDefault = false, isGrantedByDefault = true;
  Granted isGranted;
};

namespace Entities {
struct CustomizationCategory : BaseCustomizationEntity {
  std::string Name;
  int Order = 0;  // on the screen
  CustomizationCategoryDisplayType Type{};
  bool HiddenLabel = false;
  std::vector<PlayerCustomizationEntity> Items;

  void Describe(Fields& fields);
};
}  // namespace Entities

struct CustomizationConfig {
  std::vector<Entities::CustomizationCategory> Categories;
  void Describe(Fields& fields) { fields("Categories", Categories); }
};

// --- the form in which it is asked

class CustomizationCategoryRuntime final : public ICustomizationCategory {
 public:
  using Item = std::shared_ptr<PlayerCustomizationEntity>;
  explicit CustomizationCategoryRuntime(const Entities::CustomizationCategory& category);

  std::string Id() override { return id; }
  std::string Name() override { return name; }
  CustomizationCategoryDisplayType Type() override { return type; }
  bool HiddenLabel() override { return hiddenLabel; }
  int Order() override { return order; }
  std::vector<std::shared_ptr<IPlayerCustomizationEntity>> ItemList() override;

  const Item& DefaultFor(Gender gender) const { return gender == Gender::Male ? DefaultForMale : DefaultForFemale; }
  const std::vector<Item>& SuitableFor(Gender gender) const {
    return gender == Gender::Male ? SuitableForMale : SuitableForFemale;
  }
  Item Find(const std::string& itemId) const;  // null when there is none

  Item DefaultForMale, DefaultForFemale;  // either may be null
  std::vector<Item> SuitableForMale, SuitableForFemale;
  OrderedMap<std::string, Item> Items;

 private:
  const std::string id, name;
  const int order;
  const CustomizationCategoryDisplayType type;
  const bool hiddenLabel;
};

struct CustomizationConfigRuntime {
  OrderedMap<std::string, std::shared_ptr<CustomizationCategoryRuntime>> Categories;

  CustomizationCategoryRuntime::Item Find(const std::string& categoryId, const std::string& itemId) const;
};

class CustomizationConfigInstaller final : public BaseScriptableObjectInstaller {
 public:
  static constexpr const char* CUSTOMIZATION_CONFIG_NAME = "PlayerCustomizationConfig";

  CustomizationConfig Config;
  CustomizationConfigRuntime ToRuntime() const;

  void Describe(Fields& fields) override { fields("Config", Config); }
  void InstallBindings(Container& project) override;
};

}  // namespace lumora
