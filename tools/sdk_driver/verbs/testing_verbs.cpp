/*
 * Drives the SDK's testing interface: marks a run as a test, reports results and cuts the
 * connection. The reports pass the words on as typed. Going offline puts another request processor
 * in place, which stays until "online" removes it by setting null.
 */
#include "sdk/monitoring/testing/offline_request_processor.h"
#include "sdk/monitoring/testing/qv_testing.h"
#include "tools/sdk_driver/verb.h"

namespace lumora::driver {

Verbs TestingVerbs() {
  return {
      {"test-launch [BUILD]", "the analytics show this run as a test of that build",
       [](Order& order) { QVTesting::SetupTestLaunch(order[0]); }},
      {"test-finished RUN SUITE NAME STATE", "reports a test",
       [](Order& order) {
         // The run comes first in the order but last in the report, so the indices do not follow
         // the fields.
         QVTesting::TestFinished({.Suite = order[1], .Name = order[2], .State = order[3], .RunId = order[0]});
       }},
      {"tests-finished RUN SUCCESS FAILED IGNORED", "reports how many of them there were",
       [](Order& order) {
         // Word 0 is the run, which is why the counts begin at 1.
         QVTesting::AllTestsFinished({.TotalSuccess = order.Number(1),
                                      .TotalFailed = order.Number(2),
                                      .TotalIgnored = order.Number(3),
                                      .RunId = order[0]});
       }},
      {"offline", "from now on each call fails at once",
       [](Order&) { QVTesting::SetRequestProcessor(std::make_shared<OfflineRequestProcessor>(0)); }},
      {"online", "calls reach the server again", [](Order&) { QVTesting::SetRequestProcessor(nullptr); }},
  };
}

}  // namespace lumora::driver
