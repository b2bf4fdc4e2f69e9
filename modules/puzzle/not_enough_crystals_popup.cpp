/*
 * Answers a player who cannot pay, with the shop or with a plain popup that shows the missing
 * item's icon.
 */
#include "modules/puzzle/not_enough_crystals_popup.h"

#include "engine/services/container.h"

namespace lumora {

void NotEnoughHardCurrencyPopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("iconImage", iconImage);
  fields("itemName", itemName);
}

void NotEnoughHardCurrencyPopupView::Inject(Injector& needs) {
  needs(iconsManager);
  needs(itemsManager);
}

void NotEnoughHardCurrencyPopupView::Enabled() {
  // Without an image, a name or a known item, the picture stays as the template has it.
  if (!iconImage || itemName.empty()) return;
  if (const auto item = itemsManager->GetItemByName(itemName))
    iconImage->sprite = iconsManager->GetIconSprite(item->Id);
}

void CurrencyOffer::Inject(Injector& needs) {
  needs.Optional(shop);
  needs(signalBus);
  popups.Inject(needs);
}

void CurrencyOffer::Show(const std::shared_ptr<ShopOpenDataScriptableObject>& reason) const {
  // The shop needs a reason to open with; a null reason leads to the popup even where the shop is
  // enabled.
  if (reason && shop && shop->IsShopEnabled()) return signalBus->Fire(OpenShopSignal{reason, {}});
  popups.Open<NotEnoughHardCurrencyPopupView>();
}

}  // namespace lumora
