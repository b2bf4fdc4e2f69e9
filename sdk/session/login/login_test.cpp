/*
 * Checks the login from two sides. The first tests run whole devices against a local backend: new
 * and returning players, a missing server, retries, threads and wrong clocks. LoginSteps then
 * replaces the backend's steps by ones that only note their name and keep their callbacks, so that
 * a test decides when each one ends and can compare the exact order of events. Outcomes collects
 * what the game would hear in both parts.
 */
#include "sdk/core/environment_space.h"
#include "sdk/core/time/qv_time.h"
#include "sdk/session/identity/identity_controller.h"
#include "sdk/session/identity/testing.h"
#include "sdk/session/login/backend_controller.h"

namespace lumora {
namespace {

using namespace std::chrono_literals;
using ::testing::ElementsAre;

struct LoggingIn : IdentityFixture {};

TEST_F(LoggingIn, TheFirstStartSignsUpAndTheSecondNeedsNoNewToken) {
  phone.Start();
  EXPECT_TRUE(QVApi::UserId().IsEmpty());
  phone.Launch();
  const Guid player = QVApi::UserId();
  EXPECT_EQ(server.Players(), std::vector{player});
  EXPECT_TRUE(QVApi::IsOnline());
  // One start allows one login; a second is a mistake of the caller and throws.
  EXPECT_THROW(QVApi::Login({}), std::logic_error);

  phone.Kill();
  phone.Launch();
  EXPECT_EQ(QVApi::UserId(), player);
  // The second start lives on the stored token: a renewal would show up as a call of
  // "loginWithPrimaryId".
  EXPECT_EQ(CallsOf("signup"), 1u);
  EXPECT_EQ(CallsOf("loginWithPrimaryId"), 0u);
}

TEST_F(LoggingIn, AfterAReinstallThePlayerIsTheSameAndOnAnotherDeviceAnother) {
  phone.Launch();
  const Guid player = QVApi::UserId();
  phone.Reinstall();
  phone.Launch();
  EXPECT_EQ(QVApi::UserId(), player);

  TestDevice tablet(server.Address());
  tablet.Launch();
  // The server lists its players in the order of their signup, so the phone's comes first and the
  // tablet's second.
  EXPECT_THAT(server.Players(), ElementsAre(player, QVApi::UserId()));
}

TEST_F(LoggingIn, WithoutAServerTheGameGoesOnAndSignsUpWhenItComes) {
  server.GoDown();
  phone.Start();
  QVApi::Login(outcomes.Done());
  phone.Wait();
  EXPECT_THAT(outcomes, ElementsAre("done"));
  EXPECT_TRUE(QVApi::IsLogin());
  EXPECT_FALSE(QVApi::IsOnline());
  EXPECT_TRUE(QVApi::UserId().IsEmpty());

  phone.Wait(10);
  server.ComeBack();
  // With delays of 1, 5 and 30 seconds the tries fall at about 1, 6 and 36 seconds. The server
  // returns after 10, so the next try is some 26 seconds away, within the 40 allowed.
  EXPECT_TRUE(phone.Until([&] { return CallsOf("UserProfileService/retrieve") == 1; }, 40));
  EXPECT_EQ(server.Players(), std::vector{QVApi::UserId()});
  EXPECT_THAT(outcomes, ElementsAre("done"));
}

TEST_F(LoggingIn, ItTriesAgainAfterOneFiveAndThenEveryThirtySeconds) {
  server.FailNext("signup", Fault::Status(500), LocalBackend::Always);
  phone.Launch();
  // Each delay is pinned to half a second either way: no call until half a second before it is
  // due, then exactly one within the next second. The second 30 shows that the delay stops
  // growing.
  for (const double seconds : {1, 5, 30, 30}) {
    const size_t before = CallsOf("signup");
    phone.Wait(seconds - 0.5);
    EXPECT_EQ(CallsOf("signup"), before) << seconds;
    EXPECT_TRUE(phone.Until([&] { return CallsOf("signup") == before + 1; }, 1)) << seconds;
  }
}

TEST_F(LoggingIn, ARetryThatMeetsAnothersLoginWaitsForIt) {
  phone.Launch();
  phone.Use().Get<IdentityController>().InvalidateToken();
  phone.Kill();
  // Only one call fails, which leaves a retry waiting on its timer of one second.
  server.FailNext("loginWithPrimaryId", Fault::Status(500));
  phone.Launch();

  server.ForgetCalls();
  // The answer to the other controller's login is kept back until answer() is called, so that
  // login is still under way when the retry comes due.
  const auto answer = HoldAnswers(phone.Use(), "loginWithPrimaryId");
  phone.Use().Get<IdentityController>().GetOrActualizeCredentials(true, {}, {}, "another controller");
  // Fifteen frames of 0.1 seconds make 1.5 seconds, enough for the retry to fire. It must join the
  // open login: one call for the token and one for the profile.
  for (int frame = 0; frame < 15; ++frame) phone.Step(0.1);
  answer();
  phone.Wait();
  EXPECT_EQ(CallsOf("loginWithPrimaryId"), 1u);
  EXPECT_EQ(CallsOf("UserProfileService/retrieve"), 1u);
}

TEST_F(LoggingIn, NobodyIsCalledOnceTheSdkHasEnded) {
  // The first step fails before there is a player, the second after the authentication. In both
  // rounds the request has left when the SDK ends, and its late end must not reach the game.
  for (const char* step : {"signup", "AppStatusService/time"}) {
    server.FailNext(step, Fault::NoAnswer());
    phone.Start();
    QVApi::Login(outcomes.Done());
    while (CallsOf(step) == 0) phone.Step(0);
    phone.Kill();
  }
  EXPECT_THAT(outcomes, ElementsAre());
}

TEST_F(LoggingIn, ItWorksAfterAnInitialisationOnAnotherThread) {
  // The first round starts without a player and the second finds the one of the first, so the
  // server must hold a single player after both.
  for (int start = 0; start < 2; ++start) {
    phone.Open();
    outcomes.clear();
    QVApi::MultiThreadInit(
        nullptr, [&] { QVApi::Login(outcomes.Done()); }, outcomes.Failed());
    ASSERT_TRUE(phone.Until([&] { return !outcomes.empty(); }));
    EXPECT_THAT(outcomes, ElementsAre("done"));
    EXPECT_EQ(server.Players(), std::vector{QVApi::UserId()});
  }
}

TEST_F(LoggingIn, TheTimeIsTheServersWhateverTheDevicesClockAndZone) {
  const auto offBy = [&] { return std::chrono::abs(QVTime::ReliableUtcNow() - server.Now()); };
  for (const char* zone : {"UTC", "Pacific/Kiritimati", "America/St_Johns"}) {
    const TimeZone there(zone);
    // Three hours stay within the life of a token, seven years do not; each is tried with the
    // clock ahead and behind.
    for (const auto wrong : {3h, -3h, 24h * 365 * 7, -24h * 365 * 7}) {
      SCOPED_TRACE(zone + (" " + std::to_string(wrong.count())));
      TestDevice device(server.Address());
      device.ShiftClock(wrong);
      device.Launch();
      const Guid player = QVApi::UserId();
      EXPECT_LT(offBy(), 1min);
      EXPECT_EQ(QVTime::IsCheater(), wrong > 0h);
      // Only a clock that is years ahead may take the new token for expired; in the other three
      // cases it must be valid.
      EXPECT_TRUE(device.Use().Get<IdentityController>().HasAllCredentialsValid() || wrong > 24h);

      // While it runs: calls go on, and the next answer sets the clock right.
      device.ShiftClock(-2 * wrong);
      outcomes.clear();
      device.Use().Get<IdentityController>().SetVendorUserData({"notes"}, {}, outcomes.Done(), outcomes.Failed());
      // Success is not noted here, so the single "done" below is that of SetVendorUserData, and a
      // failure of either call would add an entry.
      QVTime::GetServerTime(10, {}, outcomes.Failed());
      device.Wait();
      EXPECT_THAT(outcomes, ElementsAre("done"));
      EXPECT_LT(offBy(), 1min);

      device.Kill();
      server.ForgetCalls();
      device.Launch();
      EXPECT_EQ(QVApi::UserId(), player);
      // The first call after the restart must succeed; a refused call followed by a good one would
      // not pass.
      EXPECT_EQ(server.Calls("UserProfileService/retrieve").at(0).status, 200);
      EXPECT_LT(offBy(), 1min);
    }
  }
}

// The sequence by itself, with steps that end when the test says so.
struct LoginSteps : IdentityFixture {
  LoginSteps() {
    services.LoadRemotePlayerProfile = Step("profile");
    services.InitialLoadPackages = Step("packages");
    services.GetServerTime = Step("time");
    services.InitialLoadEconomyProfile = Step("economy");
    services.InitialLoadNotifications = Step("notifications");
    services.StartEconomyQueue = Noting("queue");
    services.SendUserIdToProvider = [this](const std::string& id) {
      // A wrong ID is noted as it is, so that it shows in the compared text.
      Noting(id == QVApi::UserId().Text() ? "id" : id)();
    };
    phone.Start();
    session.emplace(phone.Use(), phone.Use().Get<IdentityController>(), services);
    session->Login({Noting("game"), Noting("after profile"), Noting("synced")});
    phone.Wait();
  }
  std::function<void()> Noting(std::string what) {
    return [this, what] { outcomes.push_back(what); };
  }
  SessionServices::Step Step(std::string name) {
    // A step that runs again overwrites its callbacks, so succeed and fail always speak to the
    // latest run.
    return [this, name](auto onSuccess, auto onFail) {
      outcomes.push_back(name);
      succeed[name] = onSuccess;
      fail[name] = onFail;
    };
  }
  // Takes the notes away as it reads them, so each expectation covers only what has happened since
  // the one before.
  std::string Heard() { return Join(std::exchange<std::vector<std::string>>(outcomes, {}), ", "); }

  SessionServices services;
  std::map<std::string, std::function<void()>> succeed, fail;
  // Declared last and so destroyed first, while the services and the maps still exist.
  std::optional<BackendController> session;
};

TEST_F(LoginSteps, TheGameWaitsForAllButThePackages) {
  EXPECT_EQ(Heard(), "id, profile, packages, time");
  // The packages count for nothing here: their failure does not release the game.
  fail["packages"]();
  succeed["profile"]();
  EXPECT_EQ(Heard(), "economy, notifications, after profile");
  succeed["economy"]();
  succeed["time"]();
  // The queue starts with the economy's success alone, though the login still lacks the
  // notifications.
  EXPECT_EQ(Heard(), "queue");
  EXPECT_FALSE(QVApi::IsLogin());
  succeed["notifications"]();
  EXPECT_EQ(Heard(), "synced, game");
  EXPECT_TRUE(QVApi::IsLogin());
  // The retry of the packages runs on after the login is complete.
  phone.Wait(1.5);
  EXPECT_EQ(Heard(), "packages");
  EXPECT_THROW(session->Login({}), std::logic_error);
}

TEST_F(LoginSteps, TheFirstFailureCallsTheGameAndEachStepHasItsOwnTimer) {
  Heard();
  fail["profile"]();
  EXPECT_EQ(Heard(), "game");
  fail["time"]();
  phone.Wait(1.5);
  EXPECT_EQ(Heard(), "time");
  // This is the second failure of the time, so its next try is five seconds away. The 1.5 seconds
  // below therefore bring only the notifications, whose own timer begins at one second.
  fail["time"]();
  succeed["profile"]();
  Heard();
  fail["notifications"]();
  phone.Wait(1.5);
  EXPECT_EQ(Heard(), "notifications");
  for (const char* step : {"time", "notifications", "economy"}) succeed[step]();
  // The economy comes last here: its bit completes the login before the queue is started. "game"
  // is missing because the failed profile has used that callback up.
  EXPECT_EQ(Heard(), "synced, queue");
}

TEST(EnvironmentSpaces, AChosenSpaceIsRememberedButNotUsed) {
  Device device;
  const EnvironmentSpace spaces{device};
  const Guid chosen = Guid::New();
  spaces.SetSpace(chosen);
  // The choice is written to the device's store, yet GetSpace still answers with an empty ID.
  EXPECT_EQ(device.store->GetText("QV_CurrentSpace"), chosen.Text());
  EXPECT_TRUE(spaces.GetSpace(BackendEnvironment::Live).IsEmpty());
}

}  // namespace
}  // namespace lumora
