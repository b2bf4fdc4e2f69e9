/*
 * Opens the shop from a button and keeps its plus in step. The plus goes off when the callback
 * sent along with the signal runs, and comes back when the shop closes; enabling the button sets
 * it anew.
 */
#include "modules/shop_view/shop_button.h"

#include "engine/services/container.h"

namespace lumora {

void DisplayShopViewOnClick::Describe(Fields& fields) {
  fields("shopOpenData", shopOpenData);
  fields("plusIcon", plusIcon);
  fields.Operation("Click", &DisplayShopViewOnClick::Click);
}

void DisplayShopViewOnClick::Inject(Injector& needs) {
  needs(signalBus);
  needs(shopViewDisplayHandler);
}

void DisplayShopViewOnClick::Created() {
  Keep(signalBus->On<OnShopViewClosedSignal>([this](const OnShopViewClosedSignal&) { ShowPlus(true); }));
}

void DisplayShopViewOnClick::Enabled() { ShowPlus(shopViewDisplayHandler->IsShopEnabled()); }

void DisplayShopViewOnClick::Click() {
  if (!shopOpenData || !shopViewDisplayHandler->IsShopEnabled()) return;
  // The callback tests a Ref, because the button may be gone by the time it runs.
  signalBus->Fire(OpenShopSignal{shopOpenData, [self = Ref(*this)] {
                                   if (self) self->ShowPlus(false);
                                 }});
}

void DisplayShopViewOnClick::ShowPlus(bool on) {
  if (plusIcon) plusIcon->SetActive(on);
}

}  // namespace lumora
