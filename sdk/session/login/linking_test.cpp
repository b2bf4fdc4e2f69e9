#include "sdk/core/sdk_exceptions.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/session/identity/identity_controller.h"
#include "sdk/session/identity/testing.h"
#include "sdk/session/login/backend_controller.h"
#include "sdk/session/login/qv_linker.h"

namespace lumora {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

struct Linking : IdentityFixture {
  void LinkFacebook(TestDevice& device) {
    device.Use();
    const size_t before = outcomes.size();
    QVLinker::LinkFB("fb-1", "its token", outcomes.Done(), outcomes.Failed());
    ASSERT_TRUE(device.Until([&] { return outcomes.size() > before; }));
  }
  static int Coins() { return QVInventory::GetItemAmount(QVInventoryItemsGenerated::Coin()); }
  static void Earn(TestDevice& device, int coins) {
    QVInventory::GrantItems(QVInventoryItemAmountPair{QVInventoryItemsGenerated::Coin(), coins});
    device.Wait(1);
  }
};

TEST_F(Linking, LinkedAccountsAreKnownAlsoOffline) {
  phone.Launch();
  LinkFacebook(phone);
  LinkFacebook(phone);
  EXPECT_EQ(CallsOf("bind"), 1u) << "the second time, the player has it already";
  for (const auto link : {QVLinker::LinkAndroid, QVLinker::LinkIOs, QVLinker::LinkLinux, QVLinker::LinkMac,
                          QVLinker::LinkWebGL, QVLinker::LinkWindows}) {
    link("device-" + std::to_string(outcomes.size()), outcomes.Done(), outcomes.Failed());
    phone.Wait(1);
  }
  EXPECT_THAT(outcomes, ::testing::ElementsAreArray(std::vector<std::string>(8, "done")));

  phone.Kill();
  server.GoDown();
  phone.Start();
  EXPECT_THAT(QVLinker::GetFacebookIdentifiers(), ElementsAre("fb-1"));
  EXPECT_THAT(QVLinker::GetAndroidIdentifiers(), ElementsAre("device-2"));
  EXPECT_THAT(QVLinker::GetIosIdentifiers(), ElementsAre("device-3"));
  EXPECT_THAT(QVLinker::GetPrimaryIdentifiers(), ElementsAre());
  EXPECT_TRUE(QVLinker::IdentityExists("device-6"));
  EXPECT_FALSE(QVLinker::IdentityExists("fb-2"));
}

TEST_F(Linking, AGuestWhoLinksToAnOlderAccountBecomesItsPlayerWithAllGoods) {
  TestDevice older(server.Address());
  older.Launch();
  const Guid owner = QVApi::UserId();
  Earn(older, 100);
  LinkFacebook(older);

  phone.Launch();
  const Guid guest = QVApi::UserId();
  Earn(phone, 7);
  std::vector<std::string> ids;
  const Subscription binding = phone.Use().Get<BackendController>().OnBindingComplete.On(
      [&](const auto&, const std::string& previous, const std::string& now) {
        ids = {previous, now};
      });
  LinkFacebook(phone);
  EXPECT_THAT(outcomes, ElementsAre("done", "done"));
  EXPECT_THAT(ids, ElementsAre(guest.Text(), owner.Text()));
  EXPECT_EQ(QVApi::UserId(), owner);
  EXPECT_EQ(Coins(), 107);

  phone.Reinstall();
  older.Kill();
  for (TestDevice* device : {&phone, &older}) {
    device->Launch();
    EXPECT_EQ(QVApi::UserId(), owner);
    EXPECT_EQ(Coins(), 107);
  }
}

TEST_F(Linking, ADeviceThatWasLeftBehindAsTheGuestFollowsToProfileAndGoods) {
  TestDevice older(server.Address()), twin(server.Address());
  older.Launch();
  const Guid owner = QVApi::UserId();
  Earn(older, 100);
  LinkFacebook(older);

  phone.makeProfile = twin.makeProfile = [] { return std::make_shared<LevelProfile>(); };
  phone.Launch();
  Earn(phone, 7);
  phone.Kill();
  std::filesystem::copy(phone.device.persistentData, twin.device.persistentData,
                        std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
  twin.Launch();
  phone.Launch();
  LinkFacebook(phone);

  twin.Use();
  EXPECT_EQ(Coins(), 7);
  static_cast<LevelProfile&>(*QVApi::PlayerProfile()).level = 3;
  QVApi::SaveData();
  EXPECT_TRUE(twin.Until([&] { return QVApi::UserId() == owner && Coins() == 107; })) << Coins();
}

TEST_F(Linking, WhenTheAnswerIsLostASecondTryEndsAtTheOlderAccount) {
  TestDevice older(server.Address());
  older.Launch();
  const Guid owner = QVApi::UserId();
  LinkFacebook(older);

  phone.Launch();
  server.FailNext("bind", Fault::HalfBody().AfterActing());
  LinkFacebook(phone);
  EXPECT_TRUE(FailureAs<backend::TransportException>(outcomes.last));
  LinkFacebook(phone);
  EXPECT_EQ(outcomes.back(), "done");
  EXPECT_EQ(QVApi::UserId(), owner);
}

TEST_F(Linking, ItFailsTooEarlyOfflineAndWhenRefused) {
  phone.Open();
  QVLinker::LinkMac("mac", outcomes.Done(), outcomes.Failed());
  EXPECT_TRUE(FailureAs<SdkNotInitedException>(outcomes.last));
  EXPECT_THAT(QVLinker::GetIosIdentifiers(), ElementsAre());
  phone.Start();
  QVLinker::LinkMac("mac", outcomes.Done(), outcomes.Failed());
  EXPECT_TRUE(FailureAs<UserNotLoggedInException>(outcomes.last));
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("user init"), HasSubstr("user init"), HasSubstr("user login")));

  server.GoDown();
  phone.Launch();
  LinkFacebook(phone);
  EXPECT_EQ(outcomes.back(), "Login is not successful!");

  server.ComeBack();
  phone.Wait(2);
  server.FailNext("bind", Fault::Failure("AccessDenied"));
  LinkFacebook(phone);
  EXPECT_THAT(outcomes.back(), HasSubstr("Code: AccessDenied"));
  EXPECT_FALSE(QVLinker::IdentityExists("fb-1"));
  EXPECT_EQ(CallsOf("bind"), 1u);

  QVLinker::LinkMac(
      "mac", [] { throw std::runtime_error("the game's fault"); }, outcomes.Failed());
  phone.Wait(1);
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("An error occured in callback")));
  EXPECT_TRUE(QVLinker::IdentityExists("mac"));
}

TEST_F(Linking, ALinkNeverOverlapsALoadOrSaveOfTheProfile) {
  phone.Launch();
  bool isInSync = false;
  BackendController session(phone.Use(), phone.Use().Get<IdentityController>(),
                            {.IsProfileInSync = [&] { return isInSync; }});
  const auto link = [&](const char* id) {
    session.LinkAlias(IdentityAliasFactory::AliasFromRaw(AliasIdType::Test, id), outcomes.Done(), outcomes.Failed());
  };
  link("a");
  session.FailWaitingLinks(std::make_exception_ptr(std::runtime_error("no profile")));
  link("b");
  link("c");
  phone.Wait();
  EXPECT_EQ(CallsOf("bind"), 0u);

  isInSync = true;
  session.ProcessWaitingLinks();
  phone.Wait();
  EXPECT_THAT(outcomes, ElementsAre("no profile", "Other binding already in progress!", "done"));
  EXPECT_THAT(session.GetSecondaryIdentifiers(AliasIdType::Test), ElementsAre("b"));
}

TEST_F(Linking, WhatIsSavedMeanwhileFollowsWhateverBecomesOfTheLink) {
  phone.makeProfile = [] { return std::make_shared<LevelProfile>(); };
  phone.Launch();
  for (const size_t level : {1, 2}) {
    if (level == 1) server.FailNext("bind", Fault::Failure("AccessDenied"));
    const auto answer = HoldAnswers(phone.Use(), "bind");
    QVLinker::LinkFB("fb-1", "its token", outcomes.Done(), outcomes.Failed());
    static_cast<LevelProfile&>(*QVApi::PlayerProfile()).level = static_cast<int>(level);
    QVApi::SaveData();
    for (int frame = 0; frame < 3; ++frame) phone.Step();
    EXPECT_EQ(phone.Use().transports.ActiveRequests(), 1) << "the link alone";
    answer();
    phone.Wait(1);
    EXPECT_EQ(outcomes.size(), level);
    EXPECT_EQ(CallsOf("CofferUpdateService/update"), level);
  }
}

}  // namespace
}  // namespace lumora
