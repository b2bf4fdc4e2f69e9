// The small social network. Its clients' side is tested in game/back_ends/http_social_network_test.cpp.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "backend/local/test_player.h"

namespace lumora::backend {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

struct SmallNetwork : testing::Test {
  struct Person {
    std::string id, token;
  };
  std::string Ask(const std::string& method, const std::string& path, const std::string& token = "",
                  std::optional<std::string> body = {}) {
    const std::string url = path.starts_with("http") ? path : server.Address() + "social/" + path;
    return http.Perform({url, method, body, {{"Authorization", "Bearer " + token}}}).body;
  }
  Person LogIn(const std::string& key, const std::string& permissions = R"(["user_friends"])") {
    const Json login = Json::Parse(
        Ask("POST", "login", "", R"({"key":"the key of )" + key + R"(","permissions":)" + permissions + '}'));
    return {login.At("user_id").Text(), login.At("access_token").Text()};
  }

  LocalBackend server{{}};
  BlockingHttpClient http;
  Person ann = LogIn("ann's phone"), bob = LogIn("bob's phone");
};

TEST_F(SmallNetwork, TokensSpeakForOnePersonAndShowOnlyWhatWasAllowed) {
  EXPECT_EQ(LogIn("ann's phone").id, ann.id);
  EXPECT_NE(ann.id, bob.id);
  EXPECT_THAT(Ask("GET", "me", ann.token), HasSubstr(ann.id));
  for (const std::string& token : {std::string("?"), ann.id, ann.id + '-', bob.id + ann.token.substr(bob.id.size()),
                                   ann.token + '0', ann.token.substr(0, ann.token.size() - 1)})
    EXPECT_THAT(Ask("GET", "me", token), HasSubstr("\"code\":190,")) << token;

  EXPECT_THAT(Ask("GET", "me?fields=email,birthday", ann.token), Not(HasSubstr("email")));
  const Person open = LogIn("ann's phone", R"(["email","user_birthday","everything",7])");
  EXPECT_THAT(Ask("GET", "me?fields=email,birthday", open.token),
              AllOf(HasSubstr("@example.org"), HasSubstr(R"("birthday":")")));
  EXPECT_THAT(Ask("GET", "me/friends", open.token), HasSubstr("\"code\":200,"));
  EXPECT_THAT(Ask("GET", "me?fields=logins", open.token), HasSubstr("no such field"));
}

TEST_F(SmallNetwork, ARefusedLoginLeavesNothingBehind) {
  const std::string login = R"({"key":"the key of cleo's phone","permissions":)";
  EXPECT_THAT(Ask("POST", "login", "", login + "7}"), HasSubstr("error"));
  EXPECT_THAT(Ask("POST", "login", "", login + "[]}"), HasSubstr("access_token"));
}

TEST_F(SmallNetwork, FriendsComeInPages) {
  std::vector<std::string> ids, seen;
  for (int i = 0; i < 5; ++i) {
    ids.push_back(LogIn("friend " + std::to_string(i)).id);
    server.Befriend(ann.id, ids.back());
    server.Befriend(ids.back(), ann.id);
  }
  std::string next = "me/friends?fields=id,email,picture.width(9).height(8)&limit=2";
  for (int pages = 0; !next.empty(); ++pages) {
    ASSERT_LT(pages, 3);
    const Json page = Json::Parse(Ask("GET", next, ann.token));
    for (const Json& one : page.At("data").Items()) {
      EXPECT_FALSE(one.Find("email"));
      EXPECT_THAT(Ask("GET", one.At("picture").At("data").At("url").Text()), StartsWith("\x89PNG"));
      seen.push_back(one.At("id").Text());
    }
    next = page.Find("paging") ? page.At("paging").At("next").Text() : "";
  }
  EXPECT_EQ(seen, ids);
  for (const char* query : {"limit=0", "limit=201", "limit=x", "after=-1", "after=99999999999999999999"})
    EXPECT_THAT(Ask("GET", std::string("me/friends?") + query, ann.token), HasSubstr("out of range")) << query;
}

TEST_F(SmallNetwork, RequestsReachOnlyFriendsWhoAloneDeleteThem) {
  const auto send = [&] {
    return Ask("POST", "me/apprequests", ann.token, R"({"to":[")" + bob.id + R"(","5",null],"message":"Hello"})");
  };
  EXPECT_THAT(send(), HasSubstr("\"to\":[]"));
  server.Befriend(ann.id, bob.id);
  EXPECT_THAT(send(), HasSubstr("\"to\":[\"" + bob.id + "\"]"));
  const Json inbox = Json::Parse(Ask("GET", "me/apprequests", bob.token));
  ASSERT_EQ(inbox.At("data").Items().size(), 1u);
  const std::string request = inbox.At("data").Items()[0].At("id").Text();
  EXPECT_THAT(Ask("DELETE", request, ann.token), HasSubstr("no such request"));
  EXPECT_THAT(Ask("DELETE", request, bob.token), HasSubstr("true"));
  EXPECT_THAT(Ask("DELETE", request, bob.token), HasSubstr("no such request"));
}

TEST_F(SmallNetwork, OnlyATokenProvesThatAnAccountIsThePlayers) {
  TestPlayer older(server.Address(), "older"), thief(server.Address(), "thief");
  const auto bind = [&](TestPlayer& player, const std::string& account, const std::string& token) {
    const signet::Alias alias{signet::AliasData::FacebookAliasData{{token}}, signet::AliasId::AliasFacebook{{account}}};
    return player.Ask("signet", &signet::MutationsServiceClient::Bind, player.app, signet::IdentityId{player.id}, alias,
                      false, player.noExtras);
  };
  EXPECT_TRUE(bind(older, ann.id, ann.token).IsRight());
  EXPECT_EQ(bind(thief, ann.id, bob.token).GetLeft().Code, shared::GenericFailureCode::AccessDenied);
  server.WithdrawSocialTokens();
  EXPECT_TRUE(bind(thief, ann.id, ann.token).IsLeft());
  EXPECT_EQ(bind(thief, ann.id, LogIn("ann's phone").token).GetRight().Identity.Identity.Value, older.id);
}

}  // namespace
}  // namespace lumora::backend
