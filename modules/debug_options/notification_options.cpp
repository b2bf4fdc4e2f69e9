#include "modules/debug_options/notification_options.h"

#include <limits>

#include "base/log.h"
#include "base/text.h"
#include "engine/device/device.h"

namespace lumora {

void NotificationOptions::Initialize() {
  const std::string category = "Local Notifications";
  Panel().Add({.category = category,
               .name = "Enabled",
               .order = std::numeric_limits<int>::min(),
               .kind = DebugOption::Kind::Switch,
               .read =
                   [this] {
                     const auto permissions = Find<ILocalNotificationsPermissionsHandler>();
                     return permissions && permissions->LocalNotificationsEnabled() ? "true" : "false";
                   },
               .write =
                   [this](const std::string& value) {
                     if (const auto permissions = Find<ILocalNotificationsPermissionsHandler>())
                       permissions->SetLocalNotificationsEnabled(value == "true");
                   }});
  Panel().Add(category, "NotificationSeconds", 0, NotificationSeconds);
  Panel().Add(category, "NotificationTitle", 0, NotificationTitle);
  Panel().Add(category, "NotificationBody", 0, NotificationBody);
  Panel().Add(category, "NotificationsMetadata", 0, NotificationsMetadata);
  Panel().Add(category, "NotificationsGroup", 0, NotificationsGroup);
  Panel().Add(category, "ScheduleTestNotification", 0, [this] { ScheduleTestNotification(); });
  Panel().Add(category, "LogScheduledNotifications", 0, [this] { LogScheduledNotifications(); });
  Panel().Add(category, "ClearScheduledNotifications", 0, [this] { ClearScheduledNotifications(); });
  Panel().Add(category, "Show Soft Prompt", 100, [this] {
    Fire(ShowLocalNotificationSoftPromptSignal{"ChestPrompt", LocalNotificationsRequestPromptSource::AfterChestPEF});
  });
}

std::shared_ptr<ILocalNotificationsScheduler> NotificationOptions::Scheduler() const {
  auto scheduler = Find<ILocalNotificationsScheduler>();
  if (!scheduler) log::Error("Can't resolve ILocalNotificationsScheduler");
  return scheduler;
}

void NotificationOptions::ScheduleTestNotification() const {
  if (const auto scheduler = Scheduler())
    scheduler->ScheduleNotification(
        NotificationTitle, NotificationBody, Device::Current().LocalTimeIn(std::chrono::seconds(NotificationSeconds)),
        {.Channel = NotificationsGroup, .MetaData = NotificationsMetadata, .BadgeNumber = 1});
}

void NotificationOptions::LogScheduledNotifications() const {
  const auto scheduler = Scheduler();
  if (!scheduler) return;
  for (const auto& [id, pending] : scheduler->GetPendingNotifications())
    log::Info(Compose("pendingNotification: ID : {0} Notification : {1}",
                      {std::to_string(id), pending->NotificationBase->Text()}));
}

void NotificationOptions::ClearScheduledNotifications() const {
  const auto scheduler = Scheduler();
  if (!scheduler) return;
  scheduler->CancelAllScheduledNotifications();
  scheduler->RemoveAllDeliveredNotifications();
}

}  // namespace lumora
