#include "modules/shop_view/shop_view_manager.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "modules/shop_view/purchase_result_popups.h"

namespace lumora {

void ShopViewManager::Inject(Injector& needs) {
  needs(container);
  needs(groups);
  needs(templates);
  needs(shopManager);
  needs.All(offerProviders);
  needs(popupViewManager);
  popups.Inject(needs);
}

// --- what it shows

std::vector<Object*> ShopViewManager::GetGroups() {
  auto ordered = groups->GetAll();
  std::ranges::stable_sort(ordered, {}, [](const auto& group) { return group->SortPriority; });
  std::vector<Object*> made;
  for (const auto& group : ordered) {
    Object* const object = MakeGroup(*group);
    if (!object) continue;
    made.push_back(object);
    auto* const view = object->Get<IGroupView>();
    if (!view) continue;
    view->Set(*group);
    view->OnOfferClicked
        .On([shop = shopManager](const OfferPurchaseEntity& purchase) { shop->OfferPurchaseRequest(purchase); })
        .Forever();
    AddSections(*view, group->Id);
  }
  return made;
}

Object* ShopViewManager::MakeGroup(const GroupConfigEntity& group) {
  if (Object* const own = MakeFromBundle<ShopViewBundleAsset>(*container, group.AssetBundleConfigPath, "group"))
    return own;
  const ShopViewTemplateMetadata* const entry = ShopTemplates::Find(templates->Groups, group.TemplateId);
  if (group.TemplateId.empty())
    ZemblaLogger::LogError("Missing TemplateId for group : " + group.Id);
  else if (!entry)
    ZemblaLogger::LogError("Can't find group definition for id " + group.Id);
  else if (!entry->Template)
    ZemblaLogger::LogError("Group template with id " + group.TemplateId + " is null");
  else
    return &Instantiate(*container, *entry->Template);
  return nullptr;
}

void ShopViewManager::AddSections(IGroupView& view, const std::string& groupId) {
  std::vector<InstantiatedSectionEntity> sections;
  for (const auto& provider : offerProviders)
    std::ranges::copy(provider->GetSectionDataEntities(groupId), std::back_inserter(sections));
  std::ranges::stable_sort(sections, {}, &InstantiatedSectionEntity::SortPriority);
  for (const InstantiatedSectionEntity& entry : sections) {
    Object& section = *entry.Section;
    section.SetParent(view.SectionContainer());
    section.SetLocalScale({1, 1, 1});
    section.SetLocalPosition({});
    if (auto* const shelf = section.Get<ISectionView>())
      shelf->OnOfferButtonClicked.On([&view](const Offer& offer) { view.OnOfferEntityClicked(offer); }).Forever();
  }
}

// --- how it went

// Whoever waits stands before the window in which he has bought. To anybody else the answer comes unasked.
bool ShopViewManager::IsAwaited() const { return popupViewManager->IsPopups(); }

void ShopViewManager::OnPurchaseSuccess(const Offer& offer) {
  popups.Open<LumoraShopPurchaseSuccess>({nullptr, offer}, {.IsAnswer = IsAwaited()});
}

void ShopViewManager::OnPurchaseFail(const OnPurchaseFailSignal& failure) {
  popups.OpenAs<LumoraShopPurchaseFail>(
      PriceInItems(*failure.PurchasedOffer) ? "ShopNotEnoughCurrency" : "ShopPurchaseFail",
      {failure.Error, failure.PurchasedOffer}, {.IsAnswer = IsAwaited()});
}

}  // namespace lumora
