#include <gmock/gmock.h>

#include <map>

#include "engine/assets/test_content.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/content/experiments/qv_experiments.h"
#include "sdk/content/experiments/testing.h"
#include "sdk/content/game_events/game_events_controller.h"
#include "sdk/content/game_events/testing.h"
#include "sdk/flows/testing.h"
#include "sdk/session/analytics/qv_traits.h"
#include "sdk/session/analytics/traits_controller.h"
#include "sdk/testing_online.h"

namespace lumora {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

std::string PastLevel(int level) {
  using namespace formula_json;
  return Op(Member("Progress.HighestLevel_Player"), ">=", Literal(level));
}

struct GameEvents : OnlineTest {
  void Open() {
    phone.Open();
    if (shipped) {
      phone.GetWorld().Use<Assets>().classes.Add<TextScriptableObject>();
      const Json asset = Json::Object({{"class", "TextScriptableObject"}, {"Text", shipped->Document()}});
      EXPECT_EQ(OpenTestContent(phone.GetWorld(), {{"GameEvents/7.json", asset.Write()}}), "");
      phone.settings->Bundles.BundledGameEventIds = {7};
    }
    const auto tell = [this](std::string what) {
      return [=, this](const QVBaseGameEvent& event) {
        told.push_back(what + ' ' + std::to_string(event.Id()) + " for " + std::to_string(event.GetInt("prize")));
      };
    };
    QVGameEvents::OnGameEventApplied().On(tell("applied")).Forever();
    QVGameEvents::OnGameEventUpdated().On(tell("updated")).Forever();
    QVGameEvents::OnGameEventClosed().On(tell("closed")).Forever();
  }
  void Restart() {
    phone.Wait();
    Open();
    phone.Start();
    Talk();
  }
  void Download(const std::vector<TestGameEvent>& all) {
    PublishGameEvents(server.Store(), all);
    QVGameEvents::DownloadRemoteUpdates();
    QVExperiments::DownloadRemoteUpdates();
    Talk();
  }
  void Talk() {  // to the server, in no time
    for (int frame = 0; frame < 8; ++frame) phone.Wait();
  }
  bool Apply(const std::vector<TestGameEvent>& all) {
    Download(all);
    return QVGameEvents::ApplyLocalUpdates(true);
  }
  void LetPass(TimeSpan time) {
    phone.ShiftClock(time);
    server.MoveClock(time);
  }
  void Pass(TimeSpan time) {
    LetPass(time);
    QVGameEvents::ApplyLocalUpdates(true);
    phone.Wait();
  }
  void SetUp() override {
    Open();
    phone.Start();
    phone.Wait();
  }

  DateTime Now() { return phone.Use().clock.ReliableUtcTime(); }
  TestGameEvent Event(int64_t id) { return TestGameEvent(id, Now()); }
  static TestGameEvent Newer(TestGameEvent event, int prize) {
    ++event.version;
    event.values["content"]["prize"] = prize;
    return event;
  }
  std::string Told() { return Join(std::exchange(told, {}), ", "); }
  // "1 in, 2 out, 3 later, 4 over"
  static std::string Listed() {
    std::map<int64_t, std::string> all;
    constexpr const char* words[] = {" new", " in", " out", " later"};
    for (const auto& event : QVGameEvents::GameEvents()) all[event.Id()] = words[int(event.Participation())];
    for (const auto& event : QVGameEvents::PastDueGameEvents()) all[event.Id()] += " over";
    std::vector<std::string> texts;
    for (const auto& [id, word] : all) texts.push_back(std::to_string(id) + word);
    return Join(texts, ", ");
  }
  static QVGameEvent First() { return QVGameEvents::GameEvents().at(0); }

  std::optional<TestGameEvent> shipped;
  std::vector<std::string> told;
};

TEST_F(GameEvents, OneComesRunsEndsAndStaysUntilTheGameRemovesIt) {
  const TestGameEvent cup = Event(7);
  Download({cup});
  EXPECT_THAT(QVGameEvents::PreparingGameEvents(), ElementsAre(7));
  EXPECT_EQ(Listed(), "");
  EXPECT_TRUE(QVGameEvents::ApplyLocalUpdates(true));
  EXPECT_FALSE(QVGameEvents::ApplyLocalUpdates(true));
  EXPECT_EQ(Told(), "applied 7 for 5");
  const DateTime entry = Now().ToLocal();

  Pass(1h - TimeSpan(1));
  Restart();
  EXPECT_EQ(First().ParticipationStartTime(), entry);
  EXPECT_EQ(First().Name(), "Cup");
  EXPECT_EQ(phone.Use().Get<TraitsController>().GetTrait("$Engagement.PastEvents").Text(), R"(["7"])");
  Pass(TimeSpan(1));
  Restart();
  EXPECT_EQ(Told(), "closed 7 for 5");
  EXPECT_EQ(Listed(), "7 over");

  QVGameEvents::PastDueGameEvents().at(0).Remove();
  Apply({Newer(Event(7), 6)});
  Restart();
  EXPECT_EQ(Listed(), "");
  EXPECT_THAT(errors, IsEmpty());
}

// Which has its texts. But nothing else waits for that.
TEST_F(GameEvents, OneNeverComesBeforeTheConfigurationThatWasPublishedWithIt) {
  int version = 1;
  const auto publishConfig = [&] {
    ++version;
    server.Store().PutConfig(version, {ConfigDocument(Json::Object(), version).Write()});
    server.Store().PromoteConfig(version);
  };
  const auto publish = [&] {
    publishConfig();
    TestGameEvent first = Event(version);
    first.configVersion = version;
    PublishGameEvents(server.Store(), {first, Event(100 + version)});
  };
  const auto look = [] {
    QVConfig::DownloadRemoteUpdates();
    QVGameEvents::DownloadRemoteUpdates();
  };
  const auto delay = [&](const std::string& kind, double seconds) {
    phone.Use().downloadDelay = [=](const std::string& path) { return path.starts_with(kind) ? seconds : 0; };
  };
  const std::tuple<const char*, int, std::function<void()>> cases[] = {
      {"it comes at once", 0, [&] { publish(), look(); }},
      {"it comes slowly", 15, [&] { delay("config", 9), publish(), look(); }},
      {"it is published behind the look for it", 15, [&] { delay("gameevents", 2), look(), phone.Wait(1), publish(); }},
      {"it cannot be had for a while", 30,
       [&] {
         publish();
         server.FailNext("config/" + std::to_string(version) + "/manifest.json.zip", Fault::Status(404));
         look();
       }},
      {"the program is killed before it comes", 0,
       [&] { delay("config", 9), publish(), look(), phone.Wait(5), Restart(); }},
      {"a newer one takes its place before it is in force", 1, [&] {
         publish(), look(), phone.Wait(5);
         publishConfig(), delay("config", 5), look(), phone.Wait(12);
       }}};
  for (const auto& [how, leastWait, happen] : cases) {
    SCOPED_TRACE(how);
    phone.Use().downloadDelay = {};
    const int needed = version + 1;
    happen();
    const auto isIn = [](int id) {
      return (", " + Listed()).find(", " + std::to_string(id) + " in") != std::string::npos;
    };
    int wait = 0;
    for (int second = 0; !isIn(needed) && second < 200; ++second) {
      wait += isIn(100 + needed);
      phone.Wait(1);
      QVConfig::ApplyLocalUpdates(true);
      QVGameEvents::ApplyLocalUpdates(true);
    }
    EXPECT_TRUE(isIn(needed));
    EXPECT_GE(QVConfig::ConfigVersion(), needed);
    EXPECT_GE(wait, leastWait) << "of it alone";
  }
}

TEST_F(GameEvents, OneEndsThoughItsOwnNewsOrAnotherEventCannotBeHad) {
  for (const auto& [id, isItsNews, lacksConfig] : {std::tuple(10, true, true), {20, false, true}, {30, false, false}}) {
    SCOPED_TRACE(id);
    const TestGameEvent cup = Event(id);
    Apply({cup});
    TestGameEvent missing = isItsNews ? Newer(cup, 6) : Event(id + 1).Set("endDate", (Now() + 9h).IsoText());
    if (lacksConfig)
      missing.configVersion = 1000;
    else
      server.FailNext("config.json.zip", Fault::Status(404), LocalBackend::Always);
    Download(isItsNews ? std::vector{missing} : std::vector{cup, missing});
    Pass(1h);
    Restart();
    EXPECT_THAT(Listed(), HasSubstr(std::to_string(id) + " over"));
    server.Heal();
  }
}

TEST_F(GameEvents, AllNewsTakesOneLookForEachKindAtAFirstStartAndOneAMinute) {
  const std::vector events{Event(7), Event(8)};
  phone.Reinstall();
  server.Store().PutConfig(2, {ConfigDocument(Json::Object(), 2).Write()});
  server.Store().PromoteConfig(2);
  PublishGameEvents(server.Store(), events);
  PublishExperiments(server.Store(), {TestExperiment(3)});
  TestFlow::Publish(server.Store(), {TestFlow().End()});
  server.ForgetCalls();
  phone.Launch();
  phone.Wait(30);
  for (size_t looks = 1; looks <= 3; ++looks, phone.Wait(60))
    for (const char* kind : {"config", "gameevents", "experiments", "flows"})
      EXPECT_EQ(server.Calls(std::string(kind) + "/promoted.json").size(), looks) << kind;
  EXPECT_TRUE(QVConfig::IsPreparingConfigExists());
  EXPECT_THAT(QVGameEvents::PreparingGameEvents(), testing::UnorderedElementsAre(7, 8));
}

TEST_F(GameEvents, EachConditionHasItsSay) {
  phone.device.version = "1.2.0";
  Restart();
  const auto formula = [](const std::string& operand) {
    return Json::Object({{"nfo", TestGameEvent::Condition(operand)}});
  };
  const std::tuple<const char*, Json, const char*> cases[] = {
      {"startDate", Now().IsoText(), " in"},
      {"startDate", (Now() + TimeSpan(1)).IsoText(), " later"},
      {"minVersion", "1.2.0", " in"},
      {"minVersion", "1.2.0.0", " later"},
      {"minVersion", "soon", " in"},
      {"minVersion", 9, " in"},
      {"targetSegment", formula(PastLevel(1)), " later"},
      {"targetSegment", formula(formula_json::Literal(1)), " later"},
      {"exposure", 0, " out"}};
  std::vector<TestGameEvent> all;
  std::vector<std::string> expected;
  for (const auto& [setting, value, outcome] : cases) {
    all.push_back(Event(all.size() + 1).Set(setting, value));
    expected.push_back(std::to_string(all.size()) + outcome);
  }
  Apply(all);
  EXPECT_EQ(Listed(), Join(expected, ", "));
  EXPECT_EQ(errors.size(), 1u) << "the condition that is no Boolean";

  Told();
  QVTraitsGenerated::Progress::HighestLevel_Player.Set(1);
  Pass(0h);
  EXPECT_EQ(Told(), "applied 7 for 5");
}

TEST_F(GameEvents, AnExclusiveOneRunsAlone) {
  const std::string late = (Now() + 9h).IsoText();
  std::vector all{Event(1).Set("exclusive", true).Set("endDate", late), Event(2)};
  Apply(all);
  EXPECT_EQ(Listed(), "1 later, 2 in");
  Pass(1h);
  EXPECT_EQ(Listed(), "1 in, 2 over");
  all.push_back(Event(3));
  Apply(all);
  EXPECT_EQ(Listed(), "1 in, 2 over, 3 later");
  for (const auto& event : QVGameEvents::GameEvents())
    if (event.Exclusive()) event.FinishAndRemove();
  Pass(0h);
  EXPECT_EQ(Listed(), "2 over, 3 in");
  EXPECT_THAT(Told(), testing::EndsWith("closed 1 for 5, applied 3 for 5"));
}

TEST_F(GameEvents, OneIsOverByTheClockOfTheServerNotByThatOfTheDevice) {
  Apply({Event(7)});
  server.GoDown();
  phone.ShiftClock(24h * 365);
  EXPECT_EQ(Listed(), "") << "also without a start or an update";
  Restart();
  EXPECT_EQ(Listed(), "");
  phone.ShiftClock(-24h * 365);
  EXPECT_EQ(Listed(), "7 in");

  phone.ShiftClock(24h * 365);
  server.ComeBack();
  Restart();
  phone.Launch();
  EXPECT_EQ(Listed(), "7 in");
  phone.ShiftClock(2h);
  QVGameEvents::ApplyLocalUpdates(true);
  phone.Wait();
  EXPECT_EQ(Listed(), "7 in");
  Pass(61min);
  EXPECT_EQ(Told(), "applied 7 for 5, closed 7 for 5");
}

TEST_F(GameEvents, AWrongClockLetsNoneInBesideAnExclusiveOne) {
  Apply({Event(1).Set("exclusive", true),
         Event(2).Set("startDate", (Now() + 1h).IsoText()).Set("endDate", (Now() + 9h).IsoText())});
  server.GoDown();
  phone.ShiftClock(2h);
  Restart();
  phone.ShiftClock(-2h);
  EXPECT_EQ(Listed(), "1 in, 2 later");

  server.ComeBack();
  LetPass(1h);
  Restart();
  phone.Launch();
  EXPECT_EQ(Listed(), "1 over, 2 in") << "without another start";
}

TEST_F(GameEvents, NewsOfOneComesBeforeItsEnd) {
  TestGameEvent cup = Event(7);
  const auto postponed = [&](TimeSpan by) { return cup = Newer(cup, 6).Set("endDate", (Now() + by).IsoText()); };
  Apply({cup});
  Download({postponed(3h)});
  LetPass(2h);
  EXPECT_EQ(Listed(), "7 in");
  phone.Use().clock.SetServerTime(Now());
  EXPECT_EQ(Listed(), "7 in");
  Pass(0h);
  EXPECT_EQ(Told(), "applied 7 for 5, updated 7 for 6");

  PublishGameEvents(server.Store(), {postponed(5h)});
  LetPass(2h);  // the game is closed meanwhile
  Open();
  const Subscription early = phone.Use().OnInit.On([this] { phone.Use().clock.SetServerTime(Now()); });
  phone.Start();
  Talk();
  Pass(0h);
  EXPECT_EQ(Listed(), "7 in");
  Pass(3h);
  EXPECT_EQ(Listed(), "7 over");
}

TEST_F(GameEvents, NoneIsOverForGoodWhileNewsOfItIsOutOfReach) {
  const TestGameEvent cup = Event(7);
  Apply({cup});
  PublishGameEvents(server.Store(), {Newer(cup, 6).Set("endDate", (Now() + 5h).IsoText())});
  LetPass(1h);
  for (const auto& [missing, listed] :
       {std::pair("gameevents/promoted.json", ""), {"gameevents/7/2/manifest.json.zip", "7 in"}}) {
    server.FailNext(missing, Fault::Status(503), LocalBackend::Always);
    Restart();
    for (int attempt = 0; attempt < 5; ++attempt, phone.Wait(50)) EXPECT_EQ(Listed(), listed) << missing;
    phone.Use().clock.SetServerTime(Now());
    EXPECT_EQ(Listed(), listed) << missing;
    server.Heal();
  }
  QVGameEvents::DownloadRemoteUpdates();
  EXPECT_TRUE(phone.Until([] { return !QVGameEvents::PreparingGameEvents().empty(); }, 60));
  Pass(0h);
  EXPECT_EQ(Told(), "applied 7 for 5, updated 7 for 6");
}

TEST_F(GameEvents, AFixedDurationOutlastsTheEndDateAndStillGetsUpdates) {
  const TestGameEvent cup = Event(7).Set("useFixedDuration", true).Set("duration", 3 * 3600), plain = Event(8);
  Apply({cup});
  Pass(3h);
  Restart();
  Apply({Newer(cup, 6), plain});
  EXPECT_EQ(Listed(), "7 in");
  Pass(TimeSpan(1));
  EXPECT_EQ(Told(), "applied 7 for 5, updated 7 for 6, closed 7 for 6");
}

TEST_F(GameEvents, AFixedDurationHasAllItsHoursWhateverTheDevicesClockSaidAtTheStart) {
  for (const auto& [id, ahead] : {std::pair{7, 5h}, {8, -5h}}) {
    TestGameEvent cup = Event(id).Set("useFixedDuration", true).Set("duration", 3 * 3600);
    Download({cup.Set("startDate", (Now() - 9h).IsoText()).Set("endDate", (Now() + 9h).IsoText())});
    phone.ShiftClock(ahead);
    Restart();
    phone.Launch();
    Pass(3h - 1min);
    EXPECT_EQ(Listed(), std::to_string(id) + " in");
    Pass(2min);
    EXPECT_EQ(Listed(), std::to_string(id) + " over");
    phone.ShiftClock(-ahead);
    phone.Use().clock.SetServerTime(phone.device.utcNow());
  }
}

TEST_F(GameEvents, AFixedDurationHasAllItsHoursWhenTheClocksChange) {
  const TimeZone berlin("Europe/Berlin");
  LetPass(DateTime(Now().Split().year + 1, 3, 24) - Now());  // within the next two weeks they do
  constexpr std::chrono::hours duration{14 * 24};
  Apply({Event(7).Set("useFixedDuration", true).Set("duration", std::chrono::seconds(duration).count())});
  Pass(duration - 1min);
  EXPECT_EQ(Listed(), "7 in");
  Pass(2min);
  EXPECT_EQ(Listed(), "7 over");
}

TEST_F(GameEvents, ADamagedOneIsNotOverAndComesAgainAsItWas) {
  Apply({Event(7).Set("useFixedDuration", true).Set("duration", 3 * 3600)});
  const DateTime entry = First().ParticipationStartTime();
  Pass(2h);
  const auto document = phone.device.persistentData / "bundleFiles/current/events/7/config.json";
  ASSERT_TRUE(WriteFile(document, Replace(ReadFile(document).value(), "Cup", "Cap")));
  WriteFile(phone.device.persistentData / "eventsControllerState.qv", "?");
  Restart();
  EXPECT_EQ(Listed(), "");
  QVGameEvents::ApplyLocalUpdates(true);
  EXPECT_EQ(Listed(), "7 in");
  EXPECT_EQ(First().ParticipationStartTime(), entry);
  EXPECT_EQ(First().Name(), "Cup");
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(GameEvents, OnTheDevicesTimeTheOffsetOfADateCountsForNothing) {
  const auto face = [&](TimeSpan ahead, const char* offset) {
    return (Now().ToLocal() + ahead).Text("yyyy-MM-ddTHH:mm:ss") + offset;
  };
  const auto event = [&](int id, bool isDeviceTime) {
    return Event(id)
        .Set("useDeviceTime", isDeviceTime)
        .Set("startDate", face(10min, "+14:00"))
        .Set("endDate", face(20min, isDeviceTime ? "+14:00" : "-13:00"));
  };
  Apply({event(1, true), event(2, false)});
  EXPECT_EQ(Listed(), "1 later, 2 in");
  Pass(10min);
  EXPECT_EQ(Listed(), "1 in, 2 in");
  Pass(10min);
  EXPECT_EQ(Listed(), "1 over, 2 in");
}

TEST_F(GameEvents, OneEndsOnceThoughTheHourOfItsEndComesTwice) {
  const TimeZone berlin("Europe/Berlin");
  const DateTime last(Now().Split().year + 1, 10, 31), sunday = last - last.Split().weekday * 24h;  // 3:00 becomes 2:00
  LetPass(sunday.ToUtc() - Now());
  Apply({Event(7).Set("useDeviceTime", true).Set("endDate", (sunday + 150min).IsoText())});
  server.GoDown();
  std::vector<std::string> seen{Listed()};
  for (int look = 0; look < 30; ++look) {
    Pass(10min);
    if (Listed() != seen.back()) seen.push_back(Listed());
  }
  EXPECT_THAT(seen, ElementsAre("7 in", ""));
}

TEST_F(GameEvents, AnUpdateKeepsWhoIsInAndDrawsTheOthersAgain) {
  Apply({Event(1), Event(2).Set("exposure", 0)});
  const QVGameEvent old = First();
  Pass(1min);
  Download({Newer(Event(1).Set("exposure", 0), 6), Newer(Event(2), 7)});
  Told();
  Restart();
  EXPECT_THAT(told, testing::UnorderedElementsAre("updated 1 for 6", "applied 2 for 7"));
  EXPECT_EQ(old.GetInt("prize"), 5);
  old.FinishAndRemove();  // its SDK has ended
  EXPECT_EQ(Listed(), "1 in, 2 in");
}

TEST_F(GameEvents, AnUpdateThatAKillCutsOffIsFinishedByAStartOnAWorker) {
  Apply({Event(1), Event(2).Set("exposure", 0)});
  Download({Newer(Event(1), 6), Newer(Event(2), 7)});
  QVGameEvents::ApplyLocalUpdates(true);
  Open();  // the bundles have moved, but no frame has saved the records
  Told();
  phone.Use().MultithreadInit(nullptr, {}, {});
  const Subscription meanwhile = phone.Use().OnInit.On([] {});
  ASSERT_TRUE(phone.Until([&] { return phone.Use().isInitialized.load(); }));
  EXPECT_THAT(told, testing::UnorderedElementsAre("updated 1 for 6", "applied 2 for 7"));
}

TEST_F(GameEvents, MutationsAreThoseOfTheEntryToTheVeryEnd) {
  const TestGameEvent cup =
      Event(7).Mutate("content.prize", PastLevel(5), 50).Mutate("general.name", PastLevel(9), "Gold");
  QVTraitsGenerated::Progress::HighestLevel_Player.Set(5);
  Apply({cup});
  QVTraitsGenerated::Progress::HighestLevel_Player.Set(9);
  Apply({Newer(cup, 6)});
  EXPECT_EQ(First().Name(), "Cup");
  ASSERT_EQ(First().ActiveMutations.size(), 1u);
  EXPECT_EQ(First().ActiveMutations[0].Path, "content.prize");

  QVTraitsGenerated::Progress::HighestLevel_Player.Set(0);
  LetPass(2h);  // it ends while the game is closed
  Restart();
  phone.Launch();
  EXPECT_EQ(Told(), "applied 7 for 50, updated 7 for 50, closed 7 for 50");
}

TEST_F(GameEvents, AnExperimentChangesItsOwnEventIfItComesInTime) {
  Apply({Event(1)});
  PublishExperiments(server.Store(), {TestExperiment(11, "content.prize", {10}).OnGameEvent(1),
                                      TestExperiment(12, "content.prize", {20}).OnGameEvent(2),
                                      TestExperiment(13, "general.exposure", {0}).OnGameEvent(3)});
  Download({Event(1), Event(2), Event(3)});
  Restart();
  EXPECT_EQ(Told(), "applied 1 for 5, applied 2 for 20");
  EXPECT_EQ(Listed(), "1 in, 2 in, 3 out");
  for (const auto& event : QVGameEvents::GameEvents()) EXPECT_EQ(event.GetInt("prize"), event.Id() == 2 ? 20 : 5);
  EXPECT_FALSE(QVConfig::TryGetInt("content.prize"));
}

TEST_F(GameEvents, AVariantThatWouldSpoilItsEventIsLeftOutInstead) {
  std::vector all{TestExperiment(20, "content.prize", {20}).OnGameEvent(1)};
  for (const char* path : {"general.exclusive", "general.endDate", "general.targetSegment", "content"})
    all.push_back(TestExperiment(10 * all.size() + 1, path, {1}).OnGameEvent(1));
  PublishExperiments(server.Store(), all);
  Apply({Event(1)});
  EXPECT_EQ(Told(), "applied 1 for 20");
  for (int twice = 0; twice < 2; ++twice) {
    Pass(0h);
    EXPECT_EQ(Listed(), "1 in");
    EXPECT_THAT(errors, testing::AllOf(testing::SizeIs(4), testing::Each(HasSubstr("Variant"))));
    errors.clear();
    Restart();
  }
}

TEST_F(GameEvents, OneThatIsWithdrawnGoesWithoutAWordAndComesBackAsItWas) {
  const TestGameEvent cup = Event(7);
  Apply({cup});
  Download({});
  EXPECT_EQ(Listed(), "7 in");
  EXPECT_FALSE(QVGameEvents::ApplyLocalUpdates(true));
  EXPECT_EQ(Listed(), "");
  Apply({cup});
  EXPECT_EQ(Told(), "applied 7 for 5, updated 7 for 5");
}

TEST_F(GameEvents, OfAShippedOneAndItsDownloadTheNewerRuns) {
  shipped = Event(7);
  Restart();
  const TestGameEvent second = Newer(*shipped, 6);
  Apply({second});
  shipped = Newer(*shipped, 60);
  Restart();
  EXPECT_EQ(First().GetInt("prize"), 6);
  shipped = Newer(second, 7);
  Restart();
  EXPECT_EQ(Told(), "applied 7 for 5, updated 7 for 6, updated 7 for 7");

  First().FinishAndRemove();
  Restart();
  EXPECT_EQ(Listed(), "7 over");
  Apply({});
  Restart();
  EXPECT_EQ(Listed(), "") << "the list lacks it";
}

TEST_F(GameEvents, ItsEndIsSavedWithAllElseThatTheGameDoesInTheSameFrame) {
  Apply({Event(7)});
  phone.Wait();
  for (const bool isKilled : {true, false}) {
    First().FinishAndRemove();
    if (!isKilled) phone.Wait();
    phone.Kill();
    Open();
    phone.Start();
    Talk();
    QVGameEvents::ApplyLocalUpdates(true);
    EXPECT_EQ(Listed(), isKilled ? "7 in" : "") << "as its prize is lost, too";
  }
}

TEST_F(GameEvents, OneThatIsAppliedDuringALookDoesNotComeAgain) {
  Download({Event(7)});
  phone.Use().downloadDelay = [](const std::string& path) { return path.ends_with("promoted.json") ? 0 : 5; };
  QVGameEvents::DownloadRemoteUpdates();
  phone.Wait(1);
  EXPECT_TRUE(QVGameEvents::ApplyLocalUpdates(true));
  phone.Wait(30);
  EXPECT_THAT(QVGameEvents::PreparingGameEvents(), IsEmpty());
  QVGameEvents::ApplyLocalUpdates(true);
  EXPECT_EQ(Told(), "applied 7 for 5");
}

TEST_F(GameEvents, AutoEnrollingAppliesEachDownloadAtOnce) {
  phone.settings->Bundles.GameEventsAutoEnrolling = true;
  Download({Event(7)});
  EXPECT_EQ(Told(), "applied 7 for 5");

  std::vector late{Event(7), Event(8), Event(9)};
  late[1].configVersion = late[2].configVersion = 2;
  Download(late);
  EXPECT_EQ(Told(), "");
  server.Store().PutConfig(2, {ConfigDocument(Json::Object(), 2).Write()});
  server.Store().PromoteConfig(2);
  phone.Wait(130);  // for two looks
  EXPECT_THAT(told, testing::UnorderedElementsAre("applied 8 for 5", "applied 9 for 5")) << "as they arrive";
}

TEST_F(GameEvents, ABadOneTakesOutOnlyItselfUntilItIsMended) {
  std::vector all{Event(1),
                  Event(2).Set("startDate", "soon"),
                  Event(3).Set("exclusive", "yes"),
                  Event(4),
                  Event(5),
                  Event(6).Set("useDeviceTime", true).Set("endDate", "late"),
                  Event(7).Mutate("content", PastLevel(0), 1)};
  all[3].values.Remove("content");
  all[4].values["general"].Remove("targetSegment");
  Download(all);
  errors.clear();
  Restart();
  Pass(0h);
  EXPECT_EQ(Listed(), "1 in");
  EXPECT_EQ(Told(), "applied 1 for 5");
  EXPECT_THAT(errors, testing::AllOf(testing::SizeIs(6), testing::Each(HasSubstr("is left out"))));

  Apply({Event(1), Newer(Event(4), 4)});
  EXPECT_EQ(Listed(), "1 in, 4 in");
}

TEST_F(GameEvents, HandlersMayUpdateAndRemoveInTheMiddleOfAPass) {
  const auto sweep = [](const QVGameEvent&) {
    for (const auto& event : QVGameEvents::GameEvents()) event.FinishAndRemove();
    QVGameEvents::ApplyLocalUpdates(true);
  };
  QVGameEvents::OnGameEventApplied().On(sweep).Forever();
  Apply({Event(1), Event(2), Event(3)});
  EXPECT_EQ(told.size(), 2u);
  EXPECT_EQ(Listed(), "");
}

TEST_F(GameEvents, TheGameAndItsTestersMayOverruleTheDraw) {
  Download({Event(1), Event(2)});
  Open();
  QVGameEvents::SetCustomAvailabilityChecking(
      [](const QVGameEvent& event) { return event.Id() == 1 ? false : event.GetBool("missing"); });
  EXPECT_FALSE(QVGameEvents::ApplyLocalUpdates(true));
  phone.Start();
  EXPECT_EQ(Listed(), "1 later, 2 later");
  EXPECT_THAT(errors, ElementsAre(HasSubstr("before user init"), HasSubstr("GameEventAvailabilityCustomChecking")));

  for (const int id : {1, 1, 2, 9}) phone.Use().Get<GameEventsController>().ChangeParticipation(id, id != 2);
  Restart();
  EXPECT_EQ(Listed(), "1 in, 2 out");
  EXPECT_EQ(Told(), "applied 1 for 5");
}

}  // namespace
}  // namespace lumora
