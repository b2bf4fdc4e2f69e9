#pragma once
#include <string>

#include "framework/contracts/services.h"
#include "framework/contracts/shop.h"
#include "sdk/content/config/qv_config_group.h"

namespace lumora {

constexpr const char* OffersNode = "shop_module_config.offer_providers.persistent_offer_provider.offers";
constexpr const char* SectionsNode = "shop_module_config.offer_providers.persistent_offer_provider.sections";

// An offer for money has a first cost of 0 and names its "Package"; its "items" are empty. What is missing, or unknown
// to the catalogue, throws.
struct OfferConfigEntityMapper : IMapper<QVConfigGroup, OfferConfigEntity> {
  Offer Map(const QVConfigGroup& model) override;
};
struct SectionConfigEntityMapper : IMapper<QVConfigGroup, SectionConfigEntity> {
  std::shared_ptr<SectionConfigEntity> Map(const QVConfigGroup& model) override;
};

}  // namespace lumora
