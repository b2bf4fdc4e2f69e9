/*
 * Runs the identity controller of a simulated phone against a test server and checks who gets a
 * token, when, and at the cost of how many logins. A typical test launches the phone, spoils the
 * token or a clock, makes its calls and lets time pass with Wait. The callbacks append to one
 * shared list, `outcomes`, so its order is the order in which the callers were served or failed.
 */
#include "sdk/session/identity/identity_controller.h"

#include "backend/wire/codec.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/session/identity/testing.h"

namespace lumora {
namespace {

using namespace std::chrono_literals;
using ::testing::ElementsAre;
using ::testing::HasSubstr;

struct PlayersToken : IdentityFixture {
  IdentityController& Identity() { return phone.Use().Get<IdentityController>(); }
  void Ask(std::string who, bool failsFast) {
    const auto served = [this, who](const backend::AuthMethod& token) {
      EXPECT_THAT(token.ToValue(), ::testing::StartsWith("Bearer ey"));
      outcomes.push_back(who);
    };
    Identity().GetOrActualizeCredentials(failsFast, served, outcomes.Failed(), who);
  }
  void SaveNote() { Identity().SetVendorUserData({"notes"}, {{{"a", "b"}}}, outcomes.Done(), outcomes.Failed()); }
  // The server's last good answer to a signup, changed.
  Fault SignupAnswerWith(const std::function<void(signet::IdentificationResponse&)>& change) {
    // Takes the last recorded signup, so the phone must have signed up before. Logins and saved
    // contexts are answered in the same form, so this can stand in for either.
    auto answer = backend::FromJson<signet::IdentificationResponse>(
        Json::Parse(server.Calls("signup").back().answer).At("Success").Write());
    change(answer);
    return Fault::Body(R"({"Success":)" + backend::ToJson(answer) + "}");
  }
};

TEST_F(PlayersToken, BeforeTheSignupSomeFailAndOthersWait) {
  phone.Start();
  Ask("patient", false);
  Ask("hasty", true);
  phone.Wait(2);
  EXPECT_THAT(outcomes, ElementsAre("Client is unauthenticated."));
  const auto* failure = FailureAs<backend::TransportException>(outcomes.last);
  EXPECT_EQ(FailureAs<backend::UnauthorizedException>(failure->Inner)->ResponseCode, 401);
  EXPECT_EQ(CallsOf(""), CallsOf("promoted.json"));

  phone.Launch();
  EXPECT_EQ(outcomes.back(), "patient");
}

TEST_F(PlayersToken, AnExpiredOneIsForgottenAndRenewedOnceForAll) {
  phone.Launch();
  phone.ShiftClock(23h);
  EXPECT_TRUE(Identity().HasAllCredentialsValid());
  phone.ShiftClock(2h);
  // Both clocks end 23 + 2 = 25 hours on, so device and server agree that the old token has run
  // out.
  server.MoveClock(25h);
  Ask("first", false);
  EXPECT_FALSE(Saved("credentials.qv").Find("CurrentJwt"));
  Ask("second", true);
  phone.Wait();
  EXPECT_THAT(outcomes, ElementsAre("second", "first"));
  EXPECT_EQ(CallsOf("loginWithPrimaryId"), 1u);
  EXPECT_TRUE(Saved("credentials.qv").Find("CurrentJwt"));
}

TEST_F(PlayersToken, OneThatTheServerRefusesIsRenewedForTheNextCall) {
  phone.Launch();
  // The device still takes its token for valid, so the next call is sent and fails, and that
  // refusal leads to the renewal.
  server.ExpireTokens();
  SaveNote();
  phone.Wait();
  SaveNote();
  phone.Wait();
  EXPECT_THAT(outcomes, ElementsAre(HasSubstr("authorization"), "done"));
}

TEST_F(PlayersToken, AfterAFailedRenewalThoseWhoWaitAreServedWithoutAnybodyAskingAgain) {
  phone.Launch();
  Identity().InvalidateToken();
  server.FailNext("loginWithPrimaryId", Fault::Failure(), 4);
  Ask("patient", false);
  Ask("hasty", true);
  // The first login goes out at once and the retries follow after 1, 5, 10 and again 10 seconds,
  // so the fifth, the first to succeed, comes at second 26. At second 25 the patient caller still
  // has nothing.
  phone.Wait(1 + 5 + 10 + 10 - 1);
  EXPECT_THAT(outcomes, ElementsAre(HasSubstr("Code: UnexpectedException")));
  phone.Wait(3);
  EXPECT_EQ(outcomes.back(), "patient");
  phone.Wait(30);
  EXPECT_EQ(CallsOf("loginWithPrimaryId"), 5u);
}

TEST_F(PlayersToken, OnAClockFarAheadEverybodyInTheQueueStillGetsIt) {
  phone.Launch();
  // With the device 1000 hours ahead, even a new token looks expired on arrival. The queue has to
  // get it all the same, or nobody would be served.
  phone.ShiftClock(1000h);
  Ask("first", false);
  // This callback asks again while the queue is being served, so the queue has to bear additions
  // at that moment.
  Identity().GetOrActualizeCredentials(
      false, [&](const auto&) { Ask("again", false); }, {}, "");
  phone.Wait();
  EXPECT_THAT(outcomes, ElementsAre("first", "again"));
}

TEST_F(PlayersToken, AMalformedOneIsAFailedLoginThatChangesNothing) {
  phone.Launch();
  const Guid player = QVApi::UserId();
  Identity().InvalidateToken();
  // Taken after the token is invalidated, so that a difference can only come from the login.
  const Json before = Saved("credentials.qv");
  // They fail at different steps: the number of parts, a middle part of 5 characters, which leaves
  // 1 over after a group of 4, characters outside the alphabet, and payloads that decode but give
  // no identity.
  for (const char* token : {"", "a.b", "a.b.c.d", "a.12345.c", "a.!!.c", "a.e30.c", "a.bm8.c"}) {
    SCOPED_TRACE(token);
    server.FailNext("loginWithPrimaryId", SignupAnswerWith([&](auto& answer) {
                      answer.Token = token;
                      // A new id would show in UserId if the answer were stored before its token
                      // is read.
                      answer.Identity.Identity.Value = Guid::New();
                    }));
    outcomes = {};
    Ask("served", true);
    phone.Wait();
    EXPECT_TRUE(FailureAs<backend::TransportException>(outcomes.last));
    EXPECT_EQ(QVApi::UserId(), player);
    EXPECT_EQ(Saved("credentials.qv"), before);
  }

  server.FailNext("saveContext", SignupAnswerWith([](auto& answer) { answer.Token = "a.b"; }));
  SaveNote();
  phone.Wait();
  EXPECT_EQ(outcomes.back(), "Token must consist from 3 delimited by dot parts");
}

TEST_F(PlayersToken, AnAliasWithoutAKindMatchesNone) {
  phone.Launch();
  const signet::Alias unknown{signet::AliasData::GoogleAliasData{{.Token = "t"}},
                              signet::AliasId::AliasGoogle{{"g-1"}}};
  Identity().Bind(unknown, {}, outcomes.Failed());
  phone.Wait();
  Identity().InvalidateToken();
  Ask("served", true);
  phone.Wait();
  EXPECT_THAT(outcomes, ElementsAre("served"));
  EXPECT_THAT(Saved("credentials.qv").Write(), HasSubstr("g-1"));
  EXPECT_FALSE(Identity().ContainsAliasId("g-1"));
  EXPECT_FALSE(Identity().ContainsAliasId(unknown.Id));
  EXPECT_EQ(Identity().GetAliasesByType(AliasIdType::PlatformWindows).size(), 1u);
}

TEST_F(PlayersToken, AliasesAreBoundResolvedAndUnbound) {
  phone.Launch();
  const auto alias = [](const char* id) { return IdentityAliasFactory::AliasFromRaw(AliasIdType::GooglePlay, id); };
  for (const char* id : {"a", "c"}) Identity().Bind(alias(id), {}, outcomes.Failed()), phone.Wait();
  Identity().ResolveAliases(
      {alias("a").Id, alias("b").Id, alias("c").Id},
      [&](const signet::ResolvedAliasesResponse& answer) {
        for (const auto& one : answer.Resolved) outcomes.push_back(IdentityHelper::GetIdFromAliasId(one.Sid));
      },
      outcomes.Failed());
  phone.Wait();
  Identity().Unbind(alias("a"), outcomes.Done(), outcomes.Failed());
  phone.Wait();
  EXPECT_THAT(outcomes, ElementsAre("a", "c", "done"));
  EXPECT_FALSE(Identity().ContainsAliasId("a"));
  // Only the Google Play "c" was bound; the search goes by the id's text, even when asked with
  // another known kind.
  EXPECT_TRUE(Identity().ContainsAliasId(IdentityAliasFactory::AliasFromRaw(AliasIdType::Facebook, "c").Id));
}

TEST_F(PlayersToken, AContextThatIsReadReplacesTheStoredOne) {
  phone.Launch();
  SaveNote();
  phone.Wait();
  Json elsewhere = Json::Parse(server.Calls("saveContext").back().body);
  elsewhere["data"]["data"]["a"] = "changed";
  // Sent past the phone, so the phone's own copy is now out of date.
  server.Perform(QVApi::UserId(), "signet/MutationsService/saveContext", elsewhere.Write());

  Identity().GetVendorUserData({"notes"}, {}, outcomes.Failed());
  phone.Wait();
  // The restart makes the next check read the file and not the memory.
  phone.Kill();
  phone.Start();
  EXPECT_EQ(*Identity().GetIdentityContexts()->at(0).Data.Find("a"), "changed");
  EXPECT_TRUE(Saved("credentials.qv").Find("GeoData")) << "answers without any leave it alone";
}

}  // namespace
}  // namespace lumora
