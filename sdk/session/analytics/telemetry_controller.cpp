/*
 * Counts sessions, days and time played, and keeps them in a saved state. The constructor loads
 * the state and either continues the last session or begins a new one; after that, updates,
 * quitting and changes of focus add the time played. The session list is the source of the day
 * buckets, from which the figures for recent days are computed, while the two totals are counted
 * separately. Publish copies the figures to the engagement traits and saves, so it has to follow a
 * change to them.
 */
#include "sdk/session/analytics/telemetry_controller.h"

#include <algorithm>
#include <numeric>

#include "sdk/session/analytics/system_analytics_controller.h"
#include "sdk/session/analytics/traits_controller.h"

namespace lumora {

void QVSessionInfo::Describe(Fields& fields) {
  fields("SessionStartAt", SessionStartAt);
  fields("SessionLength", SessionLength);
}

void Activity::Describe(Fields& fields) {
  fields("FirstSession", FirstSession);
  fields("EndOfLastSession", EndOfLastSession);
  fields("SessionsCount", SessionsCount);
  fields("ActiveDaysCount", ActiveDaysCount);
  fields("Sessions", Sessions);
  BaseControllerState::Describe(fields);
}

TelemetryController::TelemetryController(SdkRuntime& sdk, TraitsController& traits,
                                         SystemAnalyticsController& systemAnalytics)
    : ControllerWithSaveRoutine(sdk, {sdk.paths.User.Telemetry}), traits(traits), systemAnalytics(systemAnalytics) {
  Load();
  // Must come before Resume: it may drop the last old session, which then calls for a new one, and
  // Publish reads the buckets.
  RebuildBuckets();
  Resume(State.Sessions.empty() || IsBreakOver());
  if (!State.FirstSession) State.FirstSession = sdk.clock.ReliableLocalTime();
  // Set after the break has been judged by the previous run's value. Any earlier, and the break
  // would always seem to be nil.
  State.EndOfLastSession = lastSaveTime;

  updating = sdk.behaviour.ApplicationUpdate([this](float, DateTime) {
    const TimeSpan uncounted = this->sdk.device.utcNow() - lastSaveTime.ToUtc();
    // The absolute value also catches a clock set back by more than the interval; otherwise saving
    // would stop until the clock had caught up.
    if (std::chrono::abs(uncounted) >= this->sdk.Settings().Telemetry.SaveInterval) CountPlayedTime();
  });
  quitting = sdk.behaviour.ApplicationQuit.On([this] { CountPlayedTime(); });
  focusing = sdk.behaviour.FocusChanged.On([this](bool hasFocus) {
    // Has to run before isAway is set, since CountPlayedTime returns at once while away.
    if (!hasFocus) CountPlayedTime();
    isAway = !hasFocus;
    if (isAway) return;
    // The break is measured from the time stored on leaving. With a limit of 30 minutes, 20
    // minutes away continue the session and 45 begin another.
    if (IsBreakOver()) Resume(true);
    // Moves the mark to now, so that the time away is not counted as played.
    lastSaveTime = this->sdk.device.LocalNow();
  });
}

// Compares in UTC, so a change of time zone or summer time is not taken for a break. A break of
// exactly the limit is over.
bool TelemetryController::IsBreakOver() const {
  return sdk.device.utcNow() - State.EndOfLastSession.ToUtc() >=
         sdk.Settings().Telemetry.MaxDurationOfBreakWithinSession;
}

void TelemetryController::Resume(bool startsAnew) {
  const DateTime now = sdk.clock.ReliableLocalTime();
  lastSaveTime = sdk.device.LocalNow();
  if (startsAnew) {
    ++State.SessionsCount;
    const auto isOfToday = [&](const QVSessionInfo& session) { return session.SessionStartAt.Date() == now.Date(); };
    // Checked before the new session is added, which would itself count as one of today. A second
    // session on a day raises just the session count.
    if (std::ranges::none_of(State.Sessions, isOfToday)) ++State.ActiveDaysCount;
    State.Sessions.push_back({now});
    RebuildBuckets();
    systemAnalytics.SendSessionStart();
  }
  const size_t count = State.Sessions.size();
  currentSessionStart = count > 0 ? State.Sessions.back().SessionStartAt : now;
  // The list is sorted by start, so the last but one is the session before this one; with a single
  // session there is none.
  lastActivity = count > 1 ? std::optional(State.Sessions[count - 2].SessionStartAt) : std::nullopt;
  Publish();
}

void TelemetryController::CountPlayedTime() {
  if (isAway) return;
  const DateTime now = sdk.device.LocalNow();
  // Looked up by its start because sorting and erasing move the entries. If it is no longer in the
  // list, the marks below still advance.
  const auto session = std::ranges::find(State.Sessions, currentSessionStart, &QVSessionInfo::SessionStartAt);
  // A clock that is set back takes nothing away.
  if (session != State.Sessions.end()) session->SessionLength += std::max(now.ToUtc() - lastSaveTime.ToUtc(), {});
  State.EndOfLastSession = lastSaveTime = now;
  Save();
}

// Sorts the sessions, drops those too old or in the future, and counts the rest by calendar day.
// Dropping comes before counting because daysAgo is used as an index and must lie between 0 and
// MAX_STORED_DAYS - 1.
void TelemetryController::RebuildBuckets() {
  const DateTime now = sdk.clock.ReliableLocalTime();
  const auto daysAgo = [&](const QVSessionInfo& session) {
    // Dates are compared, not hours: a session begun at 23:50 is one day ago at 00:10.
    return (now.Date() - session.SessionStartAt.Date()) / std::chrono::days(1);
  };
  std::ranges::stable_sort(State.Sessions, {}, &QVSessionInfo::SessionStartAt);
  std::erase_if(State.Sessions, [&](const QVSessionInfo& session) {
    return session.SessionStartAt > now || daysAgo(session) >= MAX_STORED_DAYS;
  });
  dayBuckets.assign(MAX_STORED_DAYS, 0);
  for (const QVSessionInfo& session : State.Sessions) ++dayBuckets[daysAgo(session)];
}

int TelemetryController::DaysPlayed(int lastDays) const {
  // The clamp keeps the range inside the buckets, so a negative number of days gives 0 and too
  // large a one covers all that is stored.
  const auto end = dayBuckets.begin() + std::clamp(lastDays, 0, MAX_STORED_DAYS);
  return std::count_if(dayBuckets.begin(), end, [](int sessions) { return sessions > 0; });
}

int TelemetryController::SessionsPlayed(int lastDays) const {
  return std::reduce(dayBuckets.begin(), dayBuckets.begin() + std::clamp(lastDays, 0, MAX_STORED_DAYS));
}

// Averages over the seven latest days with play and skips empty days: buckets of 2, 0 and 3 give 5
// sessions over 2 days, or 2.5.
float TelemetryController::SessionsPerDay() const {
  int sum = 0, days = 0;
  for (const int sessions : dayBuckets) {
    if (sessions == 0 || days == 7) continue;
    sum += sessions;
    ++days;
  }
  return days > 0 ? static_cast<float>(sum) / days : 0;
}

void TelemetryController::Publish() {
  const auto set = [this](const std::string& name, GenericVariable value) {
    traits.SetTrait("$Engagement." + name, std::move(value), UpdateTraitType::OverrideIfExists);
  };
  // Without an earlier session the trait is left as it is rather than emptied.
  if (lastActivity) set("LastActiveAt", {lastActivity});
  for (const int days : {7, 14, 30}) {
    set("DaysPlayedLast" + std::to_string(days) + "Days", {Int64Variable(DaysPlayed(days))});
    set("SessionsPlayedLast" + std::to_string(days) + "Days", {Int64Variable(SessionsPlayed(days))});
  }
  set("SessionsPerDay", {Float64Variable(SessionsPerDay())});
  set("TotalDaysPlayed", {Int64Variable(State.ActiveDaysCount)});
  set("TotalSessionsPlayed", {Int64Variable(State.SessionsCount)});
  Save();
}

void TelemetryController::SetSessionsCount(int count) {
  State.SessionsCount = count;
  Publish();
}

void TelemetryController::SetActiveDaysCount(int count) {
  State.ActiveDaysCount = count;
  Publish();
}

void TelemetryController::SetFirstSessionDate(DateTime date) {
  State.FirstSession = date;
  // Saving is enough here, as Publish sets no trait from the first session.
  Save();
}

void TelemetryController::SetSessions(std::vector<QVSessionInfo> sessions) {
  State.Sessions = std::move(sessions);
  // A list from outside may be unsorted or hold old sessions, so it is put in order before its
  // figures are published. The totals are not taken from it; they have setters of their own.
  RebuildBuckets();
  Publish();
}

}  // namespace lumora
