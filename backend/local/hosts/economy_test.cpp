#include <gtest/gtest.h>

#include <climits>

#include "backend/local/test_player.h"

namespace lumora::backend::tallyhold {
namespace {

using std::chrono::days;
using Units = std::vector<ItemUnit>;
constexpr std::nullopt_t none = std::nullopt;

PackageID PackageNamed(std::string_view name) {
  for (const MultiStorePackage& package : Offers().packages.All) {
    if (package.Name == name) return package.Id;
  }
  return {Guid::New()};
}

Payment PaymentFor(std::string_view package, const char* id) {
  return GooglePayment{.Package = PackageNamed(package), .Id = {id}, .Currency = "USD"};
}

struct Economy : TwoPlayers {
  static auto Buy(TestPlayer& player, std::string_view package, const char* id) {
    return player.Ask("tallyhold", &PaymentServiceClient::Purchase, PaymentFor(package, id), none, none);
  }
  static UserProfile ProfileOf(TestPlayer& player, std::optional<shared::OffsetLimit> page = {}) {
    const auto answer = player.Ask("tallyhold", &UserProfileServiceClient::Retrieve, none, none, page);
    return answer.As<UserProfileService::OutRetrieve::UserProfile>()->Value;
  }
  // Empty, or why it was refused.
  static std::string Claim(TestPlayer& player, const std::string& code) {
    const auto answer = player.Ask("tallyhold", &CouponsServiceClient::Claim, code, none);
    const auto* bad = answer.As<CouponsService::OutClaim::BadCouponFailure>();
    return bad ? Json::Parse(ToJson(bad->Value.Kind)).Text() : "";
  }
  std::string Collect() {
    return BranchOf(
        ann.Ask("tallyhold", &SubscriptionServiceClient::Collect, PackageNamed("DailyCrystals"), none, none, none));
  }
  int Crystals() { return server.Amount(ann.id, "Crystal"); }
};

TEST_F(Economy, EveryGrantGivesANewVersionAndAmountsNeverWrap) {
  Guid version;
  for (const int amount : {0, 0, INT32_MAX, 5}) {
    EXPECT_EQ(BranchOf(ann.Grant(Some(amount))), "InventoryTransactionSuccess");
    const Guid fresh = ProfileOf(ann).Inventory.Primary.Version;
    EXPECT_NE(std::exchange(version, fresh), fresh);
  }
  EXPECT_EQ(BranchOf(ann.Grant(Some(-1))), "UnknownItemsFailure");
  EXPECT_EQ(BranchOf(ann.Grant(Some(1, "Unheard of"))), "UnknownItemsFailure");
  EXPECT_EQ(Crystals(), INT32_MAX);
}

TEST_F(Economy, WhatIsNotThereIsNeitherSpentNorTraded) {
  ann.Grant(Some(10));
  const struct {
    Units cost;
    const char *bucket, *answer;
  } cases[] = {{{Some(11)}, "@", "NotEnoughItemsFailure"},
               {{Some(6), Some(6)}, "", "NotEnoughItemsFailure"},
               {{Some(1), Some(1, "Coin")}, "@", "NotEnoughItemsFailure"},
               {{Some(-1)}, "@", "UnknownItemsFailure"},
               {{Some(1)}, "chest", "UnknownBucketFailure"}};
  const Json before = server.Player(ann.id);
  for (const auto& one : cases) {
    const BucketID bucket{.Bucket = one.bucket};
    EXPECT_EQ(BranchOf(ann.Ask("tallyhold", &InventoryServiceClient::Dispose, one.cost, bucket)), one.answer);
    EXPECT_EQ(BranchOf(ann.Ask("tallyhold", &InventoryServiceClient::Trade, Units{Some(1)}, one.cost, none, bucket)),
              one.answer);
  }
  EXPECT_EQ(server.Player(ann.id), before);
}

TEST_F(Economy, ATradeFillsABucketThatCanBeDropped) {
  const BucketID chest{.Bucket = "chest"};
  ann.Grant(Some(10));
  ann.Ask("tallyhold", &InventoryServiceClient::Trade, Units{Some(3, "Coin")}, Units{Some(4), Some(0, "Star")}, chest,
          none);
  EXPECT_EQ(Crystals(), 6);
  EXPECT_EQ(server.Amount(ann.id, "Coin", "chest"), 3);
  for (const char* answer : {"CommonSuccess", "UnknownBucketFailure"}) {
    EXPECT_EQ(BranchOf(ann.Ask("tallyhold", &InventoryServiceClient::Drop, chest)), answer);
  }
}

TEST_F(Economy, APaymentIsPaidOutOnce) {
  server.FailNext("PaymentService/purchase", Fault::Reset().AfterActing());
  EXPECT_ANY_THROW(Buy(ann, "SmallCrystals", "first"));
  EXPECT_EQ(BranchOf(Buy(ann, "SmallCrystals", "first")), "PurchaseResponse");
  EXPECT_EQ(BranchOf(Buy(bob, "SmallCrystals", "first"), 2), "InvalidPaymentFailure");
  EXPECT_EQ(BranchOf(Buy(ann, "Unheard of", "second"), 2), "UnknownPackageFailure");
  Buy(ann, "SmallCrystals", "second");
  EXPECT_EQ(Crystals(), 100);

  const UserPurchases page = ProfileOf(ann, shared::OffsetLimit{.Limit = 9, .Offset = 1}).Purchases;
  EXPECT_EQ(page.PaymentsCount, 2);
  ASSERT_EQ(page.Payments.size(), 1u);
  EXPECT_EQ(page.Payments[0].Id().Id, "second");
}

TEST_F(Economy, WhatWasPaidForStaysWhenItsDisposalIsRefused) {
  const auto buy = [&](const char* id, bool disposeAll, int cost) {
    return BranchOf(ann.Ask("tallyhold", &PaymentServiceClient::PurchaseAndDispose, PaymentFor("SmallCrystals", id),
                            disposeAll, Units{Some(cost)}, none, none));
  };
  EXPECT_EQ(buy("a", true, 0), "PurchaseResponse");
  EXPECT_EQ(Crystals(), 0);
  for (int i = 0; i < 2; ++i) EXPECT_EQ(buy("b", false, 20), "PurchaseResponse");
  EXPECT_EQ(Crystals(), 30);
  EXPECT_EQ(buy("c", false, 999), "NotEnoughItemsFailure");
  EXPECT_EQ(Crystals(), 80);
}

TEST_F(Economy, DeliveriesRipenByTheServersClock) {
  const auto wait = [&](days span) {
    server.MoveClock(span);
    ann.token->Token = TestPlayer(server.Address(), "ann").token->Token;
  };
  Buy(ann, "DailyCrystals", "first");
  EXPECT_EQ(Collect(), "CollectNotAvailableFailure");
  EXPECT_EQ(BranchOf(Buy(ann, "DailyCrystals", "second"), 2), "ActiveSubscriptionFailure");
  wait(days(3));
  const UserSubsAndDeliveries told = ProfileOf(ann).SubsAndDeliveries;
  EXPECT_EQ(told.Deliveries.at(0).Next.at(0).When.ToUtc(), told.Subs.at(0).SubscribedAt.ToUtc() + days(4));
  EXPECT_EQ(Collect(), "UserInventory");
  EXPECT_EQ(Collect(), "CollectNotAvailableFailure");
  EXPECT_EQ(Crystals(), 30 + 3 * 10);

  wait(days(100));
  EXPECT_EQ(ProfileOf(ann).SubsAndDeliveries.Subs.at(0).Status, SubscriptionStatus::Inactive);
  Buy(ann, "DailyCrystals", "second");
  EXPECT_EQ(Crystals(), 30 + 3 * 10 + 30);
  EXPECT_EQ(Collect(), "UserInventory") << "what the first has left";
  EXPECT_EQ(Crystals(), 30 + 30 * 10 + 30);
}

TEST_F(Economy, AGuestsPaymentsAndSubscriptionGoOnInTheOlderAccount) {
  Buy(bob, "DailyCrystals", "first");
  bob.Become(bob.Bind("ann"));
  EXPECT_EQ(BranchOf(Buy(bob, "DailyCrystals", "first")), "PurchaseResponse");
  EXPECT_EQ(Crystals(), 30);
  EXPECT_EQ(ProfileOf(ann).Purchases.PaymentsCount, 1);
  EXPECT_EQ(ProfileOf(ann).SubsAndDeliveries.Subs.at(0).Status, SubscriptionStatus::Active);
}

TEST_F(Economy, AMassCouponIsClaimedOnceEachWithinItsLimits) {
  TestPlayer eve(server.Address(), "eve");
  EXPECT_EQ(Claim(ann, "EARLYBIRD"), "");
  EXPECT_EQ(Claim(ann, "EARLYBIRD"), "CouponLimitReached");
  EXPECT_EQ(Claim(bob, "EARLYBIRD"), "");
  EXPECT_EQ(Claim(eve, "EARLYBIRD"), "CouponLimitReached");
  EXPECT_EQ(Claim(ann, "LANTERNS"), "CouponExpired");
  EXPECT_EQ(Claim(ann, "a\nguess"), "CouponDisabled");
  EXPECT_EQ(server.Amount(ann.id, "Coin"), 100);
}

TEST_F(Economy, AGiftIsForItsRecipientsAlone) {
  const auto give = [&] {
    return BranchOf(ann.Ask("tallyhold", &CouponsServiceClient::Purchase, Offers().couponTemplates.at(0).Id,
                            std::vector{bob.id}, none));
  };
  ann.Grant(Some(7));
  EXPECT_EQ(give(), "CouponPurchaseResponse");
  EXPECT_EQ(give(), "NotEnoughItemsFailure");
  const std::string code = ProfileOf(bob).Coupons.Unclaimed.at(0).Code;
  EXPECT_EQ(Claim(ann, code), "CouponDisabled");
  EXPECT_EQ(Claim(bob, code), "");
  EXPECT_EQ(Claim(bob, code), "CouponLimitReached");
  EXPECT_TRUE(ProfileOf(bob).Coupons.Unclaimed.empty());
  EXPECT_EQ(server.Amount(bob.id, "RocketPreGameBooster"), 1);
}

}  // namespace
}  // namespace lumora::backend::tallyhold
