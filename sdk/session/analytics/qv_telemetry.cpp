/*
 * Forwards static calls to the TelemetryController, which holds the counts; nothing is stored
 * here. The readers go through AskTelemetry, which takes a pointer to a const method and its
 * arguments, while the setters fetch the controller themselves because they change it. Where there
 * is no controller to be had, readers return an empty value and setters do nothing.
 */
#include "sdk/session/analytics/qv_telemetry.h"

#include "sdk/core/sdk_state_checker.h"
#include "sdk/session/analytics/telemetry_controller.h"

namespace lumora {
namespace {

// The empty value of its type before the SDK is initialised.
template <class Result, class... Args, class... Given>
Result AskTelemetry(std::string_view action, Result (TelemetryController::*ask)(Args...) const, Given... arguments) {
  // Args and Given are deduced apart, so an argument need only convert to the parameter's type,
  // not match it exactly.
  const auto* telemetry = AfterInit<TelemetryController>(action);
  return telemetry ? (telemetry->*ask)(arguments...) : Result();
}

using Telemetry = TelemetryController;

}  // namespace

std::vector<int> QVTelemetry::DayBuckets() { return AskTelemetry("get day buckets", &Telemetry::DayBuckets); }
float QVTelemetry::SessionsPerDay() { return AskTelemetry("get sessions per day", &Telemetry::SessionsPerDay); }
int QVTelemetry::TotalSessionsPlayed() { return AskTelemetry("get total sessions played", &Telemetry::SessionsCount); }
int QVTelemetry::TotalDaysPlayedDevice() {
  return AskTelemetry("get total days played device", &Telemetry::ActiveDaysCount);
}
int QVTelemetry::DaysPlayedLast7Days() {
  // The window includes today: 7 covers the day buckets 0 to 6.
  return AskTelemetry("get days played last 7 days", &Telemetry::DaysPlayed, 7);
}
int QVTelemetry::DaysPlayedLast14Days() {
  return AskTelemetry("get days played last 14 days", &Telemetry::DaysPlayed, 14);
}
int QVTelemetry::SessionsPlayedLast7Days() {
  return AskTelemetry("get sessions played last 7 days", &Telemetry::SessionsPlayed, 7);
}
int QVTelemetry::SessionsPlayedLast14Days() {
  return AskTelemetry("get sessions played last 14 days", &Telemetry::SessionsPlayed, 14);
}
// No value can mean that the SDK is not ready or that no earlier session is known.
std::optional<DateTime> QVTelemetry::LastActiveAt() {
  return AskTelemetry("get last active at", &Telemetry::LastActivity);
}
std::vector<QVSessionInfo> QVTelemetry::SessionList() {
  return AskTelemetry("get sessions list", &Telemetry::SessionList);
}

void QVTelemetry::SetSessionsCount(int count) {
  if (auto* telemetry = AfterInit<Telemetry>("set sessions count")) telemetry->SetSessionsCount(count);
}
void QVTelemetry::SetActiveDaysCount(int count) {
  if (auto* telemetry = AfterInit<Telemetry>("set active days count")) telemetry->SetActiveDaysCount(count);
}
void QVTelemetry::SetFirstSessionDate(DateTime date) {
  if (auto* telemetry = AfterInit<Telemetry>("set first session date")) telemetry->SetFirstSessionDate(date);
}
// The list is taken by value so that it can be moved on to the controller without another copy.
void QVTelemetry::SetSessions(std::vector<QVSessionInfo> sessions) {
  if (auto* telemetry = AfterInit<Telemetry>("set sessions")) telemetry->SetSessions(std::move(sessions));
}

}  // namespace lumora
