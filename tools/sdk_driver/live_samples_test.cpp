// content/live, published by its tool and met by the real SDK; with it what the SDK can, but no window of the game
// shows.
#include <gmock/gmock.h>

#include <regex>
#include <set>

#include "tools/live/live.h"
#include "tools/sdk_driver/testing.h"

namespace lumora::driver {
namespace {

struct LiveSamples : DriverTest {
  LiveSamples() {
    const auto build = Device::FindShippedFiles().parent_path();
    // Both folders are merged into one, which is then published as a single set of sources.
    for (const char* const part : {"content/live", "tools/sdk_driver/samples"})
      std::filesystem::copy(part, sources.path, std::filesystem::copy_options::recursive);
    live::Publish({.made = build / "made/shipped"}, sources.path, server.Store(), server.Now());
  }
  const TestFolder sources;
  const std::string offer = "config gameplay.out_of_moves.first_offer.";
  const DrivenPhone::Lines start{"use-prediction", "init", "login", "wait 1"};
};

TEST_F(LiveSamples, NewPlayersAreDrawnIntoBothPricesAndKeepTheirs) {
  std::set<std::string> prices;
  // Each new player is a new draw. The loop ends once both prices have been seen, and 40 players
  // are its limit.
  for (int players = 0; players < 40 && prices.size() < 2; ++players) {
    DrivenPhone player(server, start);
    player.Do({"apply-config"});
    // The insertion gives the place of the price whether it was new or already there.
    const std::string price = *prices.insert(player(offer + "crystals_to_dispose")).first;
    player.Restart({"init"});
    EXPECT_EQ(player(offer + "crystals_to_dispose"), price);
  }
  // The set orders them as text, so "12" comes before "8".
  EXPECT_THAT(prices, testing::ElementsAre("12", "8"));
}

TEST_F(LiveSamples, LanternWeekHasItsMutationExperimentLadderAndPicture) {
  DrivenPhone ann(server, start);
  // What the first start downloads is in use from the second on.
  ann.Restart(start);
  const std::string events = ann("events");
  // The matches point into the answer, so it has to stay in a variable of its own as long as they
  // are read.
  std::smatch week;
  ASSERT_TRUE(std::regex_search(events, week, std::regex("(\\d+) Lantern Week v1: in"))) << events;
  const std::string id = week[1];
  EXPECT_EQ(ann("event-value " + id + " lanterns_for_a_level"), "3");
  EXPECT_THAT(ann("event-value " + id + " lanterns_to_light"), testing::AnyOf("30", "50"));
  // More calls after the question than before it show that the picture is fetched only when asked
  // for.
  const size_t downloads = server.Calls().size();
  EXPECT_THAT(ann("event-file " + id + " picture"), testing::EndsWith(" bytes"));
  EXPECT_GT(server.Calls().size(), downloads);
  ann.Do({"score Tournament:" + id + " Ann 60", "wait 1"});
  EXPECT_EQ(ann("top Tournament:" + id + " 9"), "1. Ann 60; me: 1. Ann 60");
}

TEST_F(LiveSamples, TwoLostLevelsBringAHelpingHandWhichLearnsFromTheNext) {
  DrivenPhone ann(server, start);
  ann.Restart(start);
  ann.Do({"local-event 100 actionType=1 levelPassed=false level=4",  // begun, not lost
          "local-event 100 actionType=2 levelPassed=false level=4 movesTaken=11"});
  // Only one level counts as lost so far, so the offer is still the shipped one.
  EXPECT_EQ(ann(offer + "moves_to_add"), "5");
  ann.Do({"local-event 100 actionType=2 levelPassed=false level=4 movesTaken=12", "wait 3"});
  EXPECT_EQ(ann(offer + "moves_to_add"), "8");
  // The prediction is asked with the moves of the last lost level, 12, and not with the 11 of the
  // one before.
  EXPECT_THAT(server.Calls("predict").at(0).body, testing::HasSubstr(R"("value":12)"));

  // A won level ends the help: the offer goes back to 5, and the lesson carries a reward of 1.
  ann.Do({"local-event 100 actionType=2 levelPassed=true", "wait 1"});
  EXPECT_EQ(ann(offer + "moves_to_add"), "5");
  EXPECT_EQ(Kept(ann, "lessons").Items().at(0).At("learn").At("reward").At("score").Double(), 1);
  EXPECT_THAT(ann("flows"), testing::HasSubstr("rest"));
  // An hour later the flow has rested enough and watches for lost levels again.
  ann.Restart({"shift-clock 1", "init", "wait 1"});
  EXPECT_THAT(ann("flows"), testing::HasSubstr("watch"));
}

}  // namespace
}  // namespace lumora::driver
