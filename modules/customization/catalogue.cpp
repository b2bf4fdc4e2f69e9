#include "modules/customization/catalogue.h"

namespace lumora {

void PlayerCustomizationElement::Describe(Fields& fields) {
  fields("Type", Type);
  fields("MeshSceneObject", MeshSceneObject);
  fields("RootBone", RootBone);
  fields("Bones", Bones);
  fields("Parent", Parent);
  fields("MeshOffset", MeshOffset);
  fields("MeshRotation", MeshRotation);
  fields("MaterialToModify", MaterialToModify);
  fields("SourceMaterial", SourceMaterial);
}

void PlayerCustomizationEntity::Describe(Fields& fields) {
  fields("id", id);
  fields("order", order);
  fields("icon", icon);
  fields("iconColor", iconColor);
  fields("availableForGender", availableForGender);
  fields("isDefault", isDefault);
  fields("isGrantedByDefault", isGrantedByDefault);
  fields("Items", Items);
}

bool PlayerCustomizationEntity::Fits(Gender gender) const {
  return availableForGender == ApplicableToGender::Both ||
         (availableForGender == ApplicableToGender::Male) == (gender == Gender::Male);
}

void Entities::CustomizationCategory::Describe(Fields& fields) {
  fields("Id", Id);
  fields("Name", Name);
  fields("Order", Order);
  fields("Type", Type);
  fields("HiddenLabel", HiddenLabel);
  fields("Items", Items);
}

CustomizationCategoryRuntime::CustomizationCategoryRuntime(const Entities::CustomizationCategory& category)
    : id(category.Id),
      name(category.Name),
      order(category.Order),
      type(category.Type),
      hiddenLabel(category.HiddenLabel) {
  for (const PlayerCustomizationEntity& listed : category.Items) {
    const auto item = std::make_shared<PlayerCustomizationEntity>(listed);
    if (item->Fits(Gender::Male)) {
      if (item->IsDefault()) DefaultForMale = item;
      SuitableForMale.push_back(item);
    }
    if (item->Fits(Gender::Female)) {
      if (item->IsDefault()) DefaultForFemale = item;
      SuitableForFemale.push_back(item);
    }
    Items[item->Id()] = item;
  }
}

std::vector<std::shared_ptr<IPlayerCustomizationEntity>> CustomizationCategoryRuntime::ItemList() {
  std::vector<std::shared_ptr<IPlayerCustomizationEntity>> list;
  for (const auto& [itemId, item] : Items) list.push_back(item);
  return list;
}

CustomizationCategoryRuntime::Item CustomizationCategoryRuntime::Find(const std::string& itemId) const {
  const Item* const item = Items.Find(itemId);
  return item ? *item : nullptr;
}

CustomizationCategoryRuntime::Item CustomizationConfigRuntime::Find(const std::string& categoryId,
                                                                    const std::string& itemId) const {
  const auto* const category = Categories.Find(categoryId);
  return category ? (*category)->Find(itemId) : nullptr;
}

CustomizationConfigRuntime CustomizationConfigInstaller::ToRuntime() const {
  CustomizationConfigRuntime runtime;
  for (const Entities::CustomizationCategory& category : Config.Categories)
    runtime.Categories[category.Id] = std::make_shared<CustomizationCategoryRuntime>(category);
  return runtime;
}

void CustomizationConfigInstaller::InstallBindings(Container& project) {
  project.Rebind<CustomizationConfigRuntime>().Value(ToRuntime());
}

}  // namespace lumora
