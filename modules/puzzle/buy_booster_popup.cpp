/*
 * Sells a pack of one booster. When the popup is initialized, FindPrice fills price and
 * boostersToGrant from the popup's data; the labels, the icons and the purchase all use these two,
 * so the player pays what was shown. The buy button trades and closes the popup, or offers
 * currency when the player has too little.
 */
#include "modules/puzzle/buy_booster_popup.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/assets/content_check.h"
#include "engine/services/container.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {

void ZudaDerBuyPregameBoosterPopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("titleLabel", titleLabel);
  fields("priceAmountLabel", priceAmountLabel);
  fields("grantAmountLabel", grantAmountLabel);
  fields("priceIconImage", priceIconImage);
  fields("grantIconImage", grantIconImage);
  fields("shopOpenData", shopOpenData);
  fields.Operation("OnBuyButtonClicked", &ZudaDerBuyPregameBoosterPopupView::OnBuyButtonClicked);
}

void ZudaDerBuyPregameBoosterPopupView::Inject(Injector& needs) {
  needs(itemsManager);
  needs(inventoryManager);
  needs(itemsIconsManager);
  needs(itemsInfoManager);
  needs(localization);
  // This is a plain member and not a service, so its own needs have to be passed on here.
  currencyOffer.Inject(needs);
}

void ZudaDerBuyPregameBoosterPopupView::Initialized() {
  // Left at true from an earlier purchase, it would make the buy button do nothing.
  boosterWasBought = false;
  // Has to come first, since everything below reads price and boostersToGrant.
  FindPrice(Data());
  const auto item = itemsInfoManager->GetItemById(boostersToGrant.Id);
  // Labels and images may be unbound. An unknown item leaves the title as the scene has it.
  if (titleLabel && item) titleLabel->text = localization->GetTranslation(item->NameForDisplay);
  if (priceAmountLabel) priceAmountLabel->text = std::to_string(price.Amount);
  if (grantAmountLabel) grantAmountLabel->text = "x" + std::to_string(boostersToGrant.Amount);
  if (priceIconImage) priceIconImage->sprite = itemsIconsManager->GetIconSprite(price.Id);
  if (grantIconImage) grantIconImage->sprite = itemsIconsManager->GetIconSprite(boostersToGrant.Id);
}

void ZudaDerBuyPregameBoosterPopupView::FindPrice(const BuyBoosterDataEntity& data) {
  const auto found = std::ranges::find_if(data.BoostersConfig,
                                          [&](const auto& config) { return config->BoosterItemId == data.ItemId; });
  if (found != data.BoostersConfig.end()) {
    price = {(*found)->PriceItem, (*found)->PriceAmount};
    boostersToGrant = {(*found)->BoosterItemId, (*found)->BoosterAmount};
  } else {
    // Without a configuration the popup still works: it offers 3 of the item for 20 coins and logs
    // the error.
    price = {QVInventoryItemsGenerated::Coin_Id, 20};
    boostersToGrant = {data.ItemId, 3};
    ZemblaLogger::LogError("Could not find config for item: " + data.ItemId.Text());
  }
}

void ZudaDerBuyPregameBoosterPopupView::OnBuyButtonClicked() {
  if (boosterWasBought) return;  // it is closing
  // The price is for the whole pack: at a price of 20, a player with 19 gets the offer and one
  // with 20 buys.
  if (inventoryManager->SpendableAmountOf(price.Id) < price.Amount) return currencyOffer.Show(shopOpenData);
  // Set before the trade, so that another click before the popup is gone cannot pay twice.
  boosterWasBought = true;
  itemsManager->Trade({boostersToGrant}, {price}, "", "");
  Close();
}

void ZudaDerBuyPregameBoosterPopupView::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "OnBuyButtonClicked");
  check.MustCall(*this, "Close");
}

}  // namespace lumora
