#pragma once
#include <memory>
#include <vector>

#include "engine/services/signals.h"
#include "framework/contracts/services.h"
#include "framework/contracts/shop.h"

namespace lumora {

class Injector;

// Some purchases arrive when nobody waits for them any more: a parent agrees days later, a bank is slow, or the game
// has died before the answer. The goods count at once. The player is thanked as for any other purchase, once he has
// been welcomed.
class UnaskedPurchases {
 public:
  void Inject(Injector& needs);

  void OnSdkStarts(const OnBeforeQVSDKInitSignal&);  // from then on they may come
  void OnWelcomed(const OnPreloaderCompletePopupClosedSignal&);

 private:
  void Thank(const Offer& offer);

  std::shared_ptr<SignalBus> signalBus;
  std::vector<Offer> waiting;
  bool wasWelcomed = false;
  Subscription arriving;
};

}  // namespace lumora
