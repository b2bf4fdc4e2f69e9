#include "backend/api/tallyhold.h"
#include "sdk/core/json/json_serializer.h"
#include "sdk/economy/inventory/inventory_controller.h"
#include "sdk/economy/payments/payments_controller.h"
#include "sdk/economy/payments/testing.h"
#include "sdk/economy/store/pelagon_store_controller.h"

namespace lumora {
namespace {

struct TheStore : PurchaseTest {};

TEST_F(TheStore, BringsAlongThePackagesOfTheServer) {
  EXPECT_EQ(phone.settings->Services.Store.BundledPackages.Write(true),
            Json::Parse(ReadFile("content/backend/packages.json").value()).Write(true));
  phone.Launch();
  EXPECT_EQ(QVPayments::Store().Packages.Size(), 6);
  EXPECT_EQ(server.Calls("PackageService/check").size(), 1);
  EXPECT_EQ(server.Calls("PackageService/retrieve").size(), 0);
}

TEST(StorePackages, MistakesInTheSettingsAreRefusedAtTheirLine) {
  const struct {
    const char *text, *with, *told;
    int linesAbove;  // what the package's form does not allow is told where the package begins
  } slips[] = {{":ff84045f-153d-4938-8580-6742d2dc3dd4", ":11a9a637-5b0c-40e8-94d4-a1ca1fb30bd3", "is taken", 0},
               {R"("updatedAt": "2026)", R"("updatedAt": "2126)", "later than", 0},
               {R"("type": "Consumable")", R"("type": "Edible")", "Edible", 3}};
  const std::string shipped = ReadFile("content/resources/QVSettings.json").value();
  for (const auto& slip : slips) {
    const size_t at = shipped.find(slip.text, shipped.find("BundledPackages"));
    const Json document = Json::Parse(std::string(shipped).replace(at, std::string_view(slip.text).size(), slip.with));
    const auto line = 1 + std::count(shipped.begin(), shipped.begin() + at, '\n') - slip.linesAbove;
    EXPECT_THAT([&] { JsonDotNetSerializer.Deserialize<General::Settings>(document).Check(document); },
                testing::ThrowsMessage<JsonError>(testing::AllOf(
                    testing::StartsWith("line " + std::to_string(line) + ","), testing::HasSubstr(slip.told))));
  }
}

TEST_F(TheStore, TellsItsPricesOnceItHasStartedAndTheyAreKept) {
  store.initializationFailure = InitializationFailureReason::AppNotKnown;
  OpenShop();
  EXPECT_EQ(heard, Texts{"AppNotKnown"});
  EXPECT_FALSE(QVPayments::IsStoreInitialized());

  store.initializationFailure.reset();
  store.currency = "EUR";
  phone.device.language = "de";
  store.cents = {{"lumora.crystals.small", 105}, {"lumora.crystals.large", std::nullopt}};
  QVPayments::InitStore(Done(), Failed());
  Pass();
  EXPECT_TRUE(QVPayments::IsStoreInitialized());
  phone.Kill();
  phone.Start();
  const QVStore shop = QVPayments::Store();
  EXPECT_EQ(shop.IsoCurrencyCode, "EUR");
  EXPECT_FALSE(shop.Packages.Contains(LargeCrystals));
  EXPECT_EQ(shop.Packages.Find(SmallCrystals)->LocalizedInfo.LocalizedPriceString, "1,05 EUR");
  EXPECT_EQ(shop.Packages.Find(SmallCrystals)->LocalizedInfo.LocalizedPriceCents, 105);
}

TEST_F(TheStore, OffersANewPackageOfTheServerOnlyWhenItHasFoundItsProduct) {
  StoreSettings& bundled = phone.settings->Services.Store;
  bundled.BundledPackages.Items().resize(1);
  bundled.BundledPackagesUpdateTime = DateTime(2026, 1, 1);
  phone.Launch();
  EXPECT_EQ(QVPayments::Store().Packages.Size(), 1);
  OpenShop();
  EXPECT_EQ(QVPayments::Store().Packages.Size(), 6);
}

TEST_F(TheStore, KeepsItsPackagesWhenTheServerHasNoneAndTheSettingsSaySo) {
  for (const bool ignores : {true, false}) {
    phone.Reinstall();
    phone.settings->Services.Store.IgnoreZeroNumberOfPackages = ignores;
    phone.Start();
    const std::string later = R"("updatedAt": "2099-01-01T00:00:00.000Z")";
    server.FailNext("PackageService/check", Fault::Body(R"({"AppPackagesCheck": {)" + later + "}}"));
    server.FailNext("PackageService/retrieve", Fault::Body(R"({"AppPackages": {)" + later + R"(, "all": []}})"));
    phone.Launch();
    EXPECT_EQ(QVPayments::Store().Packages.Empty(), !ignores);
  }
  EXPECT_THAT(errors, testing::ElementsAre(testing::HasSubstr("returned zero count of packages")));
  errors.clear();
}

TEST_F(TheStore, LoadsAllPaymentsWhenItIsAskedTo) {
  OpenShop();
  Buy(SmallCrystals);
  Buy(LargeCrystals);
  auto& economy = phone.Use().Get<TallyholdController>();
  const PaymentsState before{.VerifiedPayments = phone.Use().Get<PaymentsController>().VerifiedServerPayments()};
  ASSERT_EQ(before.VerifiedPayments.Size(), 2);
  economy.InternalInitialLoadProfile(
      true, [this] { heard.push_back("all"); }, [this] { heard.push_back("none"); });
  Pass();
  EXPECT_EQ(heard.back(), "all");
  EXPECT_THAT(server.Calls("UserProfileService/retrieve").back().body, testing::HasSubstr("\"offset\":0"));
  const PaymentsState after{.VerifiedPayments = phone.Use().Get<PaymentsController>().VerifiedServerPayments()};
  EXPECT_TRUE(PaymentsStateComparer()(before, after));
  EXPECT_FALSE(PaymentsStateComparer()(before, {}));
  EXPECT_TRUE(StoreStateComparer()(StoreState{.IsoCurrencyCode = "EUR"}, StoreState{.IsoCurrencyCode = "EUR"}));
  EXPECT_FALSE(StoreStateComparer()(StoreState{.IsoCurrencyCode = "EUR"}, StoreState{.IsoCurrencyCode = "USD"}));
}

TEST_F(TheStore, OffersWhatASubscriptionHasLeftBesideTheNextOneUntilItIsCollected) {
  const auto offered = [] {
    const QVUserSubsAndDeliveries all = QVPayments::UserSubsAndDeliveries();
    int sum = 0;
    for (const auto& good : all.UserDeliveries.at(0).AvailableGoods) sum += good.Amount;
    return sum;
  };
  OpenShop();
  Buy(DailyCrystals);
  server.MoveClock(std::chrono::days(100));
  for (int tries = 0; tries < 2; ++tries) QVPayments::RetrieveUserSubsAndDeliveries({}, {});  // the token has aged, too
  Drain(phone);
  EXPECT_EQ(offered(), 300);
  Buy(DailyCrystals);
  EXPECT_EQ(offered(), 300);
  EXPECT_EQ(Shown("Crystal"), 60);
  QVPayments::CollectDeliveries(DailyCrystals, Done(), Failed());
  Drain(phone);
  EXPECT_EQ(heard, (Texts{"done", "done", "done"}));
  EXPECT_EQ(Shown("Crystal"), 360);
  EXPECT_EQ(offered(), 0);
}

TEST_F(TheStore, SellsASubscriptionWhoseDeliveriesRipenAndAreCollected) {
  OpenShop();
  Buy(DailyCrystals);
  EXPECT_EQ(QVPayments::UserSubsAndDeliveries().UserDeliveries.at(0).Next.at(0).Item.Amount, 10);
  QVPayments::CollectDeliveries(DailyCrystals, Done(), Failed());
  QVPayments::CollectDeliveries(Guid(), Done(), Failed());
  Drain(phone);
  Buy(DailyCrystals);
  EXPECT_EQ(heard, (Texts{"done", "Collect not available", "Can't collect package. Reason: \"Unknown Package\".",
                          "Can't purchase. Reason: \"Active Subscription Failure\"."}));

  server.MoveClock(std::chrono::hours(49));
  for (int tries = 0; tries < 2; ++tries) QVPayments::RetrieveUserSubsAndDeliveries({}, {});
  Drain(phone);
  EXPECT_EQ(server.Calls("SubscriptionService/retrieve").at(0).status, 401);  // the token has aged too
  const QVUserSubsAndDeliveries ripe = QVPayments::UserSubsAndDeliveries();
  EXPECT_EQ(ripe.Subscriptions.at(0).Status, backend::tallyhold::SubscriptionStatus::Active);
  EXPECT_EQ(ripe.UserDeliveries.at(0).AvailableGoods.at(0).Amount, 20);
  QVPayments::CollectDeliveries(DailyCrystals, "gifts", {}, {});
  Drain(phone);
  EXPECT_EQ(Shown("Crystal"), 30);
  EXPECT_EQ(Shown("Crystal", "gifts"), 20);
  EXPECT_EQ(Counted("Crystal", "gifts"), 20);
  phone.Quit();
  phone.Start();
  EXPECT_TRUE(QVPayments::UserSubsAndDeliveries().UserDeliveries.at(0).AvailableGoods.empty());
}

}  // namespace
}  // namespace lumora
