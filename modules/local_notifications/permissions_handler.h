#pragma once
#include <memory>
#include <string>

#include "base/event.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/routines/async_processor.h"
#include "modules/local_notifications/notifications_config.h"
#include "modules/local_notifications/pending_notifications.h"

namespace lumora {

// Whether the game may remind the player: the system allows it, and the player has not switched it off. That switch
// turns itself on again at each start and whenever the player comes back.
class LocalNotificationsPermissionsHandler : public ILocalNotificationsPermissionsHandler {
 public:
  void Inject(Injector& needs);
  void Initialize() override;

  bool LocalNotificationsAllowed() override { return querier->AreLocalNotificationsAllowed(); }
  bool LocalNotificationsEnabled() override { return Profile().AreLocalNotificationsEnabled; }
  void SetLocalNotificationsEnabled(bool enabled) override;
  bool CanScheduleNotifications() override { return LocalNotificationsEnabled() && LocalNotificationsAllowed(); }
  bool CanScheduleNotificationForChannel(const std::string& channel) override {
    return querier->AreLocalNotificationsAllowedForChannel(channel);
  }
  LocalNotificationsSoftPromptDisplayStatus CanShowSoftPrompt() override;
  void AskOSForLocalNotificationsPermissions(Callback onComplete) override;

 private:
  static void Complain(const std::string& what);
  LocalNotificationPlayerProfile& Profile() { return *profiles->GetOrEmpty<LocalNotificationPlayerProfile>(); }
  bool AskFlowForSoftPrompt();

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<LocalNotificationsConfigs> configs;
  std::shared_ptr<IPlayerProfileManager> profiles;
  std::shared_ptr<ILocalNotificationsPermissionsPlatformQuerier> querier;
  std::shared_ptr<IAsyncProcessor> asyncProcessor;
  Subscription focusChanges;
};

}  // namespace lumora
