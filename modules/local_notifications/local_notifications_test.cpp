/*
 * Runs the module in an offline test project and checks what is scheduled, shown, kept in the
 * profile and signalled. The fixture puts its own notification service, clock, profile, popups and
 * permission querier in place, so a test can move time, take focus away and read the results.
 * Signals are written as words into one string, which shows both which events came and in what
 * order. Start has to run before anything can be scheduled. The prompt tests build on the same
 * fixture and vary the flow or the config they hand to its constructor.
 */
#include <gmock/gmock.h>

#include "modules/local_notifications/off_device.h"
#include "modules/local_notifications/permissions_queriers.h"
#include "modules/local_notifications/soft_prompt.h"
#include "modules/testing.h"
#include "sdk/core/json/json_serializer.h"
#include "sdk/flows/qv_flows.h"
#include "sdk/flows/testing.h"

namespace lumora {

ModuleLibrary LocalNotificationsModule();

namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Status = LocalNotificationsSoftPromptDisplayStatus;
using Source = LocalNotificationsLoginPromptSource;

// A device whose system has a question of its own.
struct AskingQuerier : LocalNotificationsAndroidPermissionsQuerier {
  // Starts as true so that the prompt can be shown; a test sets it to false through the fixture's
  // querier to close that path.
  bool canAsk = true;
  bool CanShowPermissionsPrompt() override { return canAsk; }
};

class LocalNotifications : public testing::Test {
 protected:
  // Derived fixtures pass another flow or config here. This config names no login time limit, so
  // the mapper's five minutes apply in all tests that keep it.
  explicit LocalNotifications(TestFlow flow = TestFlow().Declare("CanShowSoftPrompt", "teb", true).Wait(60).End(),
                              const char* config = R"({"local_notifications_module_config":
                                  {"soft_prompt_display_flow": {"nfl": "FlowID#1:7"}}})") {
    SdkSetup setup = OfflineSdk(Json::Parse(config));
    const auto settings = ShippedSettings();
    // The bundled flows go first, so that the flow shipped on the next line is the one the prompt
    // meets.
    settings->Flows.BundledFlows.clear();
    flow.For(formula_json::Literal(false)).Ship(*settings);
    setup.settings = settings;
    game.emplace(ModuleLibraries{LocalNotificationsModule()}, std::vector<ZipFile>(), setup);
    Device::Current().notifications = std::make_shared<KeptNotifications>();
    // The device reads the fixture's clock at each call, so adding to now moves time for the
    // scheduler at once.
    Device::Current().utcNow = [this] { return now.ToUtc(); };
    InitSdk();
    // The fixture keeps the very objects it binds here. A test can therefore read popups->opened
    // or change querier->canAsk without asking the container.
    game->project.Rebind<IPlayerProfileManager>().Instance(profile);
    game->project.Rebind<IPopupViewManager>().Instance(popups);
    game->project.Bind<IAssetsManagerAsync>().To<NoAssets>();
    game->project.Rebind<ILocalNotificationsPermissionsPlatformQuerier>().Instance(querier);
    const auto signals = game->project.Get<SignalBus>();
    // A login is written without a space at its end, while the answers below end in one, so that
    // several of them in a row read as "granted yes closed".
    logins = signals->On<LocalNotificationLoginSignal>([this](const auto& login) {
      heard += std::string(EnumNames<LocalNotificationsLoginType>[int(login.LoginType)]) + ' ' +
               std::string(EnumNames<Source>[int(login.LoginPromptSource)]);
    });
    answers = signals->On<LocalNotificationSoftPromptDismissedSignal>(
        [this](const auto& answer) { heard += answer.Accepted ? "yes " : "no "; });
    changes = signals->On<LocalNotificationsPermissionsChangedSignal>([this](const auto& change) {
      heard += change.PermissionsQueryResult.PermissionGranted ? "granted " : "denied ";
    });
  }
  void Start() {
    Scheduler().Initialize();
    Permissions().Initialize();
  }
  ILocalNotificationsScheduler& Scheduler() { return *game->project.Get<ILocalNotificationsScheduler>(); }
  ILocalNotificationsPermissionsHandler& Permissions() {
    return *game->project.Get<ILocalNotificationsPermissionsHandler>();
  }
  NotificationService& Service() { return *Device::Current().notifications; }
  // The empty title is on purpose: it makes the scheduler fill in the product name.
  int Schedule(const std::string& body, TimeSpan delay, Source source = Source::Chest) {
    return Scheduler().ScheduleNotification("", body, delay, {.Source = source});
  }
  // Empties the record while returning it, so each check sees just what happened since the one
  // before.
  std::string Heard() { return std::exchange(heard, ""); }
  // The player leaves, and comes back after some time.
  void Leave(TimeSpan absence) {
    // The clock has to move before focus returns, because the return is when the scheduler works
    // out how old each notification is.
    game->world.SetFocus(false);
    now = now + absence;
    game->world.SetFocus(true);
  }

  DateTime now = DateTime(2026, 3, 4, 9).As(DateTime::Kind::Local);
  const std::shared_ptr<KeptProfile> profile = std::make_shared<KeptProfile>();
  const std::shared_ptr<NotedPopups> popups = std::make_shared<NotedPopups>();
  const std::shared_ptr<AskingQuerier> querier = std::make_shared<AskingQuerier>();
  // Optional because the project can be built only after the constructor has prepared its setup.
  std::optional<TestProject> game;
  // Declared after game, so they are destroyed before it and let go of the signals while the
  // project still exists.
  Subscription logins, answers, changes;
  std::string heard;
};

TEST_F(LocalNotifications, AreShownWithWhatTheCallerLeavesOutFilledIn) {
  Start();
  const int id = Schedule("ready", 1h);
  now = now + 1h;
  const PostedNotification shown = Service().Shown().at(0);
  EXPECT_EQ(shown.id, id);
  EXPECT_EQ(shown.notification.title, "Lumora");
  EXPECT_EQ(shown.channel, "default_channel");
  const auto channel = Service().FindChannel("default_channel");
  EXPECT_EQ(channel->description, "Generic notifications");
  EXPECT_EQ(channel->importance, 3);
  // Still pending although it is shown, since focus has not changed and nothing has swept the
  // list. The time is 09:00 plus one hour.
  EXPECT_THAT(Scheduler().GetPendingNotifications().Find(id)->get()->NotificationBase->Text(),
              HasSubstr("DeliveryTime: 2026-03-04 10:00:00 \nTitle: Lumora \nSubtitle:  \nBody: ready \n"));
}

TEST_F(LocalNotifications, AreRefusedWithoutATraceWhereTheyAreNotWanted) {
  EXPECT_EQ(Schedule("before the start", 1h), -1);
  Start();
  // Scheduling leaves an existing channel as it is, so the importance of 0 survives and the
  // channel is refused.
  Service().AddChannel({.id = "silent", .importance = 0});
  EXPECT_EQ(Scheduler().ScheduleNotification("", "silenced", 1h, {.Channel = "silent"}), -1);
  Device::Current().notifications = std::make_shared<NotificationService>();
  EXPECT_EQ(Schedule("no service", 1h), -1);
  EXPECT_TRUE(Scheduler().GetPendingNotifications().Empty());
  EXPECT_THAT(game->errors, IsEmpty());

  // Unlike the refusals above, a missing notification and one of the wrong type are mistakes of
  // the caller, and each logs one error.
  EXPECT_EQ(Scheduler().ScheduleNotification(nullptr), -1);
  EXPECT_EQ(Scheduler().ScheduleNotification(std::make_shared<GameNotificationBase>()), -1);
  EXPECT_EQ(game->errors.size(), 2u);
}

TEST_F(LocalNotifications, TellWhichOneHasBroughtThePlayerBack) {
  Start();
  const int chest = Schedule("chest", 1h);
  Schedule("come back", 2h, Source::Reactivation);
  Schedule("later", 9h);
  game->world.SetFocus(false);
  now = now + 2h + 1min;
  // The tap comes while the game is out of focus, so the scheduler finds it on the return. Both
  // "chest" and "come back" are due by then, and the tapped one is named although its age plays no
  // part.
  EXPECT_TRUE(Service().Tap(chest));
  game->world.SetFocus(true);
  EXPECT_EQ(Heard(), "TappedNotification Chest");
  EXPECT_THAT(Service().Shown(), IsEmpty());
  EXPECT_EQ(Scheduler().GetPendingNotifications().Size(), 1u);
  // A second return reports nothing: the tap has been dealt with, and the one notification left is
  // due only after nine hours.
  Leave(1min);
  EXPECT_EQ(Heard(), "");
  EXPECT_THAT(game->errors, IsEmpty());
}

TEST_F(LocalNotifications, OneThatIsShownCanBeTakenBackAlone) {
  Start();
  const int chest = Schedule("chest", 1h), lives = Schedule("lives", 1h);
  now = now + 1h;
  // Focus stays where it is, so the general sweep does not run and the removal of this one id is
  // all that is tested.
  Scheduler().RemoveDeliveredNotification(chest);
  ASSERT_EQ(Service().Shown().size(), 1u);
  EXPECT_EQ(Service().Shown()[0].id, lives);
  EXPECT_EQ(Scheduler().GetPendingNotifications().Find(chest), nullptr);
  EXPECT_NE(Scheduler().GetPendingNotifications().Find(lives), nullptr);
}

TEST_F(LocalNotifications, CountForFiveMinutesEvenIfNobodyTapsThem) {
  Start();
  // "Come back" is due at 60 minutes and "chest" at 61. At 60 the first has an age of zero, which
  // does not count yet. At 65 their ages are 5 and 4 minutes, both within the limit, and the older
  // wins. One second later the older is past the limit, which leaves "chest" with 4 minutes and 1
  // second.
  for (const auto& [absence, login] : std::vector<std::pair<TimeSpan, std::string>>{
           {60min, ""},  // it is shown at this very moment
           {61min, "EnteredWithinConfiguredTimeFromNotification Reactivation"},
           {65min, "EnteredWithinConfiguredTimeFromNotification Reactivation"},
           {65min + 1s, "EnteredWithinConfiguredTimeFromNotification Chest"}}) {
    Schedule("chest", 61min);
    Schedule("come back", 60min, Source::Reactivation);
    Leave(absence);
    EXPECT_EQ(Heard(), login) << absence.count();
    // After 60 minutes "chest" is still waiting, and without this it would reach into the next
    // round.
    Scheduler().CancelAllScheduledNotifications();
  }
}

TEST_F(LocalNotifications, KeepTheirDelayWhenTheClocksChange) {
  const TimeZone berlin("Europe/Berlin");
  Start();
  // Berlin changes its clocks in both of these nights. Twelve real hours after 20:00 it is 09:00
  // in March and 07:00 in October, so a delay added to the wall clock would miss by an hour.
  for (const DateTime eve : {DateTime(2026, 3, 28, 20), DateTime(2026, 10, 24, 20)}) {
    now = eve.ToUtc();
    Schedule("chest", 12h);
    // Two minutes early nothing may be reported or dropped; three minutes later it is one minute
    // old and counts.
    Leave(12h - 2min);
    EXPECT_EQ(Heard(), "");
    EXPECT_EQ(Scheduler().GetPendingNotifications().Size(), 1u);
    Leave(3min);
    EXPECT_EQ(Heard(), "EnteredWithinConfiguredTimeFromNotification Chest");
    EXPECT_TRUE(Scheduler().GetPendingNotifications().Empty());
  }
}

TEST_F(LocalNotifications, AreForgottenWhenTheyAreSwitchedOffUntilThePlayerComesBack) {
  Start();
  Schedule("chest", 1h);
  Permissions().SetLocalNotificationsEnabled(false);
  EXPECT_TRUE(Scheduler().GetPendingNotifications().Empty());
  EXPECT_EQ(Schedule("chest", 1h), -1);
  Leave(2h);
  EXPECT_THAT(Service().Shown(), IsEmpty());
  // Nobody switches them on again here: the return to the game is enough for the same call to give
  // an id instead of -1.
  EXPECT_GE(Schedule("chest", 1h), 0);
}

TEST_F(LocalNotifications, StayInTheProfileOfThisDevice) {
  Start();
  const int id = Schedule("chest", 1h);
  const auto part = profile->GetOrEmpty<LocalNotificationPlayerProfile>();
  const std::string saved = JsonDotNetSerializer.Serialize(*part);
  // Goes through the saved text and not the object, so it also proves that the list is keyed by id
  // again after loading.
  const auto loaded = JsonDotNetSerializer.DeserializeText<LocalNotificationPlayerProfile>(saved);
  const auto& notification = *(*loaded.PendingNotifications.Find(id))->NotificationBase;
  EXPECT_EQ(notification.DeliveryTime, now + 1h);
  EXPECT_EQ(notification.LocalNotificationsLoginPromptSource, Source::Chest);
  EXPECT_TRUE(notification.Scheduled());
}

// --- the prompt

struct SoftPrompt : LocalNotifications {
  using LocalNotifications::LocalNotifications;
  void Ask() {
    game->Fire(
        ShowLocalNotificationSoftPromptSignal{"ChestPrompt", LocalNotificationsRequestPromptSource::StartTimedUnlock});
  }
  void Answer(const char* button) {
    auto& view = game->world.Create("Prompt").Add<LocalNotificationSoftPromptView>();
    // Takes the first opened popup and empties the list, so a second Ask starts afresh. With no
    // popup open, at throws and the test fails.
    view.Init(std::exchange(popups->opened, {}).at(0));
    const Subscription closing = view.OnClose.On([this](BasePopup&) { heard += "closed"; });
    // Presses the button by the name under which the view's layout offers it.
    LayoutOf<LocalNotificationSoftPromptView>().FindOperation(button)->call(view, {});
    // Gives the routines behind the button time to finish before the test reads what was heard.
    game->Steps(20);
  }
};

TEST_F(SoftPrompt, AsksTheSystemOnlyAfterAYes) {
  Ask();
  Answer("Yes");
  // The system's result comes before the answer, and the view closes last. After a "No" there is
  // neither "granted" nor "denied", so the system was not asked.
  EXPECT_EQ(Heard(), "granted yes closed");
  Ask();
  Answer("No");
  EXPECT_EQ(Heard(), "no closed");
}

TEST_F(SoftPrompt, NeverShowsWhereTheSystemHasNoQuestion) {
  querier->canAsk = false;
  EXPECT_EQ(Permissions().CanShowSoftPrompt(), Status::OSPromptNotAllowed);
  Ask();
  EXPECT_THAT(popups->opened, IsEmpty());
  EXPECT_FALSE(LocalNotificationsAndroidPermissionsQuerier().CanShowPermissionsPrompt());
}

struct FlowRefuses : SoftPrompt {
  FlowRefuses() : SoftPrompt(TestFlow().Declare("CanShowSoftPrompt", "teb", false).Wait(60).End()) {}
};
TEST_F(FlowRefuses, ThePrompt) { EXPECT_EQ(Permissions().CanShowSoftPrompt(), Status::FlowPreventedDisplay); }

struct FlowSaysSomethingElse : SoftPrompt {
  // The variable has the right name but holds a number. That counts as a refusal, and unlike a
  // plain false it is logged.
  FlowSaysSomethingElse() : SoftPrompt(TestFlow().Declare("CanShowSoftPrompt", "tel", 1).Wait(60).End()) {}
};
TEST_F(FlowSaysSomethingElse, SoThePromptIsRefused) {
  EXPECT_EQ(Permissions().CanShowSoftPrompt(), Status::FlowPreventedDisplay);
  EXPECT_THAT(game->errors, ElementsAre(HasSubstr("Flow variable CanShowSoftPrompt is not a bool type variable")));
}

// The game goes on, and the player may be asked.
struct FlowIsMissing : SoftPrompt {
  // The config node exists but lacks the flow, so mapping it throws, and the error is logged in
  // place of stopping the start.
  FlowIsMissing() : SoftPrompt(TestFlow().End(), R"({"local_notifications_module_config": {"other": 1}})") {}
};
TEST_F(FlowIsMissing, WhichTheLogTells) {
  Start();
  EXPECT_EQ(game->errors.size(), 1u);
  EXPECT_EQ(Permissions().CanShowSoftPrompt(), Status::NoError);
  EXPECT_GE(Schedule("chest", 1h), 0);
}

TEST(DesktopQuerier, AllowsNothing) {
  TestProject game;
  LocalNotificationsDesktopPermissionsQuerier querier;
  EXPECT_FALSE(querier.AreLocalNotificationsAllowed() || querier.AreLocalNotificationsAllowedForChannel("chests") ||
               querier.CanShowPermissionsPrompt());
  std::string error;
  const auto note = [&](const LocalNotificationsPermissionsQuery& query) {
    // A grant would add words to the message, so the one comparison below checks both the text and
    // the refusal.
    error = query.ErrorMessage + (query.PermissionGranted ? " but granted" : "");
  };
  game.world.routines.Run([&] { return querier.AskForNotificationsPermissions(note); });
  EXPECT_EQ(error, "Not supported on desktop");
}

}  // namespace
}  // namespace lumora
