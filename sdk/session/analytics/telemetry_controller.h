#pragma once
#include <optional>
#include <vector>

#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/session/analytics/qv_telemetry.h"

namespace lumora {

class SystemAnalyticsController;
class TraitsController;

// All times are local. How long play and breaks last is told by the device's own clock, which no answer of the server
// corrects meanwhile; when they were, by the reliable one.
struct Activity : BaseControllerState {
  std::optional<DateTime> FirstSession;
  DateTime EndOfLastSession;                   // by the device's clock
  int SessionsCount = 0, ActiveDaysCount = 0;  // ever
  std::vector<QVSessionInfo> Sessions;         // by their start
  void Describe(Fields& fields);
};

// Counts sessions and days of play, and publishes them as traits. A long break begins a new session.
class TelemetryController : public ControllerWithSaveRoutine<Activity> {
 public:
  static constexpr int MAX_STORED_DAYS = 30;

  TelemetryController(SdkRuntime& sdk, TraitsController& traits, SystemAnalyticsController& systemAnalytics);

  int SessionsCount() const { return State.SessionsCount; }
  int ActiveDaysCount() const { return State.ActiveDaysCount; }
  std::vector<QVSessionInfo> SessionList() const { return State.Sessions; }
  std::vector<int> DayBuckets() const { return dayBuckets; }
  std::optional<DateTime> LastActivity() const { return lastActivity; }
  int DaysPlayed(int lastDays) const;
  int SessionsPlayed(int lastDays) const;
  float SessionsPerDay() const;

  void SetSessionsCount(int count);
  void SetActiveDaysCount(int count);
  void SetFirstSessionDate(DateTime date);
  void SetSessions(std::vector<QVSessionInfo> sessions);

 private:
  void Resume(bool startsAnew);
  bool IsBreakOver() const;
  void CountPlayedTime();
  void RebuildBuckets();
  void Publish();

  TraitsController& traits;
  SystemAnalyticsController& systemAnalytics;
  std::vector<int> dayBuckets;
  DateTime currentSessionStart;
  DateTime lastSaveTime;  // up to which the current session's length is counted, by the device's clock
  std::optional<DateTime> lastActivity;
  bool isAway = false;  // a window goes on drawing when the player has turned to another
  Subscription updating, focusing, quitting;
};

}  // namespace lumora
