/*
 * Passes two notification signals on to analytics, one event for each signal, with no state kept
 * between them.
 */
#include "modules/analytics/local_notifications_tracker.h"

#include "sdk/session/analytics/qv_analytics_generated.h"

namespace lumora {

void AnalyticsLocalNotificationsTracker::OnLocalNotificationSoftPromptDismissed(
    const LocalNotificationSoftPromptDismissedSignal& signal) {
  // The enum goes out as its number, so reordering the enumerators would change what the reported
  // values mean.
  QVAnalyticsGenerated::SubmitNotificationRequest(
      {.IsAccepted = signal.Accepted, .PromptSource = static_cast<int>(signal.RequestPromptSource)});
}

void AnalyticsLocalNotificationsTracker::OnLocalNotificationLogin(const LocalNotificationLoginSignal& signal) {
  QVAnalyticsGenerated::SubmitNotificationLogin(
      {.LoginType = static_cast<int>(signal.LoginType), .PromptSource = static_cast<int>(signal.LoginPromptSource)});
}

}  // namespace lumora
