#pragma once
#include "framework/contracts/popups.h"
#include "framework/contracts/services.h"
#include "framework/contracts/shop.h"
#include "framework/popups/popup.h"
#include "modules/shop_view/shop_templates.h"

namespace lumora {

// Fills the shop, sends what is chosen there to the shop manager, and tells the player how it went.
class ShopViewManager : public IShopViewManager {
 public:
  void Inject(Injector& needs);

  std::vector<Object*> GetGroups() override;  // made anew, in their order, with their sections and offers

  void OnPurchaseSuccess(const Offer& offer);
  void OnPurchaseFail(const OnPurchaseFailSignal& failure);

 private:
  Object* MakeGroup(const GroupConfigEntity& group);
  void AddSections(IGroupView& view, const std::string& groupId);
  bool IsAwaited() const;

  std::shared_ptr<Container> container;
  std::shared_ptr<IRepository<GroupConfigEntity>> groups;
  std::shared_ptr<ShopTemplates> templates;
  std::shared_ptr<IShopManager> shopManager;
  std::vector<std::shared_ptr<IOfferProviderViewManager>> offerProviders;
  std::shared_ptr<IPopupViewManager> popupViewManager;
  PopupOpener popups;
};

}  // namespace lumora
