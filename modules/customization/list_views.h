#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/ordered_map.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "framework/contracts/customization.h"

// What the player chooses from: a list of categories, each a row of items.
namespace lumora {

class Container;
class Template;
struct ILocalizationManager;

// A view says so when its template has left one out, and goes on without it.
inline constexpr const char* LacksReferences = "Not all fields are serialized!";

class CategoryItem final : public Component {
 public:
  std::string Id;
  Event<CategoryItem&, bool /*by the player*/> Selected;

  void Init(IPlayerCustomizationEntity& item, CustomizationCategoryDisplayType type);
  void Select(bool byPlayer);
  void SelectByPlayer() { Select(true); }
  void Deselect();

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  Ref<Image> image;
  Ref<Object> selectCheckmark;
};

namespace Views {
class CustomizationCategory final : public Component {
 public:
  using Items = std::vector<std::shared_ptr<IPlayerCustomizationEntity>>;
  Event<const std::string& /*category*/, const std::string& /*item*/, bool /*by the player*/> ItemSelected;

  void Init(ICustomizationCategory& category, const Items& shown);
  void SelectItem(const std::string& itemId);  // nothing when it is not in here
  void DeselectItem();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;

 private:
  void OnSelected(CategoryItem& item, bool byPlayer);

  Ref<Text> categoryName;
  std::shared_ptr<Template> typeTemplate, colorTemplate;  // of an item with an icon, and of one with a colour
  std::shared_ptr<Container> container;
  std::shared_ptr<ILocalizationManager> localization;
  OrderedMap<std::string, Ref<CategoryItem>> items;
  Ref<CategoryItem> selectedItem;
  std::string id;
};
}  // namespace Views

class CustomizationsList final : public Component {
 public:
  static constexpr size_t MIN_ITEMS_AMOUNT_TO_SHOW = 2;
  using Parts = IPlayerCustomizationManager::Shown;
  Event<const std::string& /*category*/, const std::string& /*item*/, bool /*by the player*/> ItemSelected;

  void GenerateCategories(Gender gender);
  void SelectParts(const Parts& parts, Gender gender);

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;

 private:
  std::shared_ptr<Template> categoryTemplate;
  Ref<Object> bottomSceneObject;  // stays the last of its children
  std::shared_ptr<Container> container;
  std::shared_ptr<IPlayerCustomizationManager> customizationManager;
  OrderedMap<std::string, Ref<Views::CustomizationCategory>> categories;
  bool isInitialized = false;
};

}  // namespace lumora
