#pragma once
#include <memory>
#include <string>

#include "base/guid.h"
#include "sdk/session/analytics/system_analytics_controller.h"

namespace lumora::backend {
class IRequestProcessor;
}

namespace lumora {

// For programs that test the game by themselves: their launches show as tests in the analytics, and report there.
struct QVTesting {
  static constexpr char TEST_BUILD[] = "test";

  // From now on, or from the SDK's initialisation on, the app's version is "BUILDNUMBER.test", or else "test".
  static void SetupTestLaunch(const std::string& buildNumber);
  static void Setup();  // does so now
  static void TestFinished(const SystemAnalyticsController::TestResult& test);
  static void AllTestsFinished(const SystemAnalyticsController::TestTotals& totals);

  static void SetSpace(const Guid& space);  // of the content; for the next time that the SDK reads it
  // Performs all calls to the backend from now on; null: the network again.
  static void SetRequestProcessor(std::shared_ptr<backend::IRequestProcessor> requestProcessor);

  static void OfflineMode(bool offline);  // refused: the SDK runs in the live environment only
  static bool IsOffline();                // a mark that the SDK itself does not look at
  static void SetIsOffline(bool value);
};

}  // namespace lumora
