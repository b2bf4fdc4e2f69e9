/*
 * Sends scores to a local server through the ranksmith client and compares the tables that come
 * back. Scores carry times of their own, so that late ones and ones from an earlier day can be
 * tried without waiting. Told turns ranks into short text such as "1:30 2:10", rank before score,
 * which most checks compare. Two tests use the fixture's server; the last one changes a copy of
 * the content first and starts its own server on it.
 */
#include <gtest/gtest.h>

#include "backend/api/ranksmith.h"
#include "backend/local/test_player.h"
#include "base/files.h"
#include "base/text.h"

namespace lumora::backend::ranksmith {
namespace {

using Client = ProtectedUserScoreServiceClient;
using Selection = UniqueLadderInstanceSelection;

// The index is a place in Offers().ladders, so the tests depend on the order there: 1 is used with
// segments and 2 with game events.
Selection LadderAt(int index, wire::Text segment = {}, wire::Text gameEvent = {}) {
  return {.GameEvent = gameEvent, .Segment = segment, .Id = {Offers().ladders.at(index).Id.LadderId}};
}

auto Score(TestPlayer& player, const Selection& in, uint64_t score, DateTime at, std::optional<EventData> event = {}) {
  return player.Ask("ranksmith", &Client::UpdateScore,
                    UpdateScoreRequest{at, score, {in.Period, in.Segment, in.GameEvent, in.Id}, {}, event});
}

// "1:30 2:10"
std::string Told(const std::vector<Rank>& ranks) {
  std::vector<std::string> all;
  for (const Rank& rank : ranks) all.push_back(std::to_string(rank.Rank_) + ':' + std::to_string(rank.Score));
  return Join(all, " ");
}
std::string Top(TestPlayer& player, const Selection& in) {
  return Told(player.Ask("ranksmith", &Client::FetchTop, in, 10).GetRight().Ranks);
}

using Ladders = TwoPlayers;

TEST_F(Ladders, TheBestScoreCountsAndOfEqualOnesTheEarlier) {
  const Selection in = LadderAt(0);
  TestPlayer eve(server.Address(), "eve");
  EXPECT_EQ(eve.Ask("ranksmith", &Client::FetchTop, in, 10).GetRight().Me.Rank_, 0u);
  // The 20 comes after the 30 and must not replace it.
  for (const int score : {10, 30, 20}) Score(ann, in, score, server.Now());
  // Bob's 30 is sent after Ann's but was made an hour before, so he ranks first.
  Score(bob, in, 30, server.Now() - std::chrono::hours(1));
  Score(eve, in, 5, server.Now());
  const Rank anns = bob.Ask("ranksmith", &Client::FetchRank, in, shared::UserId{ann.id}).GetRight();
  EXPECT_EQ(anns.Rank_, 2u);
  // A count of 1 means one neighbour on each side, not one in all.
  EXPECT_EQ(Told(ann.Ask("ranksmith", &Client::FetchNearby, in, anns.Id, 1).GetRight().Others), "1:30 3:5");
  EXPECT_EQ(Told(ann.Ask("ranksmith", &Client::FetchAboveRank, in, anns, 9).GetRight().Others), "1:30");
  EXPECT_EQ(Told(ann.Ask("ranksmith", &Client::FetchBelowRank, in, anns, 9).GetRight().Others), "3:5");

  const std::vector<Rank> top = bob.Ask("ranksmith", &Client::FetchTop, in, 2).GetRight().Ranks;
  EXPECT_EQ(top.at(0).Id.User, bob.id);
  // The id that Bob is told for Ann is not her real one, though the calls above accept it as hers.
  EXPECT_NE(top.at(1).Id.User, ann.id) << "it would let anybody in";

  const wire::Map<std::string, wire::Text> meta{{"name", "Ann"}, {"shoe", "38"}};
  EXPECT_EQ(ToJson(ann.Ask("ranksmith", &Client::UpdateMeta, in, meta).GetRight().WarningRejectedMetaFields),
            R"(["shoe"])");
  // With a count of 1 Ann is not in the list, but Me still has her rank. The undeclared "shoe" was
  // not kept.
  EXPECT_EQ(ToJson(ann.Ask("ranksmith", &Client::FetchTop, in, 1).GetRight().Me.Meta), R"({"name":"Ann"})");
}

TEST_F(Ladders, SegmentsAndEventsHaveTablesOfTheirOwn) {
  const DateTime now = server.Now();
  Score(ann, LadderAt(1, "silver"), 1, now);
  Score(bob, LadderAt(1, "silver"), 2, now);
  Score(bob, LadderAt(1, "gold"), 3, now);
  // Bob's score in gold took his 2 out of silver, so Ann's 1 moves up to the first rank.
  EXPECT_EQ(Top(ann, LadderAt(1, "silver")), "1:1");
  EXPECT_EQ(Top(ann, LadderAt(1, "gold")), "1:3");

  const EventData over{.End = now - std::chrono::hours(1), .Start = now - std::chrono::hours(2)};
  // The event ended an hour ago, but this score was made at its start and still counts; Bob's next
  // one is made after the end.
  EXPECT_TRUE(Score(ann, LadderAt(2, {}, "7"), 4, over.Start, over).IsRight());
  EXPECT_EQ(Score(bob, LadderAt(2, {}, "7"), 5, now, over).GetLeft().Code, shared::GenericFailureCode::ConditionNotMet);
  EXPECT_EQ(Top(bob, LadderAt(2, {}, "7")), "1:4");
  EXPECT_EQ(Top(bob, LadderAt(2, {}, "8")), "");
}

TEST(LaddersOfOtherContent, PeriodsAndBucketsDivideThePlayers) {
  const TestFolder content;
  std::filesystem::copy("content/backend", content.path);
  // One player fills a bucket, and the ladder at 0 starts anew each day. Both changes must be on
  // disk before the server starts.
  std::string ladders = Replace(*ReadFile(content.path / "ladders.json"), "\"count\": 20", "\"count\": 1");
  ladders = Replace(ladders, R"("UnlimitedDuration": {})", R"("UnlimitedDuration": {"reset": "Daily"})");
  WriteFile(content.path / "ladders.json", ladders);
  LocalBackend server({.content = content.path});
  // At one in the morning, a score made two hours ago belongs to the day before.
  server.SetClock(DateTime(2030, 1, 2, 1, 0, 0, 0, DateTime::Kind::Utc));
  TestPlayer ann(server.Address(), "ann"), bob(server.Address(), "bob");

  Selection daily = LadderAt(0);
  Score(ann, daily, 1, server.Now() - std::chrono::hours(2));
  Score(bob, daily, 2, server.Now());
  EXPECT_EQ(Top(ann, daily), "1:2");
  daily.Period = PeriodSelection::PreviousPeriod;
  EXPECT_EQ(Top(ann, daily), "1:1");

  EXPECT_EQ(Score(ann, LadderAt(2, {}, "7"), 9, server.Now()).GetRight().MaybeBucketId, 0);
  EXPECT_EQ(Score(bob, LadderAt(2, {}, "7"), 3, server.Now()).GetRight().MaybeBucketId, 1);
  // Ann's 9 is in bucket 0 and Bob sees only his own bucket, so his 3 ranks first.
  EXPECT_EQ(Top(bob, LadderAt(2, {}, "7")), "1:3");
}

}  // namespace
}  // namespace lumora::backend::ranksmith
