#pragma once
#include <string>

#include "sdk/session/analytics/system_analytics_controller.h"

namespace lumora {

class TraitsController;

// Marks this device as one that tests run on, and reports how they went.
class TestingController : public BaseController {
 public:
  TestingController(SdkRuntime& sdk, AnalyticsController& analytics, SystemAnalyticsController& systemAnalytics,
                    TraitsController& traits);

  void Setup(const std::string& buildNumber);  // for the rest of this run
  void TestFinished(const SystemAnalyticsController::TestResult& test);
  void AllTestsFinished(const SystemAnalyticsController::TestTotals& totals);

 private:
  AnalyticsController& analyticsController;
  SystemAnalyticsController& systemAnalyticsController;
  TraitsController& traitsSetter;
};

}  // namespace lumora
