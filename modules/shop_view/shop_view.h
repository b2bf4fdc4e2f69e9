#pragma once
#include <vector>

#include "engine/services/signals.h"
#include "framework/contracts/shop.h"
#include "framework/popups/popup.h"
#include "modules/shop_view/shop_templates.h"

namespace lumora {

class CanvasGroup;

// The shop's window. It knows why it was opened, and lets nobody tap while a purchase runs.
class ShopView final : public Popup<"ShopView", std::shared_ptr<ShopOpenDataScriptableObject>> {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Start() override;
  void Enabled() override;
  void Disabled() override;

 private:
  void ShowSpinner();
  void HideSpinner();

  std::shared_ptr<Container> container;
  std::shared_ptr<IShopViewManager> shopViewManager;
  std::shared_ptr<ShopTemplates> templates;
  std::shared_ptr<SignalBus> signalBus;
  Ref<Object> groupContainer, spinnerContainer;
  Ref<CanvasGroup> spinner;
  std::vector<Subscription> purchases;
  Offer payment;  // that the spinner waits for; null while items are traded, which takes no time
};

}  // namespace lumora
