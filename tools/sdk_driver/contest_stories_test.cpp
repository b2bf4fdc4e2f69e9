#include "sdk/content/game_events/testing.h"
#include "tools/sdk_driver/testing.h"

namespace lumora::driver {
namespace {

struct ContestStory : DriverTest {
  const std::string searchDuel = "search ec95f3d2-d0c1-4643-9a2a-6e6e78be7105 ";
  DrivenPhone ann{server}, bob{server};
};

TEST_F(ContestStory, PlayersMeetInAnUnlimitedLadderAndInTheirOwnLeagues) {
  DrivenPhone cat(server);
  ann.Do({"score AllTime Ann 60", "segment Leagues gold", "score Leagues Ann 6", "wait 1"});
  bob.Do({"score AllTime Bob 50", "segment Leagues iron", "score Leagues Bob 5", "wait 1"});
  cat.Do({"score AllTime Cat 70", "segment Leagues gold", "score Leagues Cat 7", "wait 1"});
  EXPECT_EQ(bob("top AllTime 2"), "1. Cat 70, 2. Ann 60; me: 3. Bob 50");
  EXPECT_EQ(ann("nearby AllTime 1"), "1. Cat 70, 3. Bob 50; me: 2. Ann 60");
  EXPECT_EQ(ann("top Leagues 9"), "1. Cat 7, 2. Ann 6; me: 2. Ann 6");
  EXPECT_EQ(bob("top Leagues 9"), "1. Bob 5; me: 1. Bob 5");
  EXPECT_EQ(server.Calls("updateScore").size(), 6u);
}

TEST_F(ContestStory, AnEventTakesAScoreThatIsSentLateAndItsFinalResultsComeFromTheCache) {
  PublishGameEvents(server.Store(), {TestGameEvent(7)});
  for (DrivenPhone* phone : {&ann, &bob}) phone->Do({"download-events", "apply-events"});
  ann.Do({"score Tournament:7 Ann 60", "wait 1"});
  server.GoDown();
  bob.Do({"score Tournament:7 Bob 80", "wait 1"});
  EXPECT_EQ(bob("is-sent Tournament:7"), "no");
  server.ComeBack();
  bob.Restart({"init", "login", "wait 1"});
  EXPECT_EQ(bob("is-sent Tournament:7"), "yes");

  PassHours(2, {&ann});
  const std::string results = "1. Bob 80, 2. Ann 60; me: 2. Ann 60";
  EXPECT_EQ(ann("top Tournament:7 9"), results);
  ann.Restart();
  server.ForgetCalls();
  EXPECT_EQ(ann("top Tournament:7 9"), results);
  EXPECT_TRUE(server.Calls().empty());
}

TEST_F(ContestStory, TwoProgramsAreMatchedTalkLoseTheirSocketsAndComeBack) {
  ann.Do({searchDuel + "Ann"});
  bob.Do({searchDuel + "Bob"});
  for (DrivenPhone* phone : {&ann, &bob}) {
    EXPECT_EQ((*phone)("hear"), "searching");
    ASSERT_EQ((*phone)("hear"), "found Ann, Bob");
  }
  EXPECT_EQ(ann("enter 0"), "1 in the room; history: none");
  EXPECT_EQ(bob("enter 0"), "2 in the room; history: none");
  EXPECT_EQ(ann("hear"), "Bob has come");
  ann.Do({"say good luck"});
  EXPECT_EQ(bob("hear"), "Ann says good luck");
  bob.Do({"send 0 7 255"});
  EXPECT_EQ(ann("hear"), "Bob sends [0 7 255]");

  server.CloseSockets();
  for (DrivenPhone* phone : {&ann, &bob}) {
    std::string news = (*phone)("hear");
    if (news.ends_with("has left")) news = (*phone)("hear");  // the socket that is closed last still hears of the other
    ASSERT_EQ(news, "closed");
  }
  EXPECT_EQ(bob("enter 9"), "1 in the room; history: good luck, [0 7 255]");
  EXPECT_EQ(ann("enter 1"), "2 in the room; history: [0 7 255]");
  ann.Do({"say bye", "leave"});
  for (const char* news : {"Ann has come", "Ann says bye", "Ann has left"}) EXPECT_EQ(bob("hear"), news);
}

TEST_F(ContestStory, ACancelledSearchMeetsNobodyAndALonelyOneFails) {
  ann.Do({searchDuel + "Ann", "cancel-search"});
  EXPECT_EQ(ann("news"), "searching, cancelled");
  EXPECT_EQ(server.Calls("MatchmakingService/cancel").size(), 1u);

  bob.Do({searchDuel + "Bob"});
  EXPECT_EQ(bob("hear"), "searching");
  server.MoveClock(std::chrono::minutes(2));
  EXPECT_EQ(bob("hear"), "no match: not found");
}

}  // namespace
}  // namespace lumora::driver
