/*
 * Shows the two popups that chests can lead to: the offer of a chest without a free slot, and the
 * notice that currency is lacking. The manager turns a signal into popup data, and the offer's
 * buttons hand the answer back through the callbacks in it.
 */
#include "modules/chests/chest_popups.h"

#include "engine/assets/content_check.h"
#include "engine/services/container.h"
#include "engine/widgets/controls.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/views.h"
#include "ui/hud/chest_icon.h"

namespace lumora {

void NotEnoughSlotsPopup::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("priceText", priceText);
  fields("chestNameText", chestNameText);
  fields("purchaseBtn", purchaseBtn);
  fields("closeBtn", closeBtn);
  fields("chestIcon", chestIcon);
}

void NotEnoughSlotsPopup::Inject(Injector& needs) { needs(localization); }

void NotEnoughSlotsPopup::CheckContent(ContentCheck& check) const {
  // The methods below use these references without a check of their own.
  if (!priceText || !chestNameText || !purchaseBtn || !closeBtn || !chestIcon)
    check.Refuse(*this, "a text, a button or the icon is missing");
}

void NotEnoughSlotsPopup::Created() {
  Keep(purchaseBtn->onClick.On([this] {
    // An unpaid purchase leaves the offer open, so the player can try again or decline.
    if (Data().OnBuyClick && Data().OnBuyClick()) Close();
  }));
  Keep(closeBtn->onClick.On([this] {
    Call(Data().OnCloseClick);
    Close();
  }));
}

void NotEnoughSlotsPopup::Initialized() {
  priceText->text = std::to_string(Data().GemsToPurchase);
  chestNameText->text = localization->GetTranslation(Data().ChestName);
  chestIcon->Init(Data().ChestId);
}

void ChestPopupsViewManager::OpenNotEnoughSlots(const OpenChestOutsideSlotAttemptSignal& offer) {
  // The values go by position into NotEnoughSlotsEntity. Name and id are both strings, so swapping
  // them would still compile.
  popups.Open<NotEnoughSlotsPopup>({offer.OnPurchase, offer.OnDecline, offer.ChestName, offer.ChestId, offer.GemPrice},
                                   {.OpenBehaviour = OpenBehaviour::Queue});
}

// Whichever module's list has it: they all mean the same.
void ChestPopupsViewManager::OpenNotEnoughCurrency(const NotEnoughCurrencySignal&) {
  popups.OpenAs<PopupWith<NoPopupData>>("NotEnoughCurrency", {});
}

}  // namespace lumora
