#include "modules/shop_view/purchase_question.h"

namespace lumora {

void ShopPurchaseQuestion::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("offer", offer);
}

void ShopPurchaseQuestion::Created() {
  Keep(offer->OnOfferBuyButtonClicked.On([this](const Offer&) {
    IsConfirmed = true;
    Close();
  }));
}

}  // namespace lumora
