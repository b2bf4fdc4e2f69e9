/*
 * Carries out what a test launch asks of the SDK: Setup changes the app's version and the store
 * trait, and the two reports pass straight on to the system analytics.
 */
#include "sdk/monitoring/testing/testing_controller.h"

#include "sdk/session/analytics/analytics_controller.h"
#include "sdk/session/analytics/traits_controller.h"

namespace lumora {

TestingController::TestingController(SdkRuntime& sdk, AnalyticsController& analytics,
                                     SystemAnalyticsController& systemAnalytics, TraitsController& traits)
    : BaseController(sdk),
      analyticsController(analytics),
      systemAnalyticsController(systemAnalytics),
      traitsSetter(traits) {}

void TestingController::Setup(const std::string& buildNumber) {
  analyticsController.SetAppVersion(buildNumber);
  // OverrideIfExists, because the device may already have a store trait, which has to give way to
  // "Test".
  traitsSetter.SetStringTrait("$Device.Store", "Test", UpdateTraitType::OverrideIfExists);
}

void TestingController::TestFinished(const SystemAnalyticsController::TestResult& test) {
  systemAnalyticsController.SendTestFinished(test);
}

void TestingController::AllTestsFinished(const SystemAnalyticsController::TestTotals& totals) {
  systemAnalyticsController.SendAllTestsFinished(totals);
}

}  // namespace lumora
