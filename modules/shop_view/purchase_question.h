#pragma once
#include "framework/popups/popup.h"
#include "modules/shop_view/offer_template.h"

namespace lumora {

// Shows what an offer brings and costs, before it is paid in items. It answers through its own field, once it has
// closed.
class ShopPurchaseQuestion final : public Popup<"ShopPurchaseQuestion", Offer> {
 public:
  bool IsConfirmed = false;

  void Describe(Fields& fields) override;
  void Created() override;
  void Open() override;

 private:
  void Initialized() override { offer->Set(Data()); }
  Ref<LumoraOfferTemplate> offer;  // its button says yes
};

}  // namespace lumora
