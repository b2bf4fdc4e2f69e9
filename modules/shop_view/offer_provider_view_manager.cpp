/*
 * Builds the views of one group: each matching section is made, then its offers in order of
 * priority, and the finished sections go back to the caller. Sections and offers share MakeView,
 * which prefers the entry's own asset bundle to the built-in templates. A view without the needed
 * interface, or an offer that cannot show itself, is destroyed again.
 */
#include "modules/shop_view/offer_provider_view_manager.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/objects/world.h"

namespace lumora {

void OfferProviderViewManager::Inject(Injector& needs) {
  needs(container);
  needs(offerProvider);
  needs(templates);
}

std::vector<InstantiatedSectionEntity> OfferProviderViewManager::GetSectionDataEntities(const std::string& groupId) {
  std::vector<InstantiatedSectionEntity> made;
  for (SectionDataEntity& data : offerProvider->GetSectionData()) {
    const SectionConfigEntity& section = *data.Section;
    if (section.GroupId != groupId) continue;
    Object* const view =
        MakeView(templates->SectionTemplates, "section", section.AssetBundleConfigPath, section.TemplateId);
    if (!view) continue;
    if (!view->Get<ISectionView>()) {
      view->GetWorld().Destroy(*view);
      continue;
    }
    // Low numbers come first, and offers with equal priority keep their order: 2, 1, 1 becomes the
    // two ones as they stood, then the 2. Sections are not sorted here; their priority is passed
    // on.
    std::ranges::stable_sort(data.Offers, {}, [](const Offer& offer) { return offer->SortPriority; });
    for (const Offer& offer : data.Offers) AddOffer(*view, offer);
    made.push_back({*view, section.SortPriority});
  }
  return made;
}

Object* OfferProviderViewManager::MakeView(const ShopTemplates::List& builtIn, const std::string& kind,
                                           const std::string& bundlePath, const std::string& templateId) {
  if (Object* const own = MakeFromBundle<OfferViewProviderBundleAsset>(*container, bundlePath, kind)) return own;
  const ShopViewTemplateMetadata* const entry = ShopTemplates::Find(builtIn, templateId);
  if (entry && entry->Template) return &Instantiate(*container, *entry->Template);
  ZemblaLogger::LogError((entry ? "Missing template ref for " : "Could not find ") + kind +
                         " template ID: " + templateId);
  return nullptr;
}

void OfferProviderViewManager::AddOffer(Object& section, const Offer& offer) {
  Object* const object = MakeView(templates->OfferTemplates, "offer", offer->AssetBundleConfigPath, offer->TemplateId);
  auto* const view = object ? object->Get<IOfferView>() : nullptr;
  if (view && view->Set(offer)) {
    auto* const shelf = section.Get<ISectionView>();
    // The shelf is not null, as the caller has checked for ISectionView, but it is a raw pointer,
    // so the section must live as long as its offers can be clicked.
    view->OnOfferBuyButtonClicked.On([shelf](const Offer& clicked) { shelf->OnOfferClicked(clicked); }).Forever();
    return object->SetParent(&section);
  }
  if (view) ZemblaLogger::LogError("Missing Package data for offer, can not add it to shop offerID:-" + offer->Id());
  if (object) object->GetWorld().Destroy(*object);
}

}  // namespace lumora
