#include "modules/puzzle/not_enough_crystals_popup.h"

#include "engine/container.h"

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

}  // namespace lumora
