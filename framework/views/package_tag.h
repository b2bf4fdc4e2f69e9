#pragma once
#include <memory>

#include "engine/services/signals.h"
#include "engine/widgets/text.h"
#include "framework/contracts/shop.h"
#include "framework/contracts/views.h"

namespace lumora {

class Injector;

// Title and price of a store package, on the card that sells it. The device's store tells them in its own time, and
// they change once it does. Without a price nobody can press the button on which it stands.
class PackageTag {
 public:
  void Inject(Injector& needs);
  void Show(const Guid& package, const Ref<Text>& title, const Ref<Text>& price);  // both may be missing

 private:
  void Write() const;

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<IShopManager> shopManager;
  Guid package;
  Ref<Text> title, price;
  Subscription storeAnswers;
};

}  // namespace lumora
