#pragma once
#include "framework/contracts/notifications.h"
#include "modules/debug_options/options_group.h"

namespace lumora {

// Reminders of the device: one to try out, those that wait, and the question whether the player wants them.
class NotificationOptions final : public OptionsGroup {
 public:
  void Initialize() override;

 private:
  std::shared_ptr<ILocalNotificationsScheduler> Scheduler() const;  // null is logged
  void ScheduleTestNotification() const;
  void LogScheduledNotifications() const;
  void ClearScheduledNotifications() const;

  int NotificationSeconds = 60;
  std::string NotificationTitle = "Test Title", NotificationBody = "Test Notification Body",
              NotificationsMetadata = "Notifications metadata", NotificationsGroup = "default_channel";
};

}  // namespace lumora
