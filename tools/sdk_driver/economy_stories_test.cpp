#include "tools/sdk_driver/testing.h"

namespace lumora::driver {
namespace {

using testing::HasSubstr, testing::StartsWith;

using EconomyStory = DriverTest;

TEST_F(EconomyStory, PurchasesReachInventoryHistoryAndTraits) {
  DrivenPhone ann(server);
  EXPECT_EQ(ann("store"),
            "SmallCrystals 1.99 USD, LargeCrystals 9.99 USD, StarterPack 4.99 USD, MarketPouch 1.99 USD, "
            "MarketChest 9.99 USD, DailyCrystals 6.99 USD");
  ann.Do({"buy SmallCrystals", "buy-and-spend LargeCrystals Crystal:9"});
  EXPECT_EQ(ann("inventory"), "Crystal:541");
  EXPECT_EQ(Counted(ann, "Crystal"), 541);
  EXPECT_EQ(Kept(ann, "payments").Items().size(), 2u);
  EXPECT_EQ(ann.Transactions(true), 2);

  EXPECT_EQ(ann("trait $Payments.PaymentCount int"), "2");
  PassHours(25, {&ann});
  EXPECT_EQ(Kept(ann, "traits").At("$Payments.PaymentCount").Write(), "2");

  ann.Reinstall();
  ann.Do({"init", "login"});
  EXPECT_EQ(ann("history"), "SmallCrystals 199 USD, LargeCrystals 999 USD");
  EXPECT_EQ(ann("inventory"), "Crystal:541");
}

TEST_F(EconomyStory, ASubscriptionRipensAndIsCollected) {
  DrivenPhone ann(server, {"init", "login", "store", "buy DailyCrystals"});
  EXPECT_EQ(ann("deliveries"), "DailyCrystals nothing");
  EXPECT_EQ(ann("collect DailyCrystals"), "failed: Collect not available");

  PassHours(49, {&ann});
  EXPECT_EQ(ann("deliveries"), "DailyCrystals Crystal:20");
  ann.Do({"collect DailyCrystals"});
  EXPECT_EQ(ann("deliveries"), "DailyCrystals nothing");
  EXPECT_EQ(ann("inventory"), "Crystal:50");
  EXPECT_EQ(Counted(ann, "Crystal"), 50);
}

TEST_F(EconomyStory, GoodsAreTradedBetweenBucketsAndDropped) {
  DrivenPhone ann(server);
  ann.Do({"grant Crystal:10,Coin:3", "spend Coin:1", "trade Gear:2 Crystal:4 quest"});
  EXPECT_EQ(ann("inventory"), "Coin:2,Crystal:6; quest Gear:2");
  EXPECT_EQ(Counted(ann, "Crystal"), 6);
  EXPECT_EQ(Counted(ann, "Gear", "quest"), 2);

  ann.Do({"drop quest"});
  EXPECT_EQ(ann("fetch-inventory"), "Coin:2,Crystal:6");
  EXPECT_EQ(Counted(ann, "Gear", "quest"), 0);
}

TEST_F(EconomyStory, AMassCouponServesEachPlayerOnceAndAGiftItsRecipient) {
  DrivenPhone ann(server), bob(server);
  for (DrivenPhone* phone : {&ann, &bob}) phone->Do({"claim WELCOME"});
  EXPECT_THAT(ann("claim WELCOME"), HasSubstr("Bad coupon code"));

  const std::string code = ann("give 0f17620e-5f69-415e-9ca7-3e1afbeaac4b " + bob("player"));
  EXPECT_EQ(ann("inventory"), "Crystal:10");
  EXPECT_EQ(Counted(ann, "Crystal"), 10);
  EXPECT_EQ(bob("coupons"), "waiting: " + code + " from " + server.NameOf(ann.Player()).Text() + "; claimed: Welcome");
  bob.Do({"claim " + code});
  EXPECT_THAT(bob("coupons"), StartsWith("waiting: none"));
  EXPECT_EQ(bob("inventory"), "Crystal:15,RocketPreGameBooster:1");
  EXPECT_EQ(Counted(bob, "RocketPreGameBooster"), 1);
}

TEST_F(EconomyStory, OnePlayerLeavesAValueForAnother) {
  DrivenPhone ann(server), bob(server);
  ann.Do({"put " + bob("player") + " gifts lives 3"});
  EXPECT_EQ(ann("values gifts"), "none");
  EXPECT_EQ(bob("values gifts"), "lives=3 from " + server.NameOf(ann.Player()).Text());
  bob.Do({"delete " + ann("player") + " gifts lives"});
  EXPECT_EQ(bob("values gifts"), "none");
  EXPECT_THAT(server.Calls().back().answer, testing::Not(HasSubstr("lives")));
}

}  // namespace
}  // namespace lumora::driver
