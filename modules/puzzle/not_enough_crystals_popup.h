#pragma once
#include <memory>
#include <string>

#include "engine/services/signals.h"
#include "engine/widgets/image.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/shop.h"
#include "framework/popups/popup.h"

namespace lumora {

// Tells the player what there is too little of.
class NotEnoughHardCurrencyPopupView final : public Popup<"NotEnoughCurrency"> {
 public:
  Ref<Image> iconImage;
  std::string itemName;

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Enabled() override;

 private:
  std::shared_ptr<IItemsIconsManager> iconsManager;
  std::shared_ptr<IInventoryItemsInfoManager> itemsManager;
};

// Somebody cannot pay: opens the shop if there is one, else this popup.
class CurrencyOffer {
 public:
  void Inject(Injector& needs);
  void Show(const std::shared_ptr<ShopOpenDataScriptableObject>& reason) const;

 private:
  std::shared_ptr<IShopViewDisplayHandler> shop;
  std::shared_ptr<SignalBus> signalBus;
  PopupOpener popups;
};

}  // namespace lumora
