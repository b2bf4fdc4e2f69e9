#pragma once
#include "framework/contracts/notifications.h"
#include "modules/analytics/analytics_tracker.h"

namespace lumora {

// Reports whether the player wants to be reminded, and when a reminder has brought him back.
struct AnalyticsLocalNotificationsTracker : AnalyticsTracker {
  void OnLocalNotificationSoftPromptDismissed(const LocalNotificationSoftPromptDismissedSignal& signal);
  void OnLocalNotificationLogin(const LocalNotificationLoginSignal& signal);
};

}  // namespace lumora
