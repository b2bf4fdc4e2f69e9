#pragma once
#include <memory>

#include "engine/objects/object.h"
#include "engine/services/signals.h"
#include "framework/contracts/shop.h"

namespace lumora {

// For a button that opens the shop. Its plus shows while the shop can be opened.
class DisplayShopViewOnClick final : public Component {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Created() override;
  void Enabled() override;

  void Click();

 private:
  void ShowPlus(bool on);

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IShopViewDisplayHandler> shopViewDisplayHandler;
  std::shared_ptr<ShopOpenDataScriptableObject> shopOpenData;
  Ref<Object> plusIcon;
};

}  // namespace lumora
