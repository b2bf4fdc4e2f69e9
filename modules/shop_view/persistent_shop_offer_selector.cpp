/*
 * Gathers the sections of all providers into one list and then deals them out to the groups by id.
 * Sections keep the order in which the providers gave them, and one whose group is not configured
 * is left out.
 */
#include "modules/shop_view/persistent_shop_offer_selector.h"

namespace lumora {

void PersistentShopOfferSelector::Inject(Injector& needs) {
  needs(groups);
  needs.All(offerProviders);
}

ShopDataEntity PersistentShopOfferSelector::GetShopData() {
  std::vector<SectionDataEntity> sections;
  for (const auto& provider : offerProviders)
    for (SectionDataEntity& section : provider->GetSectionData()) sections.push_back(std::move(section));
  ShopDataEntity shop;
  for (const auto& group : groups->GetAll()) {
    GroupDataEntity data{*group};
    for (const SectionDataEntity& section : sections)
      if (section.Section->GroupId == group->Id) data.SectionDataEntites.push_back(section);
    if (!data.SectionDataEntites.empty()) shop.GroupDataEntities.push_back(std::move(data));
  }
  return shop;
}

}  // namespace lumora
