#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "engine/device/android_bridge.h"
#include "sdk/session/analytics/analytics_controller.h"
#include "sdk/session/analytics/qv_analytics_generated.h"
#include "sdk/session/analytics/qv_telemetry.h"
#include "sdk/session/analytics/qv_traits.h"
#include "sdk/session/analytics/system_analytics_controller.h"
#include "sdk/session/analytics/system_traits.h"
#include "sdk/session/analytics/traits_controller.h"
#include "sdk/testing_online.h"

namespace lumora {
namespace {

using namespace std::chrono_literals;
using backend::whirlo::ClientEvent;
using testing::ElementsAre;

class AnalyticsEvents : public OnlineTest {
 protected:
  // Those that the server has taken since the last asking.
  std::vector<ClientEvent> Arrived() {
    std::vector<ClientEvent> events;
    for (const auto& call : server.Calls("sendEvent"))
      if (call.acted) events.push_back(backend::FromJson<ClientEvent>(Json::Parse(call.body).At("event").Write()));
    server.ForgetCalls();
    return events;
  }
  std::vector<int> ArrivedIds() {
    std::vector<int> ids;
    for (const ClientEvent& event : Arrived()) ids.push_back(event.EventID);
    return ids;
  }
  void LaunchAndForget() {
    phone.Launch();
    server.ForgetCalls();
  }
};

TEST_F(AnalyticsEvents, OfAFirstStartWaitForTheLoginAndGainThePlace) {
  phone.device.model = "Pebble";
  phone.Start();
  QVAnalyticsGenerated::SubmitChest({});
  phone.Wait(5);
  phone.Kill();
  EXPECT_THAT(ArrivedIds(), ElementsAre());

  phone.Launch();
  const auto events = Arrived();
  ASSERT_EQ(events.size(), 3u);
  EXPECT_THAT((std::vector<int>{events[0].EventID, events[1].EventID, events[2].EventID}), ElementsAre(1, 2, 109));
  EXPECT_EQ(*events[0].Varchars.Find("char44"), "Pebble");
  EXPECT_TRUE(events[0].Varchars.Contains("char46")) << "the country";
  EXPECT_EQ(*events[1].Varchars.Find("char41"), "WIFI");
  EXPECT_TRUE(events[1].DeviceId == QVApi::DeviceId() && events[1].DeviceIdType == "DID" && !events[1].Online);
}

TEST_F(AnalyticsEvents, OfALongTimeOfflineAreKeptInOrder) {
  phone.settings->Analytics.SendSystemEvents = false;
  std::vector<int64_t> played;
  const auto play = [&](int levels) {
    for (int i = 0; i < levels; ++i) QVAnalyticsGenerated::SubmitLevel({.Level = played.emplace_back(played.size())});
    phone.Step();
  };
  phone.Start();
  play(350);
  phone.Kill();
  phone.Start();
  play(20);
  phone.Kill();
  phone.Launch();
  phone.Wait(0.1);
  phone.Kill();  // while they are on their way
  phone.Launch();
  play(3);
  phone.Wait(1);

  std::vector<int64_t> arrived;
  for (const ClientEvent& event : Arrived()) arrived.push_back(*event.Int8s.Find("int13"));
  arrived.erase(std::unique(arrived.begin(), arrived.end()), arrived.end());  // the kill may have lost an answer
  EXPECT_EQ(arrived, played);
  EXPECT_TRUE(LaterEvents::FilesIn(phone.Use()).empty());
}

// The log brings them home so slowly that the program is killed before, and again in the next run.
TEST_F(AnalyticsEvents, OfALongTimeOfflineAreKeptInOrderWhileTheyWaitInTheLog) {
  phone.settings->Analytics.SendSystemEvents = false;
  const auto play = [this](int from, int to) {
    for (int i = from; i < to; ++i) ApiAnalyticsHelper::InternalSubmitEvent(i, {}, {});
    phone.Step();
  };
  phone.Start();
  const std::filesystem::path folder = phone.Use().paths.User.LaterAnalytics, inTheWay = folder / "1.qv.new";
  std::filesystem::create_directories(inTheWay);
  play(0, 250);
  phone.Kill();
  phone.Start();
  play(250, 350);
  phone.Kill();
  std::filesystem::remove(inTheWay);
  phone.Launch();
  const std::vector<int> ids = ArrivedIds();
  EXPECT_TRUE(ids.size() == 350 && std::ranges::is_sorted(ids)) << ids.size();
  EXPECT_THAT(errors, testing::Each(testing::HasSubstr("Can't write")));
  errors.clear();
}

TEST_F(AnalyticsEvents, OfOneLongFileAreDivided) {
  phone.settings->Analytics.SendSystemEvents = false;
  phone.Start();
  const QVPath paths = phone.Use().paths;
  AnalyticsStateVersion1 state;
  for (int i = 0; i < 250; ++i) state.Queue.emplace_back().Event.EventID = i;
  PersistenceManager(phone.Use(), {paths.User.Analytics}).Save(state);
  phone.Kill();
  phone.Start();
  EXPECT_EQ(LaterEvents::FilesIn(phone.Use()).size(), 12u);
  phone.Kill();  // before its next frame
  phone.Launch();
  const std::vector<int> ids = ArrivedIds();
  EXPECT_TRUE(ids.size() == 250 && std::ranges::is_sorted(ids));
}

// It refuses to put one aside, or to take it up again.
TEST_F(AnalyticsEvents, OfALongTimeOfflineArriveOnceThoughTheDiskRefusesToMoveFiles) {
  phone.settings->Analytics.SendSystemEvents = false;
  bool refuses = false;
  phone.setup.aroundWrite = [&](const auto& file, const auto& write) {
    return !(refuses && file.filename() == "1.qv") && write();
  };
  for (const bool refusesAtOnce : {true, false}) {
    refuses = refusesAtOnce;
    phone.Start();
    for (int i = 0; i < 350; ++i) QVAnalyticsGenerated::SubmitChest({});
    phone.Quit();
    refuses = true;
    for (int start = 0; start < 2; ++start) {
      phone.Launch();
      phone.Quit();
    }
    EXPECT_EQ(Arrived().size(), 350u);
  }
}

TEST_F(AnalyticsEvents, OfADamagedFileCostNoOthers) {
  phone.settings->Analytics.SendSystemEvents = false;
  phone.Start();
  for (int i = 0; i < 350; ++i) ApiAnalyticsHelper::InternalSubmitEvent(i, {}, {});
  phone.Step();
  const auto files = LaterEvents::FilesIn(phone.Use());
  phone.Quit();
  ASSERT_EQ(files.size(), 17u);
  WriteFile(files[0], ReadFile(files[0])->substr(0, 1000));
  phone.Launch();
  const std::vector<int> ids = ArrivedIds();
  EXPECT_TRUE(ids.size() == 330 && std::ranges::is_sorted(ids) && ids[20] == 40);
  EXPECT_EQ(errors.size(), 1u);
  errors.clear();
}

TEST_F(AnalyticsEvents, OfALongTimeOfflineCostLittleToWrite) {
  phone.Start();
  for (int i = 0; i < 2000; ++i) QVAnalyticsGenerated::SubmitChest({});
  phone.Step();
  phone.Kill();
  std::set<std::filesystem::path> written;
  phone.setup.aroundWrite = [&](auto& path, auto& write) { return written.insert(path), write(); };
  phone.Start();
  QVAnalyticsGenerated::SubmitChest({});
  phone.Step();
  phone.Kill();
  for (const auto& file : written) EXPECT_LT(ReadFile(file).value_or("").size(), 200'000u) << file;
}

TEST_F(AnalyticsEvents, PutEachValueIntoItsColumn) {
  LaunchAndForget();
  std::string seen;
  const Subscription flows = phone.Use().Get<AnalyticsController>().OnAnalyticsEventPreAdded.On(
      [&](int64_t, const AnalyticsCustomVariables& variables) { seen = variables.Text(); });
  QVTraitsGenerated::Progress::HighestLevel_Player.Set(6);
  QVAnalyticsGenerated::SubmitLevel({.Level = -7, .LevelPassed = false, .AvgFPS = 59.5, .TransactionId = ""});
  phone.Wait();

  const ClientEvent event = Arrived().at(0);
  EXPECT_EQ(event.EventID, 100);
  EXPECT_EQ(backend::ToJson(event.Int8s), R"({"int13":-7,"int1":6})");
  EXPECT_EQ(backend::ToJson(event.Int4s), R"({"int18":0})");
  EXPECT_EQ(backend::ToJson(event.Doubles), R"({"double2":59.5})");
  EXPECT_EQ(backend::ToJson(event.Varchars), R"({"char5":""})");
  EXPECT_THAT(seen, testing::StartsWith("level: -7 levelVer: null levelPassed: False movesAvailable: null "));
}

TEST_F(AnalyticsEvents, OfEveryKindArrive) {
  LaunchAndForget();
  using Events = QVAnalyticsGenerated;
  Events::SubmitLevel({.AvgFPS = NAN}), Events::SubmitMission({}), Events::SubmitCurrency({}),
      Events::SubmitExtraMove({});
  Events::SubmitFTUE({}), Events::SubmitShopView({}), Events::SubmitSoftCurrencyExchange({}),
      Events::SubmitBonusGame({});
  Events::SubmitChest({}), Events::SubmitPlayerCustomization({}), Events::SubmitNotificationRequest({});
  Events::SubmitNotificationLogin({}), Events::SubmitRelicTrailComplete({}), Events::SubmitRelicTrailCollectReward({});
  Events::SubmitRelicTrailSkipTier({});
  ApiLocalEventsHelper::InternalSubmitEvent(200, {});

  auto& system = phone.Use().Get<SystemAnalyticsController>();
  phone.GetWorld().lowMemory.Fire();
  phone.GetWorld().lowMemory.Fire();
  system.SendExperimentStart(1, 2, "all", server.Now(), server.Now());
  system.SendGameEventStart(3, server.Now());
  system.SendTestFinished({});
  system.SendAllTestsFinished({});
  phone.Wait();
  EXPECT_THAT(ArrivedIds(), testing::ElementsAreArray({100, 101, 102, 103, 104, 105, 106, 107, 109, 110,
                                                       111, 112, 114, 115, 116, 5,   6,   7,   -1,  -2}));
}

TEST_F(AnalyticsEvents, OfTheSystemCanBeSwitchedOff) {
  phone.settings->Analytics.SendSystemEvents = false;
  phone.Launch();
  phone.Use().Get<SystemAnalyticsController>().SendTestFinished({});
  phone.Wait();
  EXPECT_THAT(ArrivedIds(), ElementsAre(-1));
}

TEST_F(AnalyticsEvents, KeepTheirOrderThroughBadAnswers) {
  LaunchAndForget();
  auto faults = BadAnswers();
  faults.emplace_back("refused", Fault::Failure());
  for (const auto& [name, fault] : faults) {
    server.FailNext("sendEvent", fault, 2);
    QVAnalyticsGenerated::SubmitLevel({});
    QVAnalyticsGenerated::SubmitChest({});
    phone.Wait(7);
    EXPECT_THAT(ArrivedIds(), ElementsAre(100, 109)) << name;
  }
}

TEST_F(AnalyticsEvents, AndTraitsOutlastSilence) {
  phone.Start();
  HurryTimeOuts(phone.Use(), "send");
  for (const char* method : {"sendEvent", "sendTraits"}) server.FailNext(method, Fault::NoAnswer());
  phone.Launch();
  EXPECT_TRUE(phone.Until([&] { return server.Calls("sendTraits").size() > 1; }));
  EXPECT_TRUE(phone.Until([&] { return phone.Use().Get<AnalyticsController>().IsEmpty(); }));
}

TEST_F(AnalyticsEvents, WithOddValuesCostNeitherTheQueueNorTheTraits) {
  phone.settings->Analytics.SendSystemEvents = false;
  phone.Start();
  const std::string oddText("\xFF\0\"\xED\xA0\x80", 6);
  auto& traits = phone.Use().Get<TraitsController>();
  const GenericVariable odd[] = {
      {Float64Variable(NAN)},         {Float64Variable(-INFINITY)},
      {Int64Variable(INT64_MIN)},     {StringVariable(oddText)},
      {DateTimeVariable(DateTime())}, {DateTimeVariable(DateTime(9999, 12, 31, 23, 59, 59))}};
  int count = 0;
  for (const GenericVariable& value : odd) {
    AnalyticsCustomVariables variables;
    variables.Add("odd", value, oddText);
    ApiAnalyticsHelper::InternalSubmitEvent(++count, variables, {});
    traits.SetTrait("Odd." + std::to_string(count), value, UpdateTraitType::CreateOrOverride);
  }
  phone.Quit();
  phone.Start();
  QVTraitsGenerated::Custom::PreloadingTime.Set(NAN);
  phone.Launch();
  EXPECT_THAT(ArrivedIds(), ElementsAre(1, 2, 3, 4, 5, 6));
  EXPECT_EQ(server.Player(QVApi::UserId()).At("traits").At("Odd.3").Int64(), INT64_MIN);
  phone.Quit();
  phone.Launch();
  EXPECT_THAT(errors, ElementsAre());
}

TEST_F(AnalyticsEvents, InFlightWhenTheSdkEndsAreSentAtTheNextStart) {
  LaunchAndForget();
  server.FailNext("sendEvent", Fault::NoAnswer());
  QVAnalyticsGenerated::SubmitLevel({});
  QVAnalyticsGenerated::SubmitChest({});
  const auto end = std::chrono::steady_clock::now() + 20s;
  do phone.Step(0);
  while (server.Calls("sendEvent").empty() && std::chrono::steady_clock::now() < end);
  phone.Kill();
  phone.Launch();
  EXPECT_THAT(ArrivedIds(), ElementsAre(100, 109));
}

TEST_F(AnalyticsEvents, OfTheOldFileAreBroughtAlongAsFarAsTheyAreWhole) {
  phone.settings->Analytics.SendSystemEvents = false;
  const auto event = [](const std::string& values) {
    return R"({"DynamicTraits": [{"ColumnName": "char46", "TraitName": "$Device.Country"}], "values": {)" + values +
           R"(, "app_version": "0.9", "event_at": "2019-05-01 10:00:00", "event_date": 0, "online": true,
              "device_days": 2, "device_sessions": 3, "device_id": "old", "device_id_type": "DID"}})";
  };
  const std::string queue = event(R"("event_id": 100, "timezone": 60, "int1": 4, "double1": 2.0, "char1": "2019-05-01",
                                     "flag": true, "datetime1": "2019-05-01T10:00:00.0000000+02:00")") +
                            ',' + event(R"("event_id": 101, "timezone": "60")") + ',' + event(R"("timezone": 60)") +
                            ',' + event(R"("event_id": 102, "timezone": 0)");
  phone.Open();
  phone.Use().LoadSettings();
  PersistenceManager(phone.Use(), {phone.Use().paths.User.Analytics}).Save(Json::Parse("{\"Queue\": [" + queue + "]}"));
  phone.Start();
  phone.Quit();
  std::filesystem::remove(phone.device.persistentData / "analytics.version");  // it is not migrated twice
  phone.Launch();

  const auto events = Arrived();
  ASSERT_EQ(events.size(), 2u);
  EXPECT_EQ(events[1].EventID, 102);
  EXPECT_TRUE(events[0].Timezone == 60 && events[0].DeviceId == "old" && events[0].EventDate.month == 5);
  EXPECT_EQ(backend::ToJson(events[0].Int8s), R"({"int1":4})");
  EXPECT_EQ(*events[0].Doubles.Find("double1"), 2);
  EXPECT_EQ(events[0].Datetimes.Find("datetime1")->ToUtc(), DateTime(2019, 5, 1, 8));
  EXPECT_TRUE(events[0].Varchars.Size() == 2 && events[0].Varchars.Contains("char46") && events[0].Int4s.Empty());
}

TEST_F(AnalyticsEvents, NameTheCarriersNetwork) {
  struct Telephone : AndroidBridge {
    int code = 13;
    Json New(std::string_view, const Arguments&) override { return "manager"; }
    Json Call(const Json&, std::string_view, const Arguments&) override { return code; }
  };
  phone.Open();
  phone.device.reachability = [] { return Reachability::Carrier; };
  EXPECT_EQ(NetworkDetection::GetNetworkType(phone.Use()), "UNKNOWN");
  const auto telephone = std::make_shared<Telephone>();
  phone.device.android = telephone;
  EXPECT_EQ(NetworkDetection::GetNetworkType(phone.Use()), "LTE");
  telephone->code = 20;
  EXPECT_EQ(NetworkDetection::GetNetworkType(phone.Use()), "20");
}

class PlayerTraits : public OnlineTest {
 protected:
  TraitsController& Traits() { return phone.Use().Get<TraitsController>(); }
  Json OnServer(const char* path) { return server.Player(QVApi::UserId()).At("traits").At(path); }
};

TEST_F(PlayerTraits, KeepTheirKindAndMustBeDeclared) {
  phone.Start();
  int changes = 0;
  const Subscription watching = Traits().OnTraitChanged.On([&](const std::string&) { ++changes; });
  Traits().SetIntTrait("New.One", (1ll << 32) + 5, UpdateTraitType::CreateIfNotExists);
  Traits().SetIntTrait("New.One", 6, UpdateTraitType::CreateIfNotExists);
  Traits().SetIntTrait("New.One", (1ll << 32) + 5, UpdateTraitType::OverrideIfExists);
  EXPECT_EQ(changes, 1);
  EXPECT_EQ(UserTrait<int>{"New.One"}.Get(), 5);
  Traits().SetDoubleTrait("New.Share", 0.25, UpdateTraitType::CreateOrOverride);
  EXPECT_EQ(UserTrait<double>{"New.Share"}.Get(), 0.25);
  EXPECT_THROW(UserTrait<int>{"New.Other"}.Set(1), TraitDoesNotExist);
  EXPECT_THROW(UserTrait<bool>{"New.One"}.Get(), GetInconsistentTraitType);
  EXPECT_THAT([] { UserTrait<int>{"$Device.Model"}.Set(1); },
              testing::ThrowsMessage<SetInconsistentTraitType>(
                  "Trait value \"$Device.Model\" have a StringVariable type. But trying to set Int64Variable"));

  struct Prediction : ITraitsGetter {
    GenericVariable nine{Int64Variable(9)};
    const GenericVariable* TryGetTrait(const std::string&) const override { return &nine; }
  } prediction;
  Traits().AddTraitOverrider(prediction);
  EXPECT_EQ(UserTrait<int>{"New.One"}.Get(), 9);
  Traits().RemoveTraitOverrider(prediction);
  EXPECT_EQ(UserTrait<int>{"New.One"}.Get(), 5);
}

TEST_F(PlayerTraits, FollowANewVersionOfTheDeclarations) {
  phone.Start();
  QVTraitsGenerated::Progress::MissionsCompleted.Set(3);
  QVTraitsGenerated::Progress::RegionsCompleted.Set(2);
  phone.Quit();
  phone.settings->Traits = {2, Json::Parse(R"({"Progress.MissionsCompleted": {"Type": "int", "Value": 0},
                                               "Progress.RegionsCompleted": {"Type": "string", "Value": "none"}})")};
  phone.Start();
  EXPECT_EQ(
      JsonDotNetSerializer.Serialize(Traits().GetUserTraits()),
      R"({"Progress.MissionsCompleted":{"Type":"int","Value":3},"Progress.RegionsCompleted":{"Type":"string","Value":"none"}})");
}

TEST_F(PlayerTraits, AreOnTheDiskAsSoonAsTheGameWantsIt) {
  EXPECT_EQ(QVTraits::Version(), 0) << "before the start";
  phone.Start();
  EXPECT_EQ(QVTraits::Version(), phone.settings->Traits.Version);
  QVTraitsGenerated::Progress::MissionsCompleted.Set(3);
  QVTraits::Flush();
  phone.Kill();
  phone.Start();
  EXPECT_EQ(QVTraitsGenerated::Progress::MissionsCompleted.Get(), 3);
}

TEST_F(PlayerTraits, OfTheSystemThatAnotherVersionHasSavedInAnotherKindBeginAnew) {
  phone.Open();
  phone.Use().LoadSettings();
  PersistenceManager(phone.Use(), {phone.Use().paths.User.Traits}).Save(Json::Parse(R"({"System": {
    "$Device.ID": {"Type": "int"}, "$Payments.PaymentCount": {"Type": "string", "Value": "many"},
    "$Profile.TotalFriends": {"Type": "int", "Value": 4}}})"));
  phone.Launch();
  const auto& traits = phone.Use().Get<TraitsController>();
  EXPECT_EQ(traits.GetTrait<StringVariable>("$Device.ID"), QVApi::DeviceId());
  EXPECT_EQ(traits.GetTrait<Int64Variable>("$Payments.PaymentCount"), 0);
  EXPECT_EQ(traits.GetTrait<Int64Variable>("$Profile.TotalFriends"), 4);
}

TEST_F(PlayerTraits, ThatHaveChangedAreSentOnceADay) {
  phone.Launch();
  EXPECT_EQ(OnServer("$Device.SDKVersion"), Json("2.3.0"));
  QVTraitsGenerated::Progress::MissionsCompleted.Set(4);
  phone.Quit();
  phone.Launch();
  EXPECT_EQ(server.Calls("sendTraits").size(), 1u);

  phone.ShiftClock(25h);
  phone.Wait();
  EXPECT_EQ(OnServer("Progress.MissionsCompleted"), Json(4));
  EXPECT_THAT(server.Calls("sendTraits").back().body, testing::Not(testing::HasSubstr("SDKVersion")));
}

TEST_F(PlayerTraits, AreTriedAgainEveryMinuteAndAfreshAfterThreeFailures) {
  server.FailNext("sendTraits", Fault::Status(500), 3);
  phone.Launch();
  QVTraitsGenerated::Progress::MissionsCompleted.Set(4);
  phone.Wait(175);
  EXPECT_EQ(server.Calls("sendTraits").size(), 3u);
  phone.Wait(10);
  EXPECT_EQ(OnServer("Progress.MissionsCompleted"), Json(4));
}

TEST_F(PlayerTraits, OutlastBadAnswers) {
  phone.Launch();
  auto faults = BadAnswers();
  faults.emplace_back("refused", Fault::Failure());
  int missions = 0;
  for (const auto& [name, fault] : faults) {
    server.FailNext("sendTraits", fault);
    QVTraitsGenerated::Progress::MissionsCompleted.Set(++missions);
    phone.ShiftClock(25h);
    phone.Wait(61);
    EXPECT_EQ(OnServer("Progress.MissionsCompleted"), Json(missions)) << name;
  }
}

class Telemetry : public testing::Test {
 protected:
  Telemetry() {
    const DateTime now = phone.device.LocalNow();
    phone.ShiftClock(now.Date() + 9h - now);
    phone.Start();
  }
  void ComeBackAfter(TimeSpan pause) {
    phone.Quit();
    phone.ShiftClock(pause);
    phone.Start();
  }
  void LookAwayFor(TimeSpan pause) {
    phone.GetWorld().SetFocus(false);
    phone.ShiftClock(pause);
    phone.Step();
    phone.GetWorld().SetFocus(true);
  }
  TestDevice phone;
};

TEST_F(Telemetry, BeginsASessionAfterAnHourAway) {
  phone.Wait(40);
  ComeBackAfter(59min);
  LookAwayFor(59min);
  EXPECT_EQ(QVTelemetry::TotalSessionsPlayed(), 1);
  EXPECT_EQ(std::chrono::round<std::chrono::seconds>(QVTelemetry::SessionList().at(0).SessionLength), 40s);
  EXPECT_FALSE(QVTelemetry::LastActiveAt());

  LookAwayFor(60min);
  phone.GetWorld().SetFocus(false);
  phone.ShiftClock(60min);
  ComeBackAfter(0min);
  EXPECT_EQ(QVTelemetry::TotalSessionsPlayed(), 3);
  EXPECT_EQ(QVTelemetry::TotalDaysPlayedDevice(), 1);
  EXPECT_EQ(QVTelemetry::LastActiveAt(), QVTelemetry::SessionList().at(1).SessionStartAt);
  EXPECT_EQ(UserTrait<int>{"$Engagement.SessionsPlayedLast7Days"}.Get(), 3);
}

TEST_F(Telemetry, DoesNotCountTheSleepOfTheMachineAsPlay) {
  phone.Wait(40);
  phone.ShiftClock(24h);
  phone.GetWorld().Step(24 * 60 * 60);
  phone.Wait(40);
  EXPECT_EQ(QVTelemetry::TotalSessionsPlayed(), 2);
  EXPECT_EQ(QVTelemetry::TotalDaysPlayedDevice(), 2);
  for (const QVSessionInfo& session : QVTelemetry::SessionList()) EXPECT_LT(session.SessionLength, 1min);
}

TEST_F(Telemetry, IsNotMisledByAClockThatTheServerCorrects) {
  for (const TimeSpan ahead : {24h * 40, -24h * 40}) {
    phone.Reinstall();
    phone.Start();
    for (int start = 0; start < 3; ++start) {
      phone.Use().clock.SetServerTime(phone.device.utcNow() - ahead);
      phone.Wait(40);
      LookAwayFor(1min);
      ComeBackAfter(1min);
    }
    EXPECT_EQ(QVTelemetry::TotalSessionsPlayed(), 1);
    EXPECT_EQ(std::chrono::round<std::chrono::seconds>(QVTelemetry::SessionList().at(0).SessionLength), 120s);
  }
}

TEST_F(Telemetry, CountsTheDaysOfTheLastMonth) {
  for (int i = 0; i < 4; ++i) ComeBackAfter(1h);
  for (int day = 0; day < 7; ++day) ComeBackAfter(48h);
  EXPECT_EQ(QVTelemetry::SessionsPerDay(), 1) << "the busy day is the eighth";
  EXPECT_EQ(QVTelemetry::DaysPlayedLast7Days(), 4);
  EXPECT_EQ(QVTelemetry::DaysPlayedLast14Days(), 7);
  EXPECT_EQ(QVTelemetry::SessionsPlayedLast7Days(), 4);
  EXPECT_EQ(QVTelemetry::SessionsPlayedLast14Days(), 7);
  EXPECT_EQ(QVTelemetry::DayBuckets().at(14), 5);

  ComeBackAfter(24h * 28);
  EXPECT_EQ(QVTelemetry::SessionList().size(), 2u);
  ComeBackAfter(-24h * 400);
  EXPECT_EQ(QVTelemetry::SessionList().size(), 1u) << "those of the future are gone";
  EXPECT_EQ(QVTelemetry::TotalSessionsPlayed(), 14);
}

TEST_F(Telemetry, TakesOverWhatTheGameHasCountedBefore) {
  const DateTime today = phone.device.LocalNow().Date();
  QVTelemetry::SetSessionsCount(90);
  QVTelemetry::SetActiveDaysCount(40);
  QVTelemetry::SetFirstSessionDate(today - 24h * 100);
  QVTelemetry::SetSessions({{today - 24h * 2, 5min}, {today - 24h * 60, 5min}, {today - 24h * 3, 5min}});
  ComeBackAfter(1h);
  EXPECT_EQ(QVTelemetry::TotalSessionsPlayed(), 91);
  EXPECT_EQ(QVTelemetry::TotalDaysPlayedDevice(), 41);
  EXPECT_EQ(QVTelemetry::SessionsPlayedLast7Days(), 3);
  EXPECT_EQ(UserTrait<int>{"$Engagement.TotalDaysPlayed"}.Get(), 41);
}

}  // namespace
}  // namespace lumora
