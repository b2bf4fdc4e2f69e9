/*
 * These tests drive KeptNotifications with a clock they set by hand and a real file in a temporary
 * folder. Adding to now lets time pass, and Restart stands for closing and reopening the game.
 * What is shown afterwards tells both what was saved and what has come due.
 */
#include "engine/device/notification_service.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include "base/files.h"
#include "base/log.h"
#include "base/time_zone.h"
#include "engine/device/device.h"

namespace lumora {
namespace {

using namespace std::chrono_literals;
using ::testing::ElementsAre;
using ::testing::IsEmpty;

struct SystemNotifications : ::testing::Test {
  SystemNotifications() {
    log::SetPrinting(false);
    // The clock reads the member at each call, so a test moves time by changing now. It also ties
    // the global device to this fixture, which is why the destructor replaces the device.
    Device::Current().utcNow = [this] { return now; };
  }
  ~SystemNotifications() override {
    log::SetPrinting(true);
    // The service may write its file as it goes, so it has to go before the folder is removed.
    service.reset();
    Device::Current() = Device();
    std::filesystem::remove_all(folder);
  }
  int Post(const std::string& text, TimeSpan delay) {
    // The clock runs in UTC but the fire time is given as local time, so each post also tries the
    // conversion.
    return service->Post({.text = text, .fireTime = now.ToLocal() + delay}, "chests");
  }
  std::vector<std::string> Shown() {
    std::vector<std::string> texts;
    for (const PostedNotification& posted : service->Shown()) texts.push_back(posted.notification.text);
    return texts;
  }
  void Restart() {
    // The old service saves as it is destroyed, and the new one reads what it left.
    service.reset();
    service.emplace(folder / "notifications.json");
  }

  // This stands before the service, whose initializer needs the path.
  const std::filesystem::path folder =
      std::filesystem::path(::testing::TempDir()) / ("lumora_notifications_test" + std::to_string(getpid()));
  DateTime now = DateTime(2026, 3, 4, 9).As(DateTime::Kind::Utc);
  std::optional<KeptNotifications> service{folder / "notifications.json"};
};

TEST_F(SystemNotifications, WaitForTheirTimeAlsoWhileTheGameIsClosed) {
  service->AddChannel({.id = "chests", .importance = 3});
  Post("late", 3h);
  Post("early", 1h);
  service->Cancel(Post("taken back", 1h));
  now = now + 2h;
  Restart();
  // Two hours have passed: "early" was due after one, "late" is due after three.
  EXPECT_THAT(Shown(), ElementsAre("early"));
  EXPECT_EQ(service->FindChannel("chests")->importance, 3);
  EXPECT_FALSE(service->FindChannel("pets"));

  // This takes "late" away, so it stays absent at four hours, when it would have been due.
  service->CancelWaiting();
  now = now + 2h;
  EXPECT_THAT(Shown(), ElementsAre("early"));
  service->ClearShown();
  Restart();
  EXPECT_THAT(Shown(), IsEmpty());
}

TEST_F(SystemNotifications, TellWhichOneThePlayerHasTapped) {
  const int id = Post("ready", 1h);
  EXPECT_FALSE(service->Tap(id)) << "it is not shown yet";
  EXPECT_EQ(service->OpenedBy(), std::nullopt);
  // The clock now stands exactly at the fire time, which is enough.
  now = now + 1h;
  EXPECT_TRUE(service->Tap(id));
  EXPECT_EQ(service->OpenedBy(), id);
  service->ClearShown();
  EXPECT_EQ(service->OpenedBy(), std::nullopt);
}

TEST_F(SystemNotifications, KeepTheirMomentWhenThePlayerTravels) {
  const int id = Post("ready", 1h);
  // The local time zone changes after the post. A fire time kept as local time would now mean
  // another moment.
  const TimeZone japan("<+09>-9");
  EXPECT_FALSE(service->Tap(id));
  now = now + 1h;
  EXPECT_TRUE(service->Tap(id));
}

TEST_F(SystemNotifications, AreWrittenAtTheEndWhenTheDiskRefusedBefore) {
  const std::filesystem::path blocker = folder / "notifications.json.new";
  // A folder takes the name that the save needs for its new file, so the write fails.
  std::filesystem::create_directories(blocker);
  Post("ready", 0s);
  service->Save();
  std::filesystem::remove(blocker);
  // The disk would accept it now, but nothing has changed since the refusal, so no write is tried.
  service->Save();
  EXPECT_FALSE(std::filesystem::exists(folder / "notifications.json")) << "it is not asked in each frame";
  // Destroying the old service makes the last try, which succeeds.
  Restart();
  EXPECT_THAT(Shown(), ElementsAre("ready"));
}

TEST_F(SystemNotifications, ABrokenFileIsKeptAside) {
  WriteFile(folder / "notifications.json", "{\"notifications\": [");
  Restart();
  // After the broken file the service starts empty and must still be able to save.
  Post("ready", 0s);
  Restart();
  EXPECT_THAT(Shown(), ElementsAre("ready"));
  EXPECT_EQ(ReadFile(folder / "notifications.json.broken"), "{\"notifications\": [");
}

}  // namespace
}  // namespace lumora
