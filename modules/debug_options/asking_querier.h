#pragma once
#include <memory>

#include "base/event.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "modules/local_notifications/permissions_queriers.h"

namespace lumora {

// Has the game show testers the question that no player sees here, until they have answered it on this device.
class AskingPermissionsQuerier : public LocalNotificationsAndroidPermissionsQuerier {
 public:
  void Inject(Injector& needs) { needs(signalBus); }
  void Initialize() override;
  bool CanShowPermissionsPrompt() override;

 private:
  std::shared_ptr<SignalBus> signalBus;
  Subscription answers;
};

}  // namespace lumora
