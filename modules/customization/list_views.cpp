#include "modules/customization/list_views.h"

#include <algorithm>
#include <limits>

#include "base/zembla_logger.h"
#include "engine/assets/content_check.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "framework/contracts/views.h"

namespace lumora {

// --- an item

void CategoryItem::Describe(Fields& fields) {
  fields("image", image);
  fields("selectCheckmark", selectCheckmark);
  fields.Operation("SelectByPlayer", &CategoryItem::SelectByPlayer);
}

void CategoryItem::CheckContent(ContentCheck& check) const { check.MustCall(*this, "SelectByPlayer"); }

void CategoryItem::Init(IPlayerCustomizationEntity& item, CustomizationCategoryDisplayType type) {
  if (!image || !selectCheckmark) ZemblaLogger::LogError(LacksReferences);
  Deselect();
  Owner().name = Id = item.Id();
  if (!image) return;
  if (type == CustomizationCategoryDisplayType::Color)
    image->color = item.IconColor();
  else
    image->sprite = item.Icon();
}

void CategoryItem::Select(bool byPlayer) {
  if (selectCheckmark) selectCheckmark->SetActive(true);
  Selected.Fire(*this, byPlayer);
}

void CategoryItem::Deselect() {
  if (selectCheckmark) selectCheckmark->SetActive(false);
}

// --- a category

void Views::CustomizationCategory::Describe(Fields& fields) {
  fields("categoryName", categoryName);
  fields("typeTemplate", typeTemplate);
  fields("colorTemplate", colorTemplate);
}

void Views::CustomizationCategory::Inject(Injector& needs) {
  needs(container);
  needs(localization);
}

void Views::CustomizationCategory::Init(ICustomizationCategory& category, const Items& shown) {
  if (!categoryName || !typeTemplate || !colorTemplate) ZemblaLogger::LogError(LacksReferences);
  id = category.Id();
  if (categoryName) {
    categoryName->Owner().SetActive(!category.HiddenLabel());
    categoryName->text = localization->GetTranslation(category.Name());
  }
  const auto& pattern = category.Type() == CustomizationCategoryDisplayType::Color ? colorTemplate : typeTemplate;
  if (!pattern) return;
  for (const auto& item : shown) {
    CategoryItem& view = *Instantiate(*container, *pattern, &Owner()).Get<CategoryItem>();
    view.Init(*item, category.Type());
    Keep(view.Selected.On([this](CategoryItem& selected, bool byPlayer) { OnSelected(selected, byPlayer); }));
    items[item->Id()] = view;
  }
}

void Views::CustomizationCategory::OnSelected(CategoryItem& item, bool byPlayer) {
  if (selectedItem == &item) return;
  if (const auto previous = std::exchange(selectedItem, item)) previous->Deselect();
  ItemSelected.Fire(id, item.Id, byPlayer);
}

void Views::CustomizationCategory::SelectItem(const std::string& itemId) {
  if (const Ref<CategoryItem>* const item = items.Find(itemId)) (*item)->Select(false);
}

void Views::CustomizationCategory::DeselectItem() {
  if (const auto previous = std::exchange(selectedItem, nullptr)) previous->Deselect();
}

// --- all of them

void CustomizationsList::Describe(Fields& fields) {
  fields("categoryTemplate", categoryTemplate);
  fields("bottomSceneObject", bottomSceneObject);
}

void CustomizationsList::Inject(Injector& needs) {
  needs(container);
  needs(customizationManager);
}

void CustomizationsList::GenerateCategories(Gender gender) {
  for (const auto& [id, view] : categories)
    if (view) GetWorld().Destroy(view->Owner());
  categories.Clear();
  if (!std::exchange(isInitialized, true) && !categoryTemplate) ZemblaLogger::LogError(LacksReferences);
  if (!categoryTemplate) return;

  const auto fits = [gender](IPlayerCustomizationEntity& item) {
    const ApplicableToGender wanted = gender == Gender::Male ? ApplicableToGender::Male : ApplicableToGender::Female;
    return item.IsGranted() &&
           (item.AvailableForGender() == ApplicableToGender::Both || item.AvailableForGender() == wanted);
  };
  const auto byOrder = [](const auto& a, const auto& b) { return a->Order() < b->Order(); };
  auto available = customizationManager->GetAvailableCustomizations();
  std::ranges::stable_sort(available, byOrder);
  for (const auto& category : available) {
    auto items = category->ItemList();
    std::erase_if(items, [&](const auto& item) { return !fits(*item); });
    std::ranges::stable_sort(items, byOrder);
    if (items.size() < MIN_ITEMS_AMOUNT_TO_SHOW) continue;
    auto& view = *Instantiate(*container, *categoryTemplate, &Owner()).Get<Views::CustomizationCategory>();
    view.Init(*category, items);
    view.Keep(view.ItemSelected.On([this](const std::string& categoryId, const std::string& itemId, bool byPlayer) {
      ItemSelected.Fire(categoryId, itemId, byPlayer);
    }));
    categories[category->Id()] = view;
  }
  if (bottomSceneObject) bottomSceneObject->SetSiblingIndex(std::numeric_limits<size_t>::max());
}

void CustomizationsList::SelectParts(const Parts& parts, Gender gender) {
  if (!isInitialized) GenerateCategories(gender);
  for (const auto& [id, view] : categories) view->DeselectItem();
  for (const auto& [categoryId, itemId] : parts)
    if (const Ref<Views::CustomizationCategory>* const view = categories.Find(categoryId)) (*view)->SelectItem(itemId);
}

}  // namespace lumora
