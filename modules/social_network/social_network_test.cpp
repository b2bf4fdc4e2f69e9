#include <gmock/gmock.h>

#include <deque>

#include "engine/device/social_network.h"
#include "engine/draw/texture.h"
#include "framework/contracts/levels.h"
#include "modules/social_network/facebook_entities.h"
#include "modules/social_network/facebook_messages_manager.h"
#include "modules/social_network/facebook_profile_photo_manager.h"
#include "modules/testing.h"
#include "sdk/whole/qv_api.h"

namespace lumora {

ModuleLibrary SocialNetworkModule();

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Notes what is asked of it; the test answers.
struct AskedNetwork : SocialNetwork {
  struct Question {
    std::string text;
    Done done;
  };
  bool IsInitialized() const override { return isInitialized; }
  void Initialize(const Options&, std::function<void()> done) override { isInitialized = true, done(); }
  bool IsLoggedIn() const override { return isLoggedIn; }
  std::optional<AccessToken> CurrentAccessToken() const override {
    return isLoggedIn ? std::optional(AccessToken{"secret", "1", {"email"}}) : std::nullopt;
  }
  void LogInWithReadPermissions(const std::vector<std::string>&, Done done) override { Ask("login", done); }
  void LogOut() override { isLoggedIn = isSlowToLogOut; }
  void RefreshCurrentAccessToken(Done done) override { Ask("refresh", done); }
  void Request(const std::string& path, Method method, Done done) override {
    Ask((method == Method::Delete ? "DELETE " : "") + path, done);
  }
  void SendAppRequest(const AppRequest& request, Done done) override {
    Ask(request.message + " to " + std::to_string(request.recipients.size()), done);
  }
  void ActivateApp() override { ++activations; }
  void LogAppEvent(std::string_view name, std::optional<double>, const Json& parameters) override {
    events.push_back(std::string(name) + ' ' + parameters.Write());
  }

  void Ask(std::string text, Done done) { questions.push_back({std::move(text), std::move(done)}); }
  // The oldest question, answered with this.
  std::string Answer(const SocialAnswer& answer) {
    const Question question = questions.empty() ? Question{"nothing", [](auto&) {}} : questions.front();
    if (!questions.empty()) questions.pop_front();
    question.done(answer);
    return question.text;
  }
  std::string AnswerJson(const std::string& json) {
    return Answer(SocialAnswer{.raw = json, .dictionary = Json::Parse(json)});
  }

  bool isInitialized = false, isLoggedIn = false, isSlowToLogOut = false;
  int activations = 0;
  std::deque<Question> questions;
  std::vector<std::string> events;
};

class SocialModule : public testing::Test {
 protected:
  SocialModule() {
    Device::Current().socialNetwork = network;
    const auto bus = game.project.Get<SignalBus>();
    listening.push_back(bus->On<OnSocialLogout>([this](auto&) { heard.push_back("logout"); }));
    listening.push_back(bus->On<OnSocialLoginSuccess>([this](auto&) { heard.push_back("login"); }));
    listening.push_back(bus->On<OnSocialFriendsRetrieved>([this](auto&) { heard.push_back("friends"); }));
    listening.push_back(bus->On<OnSocialMessagesSent>([this](auto&) { heard.push_back("sent"); }));
    listening.push_back(bus->On<OnSocialProfilePhotoLoaded>([this](auto&) { heard.push_back("photo"); }));
  }
  void LogInToSdk() {
    InitSdk();
    QVApi::Login({});
    for (int i = 0; i < 100 && !QVApi::IsLogin(); ++i) game.Steps(1);
    ASSERT_TRUE(QVApi::IsLogin());
  }
  Callback Noting(const char* text) {
    return [=, this] { heard.push_back(text); };
  }
  std::vector<std::string> Heard() { return std::exchange(heard, {}); }

  TestProject game{{SocialNetworkModule()}};
  const std::shared_ptr<AskedNetwork> network = std::make_shared<AskedNetwork>();
  const std::shared_ptr<ISocialErrorHandling> errors = game.project.Get<ISocialErrorHandling>();
  const std::shared_ptr<ISocialIdentity> identity = game.project.Get<ISocialIdentity>();
  std::vector<Subscription> listening;
  std::vector<std::string> heard;
};

TEST_F(SocialModule, OnlyTheWholeNumberOfABadTokenLogsOut) {
  const std::pair<const char*, bool> cases[] = {{R"({"error":{"code":190,"type":"x"}})", true},
                                                {R"({"error":{"code": 2500,"type":"x"}})", true},
                                                {R"({"error":{"code":190}})", false},
                                                {R"({"error":{"id":77190,"code":4}})", false},
                                                {R"({"error":{"id":12500,"code":4}})", false},
                                                {R"({"error":{"id":1.190,"code":4}})", false},
                                                {R"({"error":{"id":7190,"code":190,"x":1}})", true}};
  for (const auto& [raw, logsOut] : cases) {
    network->isLoggedIn = true;
    errors->HandleResultError(FacebookBaseResponseDataEntity({.error = "refused", .raw = raw}));
    EXPECT_EQ(network->isLoggedIn, !logsOut) << raw;
  }
}

TEST_F(SocialModule, ALogoutThatTakesLongIsToldOnce) {
  network->isLoggedIn = network->isSlowToLogOut = true;
  identity->Logout();
  identity->Logout();
  game.Steps(3);
  EXPECT_THAT(Heard(), IsEmpty());
  network->isLoggedIn = false;
  game.Steps(3);
  EXPECT_THAT(Heard(), ElementsAre("logout"));
}

TEST_F(SocialModule, ALoginNeedsThePlayersOwnAndIsBoundOnce) {
  identity->Login(Noting("yes"), Noting("no"), false);
  EXPECT_THAT(Heard(), ElementsAre("no"));
  LogInToSdk();
  identity->Login(Noting("yes"), Noting("no"), false);
  EXPECT_TRUE(identity->IsSyncing());
  EXPECT_EQ(network->Answer({.isCancelled = true}), "login");
  EXPECT_THAT(Heard(), ElementsAre("no"));

  identity->Login(Noting("yes"), Noting("no"), false);
  network->isLoggedIn = true;
  network->AnswerJson("{}");
  game.Steps(2);
  EXPECT_THAT(Heard(), ElementsAre("login", "yes"));
  identity->Login(Noting("yes"), Noting("no"), false);
  EXPECT_THAT(Heard(), ElementsAre("yes"));
}

TEST_F(SocialModule, ASurvivingLoginIsRefreshedAndCheckedAtMostOnceAMinute) {
  network->isLoggedIn = true;
  LogInToSdk();
  bool isReady = false;
  identity->InitializePlatform([&] { isReady = true; });
  EXPECT_EQ(network->activations, 1);
  EXPECT_EQ(network->AnswerJson("{}"), "refresh");
  EXPECT_TRUE(isReady);
  game.Steps(2);
  EXPECT_THAT(Heard(), ElementsAre("login"));
  network->questions.clear();

  std::vector<std::string> asked;
  for (int i = 0; i < 3; ++i) {
    identity->OnGameFocusChanged(false);
    identity->OnGameFocusChanged(true);
    while (!network->questions.empty()) asked.push_back(network->AnswerJson(R"({"data":{"expires_at":1790,"x":1}})"));
    game.Steps(31, 1);
  }
  EXPECT_THAT(asked, ElementsAre("refresh", "debug_token?input_token=secret", "refresh", "refresh",
                                 "debug_token?input_token=secret"));
  EXPECT_TRUE(network->isLoggedIn);

  // A network that cannot be reached changes nothing; one that refuses the token has the player log in again.
  identity->OnGameFocusChanged(true);
  network->Answer({.error = "The social network is offline: no route"});
  EXPECT_THAT(network->questions, IsEmpty());
  identity->OnGameFocusChanged(true);
  network->Answer({.error = "The token is too old", .raw = R"({"error":{"code":190,"x":1}})"});
  EXPECT_THAT(Heard(), ElementsAre("logout"));
  EXPECT_EQ(network->Answer({.isCancelled = true}), "login");
}

TEST_F(SocialModule, FriendsComeInPagesAndABrokenPageEndsTheSync) {
  const auto friends = game.project.Get<ISocialFriends>();
  friends->SyncFriends(Noting("yes"), Noting("no"));
  EXPECT_FALSE(friends->IsSyncing());
  network->isLoggedIn = true;
  friends->SyncFriends(Noting("yes"), Noting("no"));
  EXPECT_EQ(network->AnswerJson(R"({"data":[{"id":"2","name":"Ada Berg","picture":{"data":{"url":"http://a"}}},7],
                                "paging":{"next":"http://next"}})"),
            "me/friends?fields=id,name,first_name,picture.width(32).height(32)&limit=200");
  EXPECT_TRUE(friends->IsSyncing());
  EXPECT_EQ(network->AnswerJson(R"({"data":[{"id":3,"name":"Ben"}],"paging":{"previous":"x"}})"), "http://next");
  EXPECT_THAT(Heard(), ElementsAre("yes", "friends"));
  ASSERT_EQ(friends->FriendsList().Size(), 2u);
  const auto& ada = static_cast<const FacebookIdentityDataEntity&>(**friends->FriendsList().Find("2"));
  EXPECT_EQ(ada.Name + ' ' + ada.ProfilePhotoUrl, "Ada Berg http://a");
  EXPECT_EQ(std::exchange<std::vector<std::string>>(game.errors, {}).size(), 1u);  // 7 is no person

  for (const SocialAnswer& broken : {SocialAnswer{}, SocialAnswer{.raw = "<html>"}, SocialAnswer{.error = "late"},
                                     SocialAnswer{.isCancelled = true}}) {
    friends->SyncFriends(Noting("yes"), Noting("no"));
    network->Answer(broken);
    EXPECT_FALSE(friends->IsSyncing());
    EXPECT_THAT(Heard(), ElementsAre("no"));
  }
}

TEST_F(SocialModule, RequestsAreReadOnceAtATimeAndSentToFiftyFriendsAtOnce) {
  const auto messages = game.project.Get<ISocialMessages>();
  const auto read = [&] {
    messages->GetMessage([this](const std::optional<ISocialMessages::Requests>& requests) {
      if (!requests) return heard.push_back("unreadable");
      for (const auto& request : *requests) {
        const auto& one = static_cast<const FacebookRequestDataEntity&>(*request);
        heard.push_back(one.Name + ' ' + one.FacebookId + ' ' + one.Message + one.CreatedTime.Text(" yyyy"));
      }
    });
  };
  read();
  read();
  network->AnswerJson(R"({"data":[{"id":"9_1","from":{"id":"2","name":"Ada Berg"},"message":"A heart",
                               "created_time":"2030-01-02T03:04:05.000Z"},{}]})");
  EXPECT_THAT(Heard(), ElementsAre("Ada 2 A heart 2030", "   0001"));
  EXPECT_THAT(network->questions, IsEmpty());
  read();
  network->Answer({.error = "late"});
  EXPECT_THAT(Heard(), ElementsAre("unreadable"));
  game.errors.clear();

  std::vector<std::string> friends(121, "2");
  friends[60] = "";
  const auto send = [&] {
    messages->SendMessage(friends, "Hello", "", "", {},
                          [this](const auto& answer) { heard.push_back(answer ? "answer" : "none"); });
  };
  send();
  EXPECT_THAT(Heard(), ElementsAre("none"));
  game.errors.clear();
  network->isLoggedIn = true;
  send();
  EXPECT_EQ(network->AnswerJson("{}"), "Hello to 50");
  EXPECT_EQ(network->Answer({.error = "late"}), "Hello to 50");
  EXPECT_EQ(network->AnswerJson("{}"), "Hello to 20");
  EXPECT_THAT(Heard(), ElementsAre("answer", "sent", "answer", "answer", "sent"));
}

// Serves one picture, and counts.
struct PhotoWeb : IWeb {
  void Get(const std::string& address, std::function<void(WebAnswer)> done) override {
    ++downloads;
    done(address == "http://photo" ? WebAnswer{Texture(8, 4).EncodePng(), ""} : WebAnswer{"", "404"});
  }
  int downloads = 0;
};

TEST_F(SocialModule, APhotoIsLoadedOnceAndKeepsTheWidthOfWhatItReplaces) {
  const auto web = std::make_shared<PhotoWeb>();
  Device::Current().web = web;
  network->isLoggedIn = true;
  game.project.Get<ISocialFriends>()->SyncFriends({}, {});
  network->AnswerJson(R"({"data":[{"id":"2","picture":{"data":{"url":"http://photo"}}},
                              {"id":"3","picture":{"data":{"url":"http://gone"}}},
                              {"id":"4","picture":{"data":{"url":"/etc/hostname"}}}]})");
  Heard();
  const auto photos = std::dynamic_pointer_cast<FacebookProfilePhotoManager>(game.project.Get<ISocialProfilePhoto>());
  for (const char* person : {"2", "2", "3", "4", "nobody"}) {
    photos->GetProfilePhoto(
        person, [this](const auto& photo) { heard.push_back(std::to_string(photo->Width())); },
        [this](const std::exception& error) { heard.push_back(error.what()); });
  }
  EXPECT_THAT(Heard(), ElementsAre("8", "photo", "8", "photo", "404"));
  EXPECT_EQ(web->downloads, 2);

  auto& view = game.world.Create("Photo").Add<SpriteRenderer>();
  view.sprite = std::make_shared<Sprite>(std::make_shared<Texture>(200, 200));
  photos->GetProfilePhoto("2", nullptr, view, {0, 0}, Noting("shown"), {});
  EXPECT_THAT(Heard(), ElementsAre("shown", "photo"));
  EXPECT_FLOAT_EQ(view.sprite->Size().x, 2);
}

TEST_F(SocialModule, APhotoComesInTheSizeThatIsAskedFor) {
  const auto photos = std::dynamic_pointer_cast<FacebookProfilePhotoManager>(game.project.Get<ISocialProfilePhoto>());
  for (const SocialAnswer& answer :
       {SocialAnswer{.raw = Texture(8, 4).EncodePng()}, SocialAnswer{.raw = "{}"}, SocialAnswer{.error = "gone"}}) {
    photos->GetProfilePhotoCustomDimensions(
        "2", 8, 4, [this](const auto& photo) { heard.push_back(std::to_string(photo->Width())); },
        [this](const std::exception& error) { heard.push_back(error.what()); });
    EXPECT_EQ(network->Answer(answer), "/2/picture?height=4&width=8");
  }
  EXPECT_THAT(Heard(), ElementsAre("8", "Profile photo result is null", "Profile photo download failed: gone"));
}

TEST_F(SocialModule, TheNetworkHearsOfWonLevels) {
  game.Fire(OnLevelCompletedSignal{12});
  EXPECT_THAT(network->events, ElementsAre(R"(fb_mobile_level_achieved {"fb_level":12})"));
}

TEST(SocialSecrets, StayOutOfTheLog) {
  EXPECT_EQ(WithoutSecrets(R"({"message":"Bad token 1234567890abcdef1234","email":"a@b.c","birthday":"01/02/1990"})"),
            R"({"message":"Bad token ...","email":"...","birthday":"..."})");
  EXPECT_EQ(WithoutSecrets(R"({"email":"a\u0040b.c","birthday":"01\/02"})"), R"({"email":"...","birthday":"..."})");
  std::string page;
  while (page.size() < 100'000) page += "<p> ";
  EXPECT_LT(WithoutSecrets(page).size(), 2000u);
}

}  // namespace
}  // namespace lumora
