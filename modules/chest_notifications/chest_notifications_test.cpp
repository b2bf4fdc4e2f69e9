/*
 * Checks the chest reminders by what stays pending in a fake notification scheduler. The fixture
 * starts a test project with the notification module, puts fakes for chests, profile and scheduler
 * into its container and lets the device read its clock from a field. A test then moves that
 * clock, changes the slots, fires signals or switches the focus, and compares the pending texts
 * and the permission prompts collected since the last look. Starting the manager a second time
 * stands for the next launch.
 */
#include <gmock/gmock.h>

#include "base/text.h"
#include "engine/device/device.h"
#include "framework/contracts/notifications.h"
#include "framework/contracts/rewards.h"
#include "modules/chest_notifications/chest_notifications_scheduler.h"
#include "modules/chests/testing.h"
#include "modules/local_notifications/off_device.h"
#include "modules/testing.h"

namespace lumora {

// Declared outside the unnamed namespace below: inside it, this would name another function, local
// to this file.
ModuleLibrary ChestNotificationsModule();

namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

// One chest sits in slot 0 and slot 1 is empty. The order of the members matters: the fake
// scheduler is built from the profile, and the reference to the chest from the list of slots.
class ChestReminders : public testing::Test {
 protected:
  // The offsets are in seconds: 300 is five minutes after the chest is ready, 36000 is 10:00
  // counted from midnight, and 90 is a minute and a half after the app has lost the focus.
  explicit ChestReminders(const char* config = R"({"local_notifications_module_config": {"chests_notifications": {
      "chest_claimable": {"seconds_from_now_offset": {"nlo": 300}, "body": "{0} is ready"},
      "chest_claimable_morning": {"seconds_from_midnight": {"nlo": 36000}, "body": "{0} waits"},
      "chest_app_background": {"seconds_after_backgrounding": {"nlo": 90}, "body": "Start {0}"}}}})") {
    game.emplace(ModuleLibraries{ChestNotificationsModule()}, std::vector<ZipFile>(), Json::Parse(config));
    Device::Current().store = std::make_shared<KeyValueStore>();
    // Reads the field at each call, so that a test moves time by assigning to it.
    Device::Current().utcNow = [this] { return now.ToUtc(); };
    InitSdk();
    chests->slots.push_back(nullptr);
    game->project.Rebind<IChestsManager>().Instance(chests);
    game->project.Rebind<ILocalNotificationsScheduler>().Instance(reminders);
    game->project.Rebind<IPlayerProfileManager>().Instance(profile);
    prompts = game->project.Get<SignalBus>()->On<ShowLocalNotificationSoftPromptSignal>([this](auto& signal) {
      // Prompts are appended without a separator, so one too many also spoils the comparison.
      asked += signal.PopupId + ' ' +
               std::string(EnumNames<LocalNotificationsRequestPromptSource>[int(signal.PromptSource)]);
    });
  }
  void Begin() { game->project.Get<IChestsLocalNotificationSchedulerManager>()->Initialize(); }
  // As "day hour:minute text".
  std::vector<std::string> Pending() {
    // Kept in the order in which the fake lists them, on which the tests rely when they look at
    // the first or the last.
    std::vector<std::string> texts;
    for (const auto& [id, pending] : reminders->GetPendingNotifications())
      texts.push_back(pending->NotificationBase->DeliveryTime->Text("dd HH:mm ") + pending->NotificationBase->Body);
    return texts;
  }
  // Empties the record, so that each call tells only of prompts since the one before.
  std::string Asked() { return std::exchange(asked, ""); }

  DateTime now = DateTime(2026, 3, 4, 9).As(DateTime::Kind::Local);
  const std::shared_ptr<KnownChests> chests = std::make_shared<KnownChests>();
  const std::shared_ptr<KeptProfile> profile = std::make_shared<KeptProfile>();
  const std::shared_ptr<FakeLocalNotificationScheduler> reminders =
      std::make_shared<FakeLocalNotificationScheduler>(profile);
  KnownChest& chest = *chests->slots.emplace_back(std::make_shared<KnownChest>());
  std::optional<TestProject> game;
  Subscription prompts;
  std::string asked;
};

TEST_F(ChestReminders, ComeWhenAChestIsReadyAndOnTheMorningBehindIt) {
  Begin();
  EXPECT_THAT(Pending(), ElementsAre("04 11:05 Bronze chest is ready", "05 10:00 Bronze chest waits"));
  // At 07:00 the same two hours end at 09:00. The refused permission leaves the old times alone;
  // the granted one plans anew, and 10:00 of the same day now lies behind the opening.
  now = now - 2h;
  game->Fire(LocalNotificationsPermissionsChangedSignal{{false}});
  EXPECT_EQ(Pending().front(), "04 11:05 Bronze chest is ready");
  game->Fire(LocalNotificationsPermissionsChangedSignal{{true}});
  EXPECT_THAT(Pending(), ElementsAre("04 09:05 Bronze chest is ready", "04 10:00 Bronze chest waits"));

  const auto opening = std::make_shared<ChestOpeningFlowEntity>();
  opening->SetChest("bronze", chest.id);
  game->Fire(StartChestOpeningFlowSignal{opening, nullptr, "bronze"});
  EXPECT_THAT(Pending(), IsEmpty());
  EXPECT_TRUE(profile->GetOrEmpty<ChestLocalNotificationPlayerProfile>()->ChestsClaimableNotifications.Empty());
}

// From 22:00, eleven and a half hours and the five minutes of the offset would end at 09:35, but
// the clocks skip an hour that night, which makes it 10:35. As 10:00 has then passed, the second
// reminder moves to the next day.
TEST_F(ChestReminders, CountRealHoursInANightWhenTheClocksChange) {
  const TimeZone berlin("Europe/Berlin");
  now = DateTime(2026, 3, 28, 22).As(DateTime::Kind::Local);
  chest.remaining = 11h + 30min;
  Begin();
  EXPECT_THAT(Pending(), ElementsAre("29 10:35 Bronze chest is ready", "30 10:00 Bronze chest waits"));
}

TEST_F(ChestReminders, AreTakenBackWhenTheChestWasOpenedOnAnotherDevice) {
  Begin();
  EXPECT_EQ(Pending().size(), 2u);
  chests->slots[0] = nullptr;
  Begin();  // the next start
  EXPECT_THAT(Pending(), IsEmpty());
}

TEST_F(ChestReminders, ComeWhileThePlayerIsAwayFromAChestThatWaitsToBeStarted) {
  Begin();
  const size_t others = Pending().size();
  game->world.SetFocus(false);
  EXPECT_EQ(Pending().size(), others);
  game->world.SetFocus(true);
  chests->slots[1] = std::make_shared<KnownChest>();
  chests->slots[1]->state = ChestStateEnum::Available;
  for (int absence = 0; absence < 2; ++absence) {
    game->world.SetFocus(false);
    // Ninety seconds after 09:00 is 09:01:30, of which the text shows no seconds. The placeholder
    // stays as it is in this reminder.
    EXPECT_EQ(Pending().back(), "04 09:01 Start {0}");
    game->world.SetFocus(true);
    EXPECT_EQ(Pending().size(), others);
  }
  game->world.SetFocus(false);
  Begin();  // the next start
  EXPECT_EQ(Pending().size(), others);
}

TEST_F(ChestReminders, AreAskedForWhenAChestIsStartedOrWhenABoughtOneHasBeenOpened) {
  game->Fire(OnChestUnlockWaitStarted{0, chest.id});
  EXPECT_EQ(Asked(), "ChestPrompt StartTimedUnlock");
  EXPECT_EQ(Pending().size(), 2u);
  game->Fire(OnChestUnlockedByCurrency{0, chest.id});
  EXPECT_EQ(Asked(), "");
  // Paying for a chest asks nothing yet. The prompt waits for the end of the opening, and a second
  // end without a new purchase brings none.
  for (const char* prompt : {"ChestPrompt AfterChestPEF", ""}) {
    game->Fire(OnChestOpeningFlowFinished{});
    EXPECT_EQ(Asked(), prompt);
  }
}

// The first reminder has no body here, while the one for the morning is complete.
struct BrokenChestReminders : ChestReminders {
  BrokenChestReminders()
      : ChestReminders(R"({"local_notifications_module_config": {"chests_notifications": {
            "chest_claimable": {"seconds_from_now_offset": {"nlo": 300}},
            "chest_claimable_morning": {"seconds_from_midnight": {"nlo": 36000}, "body": "{0} waits"}}}})") {}
};

TEST_F(BrokenChestReminders, LeaveTheOthersAlone) {
  Begin();
  EXPECT_THAT(Pending(), ElementsAre("05 10:00 Bronze chest waits"));
  EXPECT_EQ(game->errors.size(), 2u);  // its text is missing, and so it cannot be scheduled
}

}  // namespace
}  // namespace lumora
