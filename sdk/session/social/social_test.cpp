/*
 * Checks the social facades from the view of one phone against the fixture's server. Friend plays
 * further devices that link an account and save a profile, which the phone then looks up.
 * Callbacks report into outcomes, whose order the tests compare.
 */
#include <gmock/gmock.h>

#include "sdk/session/analytics/qv_traits.h"
#include "sdk/session/identity/testing.h"
#include "sdk/session/login/qv_linker.h"
#include "sdk/session/social/qv_society.h"

namespace lumora {
namespace {

// Just Level is marked CofferPublic, so another player who reads this profile must find Secret at
// 0.
struct Showing : PlayerProfileOf<Showing> {
  int level = 0, secret = 0;
  void Describe(Fields& fields) override {
    fields("Level", level, {CofferPublic});
    fields("Secret", secret);
  }
  bool Merge(IPlayerProfile&) override { return false; }
};

struct Society : IdentityFixture {
  Society() {
    phone.makeProfile = [] { return std::make_shared<Showing>(); };
  }

  // Launch makes the other device the current one, so the facade calls below act for it. The waits
  // let the link and then the save reach the server before the device goes at the end of the
  // function.
  Guid Friend(const std::string& facebookId, int level) {
    TestDevice other(server.Address());
    other.makeProfile = phone.makeProfile;
    other.Launch();
    QVLinker::LinkFB(facebookId, "token", {}, {});
    other.Wait();
    auto& profile = static_cast<Showing&>(*QVApi::PlayerProfile());
    // Both fields get the same number, so a leaked secret would show as 7 instead of 0.
    profile.level = profile.secret = level;
    QVApi::SaveData();
    other.Wait();
    EXPECT_EQ(UserTrait<bool>{"$Profile.FacebookConnected"}.Get(), true);
    return QVApi::UserId();
  }
};

TEST_F(Society, ShowsThePublicPartOfFriendsWhoHaveOne) {
  const Guid ann = server.NameOf(Friend("ann", 7));
  // Bob saves level 0, the default, and is expected to be left out just as the unknown "nobody"
  // is.
  Friend("bob", 0);
  phone.Launch();
  std::vector<QVCofferData> friends;
  QVSociety::GetUsersData(
      {"nobody", "ann", "bob"}, AliasIdType::Facebook, [&](const auto& all) { friends = all; }, outcomes.Failed());
  phone.Wait();
  ASSERT_EQ(friends.size(), 1u);
  const auto& profile = static_cast<Showing&>(*friends[0].Profile);
  EXPECT_TRUE(friends[0].SecondaryId == "ann" && friends[0].PrimaryId == ann && profile.level == 7 &&
              profile.secret == 0);

  // Waiting inside the loop keeps the outcomes in order: first Ann's id, then the failure for
  // "nobody".
  for (const std::string id : {"ann", "nobody"}) {
    QVSociety::GetPrimaryIdByFb(
        id, [&](Guid found) { outcomes.push_back(found.Text()); }, outcomes.Failed());
    phone.Wait();
  }
  EXPECT_THAT(outcomes, testing::ElementsAre(ann.Text(), "'nobody' is not presented in the dictionary!"));
}

TEST_F(Society, KnowsNothingOfAFacebookUserWhomNobodyHasTold) {
  for (const bool isStarted : {false, true}) {
    if (isStarted) phone.Launch();
    // No operand here cuts the expression short while the getters return empty values, so all five
    // run in each round and leave five errors before the start.
    EXPECT_FALSE(QVFacebook::Name() || QVFacebook::Id() || QVFacebook::Email());
    EXPECT_TRUE(QVFacebook::Gender() == FacebookGender::unknown && QVFacebook::FriendsCount() == 0);
    EXPECT_EQ(TakeErrors().size(), isStarted ? 0u : 5u) << "each tells that it is too early";
  }
}

TEST_F(Society, KeepsAVendorsDataWithTheIdentity) {
  phone.Launch();
  const QVVendorUserData::Content content{{"email", "ann@example.org"}};
  EXPECT_FALSE(QVVendorUserData::GetVendorUserData("facebook"));
  QVVendorUserData::SetVendorUserData("facebook", content, outcomes.Done(), outcomes.Failed());
  phone.Wait();
  EXPECT_EQ(QVVendorUserData::GetVendorUserData("facebook"), content);

  // Empties the device's files, so the data read next has to come from the backend.
  phone.Reinstall();
  phone.Launch();
  QVVendorUserData::Content remote;
  QVVendorUserData::GetVendorUserDataRemote(
      "facebook", [&](const auto& found) { remote = found; }, outcomes.Failed());
  phone.Wait();
  EXPECT_EQ(remote, content);
  EXPECT_THAT(outcomes, testing::ElementsAre("done"));
  EXPECT_TRUE(UserTrait<DateTime>{"$General.InstalledAt"}.Get());
}

}  // namespace
}  // namespace lumora
