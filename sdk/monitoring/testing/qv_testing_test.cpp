/*
 * Drives the testing entry points against a simulated phone and server, and checks what the server
 * received, the store trait and the errors that came up. Events are read back from the server's
 * record of "sendEvent" calls, so a test lets the phone wait before it looks at them. Answers to a
 * time request arrive through callbacks and are read later from a shared string.
 */
#include "sdk/monitoring/testing/qv_testing.h"

#include <gmock/gmock.h>

#include "backend/api/whirlo.h"
#include "backend/rpc/transport_exception.h"
#include "sdk/core/time/qv_time.h"
#include "sdk/monitoring/testing/offline_request_processor.h"
#include "sdk/session/analytics/traits_controller.h"
#include "sdk/testing_online.h"

namespace lumora {
namespace {

using backend::whirlo::ClientEvent;
using testing::ElementsAre;
using testing::HasSubstr;

class TestMode : public OnlineTest {
 protected:
  std::vector<ClientEvent> Arrived() const {
    std::vector<ClientEvent> events;
    // Calls that the server did not act on are left out, so an event counts only once it got
    // through.
    for (const auto& call : server.Calls("sendEvent"))
      if (call.acted) events.push_back(backend::FromJson<ClientEvent>(Json::Parse(call.body).At("event").Write()));
    return events;
  }
  std::string Store() { return phone.Use().Get<TraitsController>().GetTrait("$Device.Store").Text(); }

  // How the next call ends, once it has.
  std::shared_ptr<std::string> AskForTheTime() {
    // Shared with both callbacks, which may run after this function has returned; the caller holds
    // it too and sees the text change.
    auto answer = std::make_shared<std::string>("none yet");
    QVTime::GetServerTime(
        10, [answer](DateTime) { *answer = "the time"; },
        [answer](std::exception_ptr error) { *answer = backend::MessageOf(error); });
    return answer;
  }
};

TEST_F(TestMode, MarksAllThatALaunchReports) {
  phone.Open();
  QVTesting::SetupTestLaunch("42");
  phone.Launch();
  QVTesting::TestFinished({"Levels", "FirstWin", "Passed", "60 fps", "Lev*", "run-7", 3, 5, 1.5});
  QVTesting::AllTestsFinished({4, 1, 2, "Lev*", "run-7", 12.5});
  phone.Wait();

  const auto events = Arrived();
  ASSERT_GE(events.size(), 4u);
  for (const ClientEvent& event : events) EXPECT_EQ(event.AppVersion, "42.test") << event.EventID;
  // The two reports were sent last and in this order, so they are the last two events; the check
  // of the size above keeps end()[-2] within the vector.
  const ClientEvent &one = events.end()[-2], &all = events.back();
  EXPECT_EQ(one.EventID, -1);
  EXPECT_EQ(*one.Varchars.Find("char2"), "FirstWin");
  EXPECT_EQ(*one.Varchars.Find("char6"), "run-7");
  EXPECT_EQ(*one.Int8s.Find("int2"), 5);
  EXPECT_EQ(all.EventID, -2);
  EXPECT_EQ(*all.Int8s.Find("int3"), 2);
  EXPECT_EQ(*all.Doubles.Find("double1"), 12.5);
  EXPECT_EQ(Store(), "Test");

  phone.Quit();
  phone.Launch();
  EXPECT_NE(Store(), "Test");
  QVTesting::SetupTestLaunch("");
  // The SDK is initialised by now, so Setup ran within the call and no waiting is needed.
  EXPECT_EQ(Store(), "Test");
  QVTesting::AllTestsFinished({});
  phone.Wait();
  EXPECT_EQ(Arrived().back().AppVersion, "test");
}

TEST_F(TestMode, GoesOfflineAndComesBack) {
  phone.Open();
  QVTesting::SetRequestProcessor(std::make_shared<OfflineRequestProcessor>(0));
  phone.Launch();
  EXPECT_TRUE(QVApi::IsLogin() && !QVApi::IsOnline());
  EXPECT_EQ(*AskForTheTime(), "Offline test mode.");
  EXPECT_TRUE(server.Players().empty());

  QVTesting::SetRequestProcessor(nullptr);
  phone.Wait(60);
  EXPECT_TRUE(QVApi::IsOnline());
  EXPECT_FALSE(Arrived().empty());

  const auto underWay = AskForTheTime();
  QVTesting::SetRequestProcessor(std::make_shared<OfflineRequestProcessor>(2));
  const auto late = AskForTheTime();
  phone.Wait(1.8);
  // The request begun before the switch still gets its answer, while the later one fails after the
  // processor's delay of 2: not yet at 1.8, but at 1.8 + 0.4 = 2.2.
  EXPECT_EQ(*underWay, "the time");
  EXPECT_EQ(*late, "none yet");
  phone.Wait(0.4);
  EXPECT_EQ(*late, "Offline test mode.");
  EXPECT_THAT(errors, ElementsAre());
}

TEST_F(TestMode, RefusesToSwitchWhatOnlyATestEnvironmentHas) {
  phone.Open();
  QVTesting::OfflineMode(true);
  EXPECT_THAT(errors, ElementsAre(HasSubstr("Can't switch offline mode in Live!")));
  EXPECT_FALSE(QVTesting::IsOffline());
  QVTesting::SetIsOffline(true);
  EXPECT_TRUE(QVTesting::IsOffline());

  const Guid space = Guid::New();
  QVTesting::SetSpace(space);
  EXPECT_EQ(phone.device.store->GetText("QV_CurrentSpace"), space.Text());
}

}  // namespace
}  // namespace lumora
