/*
 * Static entry points through which a test program steers the running SDK. What belongs to one
 * launch is held in TestLaunch, which is reached through the runtime, so a runtime has to exist.
 * Setup and the two reports ask AfterInit for the TestingController and do nothing when it hands
 * back null.
 */
#include "sdk/monitoring/testing/qv_testing.h"

#include "sdk/core/environment_space.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_state_checker.h"
#include "sdk/monitoring/testing/testing_controller.h"

namespace lumora {
namespace {

struct TestLaunch {
  std::string cachedBuildNumber;
  bool isOffline = false;
  Subscription waitingForInit;
};

TestLaunch& Launch() { return SdkRuntime::Required().Use<TestLaunch>(); }

}  // namespace

void QVTesting::SetupTestLaunch(const std::string& buildNumber) {
  // Stored before anything else, since Setup takes it from here on both paths.
  Launch().cachedBuildNumber = buildNumber;
  SdkRuntime& sdk = SdkRuntime::Required();
  if (sdk.isInitialized) return Setup();
  // The callback carries no build number: Setup reads the cached one when it runs, so the last
  // number given before initialisation counts.
  Launch().waitingForInit = sdk.OnInit.On([] { Setup(); });
}

void QVTesting::Setup() {
  const std::string& build = Launch().cachedBuildNumber;
  if (auto* controller = AfterInit<TestingController>("set up a test launch"))
    controller->Setup(build.empty() ? TEST_BUILD : build + '.' + TEST_BUILD);
}

void QVTesting::TestFinished(const SystemAnalyticsController::TestResult& test) {
  if (auto* controller = AfterInit<TestingController>("report a test")) controller->TestFinished(test);
}

void QVTesting::AllTestsFinished(const SystemAnalyticsController::TestTotals& totals) {
  if (auto* controller = AfterInit<TestingController>("report the end of the tests"))
    controller->AllTestsFinished(totals);
}

void QVTesting::SetSpace(const Guid& space) { EnvironmentSpace{SdkRuntime::Required().device}.SetSpace(space); }

void QVTesting::SetRequestProcessor(std::shared_ptr<backend::IRequestProcessor> requestProcessor) {
  SdkRuntime::Required().transports.SetRequestProcessor(std::move(requestProcessor));
}

void QVTesting::OfflineMode(bool) { QVDebug::LowLevel.LogError("Can't switch offline mode in Live!"); }
bool QVTesting::IsOffline() { return Launch().isOffline; }
void QVTesting::SetIsOffline(bool value) { Launch().isOffline = value; }

}  // namespace lumora
