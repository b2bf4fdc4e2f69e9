/*
 * Plays games against a local server and checks what passes through the social network: login,
 * friends, photos, requests and application events. The fixture holds a log recorder, the server
 * and two players; its helpers work inside Use and wait with Until for the answers. Login comes
 * first in its tests, since it yields the ids by which friends and requests are addressed. The two
 * tests outside the fixture need one player and build their own server.
 */
#include "backend/local/local_backend.h"
#include "base/log_recorder.h"
#include "engine/device/social_network.h"
#include "engine/draw/texture.h"
#include "framework/contracts/levels.h"
#include "framework/profile/player_profile_entities_container.h"
#include "game/side_by_side.h"
#include "modules/social_network/facebook_entities.h"
#include "modules/social_network/facebook_messages_manager.h"
#include "sdk/session/login/qv_linker.h"
#include "sdk/session/social/qv_society.h"
#include "sdk/whole/qv_api.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// What players let their friends see of their game.
struct ShownProgress : BasePlayerProfile {
  static constexpr NameOf<ShownProgress> FullName = "Lumora.Tests.ShownProgress";
  int Stars = 0;
  // The public mark matters: the first test reads this field from the friend's side, out of the
  // public data.
  void Describe(Fields& fields) override { fields("Stars", Stars, {CofferPublic}); }
  // Takes nothing over from the other profile, so Stars keeps its value.
  bool Merge(const BasePlayerProfile&) override { return false; }
};

// Both games get the extra library, because Ann's game has to build Bob's ShownProgress as well as
// Bob's own.
ModuleLibraries ModulesWithProgress() {
  ModuleLibraries modules = GameModules();
  modules.push_back(Library<ShownProgress>("Lumora-Tests"));
  return modules;
}

struct TwoFriends : testing::Test {
  // Logs in at the social network, which links the account to the player. Gives the account's id.
  std::string LogIn(GameOnDevice& player, bool again = false) {
    std::string id;
    // QVLinker, QVApi and QVVendorUserData are called without naming a game, so such calls belong
    // inside Use of the player they are meant for.
    player.Use([&] {
      const auto identity = player.Get<ISocialIdentity>();
      bool isLinked = false;
      identity->Login([&] { isLinked = true; }, {}, again);
      // Waits for the link and the identity together, since the next line dereferences the
      // identity.
      EXPECT_TRUE(player.Until([&] { return isLinked && identity->UserIdentity() != nullptr; }));
      id = PersonOf(identity->UserIdentity()).FacebookId;
      EXPECT_THAT(QVLinker::GetFacebookIdentifiers(), ElementsAre(id));
    });
    return id;
  }
  // Casts without a check, so it takes only a non-null identity that is a Facebook one.
  static const FacebookIdentityDataEntity& PersonOf(const Identity& identity) {
    return static_cast<const FacebookIdentityDataEntity&>(*identity);
  }
  static std::string EmailOf(GameOnDevice& player) {
    std::string email;
    player.Use([&] {
      // Missing data and data without an email both count as not yet known, and the wait goes on.
      const auto known = [&] {
        const auto data = QVVendorUserData::GetVendorUserData("facebook");
        const std::string* found = data ? data->Find("email") : nullptr;
        email = found ? *found : "";
        return !email.empty();
      };
      EXPECT_TRUE(player.Until(known));
    });
    return email;
  }

  void ShowStars(GameOnDevice& player, int stars) {
    player.Use([&] {
      player.Get<IPlayerProfileManager>()->GetOrEmpty<ShownProgress>()->Stars = stars;
      QVApi::SaveData();
      // Looks at the server's copy, because that is where a friend's game gets it from. Only the
      // name is searched for, not the number, which suits one call per player.
      const auto isSaved = [&] {
        return server.Player(QVApi::UserId()).Write().find("ShownProgress") != std::string::npos;
      };
      EXPECT_TRUE(player.Until(isSaved));
    });
  }

  // Declared first, so it is built before the server and the games and destroyed after them; what
  // they log in between can be searched.
  log::Recorder log;
  // Has to stand before the players, whose initialisers ask for its address. Destruction runs the
  // other way, so the games go first.
  LocalBackend server{{}};
  GameOnDevice ann{server.Address(), ModulesWithProgress()}, bob{server.Address(), ModulesWithProgress()};
};

TEST_F(TwoFriends, FindEachOtherAndSendARequestUntilATokenIsWithdrawn) {
  const std::string annsId = LogIn(ann), bobsId = LogIn(bob);
  // Needs the ids of both accounts, hence after both logins.
  server.Befriend(annsId, bobsId);
  ShowStars(bob, 7);
  const std::string secrets[] = {EmailOf(ann), EmailOf(bob), annsId + '-', bobsId + '-'};  // these begin the tokens

  // Ann sees Bob with his photo and what he shows of his game, and sends him something.
  ann.Use([&] {
    const auto friends = ann.Get<ISocialFriends>();
    bool hasFriends = false, hasProfiles = false, isSent = false;
    friends->SyncFriends([&] { hasFriends = true; }, {});
    // A failed ASSERT leaves only this lambda; the test goes on behind Use.
    ASSERT_TRUE(ann.Until([&] { return hasFriends; }));
    ASSERT_EQ(friends->FriendsList().Size(), 1u);
    // A second step after the friends list: it brings the profiles that the entries are checked
    // for below.
    friends->SyncFriendsPublicCofferData([&] { hasProfiles = true; }, {});
    ASSERT_TRUE(ann.Until([&] { return hasProfiles; }));
    const Identity* found = friends->FriendsList().Find(bobsId);
    ASSERT_TRUE(found && PersonOf(*found).Profile);
    auto& profile = static_cast<PlayerProfileEntitiesContainer&>(*PersonOf(*found).Profile);
    EXPECT_EQ(profile.Get<ShownProgress>()->Stars, 7);
    EXPECT_FALSE(PersonOf(*found).Name.empty());

    std::shared_ptr<Texture> photo;
    ann.Get<ISocialProfilePhoto>()->GetProfilePhoto(bobsId, [&](const auto& picture) { photo = picture; }, {});
    ASSERT_TRUE(ann.Until([&] { return photo != nullptr; }));
    EXPECT_EQ(photo->Width(), FacebookSettingsDataEntity::PROFILE_PICTURE_WIDTH);

    // A null answer leaves isSent false, so a refused request shows up as a wait that fails.
    ann.Get<ISocialMessages>()->SendMessage({bobsId}, "A heart for you", "", "heart", {},
                                            [&](const auto& answer) { isSent = answer != nullptr; });
    EXPECT_TRUE(ann.Until([&] { return isSent; }));
  });

  // Bob reads and deletes it.
  bob.Use([&] {
    const auto messages = std::dynamic_pointer_cast<FacebookMessagesManager>(bob.Get<ISocialMessages>());
    std::optional<ISocialMessages::Requests> requests;
    const auto read = [&] {
      // Without the reset the second read would be content with the first answer and would not see
      // the deletion.
      requests.reset();
      messages->GetMessage([&](const auto& all) { requests = all; });
      ASSERT_TRUE(bob.Until([&] { return requests.has_value(); }));
    };
    read();
    ASSERT_EQ(requests->size(), 1u);
    const auto& request = static_cast<const FacebookRequestDataEntity&>(*requests->front());
    // One comparison for three fields: sender, message and data, joined in that order.
    EXPECT_EQ(request.FacebookId + request.Message + request.Data, annsId + "A heart for youheart");
    bool isDeleted = false;
    messages->RemoveRequestFromFacebook(request.RequestId, [&](bool done) { isDeleted = done; });
    ASSERT_TRUE(bob.Until([&] { return isDeleted; }));
    // Asks anew instead of trusting isDeleted, to see that the request is really gone.
    read();
    EXPECT_TRUE(requests->empty());
  });

  // The network withdraws the tokens: what comes next logs out.
  server.WithdrawSocialTokens();
  ann.Use([&] {
    bool hasFailed = false, isOut = false;
    const Subscription listening = ann.Get<SignalBus>()->On<OnSocialLogout>([&](auto&) { isOut = true; });
    // No callback for success is given: a sync that still worked would leave hasFailed false and
    // fail the wait.
    ann.Get<ISocialFriends>()->SyncFriends({}, [&] { hasFailed = true; });
    EXPECT_TRUE(ann.Until([&] { return hasFailed && isOut; }));
    EXPECT_FALSE(ann.Get<ISocialIdentity>()->IsLoggedIn());
  });
  // Stands at the end so that the log also covers the failed sync and the logout.
  for (const std::string& secret : secrets) EXPECT_THAT(log.Text(), Not(HasSubstr(secret)));
}

TEST_F(TwoFriends, AreLinkedAndAskedForTheirEmailOnlyOnce) {
  LogIn(ann);
  // Waits until the email has come, so that the first login's request for it is over before the
  // calls are forgotten.
  EmailOf(ann);
  // From here on the server's list holds only what the second login causes.
  server.ForgetCalls();
  LogIn(ann, true);
  // LogIn does not wait for this call, so it is awaited here before it is counted.
  ann.Use([&] { EXPECT_TRUE(ann.Until([&] { return !server.Calls("social/me").empty(); })); });
  EXPECT_EQ(server.Calls("social/me").size(), 1u);  // for the name
  EXPECT_TRUE(server.Calls("bind").empty());
}

TEST_F(TwoFriends, ASecondTapOnLoginWaitsForTheFirst) {
  ann.Use([&] {
    const auto identity = ann.Get<ISocialIdentity>();
    int links = 0;
    // Nothing is awaited between the taps, so the second meets a login still under way. Both
    // callbacks must come, and neither may be the failure.
    for (int tap = 0; tap < 2; ++tap) identity->Login([&] { ++links; }, [] { FAIL(); }, false);
    EXPECT_TRUE(ann.Until([&] { return links == 2; }));
    EXPECT_TRUE(identity->IsLoggedIn());
  });
}

TEST(SocialNetworkOfTheGame, CountsStartsAndWonLevels) {
  const log::Recorder quiet;
  const LocalBackend server({});
  GameOnDevice player(server.Address());
  player.Use([&] {
    player.Get<SignalBus>()->Fire(OnLevelCompletedSignal{12});
    // Two events are due although only one signal is fired: the start of the game reports itself.
    EXPECT_TRUE(player.Until([&] { return server.AppEvents().size() >= 2; }));
  });
  std::string events;
  for (const Json& event : server.AppEvents()) events += event.Write();
  EXPECT_THAT(events, AllOf(HasSubstr("fb_mobile_activate_app"), HasSubstr(R"({"fb_level":12})")));
}

TEST(SocialNetworkOfTheGame, HoldsNothingUpWhenItIsSilent) {
  const log::Recorder quiet;
  LocalBackend server({});
  // Both calls stay unanswered for the whole test, so that the game has something pending when it
  // is closed.
  for (const char* call : {"app_events", "social/login"})
    server.FailNext(call, LocalBackend::Fault::NoAnswer(), LocalBackend::Always);
  // Optional, so that the test can destroy the game at a chosen moment and time it.
  std::optional<GameOnDevice> player(server.Address());
  player->Use([&] {
    const auto identity = player->Get<ISocialIdentity>();
    identity->Login({}, {}, false);
    // The request must have reached the server first; otherwise the shutdown would be timed with
    // no login pending.
    EXPECT_TRUE(player->Until([&] { return !server.Calls("social/login").empty(); }));
    EXPECT_TRUE(identity->IsSyncing());
  });
  const auto end = std::chrono::steady_clock::now();
  player.reset();
  EXPECT_LT(std::chrono::steady_clock::now() - end, std::chrono::seconds(10));  // it would answer for thirty
}

}  // namespace
}  // namespace lumora
