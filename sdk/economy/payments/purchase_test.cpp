#include "sdk/content/files/qv_files.h"
#include "sdk/economy/payments/testing.h"
#include "sdk/session/analytics/traits_controller.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct Purchases : PurchaseTest {};

TEST_F(Purchases, ArriveFromEachStoreInItsOwnForm) {
  const std::pair<StoreKind, const char*> forms[] = {{StoreKind::AppStore, "ApplePayment"},
                                                     {StoreKind::GooglePlay, "GooglePayment"},
                                                     {StoreKind::AmazonMarketplace, "AmazonPayment"}};
  int crystals = 0;
  for (const auto& [kind, form] : forms) {
    phone.settings->Services.Store.UseInEditor = kind;
    OpenShop();
    Buy(SmallCrystals);
    EXPECT_THAT(server.Calls("PaymentService/purchase").back().body, HasSubstr(form));
    EXPECT_EQ(Shown("Crystal"), crystals += 50);
    EXPECT_EQ(Counted("Crystal"), crystals);
  }
  EXPECT_EQ(heard, Texts(3, "done"));
  EXPECT_EQ(restored, Texts());
  EXPECT_EQ(store.OpenTransactions(), 0);
  EXPECT_THAT(errors, ElementsAre());
}

TEST_F(Purchases, CanSpendInTheSameStep) {
  OpenShop();
  QVPayments::PurchaseAndDispose(SmallCrystals, "", false, {Crystals(9)}, Done(), Failed());
  Pass();
  QVPayments::PurchaseAndDispose(LargeCrystals, "", true, {}, Done(), Failed());
  Pass();
  EXPECT_EQ(Shown("Crystal"), 41);
  EXPECT_EQ(Counted("Crystal"), 41);
  QVPayments::PurchaseAndDispose(SmallCrystals, "", false, {Coins(1)}, Done(), Failed());
  Pass();
  EXPECT_THAT(heard, ElementsAre("done", "done", "Not enough items."));
}

TEST_F(Purchases, ThatFailAtTheStoreNeverReachTheServer) {
  phone.Launch();
  Buy(SmallCrystals);
  store.cents["lumora.crystals.large"] = std::nullopt;
  OpenShop();
  store.nextOutcomes = {Outcome::Cancel(), Outcome::Decline(), Outcome::Forge()};
  for (const Guid& package : {SmallCrystals, SmallCrystals, SmallCrystals, LargeCrystals, Guid()}) Buy(package);
  EXPECT_THAT(
      heard,
      ElementsAre(HasSubstr("before store init"), "QVPaymentFailException: User cancelled. Id lumora.crystals.small",
                  HasSubstr("Payment declined"), HasSubstr("Invalid receipt"),
                  HasSubstr("Product unavailable. Id lumora"), HasSubstr("Product unavailable. Id 0000")));
  EXPECT_EQ(server.Calls("PaymentService/purchase").size(), 0);
  EXPECT_EQ(Shown("Crystal"), 0);
  EXPECT_EQ(store.OpenTransactions(), 0);
}

TEST_F(Purchases, ALateOneIsDisturbedNeitherByASecondCallNorByAnotherProduct) {
  for (const bool dies : {false, true}) {
    heard = restored = {};
    OpenShop();
    store.nextOutcomes = {Outcome::Late(30)};
    Buy(SmallCrystals, "gifts");
    Buy(SmallCrystals, "other");
    store.Sell("lumora.crystals.large", {});
    Pass();
    EXPECT_THAT(heard, ElementsAre(HasSubstr("Existing purchase pending")));
    EXPECT_THAT(restored, ElementsAre("LargeCrystals/"));
    dies ? OpenShop() : Pass(30);
    EXPECT_EQ(dies ? restored.back() : heard.back(), dies ? "SmallCrystals/gifts" : "done");
  }
  EXPECT_EQ(Counted("Crystal", "gifts"), 100);
  EXPECT_EQ(Counted("Crystal"), 1000);
  EXPECT_EQ(store.OpenTransactions(), 0);
}

TEST_F(Purchases, AnInterruptedOneKeepsItsDisposalAndItsAnalytics) {
  store.currency = "EUR";
  store.cents["lumora.crystals.small"] = 249;
  OpenShop();
  store.nextOutcomes = {Outcome::Late(30)};
  QVPaymentsGenerated::PurchaseAndDispose(SmallCrystals, "", false, {Crystals(9)}, {.OfferId = "lantern offer"}, {},
                                          {});
  OpenShop();
  EXPECT_EQ(Counted("Crystal"), 41);
  const auto events = [this] { return server.Player(QVApi::UserId())["events"].Write(); };
  EXPECT_TRUE(phone.Until([&] { return events().find("lantern offer") != std::string::npos; }));
  EXPECT_THAT(events(), testing::AllOf(HasSubstr("EUR"), HasSubstr("2.49"), HasSubstr("1.99")));
}

TEST_F(Purchases, MakeTheHistoryAndItsTraitsWhichSurviveAReinstall) {
  const DateTime now = server.Now();
  const TimeSpan toNoon = now.Date() + std::chrono::hours(12) - now;  // or the day could end meanwhile
  phone.ShiftClock(toNoon);
  server.MoveClock(toNoon);
  OpenShop();
  for (const auto& [package, daysLater] : {std::pair(LargeCrystals, 1), {SmallCrystals, 7}, {SmallCrystals, 0}}) {
    Buy(package);
    phone.ShiftClock(std::chrono::days(daysLater));
    server.MoveClock(std::chrono::days(daysLater));
  }
  phone.Reinstall();
  phone.Launch();
  const auto history = QVPayments::LocalPurchaseHistory();
  ASSERT_EQ(history.size(), 3);
  EXPECT_EQ(history[0].Id, store.Transactions()[0].id);
  EXPECT_EQ(history[0].PackageId, LargeCrystals);
  const auto trait = [](const std::string& name) {
    const GenericVariable& value = SdkRuntime::Required().Get<TraitsController>().GetTrait("$Payments." + name);
    return value.GetJsonToken().Double();
  };
  const std::pair<const char*, double> expected[] = {
      {"PaymentCount", 3},           {"PaymentCountToday", 1},         {"PaymentCountLast7Days", 2},
      {"PaymentCountLast30Days", 3}, {"PaymentAmountLast7Days", 3.98}, {"TotalAmountPaid", 13.97},
      {"FirstPaymentAmount", 9.99},  {"LastPaymentAmount", 1.99},      {"LargestPurchaseAmount", 9.99}};
  for (const auto& [name, value] : expected) EXPECT_NEAR(trait(name), value, 1e-5) << name;
  EXPECT_EQ(trait("FirstPaymentAmount"), 9.99) << "or a formula that asks for as much would be false";
}

TEST_F(Purchases, OfTwoDevicesEndInOneHistory) {
  OpenShop();
  BuyOnAnotherDevice(LargeCrystals);
  Buy(SmallCrystals);
  OpenShop();
  EXPECT_EQ(QVPayments::LocalPurchaseHistory().size(), 2);
  EXPECT_EQ(Shown("Crystal"), 550);
}

TEST_F(Purchases, SucceedOnceAndArriveOnceWhateverTheServerAnswers) {
  const Fault faults[] = {Fault::Reset(),
                          Fault::Reset().AfterActing(),
                          Fault::HalfBody().AfterActing(),
                          Fault::Status(401),
                          Fault::Status(429),
                          Fault::Status(500),
                          Fault::Html(),
                          Fault::EmptyBody(),
                          Fault::Body(R"({"Surprise": {}})"),
                          Fault::Body(R"({"PurchaseFailure": {"UnknownPaymentFailure": {}}})"),
                          Fault::Failure()};
  OpenShop();
  int bought = 0;
  for (const Fault& fault : faults) {
    server.FailNext("PaymentService/purchase", fault);
    Buy(SmallCrystals);
    EXPECT_EQ(Shown("Crystal"), 50 * ++bought);
    Drain(phone);
    EXPECT_EQ(heard, Texts(bought, "done"));
    EXPECT_EQ(Shown("Crystal"), 50 * bought);
    EXPECT_EQ(Counted("Crystal"), 50 * bought);
    EXPECT_EQ(QVPayments::LocalPurchaseHistory().size(), bought);
  }
}

TEST_F(Purchases, WaitForNoProfileWhenTheyAreSentAgain) {
  phone.makeProfile = [] { return std::make_shared<LevelProfile>(); };
  OpenShop();
  server.SetHostAway("coffer", true);
  server.FailNext("PaymentService/purchase", Fault::Status(503));
  Buy(SmallCrystals);
  phone.Wait(10);
  EXPECT_EQ(Counted("Crystal"), 50);
}

// The answer matters, but not to the buyer.
TEST_F(Purchases, ShowAtOnceWhenTheServerIsSlowToTellOfTheProfile) {
  phone.makeProfile = [] { return std::make_shared<LevelProfile>(); };
  OpenShop();
  const auto answer = HoldAnswers(phone.Use(), "fetchFiltered");
  for (const Guid& package : {SmallCrystals, LargeCrystals}) {
    QVPayments::Purchase(package, "", Done(), Failed());
    EXPECT_TRUE(phone.UntilHeard([&, before = heard.size()] { return phone.Step(0.1), heard.size() > before; }));
  }
  EXPECT_THAT(heard, ElementsAre("done", "done"));
  EXPECT_EQ(Shown("Crystal"), 550);
  EXPECT_EQ(Counted("Crystal"), 0);
  answer();
  Drain(phone);
  EXPECT_EQ(Counted("Crystal"), 550);
  EXPECT_EQ(Shown("Crystal"), 550);
  EXPECT_THAT(heard, ElementsAre("done", "done"));
}

TEST_F(Purchases, ShowAtOnceWhenTheServerIsSlowToTellWhatAnswerIsMissing) {
  phone.makeProfile = [] { return std::make_shared<LevelProfile>(); };
  OpenShop();
  server.FailNext("grant", Fault::Reset());
  QVInventory::GrantItems(Crystals(5));
  phone.Wait(1);
  const auto answer = HoldAnswers(phone.Use(), "fetchFiltered");
  QVPayments::Purchase(SmallCrystals, "", Done(), Failed());
  EXPECT_TRUE(phone.UntilHeard([&] { return phone.Step(0.1), !heard.empty(); }));
  EXPECT_EQ(Shown("Crystal"), 55);
  answer();
  Drain(phone);
  EXPECT_EQ(Counted("Crystal"), 55);
}

TEST_F(Purchases, AreNotToldAsMadeBeforeTheyAreSentBecauseAnotherAnswerIsSlow) {
  OpenShop();
  const auto answer = HoldAnswers(phone.Use(), "grant");
  QVInventory::GrantItems(Crystals(5));
  for (int frames = 0; frames < 2; ++frames) phone.Step();
  server.FailNext("PaymentService/purchase", Fault::Body(R"({"PurchaseFailure": {"InvalidPaymentFailure": {}}})"));
  QVPayments::Purchase(SmallCrystals, "", Done(), Failed());
  for (int tenths = 0; tenths < 50; ++tenths) phone.Step(0.1);
  answer();
  Drain(phone);
  EXPECT_THAT(heard, ElementsAre("Can't purchase. Reason: \"Invalid Payment\"."));
}

TEST_F(Purchases, ThatTheServerRefusesFailOrAreTakenBackAndTheStoreForgetsThem) {
  const Fault invalid = Fault::Body(R"({"PurchaseFailure": {"InvalidPaymentFailure": {}}})");
  OpenShop();
  for (const Fault& fault : {invalid, Fault::Reset(), invalid}) server.FailNext("PaymentService/purchase", fault);
  Buy(SmallCrystals);
  Buy(SmallCrystals);
  EXPECT_EQ(Shown("Crystal"), 50);
  Drain(phone);
  EXPECT_THAT(heard, ElementsAre("Can't purchase. Reason: \"Invalid Payment\".", "done"));
  EXPECT_EQ(Shown("Crystal"), 0);
  EXPECT_EQ(QVPayments::LocalPurchaseHistory().size(), 0);
  EXPECT_EQ(store.OpenTransactions(), 0);

  for (const Fault& fault : {Fault::Reset(), invalid}) server.FailNext("PaymentService/purchase", fault);
  Buy(SmallCrystals);
  OpenShop();  // refused before the store has started
  Drain(phone);
  EXPECT_EQ(restored, Texts());
  EXPECT_EQ(store.OpenTransactions(), 0);
}

TEST_F(Purchases, MadeOfflineCanBeSpentAndReachTheServerLater) {
  server.GoDown();
  OpenShop();
  QVPayments::PurchaseAndDispose(SmallCrystals, "gifts", false, {Crystals(9)}, Done(), Failed());
  Pass();
  QVInventory::DisposeItems(Crystals(1), "gifts");
  Buy(SmallCrystals);
  EXPECT_THAT(heard, ElementsAre("done", HasSubstr("Duplicate transaction")));
  OpenShop();
  EXPECT_EQ(store.OpenTransactions(), 1);
  EXPECT_EQ(Shown("Crystal", "gifts"), 40);
  EXPECT_EQ(QVPayments::LocalPurchaseHistory().size(), 1);
  server.ComeBack();
  Drain(phone);
  EXPECT_EQ(Counted("Crystal", "gifts"), 40);
  EXPECT_EQ(store.OpenTransactions(), 0);
  EXPECT_EQ(restored, Texts());
  EXPECT_THAT(errors, ElementsAre());
}

TEST_F(Purchases, ArriveOnceWhateverTheDeviceForgetsBeforeTheServerHasAnswered) {
  const std::function<void()> losses[] = {
      [&] { phone.Reinstall(); }, [&] { std::filesystem::remove(phone.Use().paths.User.TallyholdQueue); }, [] {}};
  int bought = 0;
  for (const Fault& fault : {Fault::Reset(), Fault::Reset().AfterActing()}) {
    for (const auto& lose : losses) {
      SCOPED_TRACE(bought);
      OpenShop();
      server.FailNext("PaymentService/purchase", fault, LocalBackend::Always);
      Buy(SmallCrystals);
      lose();
      server.GoDown();
      for (int starts = 0; starts < 2; ++starts) OpenShop();
      EXPECT_EQ(store.OpenTransactions(), 1);
      server.Heal();
      server.ComeBack();
      Drain(phone);
      EXPECT_EQ(store.OpenTransactions(), 0);
      EXPECT_EQ(Shown("Crystal"), 50 * ++bought);
      EXPECT_EQ(Counted("Crystal"), 50 * bought);
    }
  }
}

TEST_F(Purchases, WhoseAnswerWasLostAreNotShownTwiceAfterTheNextLogin) {
  OpenShop();
  server.FailNext("PaymentService/purchase", Fault::Reset().AfterActing(), LocalBackend::Always);
  Buy(SmallCrystals);
  OpenShop();
  EXPECT_EQ(Queue().GetQueue().size(), 0);
  EXPECT_EQ(Shown("Crystal"), 50);
}

// From the fatal write on, nothing reaches a disk or the server.
TEST_F(Purchases, ArriveExactlyOnceAtWhicheverWriteTheProgramDies) {
  int writesLeft = -1;
  phone.setup.aroundWrite = store.aroundWrite = [&](auto&, const auto& write) {
    if (writesLeft > 0 && --writesLeft == 0) server.GoDown();
    return writesLeft == 0 || write();
  };
  OpenShop();
  for (const bool isOnline : {true, false}) {
    for (int fatal = 1, died = true; died; ++fatal) {
      SCOPED_TRACE(std::to_string(fatal) + (isOnline ? " online" : " offline"));
      if (!isOnline) server.GoDown();
      writesLeft = fatal;
      QVPayments::PurchaseAndDispose(SmallCrystals, "", false, {Crystals(9)}, {}, {});
      Pass();
      phone.Kill();
      died = std::exchange(writesLeft, -1) == 0;
      server.GoDown();
      OpenShop();
      const int paidFor = 41 * static_cast<int>(store.Transactions().size());
      EXPECT_LE(Shown("Crystal"), paidFor);
      server.ComeBack();
      OpenShop();
      Drain(phone);
      EXPECT_EQ(Shown("Crystal"), paidFor);
      EXPECT_EQ(Counted("Crystal"), paidFor);
      EXPECT_EQ(store.OpenTransactions(), 0);
    }
  }
  EXPECT_GE(store.Transactions().size(), 8);
}

TEST_F(Purchases, ComeAgainFromTheStoreWhileTheDiskIsFull) {
  bool isFull = false;
  phone.setup.aroundWrite = [&](auto&, auto& write) { return !isFull && write(); };
  server.GoDown();
  OpenShop();
  int refused = 0;
  QVFiles::OnWriteSdkStateFileOnDiskFailed().On([&](std::exception_ptr) { ++refused; }).Forever();
  isFull = true;
  Buy(SmallCrystals);
  for (int starts = 0; starts < 2; ++starts) OpenShop();
  EXPECT_EQ(Shown("Crystal"), 50);
  EXPECT_GT(refused, 0);
  isFull = false;
  server.ComeBack();
  OpenShop();
  EXPECT_EQ(Counted("Crystal"), 50);
  EXPECT_EQ(store.OpenTransactions(), 0);
}

TEST_F(Purchases, StayOpenUntilTheirPackageIsKnownAndTheirReceiptCanBeChecked) {
  OpenShop();
  store.Sell("new.lumora.crystals.small", {});
  Pass();
  for (const char* certificate : {"no certificate", ""}) {
    EXPECT_EQ(store.OpenTransactions(), 1);
    phone.Reinstall();
    phone.Open();
    QVPayments::SetCustomStoreIdentifierPolicy([](const std::string& id) { return "new." + id; });
    QVPayments::SetAppleRootCert(certificate);
    phone.Launch();
    QVPayments::SetCustomStoreIdentifierPolicy({});  // too late
    EXPECT_EQ(QVPayments::CustomStoreIdentifierPolicy()("a"), "new.a");
    QVPayments::InitStore({}, {});
    Pass();
  }
  EXPECT_EQ(store.OpenTransactions(), 0);
  EXPECT_EQ(Counted("Crystal"), 50);
}

TEST_F(Purchases, CallNobodyBackOnceTheSdkHasEnded) {
  OpenShop();
  server.SetSilent(true);
  QVPayments::Purchase(SmallCrystals, "", Done(), Failed());
  phone.Step();
  phone.Kill();
  server.Heal();
  OpenShop();
  EXPECT_EQ(heard, Texts());
  EXPECT_EQ(Counted("Crystal"), 50);
}

TEST_F(Purchases, AreNotLostWithADamagedRecordOrHistory) {
  OpenShop();
  Buy(LargeCrystals);
  store.nextOutcomes = {Outcome::Late(30)};
  Buy(SmallCrystals);
  const UserDataPaths files = phone.Use().paths.User;
  for (const auto& file : {files.UnprocessedPurchase, files.Payments, files.StorePackages, files.Coupons})
    WriteFile(file, "cut sh");
  OpenShop();
  EXPECT_EQ(Shown("Crystal"), 550);
  EXPECT_EQ(QVPayments::LocalPurchaseHistory().size(), 2);
}

}  // namespace
}  // namespace lumora
