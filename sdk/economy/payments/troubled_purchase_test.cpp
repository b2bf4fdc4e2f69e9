#include "sdk/economy/coupons/qv_coupons.h"
#include "sdk/economy/payments/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre;

struct TroubledPurchases : PurchaseTest {
  Json Saved(const std::filesystem::path& file) { return PersistenceManager(phone.Use(), {file}).Peek().value(); }

  const Fault unknown = Fault::Body(R"({"PurchaseFailure": {"UnknownPaymentFailure": {}}})");

  // A counter on the screen, which looks at the inventory only when it is told to.
  void ShowCounter() {
    counting = QVInventory::OnInventoryUpdated().On([this] { counter = Shown("Crystal"); });
  }
  int counter = 0;
};

TEST_F(TroubledPurchases, ShowTheirGoodsOnceHoweverOftenTheAnswerIsLost) {
  OpenShop();
  ShowCounter();
  server.FailNext("PaymentService/purchase", Fault::Reset().AfterActing(), LocalBackend::Always);
  Buy(SmallCrystals);
  QVInventory::RetrieveServerInventory({}, {});
  Pass(30);
  EXPECT_EQ(counter, 50);
  server.Heal();
  Drain(phone);
  EXPECT_EQ(counter, 50);
}

TEST_F(TroubledPurchases, TheCounterComesDownWhenOneIsRefusedThatShowedWhileItWaited) {
  LaunchWith(20);
  OpenShop();
  ShowCounter();
  server.FailNext("PaymentService/purchase", Fault::Status(400));
  QVPayments::Purchase(SmallCrystals, "", Done(), Failed());
  server.FailNext("InventoryService/retrieve", Fault::Delay(std::chrono::milliseconds(200)));
  SpendOnServer(1);
  QVInventory::RetrieveServerInventory({}, {});
  phone.Step();
  Drain(phone);
  EXPECT_THAT(heard, ElementsAre(testing::Ne("done")));
  EXPECT_EQ(counter, 19);
}

TEST_F(TroubledPurchases, WhatWasPaidForShowsWhenOnlyTheDisposalIsRefused) {
  LaunchWith(20);
  OpenShop();
  ShowCounter();
  SpendOnServer(20);
  QVPayments::PurchaseAndDispose(SmallCrystals, "", false, {Crystals(70)}, Done(), Failed());
  Pass();
  Drain(phone);
  EXPECT_THAT(heard, ElementsAre("Not enough items."));
  EXPECT_EQ(Counted("Crystal"), 50);
  EXPECT_EQ(counter, 50);
}

TEST_F(TroubledPurchases, ATransactionThatStaysOpenDoesNotCostAnotherItsRecord) {
  OpenShop();
  store.Sell("lumora.unheard.of", {});
  Pass();
  store.nextOutcomes = {Outcome::Late(30)};
  QVPayments::PurchaseAndDispose(SmallCrystals, "gifts", false, {Crystals(9)}, {}, {});
  OpenShop();
  EXPECT_EQ(Counted("Crystal", "gifts"), 41);
  EXPECT_EQ(store.OpenTransactions(), 1);
}

TEST_F(TroubledPurchases, TheRecordOfAnotherProductIsCleared) {
  OpenShop();
  store.nextOutcomes = {Outcome::Cancel()};
  Buy(SmallCrystals, "gifts");
  for (const char* product : {"lumora.crystals.large", "lumora.crystals.small"}) store.Sell(product, {});
  Pass();
  Drain(phone);
  EXPECT_THAT(restored, ElementsAre("LargeCrystals/", "SmallCrystals/"));
  EXPECT_THAT(errors, ElementsAre(testing::HasSubstr("is not equals to id")));
}

TEST_F(TroubledPurchases, ARecordThatCannotBeWrittenRemovesTheOlderOne) {
  bool isFull = false;
  phone.setup.aroundWrite = [&](auto&, auto& write) { return !isFull && write(); };
  OpenShop();
  store.nextOutcomes = {Outcome::Cancel(), Outcome::Late(30)};
  QVPayments::PurchaseAndDispose(SmallCrystals, "", true, {}, {}, {});
  Pass();
  isFull = true;
  Buy(SmallCrystals);
  phone.Kill();
  isFull = false;
  OpenShop();
  EXPECT_EQ(Counted("Crystal"), 50);
}

TEST_F(TroubledPurchases, KeepTheirRecordUntilTheDiskHasTheirPayment) {
  bool isFull = true;
  phone.setup.aroundWrite = [&](const std::filesystem::path& path, const auto& write) {
    return !(isFull && path.filename().string().starts_with("tallyHoldQueue")) && write();
  };
  OpenShop();
  QVPayments::PurchaseAndDispose(SmallCrystals, "gifts", false, {Crystals(9)}, {}, {});
  Pass();
  phone.Kill();
  isFull = false;
  OpenShop();
  Drain(phone);
  EXPECT_EQ(Counted("Crystal", "gifts"), 41);
}

TEST_F(TroubledPurchases, AreNotLostWithTheBucketThatWasDroppedBefore) {
  OpenShop();
  Buy(DailyCrystals);
  server.MoveClock(std::chrono::days(1));
  OpenShop();
  const auto buy = [&] { QVPayments::Purchase(SmallCrystals, "bag", Done(), Failed()); };
  const auto collect = [&] { QVPayments::CollectDeliveries(DailyCrystals, "bag", Done(), Failed()); };
  const struct {
    int failures;  // of the drop
    std::function<void()> add;
    int crystals;
  } cases[] = {{1, buy, 50}, {3, buy, 50}, {1, collect, 10}};
  for (const auto& [failures, add, crystals] : cases) {
    SCOPED_TRACE(std::to_string(failures) + " failures, " + std::to_string(crystals) + " crystals");
    heard.clear();
    QVInventory::GrantItems(Coins(1), "bag");
    Drain(phone);
    server.FailNext("drop", Fault::Status(500), failures);
    QVInventory::DropBucketFromAdditionalList("bag");
    Pass(1);
    add();
    Pass(1);
    EXPECT_THAT(heard, ElementsAre("done"));
    EXPECT_EQ(Shown("Crystal", "bag"), crystals);
    Drain(phone);
    EXPECT_EQ(Counted("Crystal", "bag"), crystals);
    EXPECT_EQ(Counted("Coin", "bag"), 0);
  }
}

TEST_F(TroubledPurchases, AreNotLostWithTheBucketThatWasDroppedBeforeTheLogin) {
  OpenShop();
  QVInventory::GrantItems(Coins(1), "bag");
  Drain(phone);
  store.nextOutcomes = {Outcome::Late(30)};
  Buy(SmallCrystals, "bag");
  phone.Kill();
  server.GoDown();
  phone.Launch();
  QVInventory::DropBucketFromAdditionalList("bag");
  QVPayments::InitStore({}, {});
  Pass();
  EXPECT_EQ(Shown("Crystal", "bag"), 50);
  server.ComeBack();
  Drain(phone);
  EXPECT_EQ(Counted("Crystal", "bag"), 50);
  EXPECT_EQ(Counted("Coin", "bag"), 0);
}

TEST_F(TroubledPurchases, AHollowAnswerEmptiesNoInventoryAndStopsNoQueue) {
  LaunchWith(20);
  OpenShop();
  const struct {
    const char *method, *branch;
    std::function<void()> call;
  } calls[] = {
      {"PaymentService/purchase", "PurchaseResponse", [&] { Buy(SmallCrystals); }},
      {"PaymentService/purchase", "PurchaseFailure", [&] { Buy(SmallCrystals); }},
      {"claim", "CouponClaimResponse", [&] { QVCoupons::Claim("WELCOME", Done(), Failed()); }},
      {"CouponsService/purchase", "CouponPurchaseResponse", [&] { QVCoupons::Purchase({}, {}, Done(), Failed()); }},
      {"getCoupons", "UserCouponsResponse", [&] { QVCoupons::RetrieveServerCoupons(Done(), Failed()); }},
      {"collect", "UserInventory", [&] { QVPayments::CollectDeliveries(DailyCrystals, Done(), Failed()); }},
      {"SubscriptionService/retrieve", "UserSubsAndDeliveries",
       [&] { QVPayments::RetrieveUserSubsAndDeliveries(Done(), Failed()); }},
      {"InventoryService/retrieve", "UserInventory", [&] { QVInventory::RetrieveServerInventory(Done(), Failed()); }}};
  for (const auto& [method, branch, call] : calls) {
    for (const char* value : {"null", "{}", R"({"Surprise": {}})"}) {
      SCOPED_TRACE(std::string(branch) + ' ' + value);
      heard.clear();
      server.FailNext(method, Fault::Body("{\"" + std::string(branch) + "\": " + value + '}'));
      call();
      Drain(phone);
      EXPECT_EQ(heard.size(), 1);
      EXPECT_EQ(Shown("Crystal"), 20 + 50 * std::ssize(store.Transactions()));
    }
  }
}

TEST_F(TroubledPurchases, AreSavedInTheFormThatLaterVersionsMustRead) {
  OpenShop();
  const UserDataPaths files = phone.Use().paths.User;
  const std::string app = QVApi::AppId().Text();
  const std::string items =
      R"([{"amount":9,"item":"ItemID#)" + app + ':' + QVInventoryItemsGenerated::Crystal_Id.Text() + R"("}])";
  server.FailNext("purchaseAndDispose", Fault::Reset());
  QVPayments::PurchaseAndDispose(SmallCrystals, "gifts", false, {Crystals(9)}, {}, {});
  EXPECT_EQ(Saved(files.UnprocessedPurchase).At("PurchaseInfo").Write(),
            R"({"Type":"purchaseAndDispose","BucketId":"gifts","PackageId":")" + SmallCrystals.Text() +
                R"(","DisposeAll":false,"DisposeItems":)" + items + '}');

  phone.Step();
  const auto queued = [&] { return Json(Saved(files.TallyholdQueue).At("RequestsQueue").Items().at(0)); };
  const Json request = queued();
  EXPECT_EQ(request.At("$type").Text(), "Korvo.QV.Mediator.Tallyhold.Payments.PurchaseAndDisposeRequest, QVSDK-Client");
  EXPECT_EQ(request.At("Payment").At("net.korvo.services.tallyhold.ApplePayment").At("amount").Int(), 199);
  EXPECT_EQ(request.At("BucketId").Text(), "BucketID#" + app + ":gifts:" + QVApi::UserId().Text());
  EXPECT_EQ(request.At("DisposeItems").Write(), items);
  EXPECT_FALSE(request.At("DisposeAll").Bool());
  EXPECT_TRUE(request.At("unprocessed").Bool());
  Pass();
  EXPECT_FALSE(queued().Find("unprocessed"));
}

// The price was about to be sent when the purchase went ahead of it.
TEST_F(TroubledPurchases, DoNotPassForAPriceThatStillWaits) {
  LaunchWith(100);
  OpenShop();
  server.FailNext("InventoryService/retrieve", Fault::Reset());
  QVInventory::DisposeItems(Crystals(4));
  QVInventory::RetrieveServerInventory({}, {});
  Pass();
  server.FailNext("PaymentService/purchase", Fault::Reset().AfterActing());
  Buy(SmallCrystals);
  OpenShop();
  Drain(phone);
  EXPECT_EQ(Counted("Crystal"), 146);
}

TEST_F(TroubledPurchases, ThatAreNeitherAcceptedNorRefusedKeepOnlyThoseWaitingThatNeedThem) {
  OpenShop();
  server.FailNext("PaymentService/purchase", unknown, LocalBackend::Always);
  Buy(SmallCrystals);
  QVInventory::DisposeItems(Crystals(30));
  QVInventory::GrantItems(Coins(7));
  QVInventory::DisposeItems(Coins(2));
  Pass(6);
  EXPECT_EQ(Counted("Coin"), 5);
  EXPECT_EQ(Shown("Crystal"), 20);
  phone.Quit();
  OpenShop();
  QVInventory::GrantItems(Coins(1));
  Pass(31);
  EXPECT_EQ(Counted("Coin"), 6);
  server.Heal();
  Drain(phone);
  EXPECT_EQ(Counted("Crystal"), 20);
}

TEST_F(TroubledPurchases, ThatAreNeitherAcceptedNorRefusedMakeNoBucketLoseWhatComesAfterItsDrop) {
  OpenShop();
  QVInventory::GrantItems(Coins(1));
  const std::function<void()> additions[] = {[] { QVInventory::GrantItems(Crystals(15), "bag"); },
                                             [] { QVInventory::TradeItems({Crystals(15)}, {Coins(1)}, "bag", ""); },
                                             [] { QVCoupons::Claim("WELCOME", "bag", {}, {}); }};
  for (const auto& add : additions) {
    QVInventory::GrantItems(Coins(1), "bag");
    Drain(phone);
    server.FailNext("PaymentService/purchase", unknown, LocalBackend::Always);
    Buy(SmallCrystals);
    QVInventory::DropBucketFromAdditionalList("bag");
    add();
    Pass(6);
    EXPECT_EQ(Counted("Crystal", "bag"), 15);
    EXPECT_EQ(Counted("Coin", "bag"), 0);
    server.Heal();
    Drain(phone);
    EXPECT_EQ(Counted("Crystal", "bag"), 15);
    QVInventory::DropBucketFromAdditionalList("bag");
  }
}

TEST_F(TroubledPurchases, ThatAreNeitherAcceptedNorRefusedGoWithTheBucketThatIsDroppedBehindThem) {
  OpenShop();
  QVInventory::GrantItems(Coins(1), "bag");
  Drain(phone);
  server.FailNext("PaymentService/purchase", unknown, 2);
  Buy(SmallCrystals, "bag");
  QVInventory::DropBucketFromAdditionalList("bag");
  Drain(phone);
  EXPECT_EQ(Counted("Crystal", "bag"), 0);
  EXPECT_EQ(Shown("Crystal", "bag"), 0);
}

TEST_F(TroubledPurchases, ThatHaveFailedAreTriedInTurn) {
  OpenShop();
  int crystals = 0;
  for (const bool isUnknownFirst : {true, false}) {
    server.FailNext("purchaseAndDispose", unknown, LocalBackend::Always);
    server.FailNext("PaymentService/purchase", Fault::Status(500));
    const auto buyUnknown = [&] { QVPayments::PurchaseAndDispose(LargeCrystals, "", false, {Crystals(1)}, {}, {}); };
    if (isUnknownFirst) buyUnknown(), Pass();
    Buy(SmallCrystals);
    if (!isUnknownFirst) buyUnknown();
    Pass(100);
    EXPECT_EQ(Counted("Crystal"), crystals += 50);
    server.Heal();
    Drain(phone);
    crystals += 499;
  }
}

TEST_F(TroubledPurchases, OneThatWasNeverAnsweredIsToldAtTheNextStart) {
  OpenShop();
  server.SetSilent(true);
  QVPayments::Purchase(SmallCrystals, "gifts", Done(), Failed());
  phone.Step();
  phone.Kill();
  server.Heal();
  phone.Open();
  listening = QVPayments::OnUnprocessedPaymentComplete().On([this](auto& late) { restored.push_back(late.Bucket); });
  phone.Launch();
  Drain(phone);
  EXPECT_THAT(restored, ElementsAre("gifts"));
  EXPECT_EQ(Shown("Crystal", "gifts"), 50);
}

// Another device's purchase has put the phone's list of payments out of step with the server's.
TEST_F(TroubledPurchases, ShowTheirGoodsOnceThoughTheServerDoesNotListAllPaymentsYet) {
  OpenShop();
  BuyOnAnotherDevice(LargeCrystals);
  Buy(SmallCrystals);
  server.FailNext("PaymentService/purchase", Fault::Reset().AfterActing());
  Buy(SmallCrystals);
  server.FailNext("getPurchases", Fault::Status(503));
  OpenShop();
  EXPECT_EQ(Shown("Crystal"), 600);
  Drain(phone);
  EXPECT_EQ(Shown("Crystal"), 600);
}

TEST_F(TroubledPurchases, ShowTheirGoodsOnceThoughTheServerHasTakenWhatItRefused) {
  OpenShop();
  server.FailNext("PaymentService/purchase", Fault::Status(503).AfterActing(), 2);
  Buy(SmallCrystals);
  QVPayments::PurchaseAndDispose(LargeCrystals, "", false, {}, {}, {});
  Pass();
  OpenShop();
  Drain(phone);
  EXPECT_EQ(Shown("Crystal"), 550);
}

// The buyer waits behind a window that nothing else closes. An earlier answer may be missing, too.
TEST_F(TroubledPurchases, AreToldThoughNobodyRenewsTheToken) {
  phone.makeProfile = [] { return std::make_shared<LevelProfile>(); };
  int crystals = 0;
  for (const bool isAnswerMissing : {false, true}) {
    SCOPED_TRACE(isAnswerMissing);
    OpenShop();
    if (isAnswerMissing) {
      for (const char* call : {"grant", "UserProfileService/retrieve"}) server.FailNext(call, Fault::Reset());
      QVInventory::GrantItems(Crystals(5));
      crystals += 5;
      phone.Wait(1);
    }
    phone.ShiftClock(std::chrono::hours(25));
    server.MoveClock(std::chrono::hours(25));
    server.FailNext("loginWithPrimaryId", Fault::Status(503), LocalBackend::Always);
    phone.Wait(10);
    Buy(SmallCrystals);
    crystals += 50;
    phone.Wait(60);
    EXPECT_EQ(heard, Texts(1 + isAnswerMissing, "done"));
    EXPECT_EQ(Shown("Crystal"), crystals);
    server.Heal();
    phone.Wait(60);
    EXPECT_EQ(Counted("Crystal"), crystals);
  }
}

// A price that was paid although its answer was lost leaves at once, whatever waits ahead of it.
TEST_F(TroubledPurchases, ThatAreNeitherAcceptedNorRefusedKeepNothingWaitingThatIsPaid) {
  LaunchWith(100);
  OpenShop();
  server.FailNext("PaymentService/purchase", unknown, LocalBackend::Always);
  Buy(SmallCrystals);
  server.FailNext("InventoryService/dispose", Fault::Reset().AfterActing());
  QVInventory::DisposeItems(Crystals(60));
  Pass(60);
  EXPECT_EQ(Counted("Crystal"), 40);
  EXPECT_EQ(Queue().GetQueue().size(), 1);
}

TEST_F(TroubledPurchases, ArriveAtTheNextStartThoughTheServerRefusesOtherGoodsForEver) {
  OpenShop();
  server.FailNext("grant", Fault::Status(500), LocalBackend::Always);
  QVInventory::GrantItems(Coins(1));
  server.FailNext("PaymentService/purchase", Fault::Status(500));
  Buy(SmallCrystals);
  OpenShop();
  Pass(60);
  EXPECT_EQ(Counted("Crystal"), 50);
}

// A payment waits until the server has told what it still has, and that may fail at first.
TEST_F(TroubledPurchases, DoNotKeepBackWhatTheServerHasForgotten) {
  phone.makeProfile = [] { return std::make_shared<LevelProfile>(); };
  LaunchWith(20);
  static_cast<LevelProfile&>(*QVApi::PlayerProfile()).level = 1;
  QVApi::SaveData();
  phone.Wait();
  const std::pair<const char*, Fault> troubles[] = {{"UserProfileService/retrieve", Fault::Status(503)},
                                                    {"fetchFiltered", Fault::Failure()}};
  int crystals = 20;
  for (const auto& [call, fault] : troubles) {
    SCOPED_TRACE(call);
    OpenShop();
    SpendOnServer(15);
    QVPayments::Purchase(SmallCrystals, "", Done(), Failed());
    EXPECT_TRUE(phone.Until([] { return !Queue().GetQueue().empty(); }));
    Queue().KeepForgotten();
    server.FailNext(call, fault, 2);
    Pass(60);
    EXPECT_EQ(Counted("Crystal"), crystals += 50);
  }
}

}  // namespace
}  // namespace lumora
