#pragma once
#include "engine/services/container.h"
#include "framework/contracts/services.h"
#include "framework/contracts/shop.h"

namespace lumora {

// What the shop offers, as data: its groups that have sections, in the configuration's order.
class PersistentShopOfferSelector : public IShopOfferSelector {
 public:
  void Inject(Injector& needs);
  ShopDataEntity GetShopData() override;

 private:
  std::shared_ptr<IRepository<GroupConfigEntity>> groups;
  std::vector<std::shared_ptr<IOfferProviderManager>> offerProviders;
};

}  // namespace lumora
