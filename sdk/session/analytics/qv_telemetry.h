#pragma once
#include <optional>
#include <vector>

#include "base/date_time.h"

namespace lumora {

class Fields;

struct QVSessionInfo {
  DateTime SessionStartAt;  // local time
  TimeSpan SessionLength{};
  void Describe(Fields& fields);
};

// How much is played on this device. Days are those of the local calendar; sessions are kept for thirty of them.
// Unused in this game.
struct QVTelemetry {
  static std::vector<int> DayBuckets();  // the sessions begun on each day, from today backwards
  static float SessionsPerDay();         // of the last seven days with play
  static int TotalSessionsPlayed();
  static int TotalDaysPlayedDevice();
  static int DaysPlayedLast7Days();
  static int DaysPlayedLast14Days();
  static int SessionsPlayedLast7Days();
  static int SessionsPlayedLast14Days();
  static std::optional<DateTime> LastActiveAt();  // when the session before this one began
  static std::vector<QVSessionInfo> SessionList();

  // For a game that has counted by itself before.
  static void SetSessionsCount(int count);
  static void SetActiveDaysCount(int count);
  static void SetFirstSessionDate(DateTime date);
  static void SetSessions(std::vector<QVSessionInfo> sessions);
};

}  // namespace lumora
