/*
 * Runs the shop against a simulated phone, store and server, and checks the signals, the balances,
 * the journal and the logged errors that a purchase leaves behind. The fixture installs the
 * modules and writes what it hears on the bus into one list. Buy empties that list before it sends
 * an offer, so the expectations after it cover that one purchase. Tests that need the real
 * purchaser start the store first.
 */
#include "engine/assets/assets.h"
#include "engine/widgets/controls.h"
#include "framework/contracts/level_analytics.h"
#include "framework/placeholders/game_module_placeholders.h"
#include "framework/testing.h"
#include "framework/views/package_tag.h"
#include "modules/shop/shop_manager.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/economy/payments/testing.h"

namespace lumora {

ModuleLibrary InventoryModule();
ModuleLibrary ShopModule();

namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// The inventory's and the shop's modules on a phone with a store. `heard` has the signals in their order.
class GameShop : public PurchaseTest {
 protected:
  // The player begins with 20 crystals, the number from which the balances in the tests are
  // reckoned.
  GameShop() {
    LaunchWith(20);
    World& world = phone.GetWorld();
    // The configuration has to be among the resources before the installer runs.
    world.Use<Assets>().OpenResourceBytes(
        WriteZip({{"ZemblaDefaultModulesConfig.json", R"({"class": "ModulesSettingsInstaller"})"}}));
    ModuleLibraries modules{PlaceholdersModule(), InventoryModule(), ShopModule()};
    AddClasses(modules, world.Use<Assets>().classes);
    project = &MainInstaller::Install(world, std::move(modules));
    Hear<OnPurchaseStartedSignal>("started");
    Hear<OnHardCurrencyPurchaseInitiatedSignal>("initiated");
    Hear<OnHardCurrencyPurchaseSuccessSignal>("bought");
    Hear<OnSoftCurrencyPurchaseSuccessSignal>("traded");
    project->Get<SignalBus>()
        ->On<OnPurchaseFailSignal>([this](const OnPurchaseFailSignal& signal) {
          // A failure is heard by its message, or as "failed" when the signal has no error, which
          // is how ShopManager reports exceptions other than QVPaymentFailException.
          heard.push_back(signal.Error ? signal.Error->what() : "failed");
          // Any other failure empties refusal again, so a reason from an earlier purchase cannot
          // linger.
          refusal = dynamic_cast<const QVPaymentFailException*>(signal.Error.get())
                        ? std::optional(static_cast<const QVPaymentFailException&>(*signal.Error).Reason)
                        : std::nullopt;
        })
        .Forever();
  }
  // The device is shared beyond this fixture, and one test replaces its reachability, so it is put
  // back for whichever test runs next.
  ~GameShop() override { Device::Current() = Device(); }
  template <class Signal>
  void Hear(const char* name) {
    project->Get<SignalBus>()->On<Signal>([=, this](const Signal&) { heard.push_back(name); }).Forever();
  }

  static Offer ForMoney(const Guid& package) {
    OfferConfigEntity offer{.SectionId = "shelf", .TallyholdPackageId = package};
    return std::make_shared<OfferConfigEntity>(offer);
  }
  // Each number becomes a cost entry of its own, so {5, 4} names crystals twice in one offer. What
  // is bought is 7 coins in any case.
  static Offer ForCrystals(std::vector<int> costs) {
    SoftCurrencyPackageEntity package{"coins", {}, {{QVInventoryItemsGenerated::Coin(), 7}}};
    for (const int cost : costs) package.Costs.push_back({QVInventoryItemsGenerated::Crystal(), cost});
    OfferConfigEntity offer{.SoftCurrencyPackage = std::make_shared<SoftCurrencyPackageEntity>(package)};
    return std::make_shared<OfferConfigEntity>(offer);
  }
  void Buy(const Offer& offer, const char* action = "ResourcesClicked") {
    const auto opening = std::make_shared<ShopOpenDataScriptableObject>();
    opening->precedingAction = std::make_shared<PrecedingActionScriptableObject>();
    opening->precedingAction->description = action;
    opening->shopType = "stall";
    heard.clear();
    project->Get<IShopManager>()->OfferPurchaseRequest({offer, "group", opening});
    Pass();
  }
  // On success this adds "store" to heard, so a start that was ignored shows by the word being
  // absent.
  void StartStore() {
    project->Get<IShopManager>()->InitializeStore([this] { heard.push_back("store"); }, {});
    Pass();
  }

  Container* project;
  std::optional<QVPaymentFailException::ReasonEnum> refusal;
};

TEST_F(GameShop, StartsItsStoreOnce) {
  const auto shop = project->Get<IShopManager>();
  EXPECT_FALSE(shop->IsInitialized());
  shop->InitializeStore([this] { heard.push_back("first"); }, {});
  EXPECT_TRUE(shop->InitializationInProgress());
  // This call meets a start still in progress and the next one a store already running. Both are
  // dropped, so only "first" is heard.
  StartStore();
  StartStore();
  EXPECT_THAT(heard, ElementsAre("first"));
  EXPECT_TRUE(shop->IsInitialized());
  EXPECT_FALSE(shop->InitializationInProgress());
}

TEST_F(GameShop, NothingCanBeBoughtBeforeTheStoreHasToldItsPrice) {
  // A button with a price label under it, on which the tag works. Shown puts the text and the
  // state of the button into one string.
  struct Card {
    Card(Container& project, World& world, const Guid& package) : button(world.Create("Buy").Add<Button>()) {
      Object& label = world.Create("Price");
      label.SetParent(&button.Owner());
      price = label.Add<Text>();
      project.Inject(tag);
      tag.Show(package, {}, price);
    }
    std::string Shown() const { return price->text + (button.interactable ? "" : ", closed"); }
    Button& button;
    Ref<Text> price;
    PackageTag tag;
  };
  store.initializationFailure = InitializationFailureReason::PurchasingUnavailable;
  store.cents["lumora.crystals.large"] = std::nullopt;  // it sells only the others
  const Card small(*project, phone.GetWorld(), SmallCrystals), large(*project, phone.GetWorld(), LargeCrystals);
  Pass();
  EXPECT_EQ(small.Shown(), "—, closed");
  store.initializationFailure.reset();
  // The store is asked again, this time with no failure set. The small package gets its price and
  // opens, while the large one has none and stays closed.
  StartStore();
  EXPECT_EQ(small.Shown(), "1.99 USD");
  EXPECT_EQ(large.Shown(), "—, closed");
  // A card made after the start must find the price without waiting for another signal.
  const Card later(*project, phone.GetWorld(), SmallCrystals);
  EXPECT_EQ(later.Shown(), "1.99 USD");
}

TEST_F(GameShop, SellsPackagesForMoneyWithATransaction) {
  StartStore();
  Buy(ForMoney(SmallCrystals));
  EXPECT_THAT(heard, ElementsAre("started", "initiated", "bought"));
  // 20 at the start and 50 from the package.
  EXPECT_EQ(Shown("Crystal"), 70);
  EXPECT_EQ(project->Get<IShopManager>()->GetLocalPurchaseHistory().size(), 1u);
  const auto journal = project->Get<IItemsManager>()->TransactionEntities();
  ASSERT_EQ(journal.size(), 1u);
  EXPECT_EQ(journal[0]->CurrencySource, (TransactionEntity::Amounts{{QVInventoryItemsGenerated::Crystal_Id, 50}}));
  // The journal keeps the balance from before the sale, so it says 20 and not 70.
  EXPECT_EQ(journal[0]->BalanceBefore[QVInventoryItemsGenerated::Crystal_Id], 20);
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(GameShop, TellsWhereAPurchaseWasMadeAndInWhichLevel) {
  // A tracker with a text that is easy to find, so that its presence in the events tells whether
  // level data was attached.
  struct Level : IAnalyticsLevelsTracker {
    QVPaymentsGenerated::AnalyticsData GetCurrentLevelPaymentsAnalyticsData() override {
      return {.LevelAttemptId = "third try"};
    }
  };
  project->Bind<IAnalyticsLevelsTracker>().To<Level>();
  StartStore();
  Buy(ForMoney(SmallCrystals));
  const auto events = [this] { return server.Player(QVApi::UserId())["events"].Write(); };
  ASSERT_TRUE(phone.Until([&] { return events().find("ResourcesClicked") != std::string::npos; }));
  // The tracker is bound here too, but "ResourcesClicked" is not an action that brings in the
  // level. This has to be checked before the second purchase, whose events land in the same list.
  EXPECT_THAT(events(), AllOf(HasSubstr(SmallCrystals.Text()), HasSubstr("shelf"), HasSubstr("group"),
                              HasSubstr("stall"), testing::Not(HasSubstr("third try"))));
  Buy(ForMoney(SmallCrystals), "OutOfMoves");
  EXPECT_TRUE(phone.Until([&] { return events().find("third try") != std::string::npos; }));
}

TEST_F(GameShop, TellsWhyTheStoreHasSoldNothing) {
  StartStore();
  // The store refuses twice. The third purchase below needs no outcome, as its unknown package
  // already fails in the lookup.
  store.nextOutcomes = {Outcome::Cancel(), Outcome::Decline()};
  Buy(ForMoney(SmallCrystals));
  EXPECT_EQ(refusal, QVPaymentFailException::ReasonEnum::UserCancelled);
  Buy(ForMoney(SmallCrystals));
  EXPECT_EQ(refusal, QVPaymentFailException::ReasonEnum::PaymentDeclined);
  Buy(ForMoney(Guid::New()));
  EXPECT_THAT(heard, ElementsAre("started", "initiated", "failed"));
  EXPECT_EQ(Shown("Crystal"), 20);
  // A cancelled and a declined payment are logged as ordinary messages, so only the unknown
  // package counts as an error.
  EXPECT_THAT(errors, testing::SizeIs(1)) << "only what the store does not know";
}

TEST_F(GameShop, AsksNoStoreWithoutANetwork) {
  StartStore();
  // First the device believes it is online but the server does not answer; after that the server
  // is back and the device itself reports no network. Both must end before the store is asked for
  // money.
  server.GoDown();
  Buy(ForMoney(SmallCrystals));
  EXPECT_THAT(heard,
              ElementsAre("started", "initiated", "No internet to make purchase of package: " + SmallCrystals.Text()));
  server.ComeBack();
  Device::Current().reachability = [] { return Reachability::None; };
  Buy(ForMoney(SmallCrystals));
  EXPECT_EQ(heard.size(), 3u);
  EXPECT_THAT(store.Transactions(), IsEmpty());
}

TEST_F(GameShop, TradesItemsWhenAllCostsTogetherCanBePaid) {
  // A trade of items needs no answer from the server, so it has to work while that is down.
  server.GoDown();
  Buy(ForCrystals({12}));
  EXPECT_THAT(heard, ElementsAre("started", "traded"));
  EXPECT_EQ(Shown("Crystal"), 8);
  EXPECT_EQ(Shown("Coin"), 7);
  // 20 less 12 leaves 8. Either cost could be paid alone, but together they come to 9, so the
  // trade is refused and both balances stay.
  Buy(ForCrystals({5, 4}));
  EXPECT_THAT(heard, ElementsAre("started", "Not enough soft currency to make purchase of package: coins"));
  EXPECT_EQ(Shown("Crystal"), 8);
  EXPECT_EQ(Shown("Coin"), 7);
}

TEST_F(GameShop, TellsAFailureForAnOfferWithoutAPackage) {
  // An offer with neither package passes both branches of OfferPurchaseRequest and ends in the
  // failure with the reason Unknown.
  Buy(std::make_shared<OfferConfigEntity>());
  EXPECT_EQ(refusal, QVPaymentFailException::ReasonEnum::Unknown);
  EXPECT_THAT(errors, ElementsAre("Offer misconfigured, missing TH package and soft currency package info"));
}

TEST_F(GameShop, ASaleWithoutAReceiptIsStillASale) {
  struct Forgetful : PlaceholderShopPurchaser {
    using PlaceholderShopPurchaser::Purchase;
    void Purchase(const OfferPurchaseEntity&, const std::string&, Success success, OnFailure) override {
      // A null event stands for a sale without details. It is logged as an error, yet the success
      // signal must still go out.
      success(nullptr);
    }
  };
  project->Rebind<IShopPurchaser>().To<Forgetful>();
  Buy(ForMoney(SmallCrystals));
  EXPECT_THAT(heard, ElementsAre("started", "initiated", "bought"));
  EXPECT_THAT(errors, ElementsAre("Purchase success but success object is null"));
}

TEST_F(GameShop, SellsByIdAndSpendsItemsWithAPackage) {
  StartStore();
  heard.clear();
  Hear<InventoryUpdatedSignal>("updated");
  const auto purchaser = project->Get<IShopPurchaser>();
  const auto done = [this](const auto& bought) { heard.push_back(bought->PurchasedProduct.Id); };
  const OnFailure failed = [this](const std::exception& error) { heard.push_back(error.what()); };
  purchaser->Purchase(SmallCrystals.Text(), "", done, failed);
  Pass();
  EXPECT_THAT(heard, testing::Contains("lumora.crystals.small"));
  // A purchase by id adds no pending transaction, unlike that of an offer, so the journal stays
  // empty although the crystals were sold.
  EXPECT_THAT(project->Get<IItemsManager>()->TransactionEntities(), IsEmpty());
  heard.clear();
  // The lookup fails within the call itself, so the result is there without Pass.
  purchaser->Purchase("no id", "", done, failed);
  EXPECT_THAT(heard, ElementsAre(HasSubstr("Can't find package id = ")));

  const auto package = std::make_shared<QVPackage>(*QVPayments::Store().Packages.Find(LargeCrystals));
  purchaser->PurchaseAndDispose(package, "", false, {Crystals(60)}, done, failed);
  Pass();
  // 20 and the 50 of the small package make 70; 60 are spent, and the large package adds 500 to
  // the remaining 10.
  EXPECT_EQ(Shown("Crystal"), 510);
}

}  // namespace
}  // namespace lumora
