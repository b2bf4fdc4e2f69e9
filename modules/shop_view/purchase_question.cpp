#include "modules/shop_view/purchase_question.h"

#include "framework/popups/look_first.h"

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

// The second tap on a price is no answer.
void ShopPurchaseQuestion::Open() {
  Popup::Open();
  LetLookFirst(*this);
}

}  // namespace lumora
