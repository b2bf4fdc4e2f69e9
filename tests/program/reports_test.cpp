#include "backend/local/local_backend.h"
#include "base/files.h"
#include "base/zembla_logger.h"
#include "engine/device/crash_reports.h"
#include "game/testing.h"
#include "sdk/core/logging/qv_debug.h"
#include "tests/players/story_player.h"

// What the game tells others while it is played: its makers of errors, the server of notifications.
namespace lumora {
namespace {

using testing::AllOf;
using testing::HasSubstr;

class ReportsOfPlay : public GameTest {
 protected:
  ReportsOfPlay() {
    Device::Current().crashReports = std::make_shared<CrashReportFiles>(Device::Current().persistentData / "reports");
    serverAddress = server.Address();
  }
  void Arrive() {
    settling = game->world.On(Phase::Input, [this] { game->Sdk().Settle(); });
    player = std::make_unique<Player>(*game);
    StoryPlayer(*player, game->world).Arrive();
  }
  void LookIntoLevel() {
    player->Tap("Level 1");
    player->Play(Player::Skill::Attentive, 1);
    player->Tap("Leave");
    player->Tap("Leave");
    player->SeeScene("Region01Scene");
    player->Wait(1);
  }
  std::vector<std::string> Reports() const {
    std::vector<std::filesystem::path> paths;
    for (const auto& file : std::filesystem::directory_iterator(Device::Current().persistentData / "reports"))
      paths.push_back(file.path());
    std::ranges::sort(paths);
    std::vector<std::string> texts;
    for (const auto& path : paths) texts.push_back(*ReadFile(path));
    return texts;
  }
  int Registered(const std::string& title) const {
    return std::ranges::count_if(server.Calls("register"), [&](const LocalBackend::Call& call) {
      return call.status == 200 && call.body.find(title) != call.body.npos;
    });
  }

  LocalBackend server{{}};
  Subscription settling;
  std::unique_ptr<Player> player;
};

TEST_F(ReportsOfPlay, TellOfErrorsOfTheGameAndTheSdkAlsoFromBeforeTheService) {
  Launch();
  ZemblaLogger::LogError("No chest {0}", {"of wood"});
  Arrive();
  QVDebug::Store.LogError("No package {0}", {"of gold"});
  QVDebug::Store.LogAndSendToFirebase("The store is slow");
  const std::string id = "KPlatformId: " + server.Players().at(0).Text();
  EXPECT_THAT(Reports(), testing::ElementsAre(AllOf(HasSubstr(id), HasSubstr("\n\nNo chest {0}\n"),
                                                    HasSubstr("TestBody()"), HasSubstr("of wood")),
                                              AllOf(HasSubstr(id), HasSubstr("\n\n[QV] No package {0}\n"),
                                                    HasSubstr("TestBody()"), HasSubstr("arg 0: \"of gold\"")),
                                              AllOf(HasSubstr(id), HasSubstr("\n\n[QV] The store is slow\n"))));
  ExpectError("No chest");
  ExpectError("No package");
}

TEST_F(ReportsOfPlay, TheServerRemindsOfLivesAndBonuses) {
  Launch();
  Arrive();
  LookIntoLevel();
  EXPECT_EQ(Registered("All lives restored!"), 1);
  LookIntoLevel();  // the second life takes longer
  EXPECT_EQ(Registered("All lives restored!"), 2);
  EXPECT_EQ(server.Calls("NotificationService/cancel").size(), 1u);

  player->Tap("TimeBonusdaily");
  player->Tap("Collect");
  player->Tap("Ok");
  player->Wait(1);
  EXPECT_EQ(Registered("Time bonus daily is waiting for you!"), 1);
}

TEST_F(ReportsOfPlay, WithoutTheServerTheseRemindersAreNoErrors) {
  for (int run = 0; run < 2; ++run) {
    Launch();
    Arrive();
    LookIntoLevel();
    game->Quit();
    game.reset();
    server.GoDown();
  }
}

}  // namespace
}  // namespace lumora
