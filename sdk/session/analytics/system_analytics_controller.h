/*
 * Declares the controller through which the SDK reports installation, sessions, payments, merges,
 * experiments and test runs. It can be used as soon as it is constructed: events wait in a list
 * until Initialize hands over the analytics controller. The public senders differ in their
 * variables and share the private path from Send to SubmitEvent.
 */
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "sdk/core/sdk_runtime.h"
#include "sdk/core/settings/settings.h"
#include "sdk/session/analytics/analytics_variables.h"

namespace lumora::backend::signet {
// Declared by name only, since this header just takes references to it.
struct Alias;
}

namespace lumora {

class AnalyticsController;

// The SDK's own analytics events. Those asked for during initialisation are held back until its end.
class SystemAnalyticsController : public BaseController {
 public:
  // The numbers follow from the order: TEST_FINISHED is -1, counting starts again at 1, and
  // START_GAME_EVENT_ID comes to 7. An id put in between would shift those after it.
  enum : int16_t {
    ALL_TEST_FINISHED = -2,
    TEST_FINISHED,
    APP_INSTALL_ID = 1,
    SESSION_START_ID,
    PAYMENT_ID,
    DEVICE_MERGE_ID,
    LOW_MEM_ID,
    START_EXPERIMENT_ID,
    START_GAME_EVENT_ID
  };
  struct TestResult {
    std::string Suite, Name, State, Metrics, SuiteFilter, RunId;
    int TestNumber = 0, TotalTests = 0;
    double Duration = 0;
  };
  struct TestTotals {
    int TotalSuccess = 0, TotalFailed = 0, TotalIgnored = 0;
    std::string SuiteFilters, RunId;
    double TotalDuration = 0;
  };

  explicit SystemAnalyticsController(SdkRuntime& sdk);
  void Initialize(AnalyticsController& analytics, std::function<uint32_t()> configVersion);

  void SendAppInstall();
  void SendSessionStart();
  void SendPayment(const std::string& currencyCode, const std::string& productId, double localPrice, double dollarPrice,
                   AnalyticsCustomVariables variables = {});
  void SendDeviceMerge(const backend::signet::Alias& alias, const std::string& primary1, const std::string& primary2);
  void SendLowMemory();  // once in a run
  void SendExperimentStart(int64_t experimentId, int64_t variantId, StringVariable segmentId, DateTime startDate,
                           DateTime endDate);
  void SendGameEventStart(int64_t gameEventId, DateTime endTime);

  // These two go out even when the settings switch system events off.
  void SendTestFinished(const TestResult& test);
  void SendAllTestsFinished(const TestTotals& totals);

  static int GetAliasTypeCode(const backend::signet::Alias& alias);

 private:
  using Filling = std::function<void(AnalyticsCustomVariables&)>;
  void Send(int16_t eventId, Filling fill = {});
  void SubmitEvent(int16_t eventId, Filling fill);
  std::vector<AnalyticsEventTraitData> TraitsOf(int16_t eventId) const;

  // Not owned. Null until Initialize, which is how SubmitEvent knows to queue.
  AnalyticsController* analyticsController = nullptr;
  // Empty until Initialize, so it must not be called before that.
  std::function<uint32_t()> configVersion;
  bool lowMemAlreadySended = false;
  // The id and the filling function, not the filled variables; values are put together at replay.
  std::vector<std::pair<int16_t, Filling>> notSentSystemEvents;
  // Declared last and so destroyed first, before the members that its callback uses.
  Subscription watchingMemory;
};

}  // namespace lumora
