#include "modules/puzzle/not_enough_crystals_popup.h"

#include "engine/services/container.h"

namespace lumora {

void NotEnoughHardCurrencyPopupView::Describe(Fields& fields) {
  AnimatedPopup::Describe(fields);
  fields("iconImage", iconImage);
  fields("itemName", itemName);
}

void NotEnoughHardCurrencyPopupView::Inject(Injector& needs) {
  needs(iconsManager);
  needs(itemsManager);
}

void NotEnoughHardCurrencyPopupView::Enabled() {
  if (!iconImage || itemName.empty()) return;
  if (const auto item = itemsManager->GetItemByName(itemName))
    iconImage->sprite = iconsManager->GetIconSprite(item->Id);
}

void OfferCurrency(IShopViewDisplayHandler& shop, const std::shared_ptr<ShopOpenDataScriptableObject>& reason,
                   SignalBus& signals, IPopupViewManager& popups, std::shared_ptr<IAssetsManagerAsync> assets) {
  if (reason && shop.IsShopEnabled()) return signals.Fire(OpenShopSignal{reason, {}});
  popups.OpenPopup({.PopupId = "NotEnoughCurrency", .BundlesManagerAsync = std::move(assets)});
}

}  // namespace lumora
