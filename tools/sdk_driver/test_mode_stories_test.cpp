/*
 * Checks test mode from both sides: the answers of a phone that is switched offline and online,
 * and the events that reach the server afterwards.
 */
#include "tools/sdk_driver/testing.h"

namespace lumora::driver {
namespace {

using TestModeStory = DriverTest;

TEST_F(TestModeStory, ATestLaunchReportsToTheServerWhatItHasFoundEvenOffline) {
  DrivenPhone ann(server, {"offline", "test-launch 42", "init"});
  EXPECT_EQ(ann("login"), "offline");
  ann.Do({"test-finished run-7 Levels FirstWin Passed", "tests-finished run-7 1 0 2"});
  EXPECT_EQ(ann("trait $Device.Store string"), "Test");
  EXPECT_TRUE(server.Players().empty());

  // The results were reported while offline, so they must have been kept until now.
  ann.Do({"online", "wait 60"});
  const Json events = Kept(ann, "events");
  std::vector<int> numbers;
  for (const Json& event : events.Items()) {
    EXPECT_EQ(event.At("appVersion").Text(), "42.test");
    numbers.push_back(static_cast<int>(event.At("eventID").Int()));
  }
  // Other events may arrive as well; only these two numbers must be among them.
  EXPECT_THAT(numbers, testing::IsSupersetOf({-1, -2}));
  EXPECT_THAT(events.Write(), testing::HasSubstr("FirstWin"));
}

TEST_F(TestModeStory, OfflineIsASwitch) {
  DrivenPhone ann(server);
  ann.Do({"offline"});
  EXPECT_EQ(ann("friends nobody"), "failed: Offline test mode.");
  ann.Do({"online"});
  EXPECT_EQ(ann("friends nobody"), "none");
}

}  // namespace
}  // namespace lumora::driver
