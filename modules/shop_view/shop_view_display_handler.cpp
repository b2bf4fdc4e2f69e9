#include "modules/shop_view/shop_view_display_handler.h"

#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "modules/shop_view/shop_view.h"

namespace lumora {

void ShopViewDisplayHandler::Inject(Injector& needs) {
  needs(signalBus);
  needs(config);
  needs(world);
  popups.Inject(needs);
}

void ShopViewDisplayHandler::Initialize() {
  closes = signalBus->On<OnShopViewClosedSignal>([this](const OnShopViewClosedSignal&) { isOpen = false; });
}

void ShopViewDisplayHandler::ShowShop(const IShopOpenData& data) {
  if (isOpen || !IsShopEnabled()) return;
  Call(data.OnShopOpen);
  isOpen = true;
  // Told when the popup below has the focus again, and also when the shop failed to open: others make room for it, some
  // of them only after this.
  const auto tellClosed = [bus = signalBus] { bus->Fire(OnShopViewClosedSignal{}); };
  popups.Open<ShopView>(data.ShopOpenData,
                        {.HideFader = true,
                         .OnOpened = [bus = signalBus](ShopView&) { bus->Fire(OnShopViewOpenedSignal{}); },
                         .OnClosed = [=](ShopView&) { tellClosed(); },
                         .OnFailed = [=, world = world](const std::exception&) { world->Post(tellClosed); }});
}

bool ShopViewDisplayHandler::IsShopEnabled() {
  try {
    const auto shop = config->GetFromRoot();
    isBroken = false;
    return shop && shop->Enabled;
  } catch (const std::exception& error) {
    if (!std::exchange(isBroken, true)) ZemblaLogger::LogError("There is no shop: {0}", {error.what()});
    return false;
  }
}

}  // namespace lumora
