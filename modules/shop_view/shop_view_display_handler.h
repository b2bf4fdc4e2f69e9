#pragma once
#include "engine/services/signals.h"
#include "framework/contracts/services.h"
#include "framework/contracts/shop.h"
#include "framework/popups/popup.h"

namespace lumora {

class World;

// Opens the shop, once at a time.
class ShopViewDisplayHandler : public IShopViewDisplayHandler {
 public:
  void Inject(Injector& needs);

  void Initialize() override;
  void ShowShop(const IShopOpenData& data) override;
  bool IsShopEnabled() override;  // not with a broken configuration, which is logged once
  bool IsShopOpen() override { return isOpen; }

 private:
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IRepository<ShopViewConfigEntity>> config;
  std::shared_ptr<World> world;
  PopupOpener popups;
  Subscription closes;
  bool isOpen = false, isBroken = false;
};

}  // namespace lumora
