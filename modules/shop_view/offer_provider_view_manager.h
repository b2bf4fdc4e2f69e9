#pragma once
#include "framework/contracts/shop.h"
#include "modules/shop_view/shop_templates.h"

namespace lumora {

// Makes the sections of a group with their offers. Whatever has no view is logged and left out.
class OfferProviderViewManager : public IOfferProviderViewManager {
 public:
  void Inject(Injector& needs);
  std::vector<InstantiatedSectionEntity> GetSectionDataEntities(const std::string& groupId) override;

 private:
  Object* MakeView(const ShopTemplates::List& builtIn, const std::string& kind, const std::string& bundlePath,
                   const std::string& templateId);
  void AddOffer(Object& section, const Offer& offer);

  std::shared_ptr<Container> container;
  std::shared_ptr<IOfferProviderManager> offerProvider;
  std::shared_ptr<ShopTemplates> templates;
};

}  // namespace lumora
