// The console's window with its log, times and switches, as it is shipped.
#include <gmock/gmock.h>

#include <thread>

#include "base/log.h"
#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/draw/drawing.h"
#include "engine/widgets/scroll_view.h"
#include "sdk/core/util/hashing.h"
#include "sdk/monitoring/log/logger_tab.h"
#include "sdk/monitoring/monitoring_classes.h"
#include "sdk/monitoring/monitoring_controller.h"
#include "sdk/monitoring/tabs/benchmark_tab.h"
#include "sdk/monitoring/tabs/debug_tab.h"
#include "sdk/monitoring/window/monitoring_display.h"
#include "sdk/monitoring/window/monitoring_login.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre, testing::HasSubstr;
using Mode = MonitoringDisplay::MonitoringMode;

struct ConsoleWindow : testing::Test {
  TestDevice phone;

  void SetUp() override {
    log::SetPrinting(false);
    // Set before Start, so that the device comes up with this hash.
    phone.setup.monitoringPasswordHash = SHA256Digest::Get("bob");
    Start();
  }
  void TearDown() override {
    // This flag is static, so a test that turned measuring on would otherwise leave it on for the
    // next one.
    MeasureController::IsMeasureEnabled = false;
    log::SetPrinting(true);
  }
  void Start() {
    // Kill comes first so that a test can also call this in its middle, as a restart of the app;
    // what the device remembers stays, such as that the password was given.
    phone.Kill();
    phone.Start();
    QVMonitoring::AllowMonitoring();
  }
  void LoadContent() {
    Assets& assets = phone.GetWorld().Use<Assets>();
    AddEngineContent(assets);
    AddMonitoringClasses(assets.classes);
    ASSERT_TRUE(OpenContent(phone.GetWorld(), Device::FindShippedFiles()));
  }
  template <class Thing>
  Thing* The() {
    return phone.GetWorld().First<Thing>();
  }
  template <class Tab>
  Tab& Show(Mode mode) {
    // Only the first call makes the window, and without asking for the password; a later one just
    // switches the tab. The Step below gives the new tab a frame before the test looks at it.
    if (!The<MonitoringDisplay>()) {
      LoadContent();
      phone.Use().Get<MonitoringController>().ShowMonitoringDisplayWindow();
    }
    The<MonitoringDisplay>()->SetCurrentMode(mode);
    phone.Step();
    return *The<Tab>();
  }
};

TEST_F(ConsoleWindow, AsksForThePasswordUntilItIsStopped) {
  LoadContent();
  QVMonitoring::OpenMonitoringWindow();
  The<MonitoringLogin>()->PasswordInput->SetText("Bob");
  The<MonitoringLogin>()->Login();
  EXPECT_EQ(The<MonitoringLogin>()->OutText->text, "Invalid password!");
  EXPECT_FALSE(QVMonitoring::IsMonitoringWindowOpened());
  QVMonitoring::OpenMonitoringWindow();  // somebody swipes again
  The<MonitoringLogin>()->PasswordInput->SetText("bob");
  The<MonitoringLogin>()->Login();
  phone.Step();
  EXPECT_TRUE(QVMonitoring::IsMonitoringWindowOpened());
  // Had the second opening put another login beside the first, one of them would still be found
  // here.
  EXPECT_FALSE(The<MonitoringLogin>());
  EXPECT_TRUE(QVMonitoring::IsLoggingEnabled() && QVMonitoring::IsMeasureEnabled());

  Start();
  LoadContent();
  EXPECT_FALSE(QVMonitoring::IsMonitoringWindowOpened());
  QVMonitoring::OpenMonitoringWindow();
  EXPECT_TRUE(QVMonitoring::IsMonitoringWindowOpened());
  The<MonitoringDisplay>()->StopMonitoring();
  EXPECT_FALSE(QVMonitoring::IsMonitoringWindowOpened());
  EXPECT_FALSE(QVMonitoring::IsLoggingEnabled() || QVMonitoring::IsMeasureEnabled());
  QVMonitoring::OpenMonitoringWindow();
  EXPECT_TRUE(The<MonitoringLogin>());
}

TEST_F(ConsoleWindow, StaysClosedWithoutItsTemplates) {
  std::vector<std::string> errors;
  const Subscription listening = log::OnMainThread([&](const log::Line& line) { errors.push_back(line.text); });
  // Nobody has logged in, so this looks for the login's template; the next line goes straight to
  // the display's. Hence the order of the two errors.
  QVMonitoring::OpenMonitoringWindow();
  phone.Use().Get<MonitoringController>().ShowMonitoringDisplayWindow();
  EXPECT_THAT(errors, ElementsAre(HasSubstr("Can't find monitoring login template!"),
                                  HasSubstr("Can't find monitoring display template!")));
  EXPECT_FALSE(QVMonitoring::IsMonitoringWindowOpened());
}

TEST_F(ConsoleWindow, ShowsNothingBeforeTheSdkIsReady) {
  Show<BenchmarkTab>(Mode::Benchmarks);
  MonitoringDisplay& display = *The<MonitoringDisplay>();
  display.Close();
  // Opened again with the flag down, the window meets CheckInitConditions: it shows the warning
  // and returns before any tab is opened.
  phone.Use().isInitialized = false;
  display.Open();
  EXPECT_TRUE(display.warningText->IsActive());
  EXPECT_FALSE(The<BenchmarkTab>());
  phone.Use().isInitialized = true;
  display.Refresh();
  EXPECT_FALSE(display.warningText->IsActive());
  EXPECT_TRUE(The<BenchmarkTab>());
  // The modes go from Flows = 6 to Settings = 10, so 8 belongs to no page.
  EXPECT_THROW(display.SetCurrentMode(Mode{8}), std::out_of_range);
}

TEST_F(ConsoleWindow, FollowsTheLogOnlyWhileItsEndShows) {
  QVMonitoring::AllowLoggingOnStart();
  LoggerTab& tab = Show<LoggerTab>(Mode::Logger);
  const auto log = [&](int count) {
    for (int i = 0; i < count; ++i) log::Info("line <b>" + std::to_string(i) + "</b>");
    phone.Step();
  };
  const auto top = [&] { return tab.scrollView->Owner().Get<ScrollView>()->content->GetPlace().position.y; };
  const auto lowest = [&] {
    // The highest index among the rows at hand tells how far down the log is scrolled; -1 means
    // that there are no rows.
    int index = -1;
    for (const auto& row : tab.scrollView->ScrollItems()) index = std::max(index, row->Model->Index);
    return index;
  };
  log(100);
  EXPECT_EQ(lowest(), 99);
  log(1);
  EXPECT_EQ(lowest(), 100);
  const auto& row = static_cast<LogTextItem&>(*tab.scrollView->ScrollItems()[0]);
  EXPECT_THAT(row.text->text, HasSubstr("</b>"));
  EXPECT_EQ(row.text->Letters().size(), row.text->text.size());  // no tag was taken for one

  tab.scrollView->ScrollBy(-3000);
  phone.Step();
  const float place = top();
  // The view is away from the end now, so 50 new lines must not move what is being read.
  log(50);
  EXPECT_EQ(top(), place);
  // So far 100 + 1 + 50 = 151 lines were logged, so this brings the count to ten above
  // MAX_LOGS_COUNT. With rows 104 high, the content has to move by 10 * 104 = 1040 for the same
  // lines to stay in view.
  log(MonitorLogger::MAX_LOGS_COUNT - 151 + 10);  // the ten oldest go
  EXPECT_EQ(top(), place - 10 * 104);

  The<MonitoringDisplay>()->Close();
  EXPECT_FALSE(phone.Use().Get<MonitorLogger>().Logged.HasHandlers());
}

TEST_F(ConsoleWindow, ReadsAndCopiesALine) {
  QVMonitoring::AllowLoggingOnStart();
  LoggerTab& tab = Show<LoggerTab>(Mode::Logger);
  const std::string words(5000, 'x');
  log::Warning(words);
  log::Exception(std::runtime_error("broken"));
  phone.Step();
  // The warning was logged first, so it has index 0; the click selects it for the details and for
  // CopySelectedLog.
  for (const auto& row : tab.scrollView->ScrollItems())
    if (row->Model->Index == 0) static_cast<LogTextItem&>(*row).OnClick();
  const auto& row = static_cast<LogTextItem&>(*tab.scrollView->ScrollItems()[0]);
  EXPECT_TRUE(row.text->text.ends_with("x..."));
  EXPECT_LE(row.text->LineCount(), 2);
  EXPECT_EQ(tab.logDetailsText->text, words + "\n\n");
  // The selected line outlives the clearing and can still be copied.
  tab.ClearLogs();
  tab.CopySelectedLog();
  EXPECT_EQ(phone.device.readClipboard(), "[Warning] " + words + "\n[StackTrace] \n");
  tab.CopyAllLogs();
  EXPECT_THAT(phone.device.readClipboard(), HasSubstr("[Warning]"));  // there is nothing else to copy
}

TEST_F(ConsoleWindow, ShowsWhatManyThreadsLogWhileItOpensAndCloses) {
  QVMonitoring::AllowLoggingOnStart();
  const LoggerTab& tab = Show<LoggerTab>(Mode::Logger);
  MonitorLogger& logger = phone.Use().Get<MonitorLogger>();
  // Declared last and so destroyed first when the test ends: each jthread then asks its thread to
  // stop and joins it, while the device still exists.
  std::vector<std::jthread> threads;
  for (int i = 0; i < 4; ++i)
    threads.emplace_back([](const std::stop_token& end) {
      while (!end.stop_requested()) {
        log::Info("odd");
        log::Warning("even");
        std::this_thread::sleep_for(std::chrono::microseconds(50));
      }
    });
  for (int frame = 0; frame < 60; ++frame) {
    // Frames 0, 3, 6 and so on show the Debug tab, the others the log, so the log's tab closes and
    // opens again while lines keep coming.
    The<MonitoringDisplay>()->SetCurrentMode(frame % 3 ? Mode::Logger : Mode::Debug);
    if (frame % 7 == 0) logger.SetFilters({true, frame % 2 == 0, true, ""});
    // Frame 30 is a Debug frame, so the log is emptied while its tab is closed; at frame 31 the
    // tab must again have as many lines as the logger.
    if (frame == 30) logger.Clear();
    phone.Step();
    if (frame % 3 == 0) continue;
    EXPECT_EQ(tab.scrollView->Provider()->Items().size(), logger.GetFilteredLogs().size());
  }
}

TEST_F(ConsoleWindow, FitsLinesOfTheLogIntoAnotherScreen) {
  QVMonitoring::AllowLoggingOnStart();
  const LoggerTab& tab = Show<LoggerTab>(Mode::Logger);
  log::Info(std::string(150, 'x'));
  const auto shown = [&](Vec2 screen) {
    phone.GetWorld().Use<Drawing>().SetScreenSize(screen);
    phone.Step();
    Text& text = *static_cast<LogTextItem&>(*tab.scrollView->ScrollItems().at(0)).text;
    EXPECT_LE(text.LineCount(), 2);
    return text.text.size();
  };
  EXPECT_EQ(shown({1600, 900}), 150u);
  // On the narrow screen the 150 letters are shortened to keep to two lines. The next call expects
  // them all back, so the row has to fit the whole line anew and not the shortened text.
  EXPECT_LT(shown({540, 1170}), 150u);
  EXPECT_EQ(shown({1600, 900}), 150u);
}

TEST_F(ConsoleWindow, TellsTimesByTheirBudgets) {
  QVMonitoring::AllowMeasuringOnStart();
  const auto measure = [](const char* id, uint64_t budget) {
    QVMonitoring::MeasureStart(id, budget);
    // At least 3 ms, which is over the budget of 1 and far below that of 10'000.
    std::this_thread::sleep_for(std::chrono::milliseconds(3));
    QVMonitoring::MeasureEnd(id);
  };
  measure("Slow", 1);
  measure("Quick", 10'000);
  measure("Often", 0);
  measure("Often", 0);
  const std::string text = Show<BenchmarkTab>(Mode::Benchmarks).GetMeasuresText();
  EXPECT_THAT(text, HasSubstr("<color=#c00515ff>Slow: "));
  EXPECT_THAT(text, HasSubstr("<color=#205000ff>Quick: "));
  // Both times under one id share a line with their count and average; with a budget of 0 no
  // colour tag stands in front.
  EXPECT_THAT(text, HasSubstr("\nOften (2) Avg: "));
}

TEST_F(ConsoleWindow, SwitchesMeasuringAndLogging) {
  DebugTab& tab = Show<DebugTab>(Mode::Debug);
  EXPECT_TRUE(tab.useReliableTimeToggle->IsOn());
  EXPECT_FALSE(tab.useReliableTimeToggle->interactable);
  // The test touches nothing but the toggles, so the checks show that these reach the SDK's own
  // switches.
  tab.enableMeasuresToggle->SetOn(false);
  tab.enableLoggingToggle->SetOn(true);
  EXPECT_FALSE(QVMonitoring::IsMeasureEnabled());
  EXPECT_TRUE(phone.Use().Get<MonitorLogger>().IsRunning());
  tab.enableLoggingToggle->SetOn(false);
  EXPECT_FALSE(phone.Use().Get<MonitorLogger>().IsRunning());
}

}  // namespace
}  // namespace lumora
