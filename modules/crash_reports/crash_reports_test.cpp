#include <gmock/gmock.h>

#include "base/zembla_logger.h"
#include "engine/device/crash_reports.h"
#include "modules/crash_reports/firebase_initialization_manager.h"
#include "modules/crash_reports/firebase_log_manager.h"
#include "modules/testing.h"

namespace lumora {

ModuleLibrary CrashReportsModule();

namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;

class ErrorsOfTheGame : public testing::Test {
 protected:
  // Is ready when the test says so.
  struct Service : CrashReports {
    void Start(World&, std::function<void(bool)> done) override { answer = std::move(done); }
    void SetKey(std::string_view name, std::string_view text) override { keys.emplace_back(name).append(text); }
    void Log(std::string_view line) override { lines.emplace_back(line); }
    void Report(std::string_view error) override { reports.emplace_back(error); }
    std::function<void(bool)> answer;
    std::vector<std::string> keys, lines, reports;
  };

  ErrorsOfTheGame() { Device::Current().crashReports = service; }
  // What the step of start-up does.
  void Begin() {
    game.project.Get<FirebaseInitializationManager>()->StartInitialization();
    game.project.Get<FirebaseLogManager>()->Initialize();
  }

  const std::shared_ptr<Service> service = std::make_shared<Service>();
  TestProject game{{CrashReportsModule()}};
};

TEST_F(ErrorsOfTheGame, WaitForTheServiceInOrder) {
  ZemblaLogger::LogError("before {0}", {"all"});
  Begin();
  log::Exception(std::runtime_error("while it starts"));
  EXPECT_THAT(service->reports, IsEmpty());
  service->answer(true);
  ZemblaLogger::LogWarning("harmless");
  log::Error("");
  EXPECT_THAT(service->reports,
              ElementsAre("before {0}", "std.runtime_error: while it starts", " HandleLog() empty log String"));
  EXPECT_THAT(service->lines, ElementsAre(AllOf(HasSubstr("TestBody()"), EndsWith("\nbefore all")),
                                          EndsWith("\nstd.runtime_error: while it starts"),
                                          EndsWith("\n HandleLog() empty log String")));
}

TEST_F(ErrorsOfTheGame, AreNeverReportedWithoutTheService) {
  Begin();
  service->answer(false);
  for (int i = 0; i < 1000; ++i) log::Error("in vain");
  game.Steps(2);
  EXPECT_THAT(service->reports, IsEmpty());
  EXPECT_THAT(service->keys, IsEmpty());
}

TEST_F(ErrorsOfTheGame, AreNotReportedTwice) {
  Begin();
  service->answer(true);
  Begin();
  EXPECT_THAT(service->reports, ElementsAre("Firebase initialization has already started",
                                            "Firebase logging initialization has already started"));
}

TEST_F(ErrorsOfTheGame, CarryNoIdWhileThePlayerHasNone) {
  InitSdk();
  QVApi::Login({});
  Begin();
  service->answer(true);
  game.Steps(5);
  EXPECT_TRUE(QVApi::IsLogin());
  EXPECT_THAT(service->keys, IsEmpty());
}

}  // namespace
}  // namespace lumora
