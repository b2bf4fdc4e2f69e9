#pragma once
#include <memory>

#include "engine/signals.h"
#include "framework/contracts/assets.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/shop.h"

namespace lumora {

// Somebody cannot pay: opens the shop if there is one, else a popup that says so.
inline void OfferCurrency(IShopViewDisplayHandler& shop, const std::shared_ptr<ShopOpenDataScriptableObject>& reason,
                          SignalBus& signals, IPopupViewManager& popups, std::shared_ptr<IAssetsManagerAsync> assets) {
  if (reason && shop.IsShopEnabled()) return signals.Fire(OpenShopSignal{reason, {}});
  popups.OpenPopup(std::make_shared<PopupDataEntity>(
      PopupDataEntity{.PopupId = "NotEnoughCurrency", .BundlesManagerAsync = std::move(assets)}));
}

}  // namespace lumora
