/*
 * Tests the player's name, avatars and linked accounts. The fixture swaps the shell's sdk for one
 * whose configuration holds the given avatars, then starts the user info modules; its tests call
 * the managers through the project and look at the saved profiles to see what was kept. The linked
 * accounts are tested apart, on the sdk's online fixture and without any modules.
 */
#include "engine/draw/texture.h"
#include "sdk/content/config/testing.h"
#include "sdk/core/settings/content_settings.h"
#include "sdk/session/login/qv_linker.h"
#include "sdk/testing_online.h"
#include "sdk/whole/qv_api.h"
#include "ui/testing.h"
#include "ui/user_info/avatar_manager.h"
#include "ui/user_info/user_info_manager.h"
#include "ui/user_info/user_name_manager.h"

namespace lumora {

ModuleLibrary UserInfoModule();

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class UserInfo : public ShellTest {
 protected:
  void StartWith(const Json& avatars) {
    SdkSetup setup = OfflineSdk(Json::Object({{"avatars_module_config", avatars}}));
    const auto settings = ShippedSettings();
    setup.settings = settings;
    const ZipFile files = pictures.Pack(*settings);
    // The base class has already built an sdk on this world; it goes before the next one is made.
    sdk.reset();
    sdk.emplace(world, std::move(setup));
    ModuleLibrary modules = UserInfoModule();
    modules.Add<BinariesPackage>();
    Start({files}, {}, std::move(modules));
    QVApi::Init(project->Get<IPlayerProfileManager>()->GetInstance(), {});
    Step(3);
  }
  // Gives the live profile rather than a copy, so a test can also plant a value in it.
  template <class T>
  std::shared_ptr<T> Saved() {
    return project->Get<IPlayerProfileManager>()->Get<T>();
  }
  ShippedFiles pictures;
};

TEST_F(UserInfo, WhoeverHasNoNameIsAGuest) {
  StartWith(Json::Object());
  const auto names = project->Get<IUserNameManager>();
  EXPECT_EQ(names->GetName(), "Guest");
  EXPECT_EQ(Saved<UserNamePlayerProfileEntity>()->UserName, "Guest");
  names->ChangeName("Ada");
  EXPECT_EQ(names->GetName(), "Ada");
  // An empty name is saved as it is; the next GetName replaces it with "Guest".
  names->ChangeName("");
  EXPECT_EQ(Saved<UserNamePlayerProfileEntity>()->UserName, "");
  EXPECT_EQ(names->GetName(), "Guest");
}

TEST_F(UserInfo, AvatarsAreThoseOfTheConfiguration) {
  // Three kinds of entry: "a" gets a real picture below, "broken" has no id and is left out, "b"
  // is offered although its image is mere text.
  Json offered = Json::Parse(R"({"a": {"id": "a1"}, "broken": {"image": 5}, "b": {"id": "a2", "image": "no file"}})");
  offered["a"]["image"] = pictures.Add("a1.png", "a1/1", Texture(3, 2).EncodePng());
  StartWith(offered);
  const auto avatars = project->Get<IAvatarManager>();
  EXPECT_THAT(avatars->GetAllIds(), ElementsAre("a1", "a2"));
  errors.clear();  // of the broken one

  Saved<UserAvatarPlayerProfileEntity>()->CurrentAvatarId = "a3";  // it was offered once
  EXPECT_EQ(avatars->GetCurrentAvatar(), "a1");
  EXPECT_EQ(Saved<UserAvatarPlayerProfileEntity>()->CurrentAvatarId, "a1");
  EXPECT_TRUE(avatars->ChangeAvatar("a2"));
  EXPECT_EQ(avatars->GetCurrentAvatar(), "a2");
  std::shared_ptr<Texture> picture;
  avatars->Get("a1", [&](auto came) { picture = came; });
  Step(5);
  ASSERT_TRUE(picture);
  EXPECT_EQ(picture->Width(), 3);
  EXPECT_THAT(errors, IsEmpty());

  // Ids are compared exactly, so "A1" is not "a1", and the choice stays "a2".
  EXPECT_FALSE(avatars->ChangeAvatar("A1"));
  EXPECT_EQ(avatars->GetCurrentAvatar(), "a2");
  const auto unexpected = [](auto) { ADD_FAILURE(); };
  avatars->Get("a3", unexpected);
  avatars->Get("a2", unexpected);
  // The recorder keeps the patterns with their placeholders unfilled, one for each of the three
  // refused calls, in order.
  EXPECT_THAT(errors, ElementsAre("Avatar id {0} not found in config", "Avatar {0} not found",
                                  "The picture of avatar {0} cannot be shown: {1}"));
}

TEST_F(UserInfo, WithoutAnyAvatarTheChoiceIsKept) {
  StartWith(Json::Object());
  Saved<UserAvatarPlayerProfileEntity>()->CurrentAvatarId = "a3";
  // With nothing offered there is no first avatar to fall back on, so the saved "a3" is not
  // overwritten.
  EXPECT_EQ(project->Get<IAvatarManager>()->GetCurrentAvatar(), "");
  EXPECT_EQ(Saved<UserAvatarPlayerProfileEntity>()->CurrentAvatarId, "a3");
}

struct LinkedPlayer : OnlineTest {};

TEST_F(LinkedPlayer, IsKnownByTheAccountsOfEachKind) {
  phone.Launch();
  QVLinker::LinkFB("friend", "its token", {}, {});
  phone.Wait(1);
  QVLinker::LinkIOs("tablet", {}, {});
  phone.Wait(1);
  QVLinker::LinkAndroid("phone", {}, {});
  phone.Wait(1);
  UserInfoManager ids;
  EXPECT_EQ(ids.GetPrimaryId(), QVApi::UserId());
  EXPECT_THAT(ids.GetFacebook(), ElementsAre("friend"));
  EXPECT_THAT(ids.GetIos(), ElementsAre("tablet"));
  EXPECT_THAT(ids.GetAndroid(), ElementsAre("phone"));
}

}  // namespace
}  // namespace lumora
