/*
 * Tests the social network against a running LocalBackend: a login has to outlive restarts and
 * failed calls, and its token must not reach another server. Connect plays a new start of the
 * program, with a new network object on the same store. Ask makes a call and steps the World until
 * the answer arrives, since the callbacks run there. The fixture's end puts a fresh Device in
 * place, so that one test's changes to it do not reach the next.
 */
#include "game/back_ends/http_social_network.h"

#include <gmock/gmock.h>

#include <thread>

#include "backend/local/local_backend.h"
#include "engine/device/device.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

using Fault = LocalBackend::Fault;
using Method = SocialNetwork::Method;
using testing::HasSubstr;
using testing::IsEmpty;

struct HttpSocial : testing::Test {
  HttpSocial() { Connect(); }
  ~HttpSocial() override { Device::Current() = Device(); }

  void Connect() {
    // Without this the old object would still live while the new one is made.
    network = nullptr;
    network = ConnectSocialNetwork(world, server.Address());
    bool isReady = false;
    network->Initialize({}, [&] { isReady = true; });
    Await(isReady);
  }
  // Takes a reference because the flag changes during world.Step. With a millisecond of sleep in
  // each round, it gives up after 20 seconds at the earliest.
  void Await(const bool& holds) {
    for (int i = 0; i < 20'000 && !holds; ++i) {
      world.Step(0.02);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    ASSERT_TRUE(holds);
  }
  // What came back of a call that takes a SocialNetwork::Done last.
  template <class F, class... Arguments>
  SocialAnswer Ask(F method, Arguments... arguments) {
    SocialAnswer answer;
    bool hasCome = false;
    ((*network).*method)(arguments..., [&](const SocialAnswer& given) { answer = given, hasCome = true; });
    // The answer must not come from within the call itself, not even for a call that is refused at
    // once.
    EXPECT_FALSE(hasCome);
    Await(hasCome);
    return answer;
  }
  SocialAnswer LogIn() { return Ask(&SocialNetwork::LogInWithReadPermissions, std::vector<std::string>{"email"}); }
  SocialAnswer Get(const std::string& path) { return Ask(&SocialNetwork::Request, path, Method::Get); }

  LocalBackend server{{}};
  World world;
  std::shared_ptr<SocialNetwork> network;
};

TEST_F(HttpSocial, ALoginOutlivesTheProgramUntilTheTokenEnds) {
  EXPECT_FALSE(network->IsLoggedIn());
  EXPECT_EQ(LogIn().error, "");
  const std::string id = network->CurrentAccessToken()->userId;
  Connect();
  ASSERT_TRUE(network->IsLoggedIn());
  EXPECT_THAT(Get("me?fields=id,email").raw, HasSubstr(id));

  server.MoveClock(std::chrono::hours(24 * 59));
  EXPECT_EQ(Ask(&SocialNetwork::RefreshCurrentAccessToken).error, "");
  // Now 118 days have passed since the login, but only 59 since the refresh, so the token still
  // works. The two days that follow make it 61, and it has ended.
  server.MoveClock(std::chrono::hours(24 * 59));
  EXPECT_EQ(Get("me").error, "");
  server.MoveClock(std::chrono::hours(24 * 2));
  EXPECT_THAT(Get("me").raw, HasSubstr("\"code\":190,"));

  network->LogOut();
  Connect();
  EXPECT_FALSE(network->IsLoggedIn());
  EXPECT_THAT(Get("me").raw, HasSubstr("\"code\":2500,"));
  // The key to the account has outlived the logout, so the same user comes back.
  LogIn();
  EXPECT_EQ(network->CurrentAccessToken()->userId, id);
}

TEST_F(HttpSocial, WhatFailsIsToldAndKeepsTheLogin) {
  LogIn();
  for (const Fault& fault : {Fault::Reset(), Fault::HalfBody(), Fault::Status(500)}) {
    server.FailNext("refresh", fault);
    EXPECT_THAT(Ask(&SocialNetwork::RefreshCurrentAccessToken).error, Not(IsEmpty()));
    EXPECT_TRUE(network->IsLoggedIn());
  }
  // Some of these may bring no error, as "{}" is a proper object without an "error" member; so
  // only the login is checked, which ReadLogin must not replace.
  for (const Fault& fault : {Fault::Html(), Fault::EmptyBody(), Fault::Body("{}"), Fault::Body(R"({"error":7})"),
                             Fault::Body(R"({"access_token":"","user_id":"","permissions":[]})")}) {
    server.FailNext("refresh", fault);
    Ask(&SocialNetwork::RefreshCurrentAccessToken);
    EXPECT_TRUE(network->IsLoggedIn());
  }
  EXPECT_EQ(Get("me").error, "");
  // The message is empty, so the error's text has to come from the status.
  server.FailNext("me", Fault::Body(R"({"error":{"message":""}})"));
  EXPECT_THAT(Get("me").error, Not(IsEmpty()));
  server.GoDown();
  EXPECT_THAT(Get("me").error, HasSubstr("offline"));
}

TEST_F(HttpSocial, TheAddressMayEndWithoutASlash) {
  const std::string address = server.Address();
  network = ConnectSocialNetwork(world, address.substr(0, address.size() - 1));
  EXPECT_EQ(LogIn().error, "");
}

TEST_F(HttpSocial, NobodyElseGetsTheToken) {
  LogIn();
  const LocalBackend stranger({});
  EXPECT_THAT(Get(stranger.Address() + "social/me").error, Not(IsEmpty()));
  // The address is refused before anything is sent, so the stranger hears no call at all.
  EXPECT_THAT(stranger.Calls(), IsEmpty());
}

}  // namespace
}  // namespace lumora
