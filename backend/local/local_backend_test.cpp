/*
 * Drives a running LocalBackend over HTTP, often with raw requests, so that statuses, broken
 * connections and half bodies can be seen, and then asks its controls what the server really did.
 * Most tests count Ann's crystals or look at a status to tell a call that acted from one that did
 * not. The last test needs no server: it spoils a copy of the content and reads the message with
 * which loading it fails.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "backend/local/test_player.h"
#include "backend/rpc/signature.h"
#include "base/files.h"
#include "base/text.h"

namespace lumora::backend {
namespace {

using namespace std::chrono_literals;

struct LocalServer : TwoPlayers {
  // Any body, even an empty one, makes it a POST, and none makes it a GET. Where no answer comes,
  // the tests expect status 0.
  HttpResponse Send(const std::string& path, std::optional<std::string> body = {}, HttpHeaders headers = {},
                    std::chrono::milliseconds timeout = 30s) {
    return http.Perform({server.Address() + path, body ? "POST" : "GET", body, headers, timeout});
  }
  // Grants one crystal, so the amount tells how many of these calls have acted.
  HttpResponse SendGrant(const std::string& token, std::chrono::milliseconds timeout = 30s) {
    return Send("tallyhold/v2/InventoryService/grant", ToJson(tallyhold::InventoryService::InGrant{{Some(1)}}),
                {{"Authorization", "Bearer " + token}}, timeout);
  }
  BlockingHttpClient http;
};

TEST_F(LocalServer, EveryHostTellsTheTimeOfItsClockWithoutAToken) {
  server.SetClock(DateTime(2040, 5, 6, 7, 0, 0, 0, DateTime::Kind::Utc));
  // The text ends within the minutes because the clock runs on: it fits from 07:00 to 07:09.
  for (const std::string host : {"signet", "coffer", "tallyhold", "whirlo", "chimer", "ranksmith"}) {
    EXPECT_THAT(Send(host + "/v2/AppStatusService/time").body, testing::HasSubstr("2040-05-06T07:0")) << host;
  }
}

TEST_F(LocalServer, WhatItDoesNotOfferIsNotFound) {
  // "datastorage/" splits into three parts, too few for a download, and so falls through to the
  // 404 for unknown paths.
  for (const char* path : {"datastorage/", "control/players", "tallyhold/v2/Nothing/at",
                           "signet/v2/AppStatusService/status", "skirmo/v2/RoomService/sendText"}) {
    EXPECT_EQ(Send(path, "{}", {{"Authorization", ann.token->ToValue()}}).status, 404) << path;
  }
  // Here v2 is the app, so this is a download that the store lacks and not a call of a host.
  EXPECT_EQ(Send("datastorage/v2/a/b").status, 404);
}

TEST_F(LocalServer, ABadTokenIsRefusedBeforeTheBodyIsRead) {
  const std::vector<std::string> anns = Split(ann.token->Token, '.'), bobs = Split(bob.token->Token, '.');
  const LocalBackend otherServer({});
  const auto status = [&](const std::string& token) {
    return Send("tallyhold/v2/InventoryService/grant", "no JSON", {{"Authorization", "Bearer " + token}}).status;
  };
  // The body is no JSON, so a good token gets as far as 400. A 401 therefore shows that the token
  // was refused first.
  EXPECT_EQ(status(ann.token->Token), 400);
  // No token, one in the right form without meaning, Bob's middle part between Ann's first and
  // last, Ann's with its last part cut off, and one from another server.
  for (const std::string& token :
       {std::string(), std::string("a.b.c"), anns[0] + '.' + bobs[1] + '.' + anns[2], anns[0] + '.' + anns[1] + '.',
        TestPlayer(otherServer.Address(), "ann").token->Token}) {
    EXPECT_EQ(status(token), 401) << token;
  }
  // A token does not last 25 hours. The new login gets one by the moved clock, which is good until
  // all are revoked.
  server.MoveClock(25h);
  EXPECT_EQ(status(ann.token->Token), 401);
  const TestPlayer again(server.Address(), "ann");
  EXPECT_EQ(status(again.token->Token), 400);
  server.ExpireTokens();
  EXPECT_EQ(status(again.token->Token), 401);
}

TEST_F(LocalServer, ASignatureMustFitTheBodyHoweverOldItIs) {
  const std::string body = ToJson(signet::SignupService::InSignup{ann.app, TestAlias("eve")});
  const auto status = [&](const std::string& signature) {
    return Send("signet/v2/SignupService/signup", body, {{"X-Sig", signature}}).status;
  };
  // No signature, an unreadable one, and a proper one made for another body.
  for (const std::string& wrong : {std::string(), std::string("?"), ComputeSignature("{}", "now")}) {
    EXPECT_EQ(status(wrong), 401) << wrong;
  }
  // Ann and Bob are still the only players: the refused signups have left nothing behind.
  EXPECT_EQ(server.Players().size(), 2u);
  EXPECT_EQ(status(ComputeSignature(body, "1999-01-01T00:00:00.000Z[UTC]")), 200);
}

TEST_F(LocalServer, AFaultSpoilsOneAnswerAndActsOnlyIfAsked) {
  struct Case {
    Fault fault;
    int status;
    bool isBroken;
    std::string body;
  };
  const Case cases[] = {{Fault::Reset(), 0, true, ""},
                        {Fault::HalfBody(), 200, true, "{"},
                        {Fault::Status(429), 429, false, "Not now"},
                        {Fault::Html(), 200, false, "<html>"},
                        {Fault::EmptyBody(), 200, false, ""},
                        {Fault::Failure(), 200, false, R"({"CommonFailure":)"}};
  // Each round sends a spoiled grant, which counts only if it acts, and then a clean one, which
  // shows that the fault is used up. So a round adds 1 or 2: the first case leads to 1 and then 3,
  // and all six to 18.
  int crystals = 0;
  for (const Case& one : cases) {
    for (const bool acts : {false, true}) {
      server.FailNext("InventoryService/grant", acts ? one.fault.AfterActing() : one.fault);
      const HttpResponse response = SendGrant(ann.token->Token);
      EXPECT_EQ(response.status, one.status);
      EXPECT_EQ(!response.error.empty(), one.isBroken);
      EXPECT_THAT(response.body, testing::StartsWith(one.body));
      EXPECT_EQ(server.Calls("grant").back().acted, acts);
      EXPECT_THAT(SendGrant(ann.token->Token).body, testing::HasSubstr("Success"));
      EXPECT_EQ(server.Amount(ann.id, "Crystal"), crystals += 1 + acts);
    }
  }
}

TEST_F(LocalServer, AFailureHasTheFormOfItsHostAndLastsUntilHealed) {
  // The empty name fits all methods, so both calls below fail, each in the form of its own host.
  server.FailNext("", Fault::Failure("AccessDenied"), LocalBackend::Always);
  EXPECT_EQ(ann.Bind("x").GetLeft().Code, shared::GenericFailureCode::AccessDenied);
  EXPECT_EQ(BranchOf(ann.Grant(Some(1))), "CommonFailure");
  server.Heal();
  EXPECT_TRUE(ann.Bind("x").IsRight());
}

TEST_F(LocalServer, ItCanBeSlowSilentOrDown) {
  server.FailNext("grant", Fault::Delay(20ms));
  // A millisecond less than the delay, as a margin for measuring.
  EXPECT_GE(SendGrant(ann.token->Token).seconds, 0.019);
  server.GoDown();
  EXPECT_EQ(SendGrant(ann.token->Token).status, 0);
  server.ComeBack();
  EXPECT_EQ(SendGrant(ann.token->Token).status, 200);
  server.SetSilent(true);
  const HttpResponse nothing = SendGrant(ann.token->Token, 20ms);
  EXPECT_EQ(nothing.status, 0);
  EXPECT_GE(nothing.seconds, 0.019);
  // The delayed grant and the one after ComeBack have acted. Those sent while the server was down
  // or silent have not, and going down has lost no data.
  EXPECT_EQ(server.Amount(ann.id, "Crystal"), 2);
}

TEST_F(LocalServer, OneHostCanBeAwayWhileTheOthersGoOn) {
  server.SetHostAway("tallyhold", true);
  server.FailNext("grant", Fault::Reset().AfterActing());
  EXPECT_EQ(SendGrant(ann.token->Token).status, 503);
  EXPECT_TRUE(ann.Bind("x").IsRight());
  // A host that is away does not act, though the planned fault would have let it.
  EXPECT_EQ(server.Amount(ann.id, "Crystal"), 0);
  server.SetHostAway("tallyhold", false);
  EXPECT_EQ(SendGrant(ann.token->Token).status, 0);  // the planned fault has waited
  EXPECT_EQ(SendGrant(ann.token->Token).status, 200);
}

TEST_F(LocalServer, TheHookHearsACallBeforeAndAfterItActs) {
  std::vector<int> seen;
  // Uses a control from within the hook, on the server's thread, while the call is still under
  // way. It sees 0 before the grant acts and 7 after it.
  server.SetHook([&](const LocalBackend::Call& call, auto) { seen.push_back(server.Amount(call.player, "Crystal")); });
  ann.Grant(Some(7));
  // Returns when the former hook has ended, so nothing writes to `seen` while it is read below or
  // after it is gone.
  server.SetHook({});
  EXPECT_THAT(seen, testing::ElementsAre(0, 7));
}

TEST(BackendContent, AMistakeIsToldWithFileAndLine) {
  const std::string crystal = Some(1).Item.Id.Text();
  // Each case changes one text in one file: a misspelled member, an item that does not exist, an
  // unknown kind, a code used twice and an empty range of players.
  const struct {
    std::string file, from, to, told;
  } cases[] = {{"items.json", "\"name\"", "\"nome\"", "items.json:2:"},
               {"packages.json", crystal, Guid::New().Text(), "unknown item"},
               {"packages.json", "\"Consumable\"", "\"Edible\"", "packages.json:2:"},
               {"coupons.json", "EARLYBIRD", "WELCOME", "code is taken"},
               {"matches.json", "[1, 1]", "[]", "no players fit"}};
  for (const auto& one : cases) {
    // A new copy for each case keeps the mistakes apart. The source path is relative, so the test
    // has to run where "content/backend" can be found.
    const TestFolder folder;
    std::filesystem::copy("content/backend", folder.path);
    WriteFile(folder.path / one.file, Replace(*ReadFile(folder.path / one.file), one.from, one.to));
    EXPECT_THAT([&] { Catalogue{folder.path}; }, testing::ThrowsMessage<std::exception>(testing::HasSubstr(one.told)));
  }
}

}  // namespace
}  // namespace lumora::backend
