/*
 * Takes a game event with an experiment, a ladder and a delayed picture through its whole life on
 * one phone. The test publishes all of it, lets the phone enter, and notes the prize and the time
 * of entry. Later starts, without the server and after the end, must agree with those notes.
 * Reported then finds the analytics rows that reached the server, to compare them with the same
 * notes.
 */
#include "sdk/content/experiments/testing.h"
#include "sdk/content/game_events/testing.h"
#include "tools/sdk_driver/testing.h"

namespace lumora::driver {
namespace {

using testing::HasSubstr;

struct GameEventStory : DriverTest {
  // The columns of each analytics event of this kind that has reached the server.
  std::vector<std::string> Reported(DrivenPhone& phone, int eventId) {
    // Rows are kept whole, as written JSON, so the tests look for columns as pieces of text.
    std::vector<std::string> found;
    const Json events = Kept(phone, "events");
    for (const Json& event : events.Items())
      if (event.At("eventID").Int() == eventId) found.push_back(event.Write());
    return found;
  }
  const DrivenPhone::Lines start{"watch-events", "init", "login", "wait 1"};
};

TEST_F(GameEventStory, AnEventWithItsExperimentLadderAndPictureLivesThroughRestarts) {
  const std::string picture(3000, 'p');
  TestGameEvent cup(7);
  // The duration counts from the player's own entry: who enters at 10:00 is done at 13:00.
  cup.Set("useFixedDuration", true).Set("duration", 3 * 3600);
  cup.values["content"]["picture"] = ConfigBinary("cup.png", "art/cup/1", ContentStore::Sha256(picture), true);
  cup.files = {{.location = "art/cup/1", .bytes = picture, .isDelayed = true}};
  PublishGameEvents(server.Store(), {cup});
  PublishExperiments(server.Store(), {TestExperiment(12, "content.prize", {10, 20}).OnGameEvent(7)});

  DrivenPhone ann(server, start);
  EXPECT_EQ(ann("events"), "none");
  ann.Restart(start);
  EXPECT_EQ(ann("news"), "experiment 12 applied, event 7 applied");
  EXPECT_EQ(ann("events"), "7 Cup v1: in");
  // The prize is 10 or 20, depending on the variant drawn, and its first digit is also the
  // variant's number: 20 means variant 2.
  const std::string prize = ann("event-value 7 prize"), entered = ann("entered 7");
  EXPECT_EQ(ann("experiments"), "12 Trial v1: in variant " + prize.substr(0, 1));
  // A delayed picture is not fetched with its event, but when it is first asked for.
  EXPECT_TRUE(server.Calls("art/cup/1").empty());
  EXPECT_EQ(ann("event-file 7 picture"), "3000 bytes");
  ann.Do({"score Tournament:7 Ann 60", "wait 1"});
  EXPECT_EQ(ann("top Tournament:7 9"), "1. Ann 60; me: 1. Ann 60");

  server.GoDown();
  ann.Restart({"watch-events", "shift-clock 2", "init", "login"});
  EXPECT_EQ(ann("news"), "none");
  EXPECT_EQ(ann("event-value 7 prize"), prize);
  EXPECT_EQ(ann("entered 7"), entered);
  EXPECT_EQ(ann("event-file 7 picture"), "3000 bytes");
  EXPECT_EQ(ann("trait $Engagement.PastEvents string"), R"(["7"])");
  EXPECT_EQ(ann("trait $Engagement.CurrentExperiments string"), R"({"12":")" + prize.substr(0, 1) + "\"}");

  server.ComeBack();
  // Both clocks go past the three hours, the server's and the phone's.
  server.MoveClock(std::chrono::hours(4));
  ann.Restart({"watch-events", "shift-clock 4", "init", "login", "wait 1"});
  EXPECT_EQ(ann("news"), "event 7 closed");
  EXPECT_EQ(ann("events"), "7 Cup v1: in and over");
  ann.Do({"remove-event 7"});
  // The event is still in the server's store, so this also shows that a removed event does not
  // come back.
  ann.Restart(start);
  ann.Do({"apply-events"});
  EXPECT_EQ(ann("events"), "none");
  EXPECT_TRUE(std::filesystem::is_empty(ann.folder.path / "files/fileStorage"));

  EXPECT_THAT(Reported(ann, 6), testing::ElementsAre(testing::AllOf(HasSubstr(R"("int24":12)"),
                                                                    HasSubstr(R"("int25":)" + prize.substr(0, 1)))));
  // The row holds the time at which the event was due to end, not the later start that noticed it:
  // an entry at 10:00 gives 13:00:00, in local time.
  const DateTime end = *DateTime::ParseIso(entered) + std::chrono::hours(3);
  EXPECT_THAT(Reported(ann, 7), testing::ElementsAre(testing::AllOf(HasSubstr(R"("int29":7)"),
                                                                    HasSubstr(end.ToLocal().Text("HH:mm:ss")))));
}

}  // namespace
}  // namespace lumora::driver
