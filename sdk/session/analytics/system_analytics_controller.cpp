/*
 * Builds the SDK's own events and passes them to the AnalyticsController. The senders describe an
 * event by its id and a function that fills in its variables; Send drops it if the settings switch
 * system events off, and SubmitEvent either submits it or queues it. Initialize supplies the
 * controller and replays the queue in the order of the requests. Because a filling function may
 * run long after its sender has returned, it captures its arguments by value. TraitsOf adds the
 * traits that go out beside the variables.
 */
#include "sdk/session/analytics/system_analytics_controller.h"

#include <limits>

#include "backend/api/signet.h"
#include "base/log.h"
#include "engine/objects/world.h"
#include "sdk/session/analytics/analytics_controller.h"
#include "sdk/session/analytics/system_traits.h"

namespace lumora {

SystemAnalyticsController::SystemAnalyticsController(SdkRuntime& sdk) : BaseController(sdk) {
  // Subscribed from construction on, so a warning that comes before Initialize is queued like
  // other events.
  watchingMemory = sdk.world.lowMemory.On([this] { SendLowMemory(); });
}

// Both members must be set before the loop: without the controller SubmitEvent would queue the
// events again, and a queued session start calls configVersion. The analytics object is kept by
// pointer and must outlive its use here.
void SystemAnalyticsController::Initialize(AnalyticsController& analytics, std::function<uint32_t()> version) {
  analyticsController = &analytics;
  configVersion = std::move(version);
  // The exchange empties the member first, so the loop runs over a list that nothing else can
  // change.
  for (const auto& event : std::exchange(notSentSystemEvents, {}))
    log::Guarded([&] { SubmitEvent(event.first, event.second); });
}

void SystemAnalyticsController::SendAppInstall() { Send(APP_INSTALL_ID); }

void SystemAnalyticsController::SendSessionStart() {
  // Captures this and reads both values when the event is submitted. A session start requested
  // before Initialize thus reports the version known at replay; calling the still empty
  // configVersion earlier would throw.
  Send(SESSION_START_ID, [this](AnalyticsCustomVariables& event) {
    event.AddStringVariable("ConfigVersion", std::to_string(configVersion()), "char50");
    // By default TraitsOf fills char42 to char49 for this event, so char41 and char50 lie just
    // outside that range.
    event.AddStringVariable("ConnectionType", NetworkDetection::GetNetworkType(sdk), "char41");
  });
}

void SystemAnalyticsController::SendPayment(const std::string& currencyCode, const std::string& productId,
                                            double localPrice, double dollarPrice, AnalyticsCustomVariables variables) {
  Send(PAYMENT_ID, [=](AnalyticsCustomVariables& event) {
    // The assignment replaces the whole set, so it has to come before the additions below or it
    // would wipe them out.
    event = variables;
    event.AddStringVariable("currencyCode", currencyCode, "char1");
    event.AddStringVariable("packageId", productId, "char41");
    event.AddFloat64Variable("us_proceeds", dollarPrice, "double1");
    event.AddFloat64Variable("local_proceeds", localPrice, "double2");
  });
}

void SystemAnalyticsController::SendDeviceMerge(const backend::signet::Alias& alias, const std::string& primary1,
                                                const std::string& primary2) {
  // The code is worked out at once, as the alias is a reference that may be gone when a queued
  // event is filled.
  Send(DEVICE_MERGE_ID, [=, code = GetAliasTypeCode(alias)](AnalyticsCustomVariables& event) {
    event.AddInt64Variable("matchingSecondaryId", code, "int120");
    event.AddStringVariable("kvId1", primary1, "char49");
    event.AddStringVariable("kvId2", primary2, "char50");
  });
}

void SystemAnalyticsController::SendLowMemory() {
  // The flag is set by the first call, whatever Send then decides, so later warnings in the same
  // run stop here.
  if (!std::exchange(lowMemAlreadySended, true)) Send(LOW_MEM_ID);
}

void SystemAnalyticsController::SendExperimentStart(int64_t experimentId, int64_t variantId, StringVariable segmentId,
                                                    DateTime startDate, DateTime endDate) {
  Send(START_EXPERIMENT_ID, [=](AnalyticsCustomVariables& event) {
    event.AddInt64Variable("experimentId", experimentId, "int24");
    event.AddInt64Variable("variantId", variantId, "int25");
    event.AddStringVariable("segmentId", segmentId, "char1");
    event.AddDateTimeVariable("startDate", startDate, "datetime1");
    event.AddDateTimeVariable("endDate", endDate, "datetime2");
  });
}

void SystemAnalyticsController::SendGameEventStart(int64_t gameEventId, DateTime endTime) {
  Send(START_GAME_EVENT_ID, [=](AnalyticsCustomVariables& event) {
    event.AddInt64Variable("gameEventId", gameEventId, "int29");
    event.AddDateTimeVariable("endTime", endTime, "datetime1");
  });
}

void SystemAnalyticsController::SendTestFinished(const TestResult& test) {
  // Goes straight to SubmitEvent and so past the settings check in Send. The result is copied into
  // the function because the event may have to wait in the queue.
  SubmitEvent(TEST_FINISHED, [test](AnalyticsCustomVariables& event) {
    event.AddStringVariable("Suite", test.Suite, "char1");
    event.AddStringVariable("Name", test.Name, "char2");
    event.AddStringVariable("State", test.State, "char3");
    event.AddInt64Variable("TestNumber", test.TestNumber, "int1");
    event.AddInt64Variable("TotalTests", test.TotalTests, "int2");
    event.AddFloat64Variable("Duration", test.Duration, "double1");
    event.AddStringVariable("Metrics", test.Metrics, "char4");
    event.AddStringVariable("SuiteFilter", test.SuiteFilter, "char5");
    event.AddStringVariable("RunId", test.RunId, "char6");
  });
}

void SystemAnalyticsController::SendAllTestsFinished(const TestTotals& totals) {
  SubmitEvent(ALL_TEST_FINISHED, [totals](AnalyticsCustomVariables& event) {
    event.AddInt64Variable("TotalSuccess", totals.TotalSuccess, "int1");
    event.AddInt64Variable("TotalFailed", totals.TotalFailed, "int2");
    event.AddInt64Variable("TotalIgnored", totals.TotalIgnored, "int3");
    event.AddStringVariable("SuiteFilters", totals.SuiteFilters, "char1");
    event.AddFloat64Variable("TotalDuration", totals.TotalDuration, "double1");
    event.AddStringVariable("RunId", totals.RunId, "char2");
  });
}

// Turns an alias into the number sent with a device merge. The kinds are tried one after another,
// and an alias that matches none of them gives 0.
int SystemAnalyticsController::GetAliasTypeCode(const backend::signet::Alias& alias) {
  using Id = backend::signet::AliasId;
  if (const auto* device = alias.Id.As<Id::AliasDevice>()) {
    constexpr int bySystem[] = {7, 8, 9, 6, 5};  // Mac, Windows, Linux, Android, IOS
    const auto system = static_cast<size_t>(device->Value.Os);
    // The system's number is the index: Android is 3 and gives 6. A negative number becomes a huge
    // size_t in the cast, so it too fails the range check and gives 0.
    return system < std::size(bySystem) ? bySystem[system] : 0;
  }
  // Google and Apple ids share the largest int, so the code does not tell them apart.
  if (alias.Id.As<Id::AliasGoogle>() || alias.Id.As<Id::AliasAppleId>()) return std::numeric_limits<int>::max();
  if (alias.Id.As<Id::AliasFacebook>()) return 1;
  if (alias.Id.As<Id::AliasEmail>()) return 2;
  if (alias.Id.As<Id::AliasAppleGameCenter>()) return 3;
  if (alias.Id.As<Id::AliasGooglePlay>()) return 4;
  return alias.Id.As<Id::AliasBrowser>() ? 10 : 0;
}

// The setting is read at the time of the request; a queued event is not checked again when
// Initialize replays it.
void SystemAnalyticsController::Send(int16_t eventId, Filling fill) {
  if (sdk.Settings().Analytics.SendSystemEvents) SubmitEvent(eventId, std::move(fill));
}

void SystemAnalyticsController::SubmitEvent(int16_t eventId, Filling fill) {
  if (!analyticsController) return notSentSystemEvents.push_back({eventId, std::move(fill)});
  AnalyticsCustomVariables variables;
  // Installation and low memory events come without a filling function, and calling an empty
  // std::function would throw.
  if (fill) fill(variables);
  analyticsController->SubmitEvent(eventId, variables, TraitsOf(eventId));
}

// Picks the traits for an event by the first rule that applies: none while system events are off,
// which covers the test events too; then the settings' own choice for this id; then the defaults
// below.
std::vector<AnalyticsEventTraitData> SystemAnalyticsController::TraitsOf(int16_t eventId) const {
  const AnalyticsSettings& settings = sdk.Settings().Analytics;
  if (!settings.SendSystemEvents) return {};
  if (const auto* chosen = settings.TraitsOf(eventId)) return *chosen;
  if (eventId == PAYMENT_ID) return {{"char43", "$Device.Store"}};
  if (eventId != APP_INSTALL_ID && eventId != SESSION_START_ID) return {};

  // Each pair names a column and the path of the trait that goes into it. The columns must not
  // clash with those the sender fills for the same event.
  std::vector<AnalyticsEventTraitData> columns{
      {"int116", "$Device.DeviceMemory"},   {"int118", "$Device.CpuCores"},
      {"int119", "$Device.ScreenResWidth"}, {"int120", "$Device.ScreenResHeight"},
      {"char42", "$Device.Platform"},       {"char43", "$Device.Store"},
      {"char44", "$Device.Model"},          {"char45", "$Device.Language"},
      {"char46", "$Device.Country"},        {"char47", "$Device.City"},
      {"char48", "$Device.OSVersion"},      {"char49", "$Device.SDKVersion"},
      {"double50", "$Device.ScreenSize"},   {"int117", "$Device.CpuClock"}};
  // A session start carries these two besides the fourteen above, sixteen in all; an installation
  // keeps to the fourteen.
  if (eventId == SESSION_START_ID)
    columns.insert(columns.end(), {{"int24", "$Profile.TotalFriends"}, {"datetime1", "$Engagement.LastActiveAt"}});
  return columns;
}

}  // namespace lumora
