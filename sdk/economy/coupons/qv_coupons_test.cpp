#include "sdk/economy/coupons/qv_coupons.h"

#include "sdk/economy/payments/testing.h"

namespace lumora {
namespace {

struct TheCoupons : PurchaseTest {
  const Guid rocketForAFriend = *Guid::Parse("0f17620e-5f69-415e-9ca7-3e1afbeaac4b");  // for 5 crystals
};

TEST_F(TheCoupons, AMassCouponIsClaimedOnce) {
  phone.Launch();
  server.FailNext("CouponsService/claim", Fault::Status(500));
  for (const char* code : {"WELCOME", "WELCOME", "WELCOME", "NONSENSE"}) QVCoupons::Claim(code, Done(), Failed());
  Drain(phone);
  const std::string bad = "Can't claim coupon. Bad coupon code.";
  EXPECT_THAT(heard, testing::ElementsAre(testing::Ne("done"), "done", bad, bad));
  EXPECT_EQ(Shown("Crystal"), 15);
  EXPECT_EQ(Counted("Crystal"), 15);
  phone.Quit();
  phone.Start();
  const auto claimed = QVCoupons::Coupons().СlaimedCoupons;
  ASSERT_EQ(claimed.size(), 1);
  EXPECT_EQ(dynamic_cast<const QVMassCoupon&>(*claimed[0]).Code, "WELCOME");
}

TEST_F(TheCoupons, OnePlayerBuysWhatAnotherClaims) {
  TestDevice friends(server.Address());
  friends.Launch();
  const Guid recipient = QVApi::UserId();
  LaunchWith(7);
  const Guid giver = QVApi::UserId();
  for (int tries = 0; tries < 2; ++tries) QVCoupons::Purchase(rocketForAFriend, {recipient}, Done(), Failed());
  Drain(phone);
  EXPECT_EQ(heard, (Texts{"done", "Not enough items."}));
  EXPECT_EQ(Shown("Crystal"), 2);
  EXPECT_TRUE(QVCoupons::Coupons().UnclaimedCoupons.empty());

  friends.Use();
  QVCoupons::RetrieveServerCoupons({}, {});
  Drain(friends);
  const QVTargetedCoupon gift = QVCoupons::Coupons().UnclaimedCoupons.at(0);
  EXPECT_EQ(gift.Giver.Id, server.NameOf(giver));
  QVCoupons::Claim(gift.Code, {}, {});
  Drain(friends);
  EXPECT_EQ(Shown("RocketPreGameBooster"), 1);
  EXPECT_EQ(Counted("RocketPreGameBooster"), 1);
  EXPECT_TRUE(QVCoupons::Coupons().UnclaimedCoupons.empty());
  EXPECT_EQ(QVCoupons::Coupons().СlaimedCoupons.at(0)->Id, gift.Id);
}

TEST_F(TheCoupons, AreBoughtWithWhatWasGrantedInTheSameMoment) {
  LaunchWith(2);
  QVInventory::GrantItems(Crystals(5));
  QVCoupons::Purchase(rocketForAFriend, {QVApi::UserId()}, Done(), Failed());
  Drain(phone);
  EXPECT_EQ(heard, Texts{"done"});
  EXPECT_EQ(Shown("Crystal"), 2);
}

TEST_F(TheCoupons, FailAtOnceOffline) {
  server.GoDown();
  phone.Launch();
  QVCoupons::Purchase(rocketForAFriend, {}, Done(), Failed());
  QVCoupons::Claim("WELCOME", Done(), Failed());
  EXPECT_EQ(heard, (Texts{"Can't claim coupon in offline.", "Login is not fully completed."}));
}

TEST_F(TheCoupons, DoNotFailWithTheGoodsThatAreTriedAgainAheadOfThem) {
  phone.Launch();
  server.FailNext("grant", Fault::Status(500), 2);
  QVInventory::GrantItems(Coins(1));
  phone.Wait(1);
  QVCoupons::Claim("WELCOME", Done(), Failed());
  Drain(phone);
  EXPECT_EQ(heard, Texts{"done"});
}

TEST_F(TheCoupons, FailSoonWhenTheNetworkGoesInTheMiddleOfAnAnswer) {
  phone.Launch();
  server.FailNext("", Fault::Reset(), LocalBackend::Always);
  QVInventory::RetrieveServerInventory({}, {});
  phone.Wait(1);
  QVCoupons::Claim("WELCOME", Done(), Failed());
  phone.Wait(10);
  EXPECT_EQ(heard.size(), 1);
}

}  // namespace
}  // namespace lumora
