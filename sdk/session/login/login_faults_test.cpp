/*
 * Breaks the steps of a login one after another on a local backend and checks that the game is
 * still called exactly once and can go on. LogInWith brings the device into a state in which the
 * chosen step is due, arms the fault and logs in; the tests then heal the server and watch the
 * step being asked for again. One device and one server serve all rounds of a test, so calls and
 * outcomes are cleared before each login. AGrantArrives closes most rounds, because a grant
 * reaches the server only through a session that works again.
 */
#include "sdk/core/logging/qv_debug.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/session/identity/credential_manager.h"
#include "sdk/session/identity/testing.h"
#include "sdk/session/login/qv_linker.h"

namespace lumora {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::Not;

struct LoginFaults : IdentityFixture {
  // The names under which the server counts its calls and takes its faults. A step listed here
  // must be reached by the login that LogInWith sets up, or the expected count of one fails.
  static inline const std::string Steps[] = {"signup",
                                             "loginWithPrimaryId",
                                             "AppStatusService/time",
                                             "fetchFiltered",
                                             "PackageService/check",
                                             "PackageService/retrieve",
                                             "UserProfileService/retrieve",
                                             "ExchangeService/getValues"};

  LoginFaults() {
    phone.makeProfile = [] { return std::make_shared<LevelProfile>(); };
    phone.settings->Services.Store.BundledPackagesUpdateTime = DateTime::FromUnixSeconds(1);  // the server's are newer
  }

  // A start that comes to this step, which goes wrong until the server is healed.
  void LogInWith(const std::string& step, const Fault& fault) {
    // This call is made only for a player who is known but has no valid token, so the token is
    // spoiled and the SDK restarted. The other steps are reached from a fresh installation.
    if (step == "loginWithPrimaryId") {
      phone.Use().Get<CredentialManager>().InvalidateToken();
      phone.Kill();
    } else {
      phone.Reinstall();
    }
    outcomes.clear();
    server.ForgetCalls();
    // The fault is armed before the start, so that the very first call meets it, and it stays
    // until Heal.
    server.FailNext(step, fault, LocalBackend::Always);
    phone.Start();
    if (fault.kind == Fault::Kind::NoAnswer) HurryTimeOuts(phone.Use(), step);
    QVApi::Login(outcomes.Done());
    phone.Wait();
  }

  // The economy's queue starts last of all.
  bool AGrantArrives() {
    // The amount is read from the server and not from the device, so a grant that is merely shown
    // locally does not count.
    const auto coins = [this] { return server.Amount(server.Players().at(0), "Coin"); };
    const int before = coins();
    QVInventory::GrantItems(QVInventoryItemAmountPair{QVInventoryItemsGenerated::Coin(), 1});
    return phone.Until([&] { return coins() == before + 1; });
  }
};

TEST_F(LoginFaults, ABadAnswerToAnyStepCallsTheGameOnceAndTheStepIsTriedAgain) {
  auto faults = BadAnswers();
  // In the "lost" case the server has acted and only its answer is missing, so the second try
  // meets work that is already done.
  faults.insert(faults.end(), {{"lost", Fault::Reset().AfterActing()},
                               {"unknown name", Fault::Body(R"({"Failure": {"code": "Gremlins", "message": ""}})")},
                               {"refusal", Fault::Failure()}});
  for (const std::string& step : Steps) {
    for (const auto& [name, fault] : faults) {
      SCOPED_TRACE(step + ": " + name);
      LogInWith(step, fault);
      EXPECT_EQ(CallsOf(step), 1u);
      EXPECT_THAT(outcomes, ElementsAre("done"));

      // Packages that cannot be read are given up: the device has some.
      const bool isUnreadable = name == "html" || name.starts_with("unknown");
      // For example "PackageService/check" with "html" stays at one call, while the same step with
      // "lost" comes to two.
      const size_t calls = step.starts_with("PackageService") && isUnreadable ? 1 : 2;
      server.Heal();
      // The first retry is due after one second, so 1.5 seconds cover it. The six seconds below
      // would also show a second retry, due five seconds later, if the step went on after its
      // success.
      phone.Wait(1.5);
      EXPECT_EQ(CallsOf(step), calls);
      phone.Wait(6);
      EXPECT_EQ(CallsOf(step), calls);
      EXPECT_THAT(outcomes, ElementsAre("done"));
      // A signup that is sent twice must still leave one player, and the device must know that
      // one.
      EXPECT_EQ(server.Players(), std::vector{QVApi::UserId()});
      EXPECT_TRUE(AGrantArrives());
    }
  }
  TakeErrors();  // what cannot be read is logged
}

TEST_F(LoginFaults, AStepWithoutAnAnswerHoldsTheGameForTheTimeOutOnly) {
  for (const std::string& step : Steps) {
    SCOPED_TRACE(step);
    LogInWith(step, Fault::NoAnswer());
    EXPECT_THAT(outcomes, ElementsAre("done"));
    server.Heal();
    // The unanswered call is in the list too, so the count alone proves nothing: the last call
    // must be one that the server has carried out. The count is tested first because back() needs
    // a list that is not empty.
    EXPECT_TRUE(phone.Until([&] { return CallsOf(step) > 0 && server.Calls(step).back().acted; }));
    EXPECT_THAT(outcomes, ElementsAre("done"));
  }
}

// The step after the signup finds its token expired and asks for a new one, which the server
// refuses with 500. It neither fails nor goes out, hence no "fetchFiltered"; the game is released
// by the failed identification instead.
TEST_F(LoginFaults, AStepThatWaitsInVainForANewTokenDoesNotHoldTheGame) {
  phone.ShiftClock(std::chrono::days(2));  // by this clock the token of the signup has expired already
  server.FailNext("loginWithPrimaryId", Fault::Status(500), LocalBackend::Always);
  phone.Start();
  QVApi::Login(outcomes.Done());
  phone.Wait();
  EXPECT_EQ(CallsOf("signup"), 1u);
  EXPECT_EQ(CallsOf("fetchFiltered"), 0u);
  EXPECT_THAT(outcomes, ElementsAre("done"));
  server.Heal();
  EXPECT_TRUE(AGrantArrives());
  EXPECT_THAT(outcomes, ElementsAre("done"));
}

TEST_F(LoginFaults, NoTokenOrKeyGetsIntoTheLogWhateverIsSwitchedOn) {
  struct Sink : Logging::ILogger {
    Sink() { QVDebug::SetLogger(this); }
    ~Sink() override { QVDebug::SetLogger(nullptr); }
    void Write(Logging::Channel, std::string_view text, std::span<const std::string> arguments) override {
      // Messages may come from several threads, so the text is appended under a lock.
      const std::lock_guard lock(mutex);
      all += std::string(text) + Join(arguments, " ") + '\n';
    }
    std::mutex mutex;
    std::string all;
  } sink;
  phone.settings->Log = {.FileDownloader = {}, .Transport = {}};
  phone.Launch();
  QVLinker::LinkFB("fb-1", "facebook's secret", outcomes.Done(), outcomes.Failed());
  phone.Wait(1);
  ASSERT_THAT(outcomes, ElementsAre("done"));

  const std::string answer = server.Calls("signup").at(0).answer;
  // Each variant damages the real answer in another place but leaves most of it standing, so an
  // error message that quoted the body would carry secrets into the log.
  for (const std::string& spoiled : {answer.substr(0, answer.size() - 9), Replace(answer, "Success", "Perhaps"),
                                     Replace(answer, "\"identity\":", "\"nobody\":"), Replace(answer, ".", "!")})
    LogInWith("signup", Fault::Body(spoiled));
  // The text is read below without the lock, so the SDK is ended first.
  phone.Kill();

  const std::string log = sink.all + quiet.Text();
  // This proves that the spoiled answers were logged at all; with an empty log the checks below
  // would pass for nothing.
  EXPECT_THAT(log, HasSubstr("unmarshalling"));
  const auto& keys = phone.settings->Keys;
  const std::string secrets[] = {"eyJhbGci" /* begins every token */, "facebook's secret", keys.CryptographySalt,
                                 keys.CryptographyVector, keys.HmacKey};
  for (const std::string& secret : secrets) EXPECT_THAT(log, Not(HasSubstr(secret)));
}

}  // namespace
}  // namespace lumora
