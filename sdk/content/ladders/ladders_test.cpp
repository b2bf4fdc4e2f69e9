/*
 * Plays the ladders from end to end: test devices run the SDK against a local backend, and the
 * tests compare what the player would see with what the server received. The fixture holds one
 * server, one phone and the cup event, and other players come from short-lived devices. Query
 * answers and failures are turned into short texts and gathered in one list, which Heard empties
 * at each look. A test usually sets up rivals and settings first, then launches the phone, acts,
 * and waits for delivery before it compares.
 */
#include <gmock/gmock.h>

#include "backend/local/local_backend.h"
#include "backend/rpc/transport_exception.h"
#include "base/log_recorder.h"
#include "base/text.h"
#include "sdk/content/game_events/game_events_controller.h"
#include "sdk/content/game_events/testing.h"
#include "sdk/content/ladders/ladders_controller.h"
#include "sdk/content/ladders/qv_ladder.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/session/analytics/traits_controller.h"
#include "sdk/session/login/qv_linker.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;
using LadderFault = LocalBackend::Fault;

const Guid AllTimeId = *Guid::Parse("79ec3cfb-2d89-450a-b940-cd4747f86913"),
           LeaguesId = *Guid::Parse("92381f76-e09b-40ce-922a-1950c51bc28c"),
           TournamentId = *Guid::Parse("205ea6b9-b5bb-480e-b386-74cea56f09c1");
constexpr int64_t Cup = 7;

// A ladder of names that offers everything.
template <class Base>
struct OpenLadder : Base {
  template <class... Args>
  explicit OpenLadder(Args... arguments) : Base(arguments...) {}
  using Base::FetchAll, Base::FetchTop, Base::FetchNearby, Base::FetchAbove, Base::FetchBelow, Base::FetchRank;
  using Base::FetchCachedScores, Base::UpdateScore, Base::SetSegment, Base::SetUserData;
  using Base::GetUserDataBool, Base::GetUserDataDateTime, Base::GetUserDataDouble, Base::GetUserDataInt,
      Base::GetUserDataLong;
  // A player without a name shows as "?", as in "2 ? 55".
  std::string MapToUserData(const LadderValues& data) const override {
    return Base::GetUserDataString(data, "name").value_or("?");
  }
};
using NamesLadder = OpenLadder<QVLadder<std::string>>;
struct CupLadder : OpenLadder<QVEventDrivenLadder<std::string>> {
  // The last argument is the bundled ladder whose definition is used. It stays the tournament even
  // when the ladder has an id of its own.
  explicit CupLadder(int64_t event = Cup, Guid id = TournamentId) : OpenLadder(id, event, TournamentId) {}
};

// Gives rank, name and score, such as "1 Ann 60".
std::string LadderEntryText(const QVLadderUserData<std::string>& user) {
  return std::to_string(user.Rank) + ' ' + user.UserData + ' ' + std::to_string(user.Score);
}
// The player's own entry stands before the colon and the rows after it, as in "2 Me 9: 1 Ann 60, 2
// Me 9". The player can appear in both places.
std::string LadderText(const QVLadderUsers<std::string>& users) {
  std::vector<std::string> others;
  for (const auto& other : users.Others) others.push_back(LadderEntryText(other));
  return (users.Me ? LadderEntryText(*users.Me) : "nobody") + ": " + Join(others, ", ");
}

struct Ladders : testing::Test {
  void Start(TestDevice& device) {
    device.Open();
    device.Start();
    device.Wait();
    QVGameEvents::ApplyLocalUpdates(true);
    device.Wait();
  }
  // The phone gets a new version of the cup.
  void UpdateCup() {
    ++cupEvent.version;
    PublishGameEvents(server.Store(), {cupEvent});
    Start(phone);
  }
  void SetUp() override { PublishGameEvents(server.Store(), {cupEvent}); }
  // Start alone leaves the player without a login: cached tables can be read and scores queued,
  // but queries fail. Launch adds the login.
  void Launch(TestDevice& device) {
    Start(device);
    device.Launch();
  }
  // Another player makes a score, in a segment if one is named.
  Guid Rival(const Guid& ladderId, const char* name, uint64_t score, const std::string& segment = "") {
    // The rival plays on a device of their own, which is gone when this returns. The tests call it
    // before they launch the phone.
    TestDevice other(server.Address());
    Launch(other);
    const auto event = ladderId == TournamentId ? std::optional(Cup) : std::nullopt;
    const NamesLadder ladder(ladderId);
    if (!segment.empty()) ladder.SetSegment(segment);
    ladder.SetUserData("name", name, event);
    ladder.UpdateScore(score, event);
    // Waiting for delivery makes scores reach the server in the order of the calls, which matters
    // where scores are equal.
    EXPECT_TRUE(other.Until([&] { return !ladder.HaveNotSentResults(); }));
    return server.NameOf(QVApi::UserId());
  }
  // Index 0 is the ladder of allTime, 1 that of leagues, and the last one that of the tournament.
  // Edits stay in the phone's settings for its later starts.
  Json& Bundled(size_t index) { return phone.settings->Ladders.BundledLadders.at(index); }

  // All that the queries have answered since the last look.
  std::string Heard() {
    // The wait lets outstanding answers arrive before the list is taken and emptied.
    phone.Wait();
    return Join(std::exchange(heard, {}), " | ");
  }
  // What the calls of a method held at a path.
  std::vector<std::string> Sent(const char* method, const std::string& path) {
    std::vector<std::string> values;
    for (const auto& call : server.Calls(method)) {
      Json value = Json::Parse(call.body);
      // Goes down one key at a time, so "payload.instance.segment" takes three steps. A missing
      // key turns the value into "none".
      for (const std::string& key : Split(path, '.')) value = value.Find(key) ? Json(value.At(key)) : Json("none");
      // Without quotes, numbers and strings can be compared as the same kind of text.
      values.push_back(Replace(value.Write(), "\"", ""));
    }
    return values;
  }
  bool Delivered(const QVBaseLadder& ladder) {
    return phone.Until([&] { return !ladder.HaveNotSentResults(); });
  }

  // The server stands before the phone because the phone is built with its address. Members are
  // destroyed in reverse, so it also outlives the phone.
  LocalBackend server{{}};
  TestGameEvent cupEvent{Cup};
  TestDevice phone{server.Address()};
  const NamesLadder allTime{AllTimeId}, leagues{LeaguesId};
  std::vector<std::string> heard;
  const std::function<void(const QVLadderUsers<std::string>&)> hear = [this](const auto& users) {
    heard.push_back(LadderText(users));
  };
  const std::function<void(const QVLadderUserData<std::string>&)> hearOne = [this](const auto& user) {
    heard.push_back(LadderEntryText(user));
  };
  // Failures go into the same list as answers, so one comparison covers both and their order.
  const OnFail fail = [this](std::exception_ptr error) { heard.push_back("failed: " + backend::MessageOf(error)); };
  log::Errors errors;
};

TEST(BundledLadders, AreThoseOfTheBackend) {
  const Json served = Json::Parse(ReadFile("content/backend/ladders.json").value());
  const auto settings = ShippedSettings();
  // The sizes must match before the loop may index both lists. The order counts too, since Bundled
  // picks ladders by position.
  ASSERT_EQ(settings->Ladders.BundledLadders.size(), served.Items().size());
  for (size_t i = 0; i < served.Items().size(); ++i)
    EXPECT_EQ(settings->Ladders.BundledLadders[i].Write(), served.Items()[i].Write());
}

TEST_F(Ladders, SeveralPlayersMeetInAnUnlimitedOne) {
  const Guid ann = Rival(AllTimeId, "Ann", 60), bob = Rival(AllTimeId, "Bob", 50);
  Rival(AllTimeId, "Dan", 40);
  Launch(phone);
  phone.Wait(5);
  // The phone's 50 is made a minute after Bob's equal 50, and the pages below list Bob first.
  server.MoveClock(1min);
  allTime.UpdateScore(50);
  allTime.SetUserData("name", "Me");  // the waiting score takes it along
  ASSERT_TRUE(Delivered(allTime));
  // A delivered score puts no row into the cached table: rows come from fetched answers.
  EXPECT_EQ(LadderText(*allTime.FetchCachedScores()), "nobody: ");

  // The query starts from Bob's cached row, which is not there yet. After the FetchTop below has
  // brought it, the same kind of call succeeds.
  allTime.FetchAbove(bob, {}, 1, hear, fail);
  EXPECT_EQ(Heard(), "failed: Can't find cached user for getting above.");
  allTime.FetchTop(2, {}, hear, fail);
  EXPECT_EQ(Heard(), "3 Me 50: 1 Ann 60, 2 Bob 50");
  allTime.FetchAbove(bob, {}, 5, hear, fail);
  EXPECT_EQ(Heard(), "2 Bob 50: 1 Ann 60");
  allTime.FetchBelow(QVApi::UserId(), {}, 5, hear, fail);
  EXPECT_EQ(Heard(), "3 Me 50: 4 Dan 40");
  allTime.FetchNearby(bob, {}, 1, hear, fail);
  EXPECT_EQ(Heard(), "2 Bob 50: 1 Ann 60, 3 Me 50");
  allTime.FetchRank(ann, {}, hearOne, fail);
  EXPECT_EQ(Heard(), "1 Ann 60");
  allTime.FetchRank(Guid::New(), {}, hearOne, fail);
  EXPECT_THAT(Heard(), HasSubstr("Code: EntityNotFound"));
  // The full table shows the tie differently from the pages above: both rows with 50 carry rank 3,
  // while the player's own entry carries 2.
  allTime.FetchAll({}, hear, fail);
  EXPECT_EQ(Heard(), "2 Me 50: 1 Ann 60, 3 Bob 50, 3 Me 50, 4 Dan 40");

  // The device is killed and only started again, so the table below can come from nothing but the
  // saved state.
  phone.Kill();
  Start(phone);
  EXPECT_EQ(LadderText(*allTime.FetchCachedScores()), "2 Me 50: 1 Ann 60, 3 Bob 50, 3 Me 50, 4 Dan 40");
  // The saved score is 50, so another 50 is not queued. A 10 is queued although it is lower: the
  // check is for a different score, not a better one.
  allTime.UpdateScore(50);
  EXPECT_FALSE(allTime.HaveNotSentResults());
  allTime.UpdateScore(10);
  EXPECT_TRUE(allTime.HaveNotSentResults());
  EXPECT_EQ(allTime.Capacity(), 2147483647);
  EXPECT_EQ(allTime.EndDate(), QVBaseLadder::Never);
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Ladders, TheGameChoosesTheLeague) {
  Rival(LeaguesId, "Ann", 60, "gold");
  Rival(LeaguesId, "Bob", 5, "tin");
  Launch(phone);
  leagues.FetchTop(9, {}, hear, fail);
  EXPECT_EQ(Heard(), "failed: Cannot apply null or empty segment");

  leagues.SetUserData({{"name", "Me"}});
  // Each league has its own table, so the same 9 beats Bob in tin and comes second to Ann in gold.
  for (const auto& [league, table] :
       {std::pair{"tin", "1 Me 9: 1 Me 9, 2 Bob 5"}, {"gold", "2 Me 9: 1 Ann 60, 2 Me 9"}}) {
    leagues.SetSegment(league);
    leagues.UpdateScore(9);
    ASSERT_TRUE(Delivered(leagues));
    leagues.FetchTop(9, {}, hear, fail);
    EXPECT_EQ(Heard(), table);
  }

  // Gold was the last league chosen before the lock. With the lock on, choosing tin changes
  // nothing and only logs an error.
  Bundled(1)["segmentation"]["lockSegment"] = true;
  Start(phone);
  leagues.SetSegment("tin");
  EXPECT_EQ(leagues.CurrentSegment(), "gold");
  EXPECT_THAT(errors, ElementsAre(HasSubstr("Cannot apply null"), HasSubstr("is already set")));
}

TEST_F(Ladders, TraitsAndFormulasChooseTheSegment) {
  Json& segmentation = Bundled(0)["segmentation"];
  segmentation["segmentationType"] =
      Json::Parse(R"({"ContextSegmentation": {"contextGroup": "Progress", "contextEntry": "RegionsCompleted"}})");
  // The score rises with every update, so none is skipped as one the server already has.
  uint64_t score = 0;
  // Without the lock the segment follows the trait, first 3 and then 4. With it, the first answer
  // of 3 stays when the trait becomes 4.
  for (const bool locks : {false, true}) {
    segmentation["lockSegment"] = locks;
    Launch(phone);
    for (const int64_t regions : {3, 4}) {
      phone.Use().Get<TraitsController>().SetIntTrait("Progress.RegionsCompleted", regions,
                                                      UpdateTraitType::CreateOrOverride);
      allTime.UpdateScore(++score);
      ASSERT_TRUE(Delivered(allTime));
    }
    phone.Quit();
  }

  using namespace formula_json;
  const auto segment = [](const char* id, const std::string& condition) {
    return Json::Object({{"name", id}, {"id", id}, {"segment", TestGameEvent::Condition(condition)}});
  };
  // The formula of "rest" is never true, so it can win only as the default. With 5 regions 5 > 5
  // is false and gives "rest", while 6 gives "rich".
  const Json segments = Json::List(
      {segment("rest", Literal(false)), segment("rich", Op(Member("Progress.RegionsCompleted"), ">", Literal(5)))});
  cupEvent.Set("leaderboardSegmentationOverride", "byRegions");
  cupEvent.values["general"]["leaderboardSegmentation"]["byRegions"]["nfs"] =
      Json::Object({{"defaultSegmentID", "rest"}, {"segments", segments}});
  UpdateCup();
  phone.Launch();
  for (const int64_t regions : {5, 6}) {
    phone.Use().Get<TraitsController>().SetIntTrait("Progress.RegionsCompleted", regions,
                                                    UpdateTraitType::CreateOrOverride);
    CupLadder().UpdateScore(++score, Cup);
    ASSERT_TRUE(Delivered(CupLadder()));
  }
  // The first four come from the trait, two for each lock setting, and the last two from the
  // event's formulas.
  EXPECT_THAT(Sent("updateScore", "payload.instance.segment"), ElementsAre("3", "4", "3", "3", "rest", "rich"));
}

TEST_F(Ladders, AnEventsLadderIsOpenFromItsStartToItsEnd) {
  // The cup starts at a local midnight still to come and lasts one hour.
  const DateTime start = DateTime::UtcNow().ToLocal().Date() + 48h, end = start + 1h;
  cupEvent.Set("startDate", start.IsoText()).Set("endDate", end.IsoText());
  UpdateCup();
  phone.Launch();
  const CupLadder cup;
  cup.FetchAll(Cup, hear, fail);
  EXPECT_THAT(Heard(), HasSubstr("Event with id \"7\" is not active."));

  // Taking part removes the first obstacle, so the next query fails on the start date instead.
  phone.Use().Get<GameEventsController>().ChangeParticipation(Cup, true);
  cup.FetchAll(Cup, hear, fail);
  EXPECT_THAT(Heard(), HasSubstr("Event \"7\" has not come yet (" + start.Text("MM/dd/yyyy") + " 00:00:00)."));
  // One tick is the smallest step of time, so the cases prove that both ends belong to the open
  // period.
  const TimeSpan tick(1);
  const struct {
    DateTime now;
    bool sends, gets;
  } cases[] = {{start - tick, false, false}, {start, true, true}, {end, true, true}, {end + tick, false, true}};
  // Sending is open from start to end, both included. Results open at the start too, but stay open
  // after the end.
  for (const auto& [now, sends, gets] : cases) {
    // The clock is shifted by a span, so each case passes the distance from its present reading to
    // the wanted moment.
    phone.ShiftClock(now.ToUtc() - phone.Use().clock.ReliableUtcTime());
    EXPECT_EQ(cup.IsSendingResultsAvailable(), sends);
    EXPECT_EQ(cup.IsGettingResultsAvailable(), gets);
  }
  EXPECT_EQ(cup.EndDate(), end);
  EXPECT_EQ(cup.Capacity(), 20);

  // An event's ladder queried without an event id fails, although the ladder object itself knows
  // its event.
  cup.FetchAll({}, hear, fail);
  EXPECT_THAT(Heard(), HasSubstr("Event \"\" is not found. Can't interact with ladder \"" + TournamentId.Text()));
  NamesLadder(Guid()).FetchAll({}, hear, fail);
  EXPECT_THAT(Heard(), HasSubstr("Cannot find leaderboard with id"));
}

TEST_F(Ladders, FinalResultsComeFromTheCacheUntilTheEventIsForgotten) {
  const Guid ann = Rival(TournamentId, "Ann", 60), bob = Rival(TournamentId, "Bob", 50);
  Launch(phone);
  const CupLadder cup;
  cup.UpdateScore(55, Cup);
  ASSERT_TRUE(Delivered(cup));
  cup.FetchTop(1, Cup, hear, fail);
  EXPECT_EQ(Heard(), "2 ? 55: 1 Ann 60");
  // Both clocks pass the cup's end, so the next FetchAll brings the final table, the one the cache
  // must answer from later.
  server.MoveClock(2h);
  phone.ShiftClock(2h);
  cup.FetchAll(Cup, hear, fail);
  EXPECT_EQ(Heard(), "2 ? 55: 1 Ann 60, 2 ? 55, 3 Bob 50");

  phone.Kill();
  Launch(phone);
  server.ForgetCalls();
  // With the server down, only the saved final table can answer the queries below.
  server.GoDown();
  cup.FetchTop(1, Cup, hear, fail);
  // Ann leads, so nothing lies above her, and the huge count is cut to the two rows below.
  cup.FetchNearby(ann, Cup, 2147483647, hear, fail);
  cup.FetchAbove(bob, Cup, 1, hear, fail);
  cup.FetchBelow(bob, Cup, 1, hear, fail);
  cup.FetchRank(bob, Cup, hearOne, fail);
  cup.FetchRank(Guid(), Cup, hearOne, fail);
  // The last place has nothing below it, hence the empty list after the colon. A user who is not
  // in the table gives a failure, not an empty answer.
  EXPECT_EQ(Heard(),
            "2 ? 55: 1 Ann 60 | 1 Ann 60: 2 ? 55, 3 Bob 50 | 3 Bob 50: 2 ? 55 | 3 Bob 50:  | 3 Bob 50 | "
            "failed: Can't find cached user ");

  server.ComeBack();
  // The cup is withdrawn, and its cached table must be gone after the two starts that follow.
  PublishGameEvents(server.Store(), {});
  Start(phone);
  Start(phone);
  EXPECT_EQ(LadderText(*cup.FetchCachedScores(Cup)), "nobody: ");
}

TEST_F(Ladders, AnEventsOwnLadderLivesAsLongAsItsReference) {
  Start(phone);
  const Guid id = Guid::New();
  const QVGameEvent event = QVGameEvents::GameEvents().at(0);
  // Without an id the event has to name the ladder itself. With an id, GetLadder creates it and
  // TryGetLadder then finds the same object.
  EXPECT_FALSE(event.TryGetLadder<CupLadder>()) << "it names none";
  const auto own = event.GetLadder<CupLadder>(id);
  EXPECT_EQ(event.TryGetLadder<CupLadder>(id), own);
  // The phone has not logged in, so this score stays in the queue across the restart.
  own->UpdateScore(1, Cup);
  phone.Quit();

  Start(phone);
  EXPECT_EQ(own->Capacity(), 20);
  EXPECT_TRUE(own->HaveNotSentResults());
  // This removes the tournament's definition, on which the event's own ladder rests. Its capacity
  // becomes unknown and its waiting score is dropped.
  phone.settings->Ladders.BundledLadders.pop_back();
  Start(phone);
  EXPECT_EQ(own->Capacity(), std::nullopt);
  EXPECT_FALSE(own->HaveNotSentResults());
}

TEST_F(Ladders, ScoresMadeOfflineAreSentLateButNotAfterTheirEvent) {
  // The first start happens with the server up, so the phone knows the cup before the connection
  // goes.
  Start(phone);
  server.GoDown();
  Launch(phone);
  // All three are for one table, whose single request keeps the newest score. The largest 64-bit
  // value also shows that saving and sending lose no digits.
  for (const uint64_t score : {uint64_t{1}, uint64_t{2}, UINT64_MAX}) allTime.UpdateScore(score);
  CupLadder().UpdateScore(4, Cup);
  phone.Wait(2);
  phone.Kill();

  Start(phone);
  EXPECT_TRUE(CupLadder().HaveNotSentResults());
  server.ComeBack();
  server.MoveClock(2h);
  phone.ShiftClock(2h);
  phone.Launch();
  // Delivered only asks whether a score still waits, so it also holds for one that was dropped.
  // The calls below show that the cup's score never left.
  ASSERT_TRUE(Delivered(CupLadder()));
  EXPECT_THAT(Sent("updateScore", "payload.score"), ElementsAre("18446744073709551615"));
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Ladders, AScoreIsSentUnlessTheServerIsKnownToHaveIt) {
  // Another device links the account first, so linking it on the phone later switches the phone to
  // that player.
  TestDevice older(server.Address());
  Launch(older);
  QVLinker::LinkFB("fb-1", "its token", {}, {});
  older.Wait();

  Bundled(0)["duration"]["UnlimitedDuration"]["reset"] = "Daily";
  Launch(phone);
  // Tells whether the score was queued at all, read before delivery empties the queue again.
  const auto sends = [&](const NamesLadder& ladder, uint64_t score) {
    ladder.UpdateScore(score);
    const bool isWaiting = ladder.HaveNotSentResults();
    EXPECT_TRUE(Delivered(ladder));
    return isWaiting;
  };
  leagues.SetSegment("gold");
  leagues.FetchTop(9, {}, hear, fail);
  // Rank 0 means the player has no score yet, so the first 0 must still be sent. Only the second
  // is known to the server.
  EXPECT_EQ(Heard(), "0 ? 0: ");
  EXPECT_TRUE(sends(leagues, 0));
  EXPECT_FALSE(sends(leagues, 0));

  EXPECT_TRUE(sends(allTime, 50));
  // The table resets daily, so yesterday's 50 no longer counts as known.
  phone.ShiftClock(24h);
  EXPECT_TRUE(sends(allTime, 50)) << "it is another day";

  QVLinker::LinkFB("fb-1", "its token", {}, fail);
  phone.Wait();
  EXPECT_EQ(LadderText(*leagues.FetchCachedScores()), "nobody: ");
  EXPECT_TRUE(sends(leagues, 0)) << "the player is another one";
}

TEST_F(Ladders, AGuestsScoreThatIsAnsweredAfterLinkingIsSentAgain) {
  TestDevice older(server.Address());
  Launch(older);
  QVLinker::LinkFB("fb-1", "its token", {}, {});
  older.Wait();

  Launch(phone);
  const Guid guest = QVApi::UserId();
  // Answers are held back until answer() is called, which lets the player change between a request
  // and its reply.
  const auto answer = HoldAnswers(phone.Use(), "ranksmith");
  allTime.UpdateScore(5);
  while (server.Calls("updateScore").empty()) phone.Step();
  allTime.FetchAll({}, hear, fail);
  QVLinker::LinkFB("fb-1", "its token", {}, fail);
  while (QVApi::UserId() == guest) phone.Step();
  // The change of player has emptied the cache, before the guest's answers arrive.
  EXPECT_EQ(LadderText(*allTime.FetchCachedScores()), "nobody: ");
  answer();
  // The guest's query still gets its answer, but the check below shows that it does not enter the
  // new player's cache.
  EXPECT_EQ(Heard(), "1 ? 5: 1 ? 5");
  EXPECT_EQ(LadderText(*allTime.FetchCachedScores()), "nobody: ");
  ASSERT_TRUE(Delivered(allTime));
  // A limit of 0 leaves only the player's own entry. It has rank 2 because the guest's 5 is in the
  // table as well.
  allTime.FetchTop(0, {}, hear, fail);
  EXPECT_EQ(Heard(), "2 ? 5: ");
}

TEST_F(Ladders, NothingIsOverForGoodByTheClockOfTheDevice) {
  Launch(phone);
  const CupLadder cup;
  server.GoDown();
  cup.UpdateScore(4, Cup);
  phone.Quit();
  // The phone believes the cup ended days ago, while on the server it is still open.
  phone.ShiftClock(24h * 9);
  server.ComeBack();
  // Every request for the time fails, so the phone cannot correct its clock.
  server.FailNext("time", LadderFault::Status(500), LocalBackend::Always);
  Launch(phone);
  cup.FetchAll(Cup, hear, fail);
  // An answer of rank 0 and no failure: the table is still asked for, and the empty result must
  // not be kept as final, or the last query would miss the score.
  EXPECT_EQ(Heard(), "0 ? 0: ");
  server.Heal();
  ASSERT_TRUE(Delivered(cup));
  cup.FetchAll(Cup, hear, fail);
  EXPECT_EQ(Heard(), "1 ? 4: 1 ? 4");
}

TEST_F(Ladders, WhatChangesInFlightFollows) {
  Bundled(0)["keepConsistent"] = true;
  Launch(phone);
  allTime.UpdateScore(1);
  // One step sends score 1 on its way, so the 2 arrives while it is in flight and has to follow in
  // a call of its own.
  phone.Step();
  allTime.UpdateScore(2);
  ASSERT_TRUE(Delivered(allTime));
  allTime.UpdateScore(3);
  phone.Step();
  // Only the name changes while the 3 is in flight, so a call for the data follows and the score
  // is not sent twice.
  allTime.SetUserData("name", "Me");
  phone.Wait(1);
  // Setting the same name again sends nothing, whether as a single value or as a whole set.
  allTime.SetUserData("name", "Me");
  allTime.SetUserData({{"name", "Me"}});
  phone.Wait(1);
  allTime.SetUserData({{"name", "I"}});
  phone.Wait(1);
  EXPECT_THAT(Sent("updateScore", "payload.score"), ElementsAre("1", "2", "3"));
  EXPECT_THAT(Sent("updateMeta", "meta.name"), ElementsAre("Me", "I"));
}

TEST_F(Ladders, AScoreOutlastsBadAnswersAndCountsOnce) {
  Launch(phone);
  const struct {
    LadderFault fault;
    // Two calls are the failed one and its retry. The cases with 1 are refusals for good, which
    // end the request without another try.
    size_t calls = 2;
  } cases[] = {{LadderFault::Failure("EntityNotFound"), 1},
               {LadderFault::Failure("ConditionNotMet"), 1},
               {LadderFault::Failure("AssertionFailed"), 1},
               {LadderFault::Failure()},
               {LadderFault::Failure("Unheard")},
               {LadderFault::Reset()},
               {LadderFault::Status(401)},
               {LadderFault::Status(429)},
               {LadderFault::Status(500)},
               {LadderFault::Html()},
               {LadderFault::HalfBody()},
               {LadderFault::EmptyBody()},
               {LadderFault::Body(R"({"Perhaps": {}})")},
               {LadderFault::Reset().AfterActing()}};
  // The fourteen cases use the scores 1 to 14, so each is new, and the 14 at the end must come
  // from the last case.
  uint64_t score = 0;
  for (const auto& [fault, calls] : cases) {
    server.ForgetCalls();
    server.FailNext("updateScore", fault);
    allTime.UpdateScore(++score);
    ASSERT_TRUE(Delivered(allTime)) << score;
    EXPECT_EQ(server.Calls("updateScore").size(), calls) << score;
  }
  // In the last case the server had stored the score before the connection broke, so the retry
  // must not add a second row.
  allTime.FetchAll({}, hear, fail);
  EXPECT_EQ(Heard(), "1 ? 14: 1 ? 14");
}

TEST_F(Ladders, AScoreThatIsTakenInSilenceCountsOnce) {
  Launch(phone);
  HurryTimeOuts(phone.Use(), "updateScore");
  // The server stores the score but never replies, so the phone has to give up waiting before it
  // can go on.
  server.FailNext("updateScore", LadderFault::NoAnswer().AfterActing());
  allTime.UpdateScore(5);
  ASSERT_TRUE(Delivered(allTime));
  phone.Quit();
  Launch(phone);
  allTime.FetchAll({}, hear, fail);
  EXPECT_EQ(Heard(), "1 ? 5: 1 ? 5");
}

TEST_F(Ladders, DamagedFilesCostNoScoreThatTheServerHas) {
  Launch(phone);
  allTime.UpdateScore(5);
  ASSERT_TRUE(Delivered(allTime));
  // The paths are copied because the files are damaged while the phone is closed.
  const UserDataPaths paths = phone.Use().paths.User;
  for (const auto& file : {paths.LaddersState, paths.LaddersQueue}) {
    for (int damage = 0; damage < 4; ++damage) {
      // Scores 1 to 4 lie below the 5 on the server, so the table must read 5 whether the damage
      // loses them or not.
      allTime.UpdateScore(1 + damage);
      phone.Quit();
      std::string bytes = ReadFile(file).value();
      if (damage == 3) bytes[bytes.size() / 2] ^= 1;
      // Damage 0 removes the file, 1 empties it, 2 keeps the first half, and 3 keeps the full
      // length with one bit flipped in the middle.
      WriteFile(file, bytes.substr(0, damage == 3 ? bytes.size() : bytes.size() / 2 * (damage == 2)));
      if (damage == 0) std::filesystem::remove(file);
      Launch(phone);
      ASSERT_TRUE(Delivered(allTime));
      allTime.FetchAll({}, hear, fail);
      EXPECT_EQ(Heard(), "1 ? 5: 1 ? 5") << file << damage;
    }
  }
}

TEST_F(Ladders, QueriesNeedTheLoginAndEndWithTheirLadderOrTheSdk) {
  std::exception_ptr failure;
  phone.Open();
  allTime.FetchAll({}, hear, [&](auto error) { failure = error; });
  EXPECT_TRUE(FailureAs<SdkNotInitedException>(failure));
  EXPECT_FALSE(allTime.FetchCachedScores());
  // Before the SDK starts, the start lies after the end, so no moment falls within the period.
  EXPECT_GT(allTime.StartDate(), allTime.EndDate());
  phone.Start();
  allTime.FetchAll({}, hear, [&](auto error) { failure = error; });
  EXPECT_TRUE(FailureAs<UserNotLoggedInException>(failure));

  phone.Launch();
  // The ladder is destroyed at the end of this statement, and its query must then stay silent.
  std::make_unique<NamesLadder>(AllTimeId)->FetchAll({}, hear, fail);
  EXPECT_EQ(Heard(), "");
  allTime.UpdateScore(1);
  phone.Step();
  allTime.FetchAll({}, hear, fail);
  phone.Kill();
  // Reads the list directly, since Heard would make the killed phone wait.
  EXPECT_THAT(heard, IsEmpty());
}

TEST_F(Ladders, TypedValuesTravelAsText) {
  // Thousands separators, brackets or a trailing minus for negatives, and exponents with a whole
  // result are accepted. A fraction, a number beyond 32 bits or a malformed text gives 0.
  const std::pair<const char*, int> numbers[] = {{"12", 12},      {"1,200", 1200}, {" (7) ", -7},     {"7-", -7},
                                                 {"1.2e3", 1200}, {"1.5", 0},      {"3000000000", 0}, {"--1", 0},
                                                 {"nan", 0},      {"", 0}};
  for (const auto& [text, number] : numbers) EXPECT_EQ(NamesLadder::GetUserDataInt({{"n", text}}, "n"), number) << text;
  EXPECT_TRUE(NamesLadder::GetUserDataBool({{"b", " true "}}, "b"));

  Launch(phone);
  const DateTime moment(2024, 3, 5, 14, 7, 9, 123, DateTime::Kind::Utc);
  // The largest 64-bit integer would be rounded if it passed through a double on the way.
  allTime.SetUserData("long", INT64_MAX);
  allTime.SetUserData("double", 0.1);
  allTime.SetUserData("bool", true);
  allTime.SetUserData("time", moment);
  allTime.UpdateScore(1);
  ASSERT_TRUE(Delivered(allTime));
  LadderValues data;
  // The values are taken from the call the server received, so both directions are checked,
  // writing and reading.
  for (const std::string key : {"long", "double", "bool", "time"})
    data[key] = Sent("updateScore", "payload.meta." + key).at(0);
  EXPECT_EQ(NamesLadder::GetUserDataLong(data, "long"), INT64_MAX);
  EXPECT_EQ(NamesLadder::GetUserDataDouble(data, "double"), 0.1);
  EXPECT_EQ(data["bool"], "True");
  EXPECT_EQ(NamesLadder::GetUserDataDateTime(data, "time").ToUtc(), moment);
}

}  // namespace
}  // namespace lumora
