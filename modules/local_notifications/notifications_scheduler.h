/*
 * Declares the scheduler that works on the device, and two helpers that a scheduler without a
 * device can share. Initialize has to follow Inject, as it uses the injected profile, configs and
 * signals straight away. The pending list is not a member: it lives in the player's profile and is
 * fetched anew for each use.
 */
#pragma once
#include <memory>
#include <string>

#include "base/event.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/services.h"
#include "modules/local_notifications/notifications_config.h"
#include "modules/local_notifications/pending_notifications.h"

namespace lumora {

// Has the device remind the player, remembers of what, and tells when the player has come back because of it.
class LocalNotificationsScheduler : public ILocalNotificationsScheduler {
 public:
  // Used when the caller names no channel.
  static constexpr const char* DefaultChannelId = "default_channel";

  void Inject(Injector& needs);
  void Initialize() override;

  // Takes a LocalNotificationBaseAndroid; null or another type is logged and gives -1. All
  // overloads return the system's id, or -1 when refused.
  int ScheduleNotification(const Notification& notification) override;
  int ScheduleNotification(const std::string& title, const std::string& body, int64_t seconds,
                           const Details& details) override;
  int ScheduleNotification(const std::string& title, const std::string& body, TimeSpan remaining,
                           const Details& details) override;
  int ScheduleNotification(const std::string& title, const std::string& body, DateTime delivery,
                           const Details& details) override;
  void CancelScheduledNotification(int id) override;
  void CancelAllScheduledNotifications() override;
  void RemoveDeliveredNotification(int id) override;
  void RemoveAllDeliveredNotifications() override;
  // Returns a copy of the map, so removing from it does not touch the profile, though the entries
  // themselves are shared.
  PendingNotifications GetPendingNotifications() override { return Pending(); }
  // The id of the tapped notification, or -1 without one.
  int GetClickedNotification() override;

 private:
  static void Complain(const std::string& what);
  void WelcomeBack();
  void ProcessClickedNotification();
  std::shared_ptr<GameNotificationBase> TryGetRecentNotificationFired();
  int ScheduleNative(const std::shared_ptr<LocalNotificationBaseAndroid>& notification);
  void Forget(int id);
  PendingNotifications& Pending();

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<LocalNotificationsConfigs> configs;
  std::shared_ptr<LocalNotificationsSettingsConfig> settings;
  std::shared_ptr<IGlobalNotificationCoordinator> coordinator;
  std::shared_ptr<ILocalNotificationsPermissionsHandler> permissions;
  std::shared_ptr<IPlayerProfileManager> profiles;
  // Its handler calls into this object, so it is held here and ends with it.
  Subscription focusChanges;
};

// What a caller leaves out comes from the settings.
void Fill(GameNotificationBase& notification, const std::string& title, const std::string& body, DateTime delivery,
          const ILocalNotificationsScheduler::Details& details, const LocalNotificationsSettingsConfig& settings);
void ForgetDelivered(PendingNotifications& pending);  // whatever is due by now

}  // namespace lumora
