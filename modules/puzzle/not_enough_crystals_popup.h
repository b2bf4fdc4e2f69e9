#pragma once
#include <memory>
#include <string>

#include "engine/services/signals.h"
#include "engine/widgets/image.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/shop.h"
#include "ui/popups/animated_popup.h"

namespace lumora {

// Tells the player what there is too little of.
class NotEnoughHardCurrencyPopupView final : public AnimatedPopup {
 public:
  Ref<Image> iconImage;
  std::string itemName;

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Enabled() override;
  void Reset() override {}

 private:
  std::shared_ptr<IItemsIconsManager> iconsManager;
  std::shared_ptr<IInventoryItemsInfoManager> itemsManager;
};

// Somebody cannot pay: opens the shop if there is one, else this popup.
void OfferCurrency(IShopViewDisplayHandler& shop, const std::shared_ptr<ShopOpenDataScriptableObject>& reason,
                   SignalBus& signals, IPopupViewManager& popups, std::shared_ptr<IAssetsManagerAsync> assets);

}  // namespace lumora
