#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "base/log.h"
#include "engine/device/held_keys.h"
#include "sdk/content/config/config_controller.h"
#include "sdk/core/settings/settings.h"
#include "sdk/monitoring/list/scroll_data_provider.h"
#include "sdk/monitoring/log/monitor_logger.h"
#include "sdk/monitoring/monitoring_controller.h"
#include "sdk/monitoring/opening/debug_gestures.h"
#include "sdk/session/analytics/analytics_state.h"
#include "sdk/session/analytics/qv_analytics_generated.h"
#include "sdk/session/analytics/qv_traits.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre;

// --- secret gestures

struct Gestures : testing::Test {
  World world;
  Input& input = world.Use<Input>();
  MobileDebugGesture gesture{world, {GestureType::SwipeUp, GestureType::SwipeLeft}};
  int opened = 0;

  void Frames(double seconds) {
    for (double past = 0; past < seconds; past += 0.05) {
      world.Step(0.05);
      opened += gesture.Check();
    }
  }
  void Swipe(Vec2 way, double rest = 0) {
    input.TouchDown(0, {300, 300});
    input.TouchMove(0, Vec2{300, 300} + way);
    Frames(0.2 + rest);
    input.TouchUp(0, Vec2{300, 300} + way);
    Frames(0.2);
  }
};

TEST_F(Gestures, AreCompleteAfterTheRightSwipesInTheirOrder) {
  Swipe({0, 80});
  Swipe({80, 0});  // does not begin them anew
  EXPECT_EQ(opened, 0);
  Swipe({-80, 10});
  EXPECT_EQ(opened, 1);
  Swipe({-80, 0});
  Swipe({0, 80});
  EXPECT_EQ(opened, 1);
  Swipe({-80, 0});
  EXPECT_EQ(opened, 2);
}

TEST_F(Gestures, DoNotCountWhenTheyAreShortOrSlow) {
  Swipe({0, 80});
  Swipe({-5, 0});
  Swipe({-80, 0}, 1.1);
  EXPECT_EQ(opened, 0);
  Frames(3);
  Swipe({-80, 0});
  EXPECT_EQ(opened, 0);
}

TEST_F(Gestures, OfNoSwipesAreNeverComplete) {
  MobileDebugGesture none(world, {});
  EXPECT_FALSE(none.Check());
}

TEST_F(Gestures, CanBeQuickTaps) {
  TapGestureDetector twice(world, 1, 2);
  std::vector<bool> seen;
  for (const double pause : {0.1, 0.1, 0.6}) {
    input.TouchDown(0, {300, 300});
    Frames(0.05);
    seen.push_back(twice.Read());
    input.TouchUp(0, {300, 300});
    Frames(0.1 + pause);
  }
  EXPECT_THAT(seen, ElementsAre(false, true, false));
}

TEST_F(Gestures, CanBeKeysThatAreHeldTogether) {
  StandaloneDebugGesture chord(world, {Key::Tab, Key::Home});
  auto& keys = world.Use<HeldKeys>();
  keys.Set(Key::Tab, true);
  EXPECT_FALSE(chord.Check());
  keys.Set(Key::Home, true);
  EXPECT_TRUE(chord.Check());
  EXPECT_FALSE(chord.Check());
  keys.Set(Key::Home, false);
  EXPECT_FALSE(chord.Check());
}

// --- long lists

struct Leaf : DataContainer {
  explicit Leaf(float height) : height(height) {}
  float GetHeight() const override { return height; }
  BaseISPoolItem& CreateScrollDataItem(SceneObjectsPool&) override { throw std::logic_error("not shown"); }
  const float height;
};

struct Node : BaseTreeDataContainer {
  explicit Node(int depth) : depth(depth) {}
  float GetHeight() const override { return 10; }
  BaseISPoolItem& CreateScrollDataItem(SceneObjectsPool&) override { throw std::logic_error("not shown"); }
  std::vector<std::shared_ptr<DataContainer>> AddChildren() override {
    if (depth == 0) return {};
    return {std::make_shared<Node>(depth - 1), std::make_shared<Leaf>(30)};
  }
  const int depth;
};

TEST(LongList, FindsTheEntryAtAPlace) {
  BaseInfiniteScrollDataProvider list;
  EXPECT_EQ(list.GetTotalHeight(), 0);
  for (const float height : {10, 20, 30}) list.Add(std::make_shared<Leaf>(height));
  EXPECT_EQ(list.GetTotalHeight(), 60);
  std::vector<int> found;
  for (const float top : {-5, 0, 9, 10, 29, 30, 1000}) found.push_back(list.GetLastIndexFromSize(top));
  EXPECT_THAT(found, ElementsAre(0, 0, 0, 1, 1, 2, 2));
}

TEST(LongList, HidesAllThatIsOpenBelowAClosedNode) {
  BaseInfiniteScrollDataProvider list;
  const auto top = std::make_shared<Node>(2);
  list.Add(top);
  list.Add(std::make_shared<Leaf>(100));
  top->OnTreeNodeClick(true);
  const auto inner = std::static_pointer_cast<Node>(list.FindNodeByIndex(1));
  inner->OnTreeNodeClick(true);
  EXPECT_EQ(inner->Shift, list.ItemConfigData.ChildShift);
  EXPECT_EQ(list.Items().size(), 6u);
  EXPECT_EQ(list.GetTop(5), 10 + 10 + 10 + 30 + 30);

  top->OnTreeNodeClick(false);
  EXPECT_EQ(list.Items().size(), 2u);
  EXPECT_EQ(list.FindNodeByIndex(1)->GetHeight(), 100);
  EXPECT_EQ(inner->Index, DataContainer::NotInList);
}

// --- the log

struct KeptLog : testing::Test {
  TestDevice phone;
  MonitorLogger* logger = nullptr;

  void SetUp() override {
    log::SetPrinting(false);
    phone.Start();
    logger = &phone.Use().Get<MonitorLogger>();
    logger->SetFilters({true, true, true, ""});
    logger->Start();
  }
  void TearDown() override { log::SetPrinting(true); }

  std::vector<std::string> Filtered() {
    phone.Step();
    std::vector<std::string> texts;
    for (const MonitorLog& line : logger->GetFilteredLogs()) texts.push_back(line.Condition);
    return texts;
  }
};

TEST_F(KeptLog, TakesLinesOfAllThreadsInTheNextFrame) {
  log::Info("here");
  std::thread([] { log::Error("there"); }).join();
  EXPECT_TRUE(logger->AllLogs().empty());
  EXPECT_THAT(Filtered(), ElementsAre("here", "there"));
  logger->Stop();
  log::Info("unheard");
  EXPECT_EQ(Filtered().size(), 2u);
}

TEST_F(KeptLog, IsFilteredByKindAndText) {
  log::Info("a café");
  log::Warning("a CAFÉ");
  log::Error("an error");
  log::Exception(std::runtime_error("café"));
  phone.Step();
  logger->SetFilters({false, true, true, ""});
  EXPECT_THAT(Filtered(), ElementsAre("a CAFÉ", "an error"));
  logger->SetFilters({true, true, true, "Café"});
  EXPECT_EQ(Filtered().size(), 3u);
  logger->SetFilters({true, true, true, "  "});
  EXPECT_EQ(Filtered().size(), 4u);
}

TEST_F(KeptLog, LetsGoOfTheOldest) {
  int removed = 0;
  const Subscription counting = logger->RemovedFirst.On([&] { ++removed; });
  for (size_t i = 0; i < MonitorLogger::MAX_LOGS_COUNT; ++i) log::Info("line");
  phone.Step();
  log::Info("last");
  phone.Step();
  EXPECT_EQ(removed, 1);
  EXPECT_EQ(logger->AllLogs().size(), MonitorLogger::MAX_LOGS_COUNT);
  logger->Clear();
  log::Info("next");
  phone.Step();
  EXPECT_EQ(logger->AllLogs().front().Id, 1001);
}

TEST_F(KeptLog, SurvivesAListenerThatLogs) {
  const Subscription talking = logger->Logged.On([](const MonitorLog&) { log::Info("echo"); });
  log::Info("call");
  EXPECT_EQ(Filtered().size(), 1u);
  EXPECT_EQ(Filtered().size(), 2u);
}

// --- switches

TEST(Monitoring, NeedsTheSettingsAndTheGamesWord) {
  TestDevice phone;
  phone.device.store->SetInt("ENABLE_LOGGING_ON_START", 1);
  phone.Start();
  QVMonitoring::AllowMonitoring();
  EXPECT_FALSE(QVMonitoring::IsMonitoringWindowAllowed());
  EXPECT_FALSE(QVMonitoring::IsLoggingEnabled());

  phone.Kill();
  phone.setup.monitoringPasswordHash = "abc";
  phone.Start();
  std::vector<bool> heard;
  const Subscription hearing = QVMonitoring::OnMonitoringEnabledChanged().On([&](bool on) { heard.push_back(on); });
  EXPECT_FALSE(QVMonitoring::IsMonitoringWindowAllowed());
  QVMonitoring::AllowMonitoring();
  EXPECT_TRUE(QVMonitoring::IsMonitoringWindowAllowed());
  QVMonitoring::DisallowMonitoring();
  EXPECT_THAT(heard, ElementsAre(true, false));
  EXPECT_TRUE(phone.Use().Get<MonitorLogger>().IsRunning());
  EXPECT_EQ(phone.Use().Settings().Debug.MonitoringProdPasswordHash, "abc");
  MeasureController::IsMeasureEnabled = false;
}

TEST(Monitoring, ReadsTheSdk) {
  TestDevice phone;
  phone.setup.config = OfflineSdk(Json::Parse(R"({"lives": {"max": 5, "minutes": 30}, "name": "x"})")).config;
  phone.Start();
  const auto& tree = phone.Use().configController->CurrentConfig();
  std::vector<std::string> paths;
  for (const auto& [path, value] : QVMonitoring::GetConfigValues(tree)) paths.push_back(path);
  EXPECT_THAT(paths, testing::UnorderedElementsAre("lives.max", "lives.minutes", "name"));
  const auto lives = QVMonitoring::GetConfigValue(tree, "lives.max");
  EXPECT_TRUE(lives.Config);
  EXPECT_FALSE(lives.Experiment || lives.Mutation);
  EXPECT_FALSE(QVMonitoring::GetEventValue(1, "x"));
  EXPECT_TRUE(QVMonitoring::GetAllEventValues(1).Empty());
  EXPECT_TRUE(QVMonitoring::GetAllTraits().Contains("Progress.MissionsCompleted"));
  EXPECT_TRUE(QVMonitoring::IsUsingReliableTime());
  EXPECT_FALSE(QVMonitoring::IsPossibleToUseNotReliableTime());
  for (int i = 0; i < 150; ++i) QVAnalyticsGenerated::SubmitChest({});  // they take more than one file
  phone.Wait(1);
  EXPECT_GT(QVMonitoring::GetAnalyticsEventsQueue().size(), 150u);  // with the installation, all wait for a server
}

}  // namespace
}  // namespace lumora
