#include "backend/rpc/transport_exception.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/economy/inventory/inventory_controller.h"
#include "sdk/economy/inventory/inventory_requests.h"
#include "sdk/economy/inventory/testing.h"
#include "sdk/economy/queue/tallyhold_exceptions.h"

namespace lumora {
namespace {

using Goods = GoodsTest;
using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(Goods, EveryKindOfChangeShowsAtOnceAndReachesTheServer) {
  LaunchWith(20);
  QVInventory::DisposeItems(Crystals(5));
  QVInventory::GrantItems({Coins(1), Coins(2)}, "chest: 1");
  QVInventory::GrantItems(Coins(9), "bag");
  QVInventory::TradeItems({Coins(100)}, {Crystals(10)}, "chest: 1", "");
  QVInventory::DropBucketFromAdditionalList("bag");
  const auto shown = [] { return std::vector{Shown("Crystal"), Shown("Coin", "chest: 1"), Shown("Coin", "bag")}; };
  EXPECT_THAT(shown(), ElementsAre(5, 103, 0));

  Drain(phone);
  EXPECT_THAT((std::vector{Counted("Crystal"), Counted("Coin", "chest: 1"), Counted("Coin", "bag")}),
              ElementsAre(5, 103, 0));
  // The confirmations have brought the versions, so the server's own inventory is no news.
  QVInventory::RetrieveServerInventory({}, {});
  Drain(phone);
  EXPECT_EQ(updates, 0);
  EXPECT_THAT(errors, IsEmpty());
  EXPECT_EQ(phone.Use().Get<InventoryController>().GenerateMainBucketId().Bucket, "@");
}

TEST_F(Goods, DoNotSaveAProfileThatIsNotStamped) {
  phone.makeProfile = [] { return std::make_shared<LevelProfile>(); };
  phone.Launch();
  static_cast<LevelProfile&>(*QVApi::PlayerProfile()).level = 1;
  QVInventory::GrantItems(Coins(1));
  Drain(phone);
  phone.Kill();
  phone.Start();
  EXPECT_EQ(static_cast<LevelProfile&>(*QVApi::PlayerProfile()).level, 0);
}

TEST_F(Goods, WhatWasConfirmedIsThereAtTheNextStartWithoutAServer) {
  LaunchWith(20);
  QVInventory::GrantItems(Coins(9), "bag");
  QVInventory::TradeItems({Coins(100)}, {Crystals(10)}, "", "");
  QVInventory::DisposeItems(Crystals(1));
  QVInventory::DropBucketFromAdditionalList("bag");
  Drain(phone);
  phone.Wait();
  phone.Kill();
  phone.Start();
  EXPECT_EQ(Shown("Crystal"), 9);
  EXPECT_EQ(Shown("Coin"), 100);
  EXPECT_THAT(QVInventory::Inventory().AdditionalBuckets, IsEmpty());
}

TEST_F(Goods, WhatTheGoodsAtHandDoNotAllowIsNeverSent) {
  LaunchWith(20);
  QVInventory::DisposeItems(Crystals(21));
  QVInventory::DisposeItems({Crystals(15), Crystals(15)});
  QVInventory::DisposeItems(Crystals(1), "nowhere");
  QVInventory::TradeItems({Crystals(1)}, {Coins(1)}, "", "");
  QVInventory::DropBucketFromAdditionalList("");
  QVInventory::DropBucketFromDetachedList("nowhere");
  EXPECT_THAT(Queue().GetQueue(), IsEmpty());
  EXPECT_EQ(Shown("Crystal"), 20);
  EXPECT_EQ(errors.size(), 6u);
}

TEST_F(Goods, ThatAnotherDeviceHasBroughtHomeAreNoError) {
  LaunchWith(20);
  const auto move = std::make_shared<TradeRequest>();
  const auto drop = std::make_shared<DropBucketRequest>();
  move->GrantItems = move->DisposeItems = {{9, {QVInventoryItemsGenerated::Coin_Id, QVApi::AppId()}}};
  move->FromBucket = drop->BucketId = {.Bucket = NewPassageId()};
  move->Then = drop;
  QVInventory::GrantItems(Coins(9), move->FromBucket.Bucket);
  Drain(phone);
  Queue().AddQueueRequest(move);
  EXPECT_EQ(Shown("Coin"), 9);
  const backend::tallyhold::UserInventory dropped, emptied{.Additional = {{.Id = move->FromBucket}}};
  for (const auto& served : {emptied, dropped}) {
    phone.Use().Get<InventoryController>().SetServerInventory(served, InventoryUpdateEventMode::NonRaise);
    EXPECT_EQ(Shown("Coin"), 0);
  }
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Goods, ARefusedSpendingTakesTheWaitingChangesWithItAndARefusedGrantOnlyItself) {
  const auto unknown = std::make_shared<QVInventoryItem>(Guid::New());
  const struct {
    std::function<void()> refused;
    int coins;
  } cases[] = {{[] { QVInventory::DisposeItems(Crystals(20)); }, 0},
               {[] { QVInventory::TradeItems({Coins(1)}, {Crystals(20)}, "", ""); }, 0},
               {[&] {
                  server.FailNext("drop", Fault::Body(R"({"UnknownBucketFailure": {}})"));
                  QVInventory::DropBucketFromAdditionalList("bag");
                },
                0},
               {[&] {
                  QVInventory::GrantItems({Crystals(1), {unknown, 1}});
                },
                7}};
  LaunchWith(20);
  QVInventory::GrantItems(Coins(3), "bag");
  Drain(phone);
  SpendOnServer(1);
  for (const auto& one : cases) {
    std::vector<int> coinsWhenTold;
    const Subscription told = QVInventory::OnInventoryUpdated().On([&] { coinsWhenTold.push_back(Shown("Coin")); });
    one.refused();
    QVInventory::GrantItems(Coins(7));
    Drain(phone);
    EXPECT_THAT(coinsWhenTold, ElementsAre(one.coins));
    EXPECT_EQ(Shown("Coin"), one.coins);
    EXPECT_EQ(Counted("Coin"), one.coins);
    EXPECT_EQ(Shown("Crystal"), 20);
    EXPECT_EQ(Shown("Coin", "bag"), 3);
  }
}

TEST_F(Goods, AfterABadAnswerAChangeStaysShownAndArrivesOnce) {
  constexpr int Refusals = 3;  // the first ones say that nothing was done
  const Fault faults[] = {Fault::Status(401),  Fault::Status(429), Fault::Status(503),
                          Fault::Failure(),    Fault::Reset(),     Fault::Status(500),
                          Fault::Html(),       Fault::HalfBody(),  Fault::EmptyBody(),
                          Fault::Body("null"), Fault::Body("{}"),  Fault::Body(R"({"Surprise": {}})")};
  LaunchWith(100);
  int crystals = 100, coins = 0;
  for (const Fault& fault : faults) {
    for (const bool hasActed : {false, true}) {
      if (hasActed && &fault - faults < Refusals) continue;
      SCOPED_TRACE(std::to_string(&fault - faults) + (hasActed ? ", though the server has acted" : ""));
      for (const char* method : {"grant", "dispose", "trade", "drop"})
        server.FailNext(method, hasActed ? fault.AfterActing() : fault);
      QVInventory::GrantItems({Coins(1), Crystals(2)}, "bag");
      QVInventory::DisposeItems(Crystals(1));
      QVInventory::TradeItems({Crystals(1), Coins(1)}, {Crystals(3)}, "", "");
      QVInventory::DropBucketFromAdditionalList("bag");
      crystals -= 3;
      ++coins;
      ASSERT_TRUE(phone.Until([&] {
        EXPECT_EQ(Shown("Crystal"), crystals);
        EXPECT_EQ(Shown("Coin"), coins);
        EXPECT_EQ(Shown("Coin", "bag"), 0);
        return Queue().GetQueue().empty() || HasFailure();
      }));
      ASSERT_EQ(Counted("Crystal"), crystals);
      ASSERT_EQ(Counted("Coin"), coins);
      ASSERT_EQ(Counted("Coin", "bag"), 0);
    }
  }
}

// Another device may have spent some of the same meanwhile. Then the player keeps what he has.
TEST_F(Goods, AChangeWhoseAnswerWasLostIsLookedUpAlsoAfterAKill) {
  const auto gain = [] { QVInventory::GrantItems({Crystals(4), Crystals(6)}); };
  const auto pay = [] { QVInventory::DisposeItems(Crystals(10)); };
  const auto trade = [] { QVInventory::TradeItems({Coins(1)}, {Crystals(10)}, "", ""); };
  const struct {
    std::function<void()> change;
    const char* method;
    bool hasActed;
    int spentElsewhere, crystals;
  } cases[] = {{gain, "grant", false, 0, 10},  {gain, "grant", true, 0, 10},    {gain, "grant", false, 1, 9},
               {gain, "grant", true, 1, 19},   {pay, "dispose", false, 0, -10}, {pay, "dispose", true, 0, -10},
               {pay, "dispose", false, 1, -1}, {pay, "dispose", true, 1, -11},  {trade, "trade", false, 0, -10},
               {trade, "trade", true, 0, -10}, {trade, "trade", false, 1, -11}, {trade, "trade", true, 1, -21}};
  LaunchWith(500);
  int crystals = 500;
  for (const auto& one : cases) {
    for (const bool dies : {false, true}) {
      SCOPED_TRACE(std::to_string(&one - cases) + (dies ? ", killed" : ""));
      server.FailNext(one.method, one.hasActed ? Fault::Reset().AfterActing() : Fault::Reset());
      one.change();
      phone.Wait(1);
      if (one.spentElsewhere) SpendOnServer(one.spentElsewhere);
      if (dies) phone.Kill();
      if (dies) phone.Launch();
      Drain(phone);
      crystals += one.crystals;
      EXPECT_EQ(Counted("Crystal"), crystals);
      EXPECT_EQ(Shown("Crystal"), crystals);
    }
  }
}

TEST_F(Goods, TheLoginLoadsThemAfterABadAnswerToo) {
  LaunchWith(20);
  for (const Fault& fault : {Fault::Failure(), Fault::Reset(), Fault::Html(), Fault::Body("null"), Fault::Body("{}")}) {
    phone.Reinstall();
    server.FailNext("UserProfileService/retrieve", fault);
    phone.Launch();
    EXPECT_EQ(Shown("Crystal"), 0);
    Drain(phone);
    EXPECT_EQ(Shown("Crystal"), 20);
  }
}

TEST_F(Goods, OfTwoDevicesThatSpendTheSameLastCrystalsOneGetsWhatItBought) {
  LaunchWith(20);
  const Guid player = QVApi::UserId();
  TestDevice tablet(server.Address());
  std::filesystem::copy(phone.FilesAtRest(), tablet.device.persistentData, std::filesystem::copy_options::recursive);
  tablet.Launch();
  ASSERT_EQ(QVApi::UserId(), player);

  server.GoDown();
  for (TestDevice* device : {&phone, &tablet}) {
    device->Use();
    QVInventory::DisposeItems(Crystals(20));
    QVInventory::GrantItems(Coins(50));
    device->Wait();
  }
  server.ComeBack();
  Drain(phone);
  Drain(tablet);
  QVInventory::RetrieveServerInventory({}, {});
  Drain(tablet);
  EXPECT_EQ(Shown("Coin"), 50);

  for (TestDevice* device : {&phone, &tablet}) {
    device->Quit();
    device->Launch();
    EXPECT_THAT((std::vector{Shown("Crystal"), Counted("Crystal"), Shown("Coin"), Counted("Coin")}),
                ElementsAre(0, 0, 50, 50));
  }
}

TEST_F(Goods, ARetrievalTellsOfTheUpdateAndThenAnswersEvenIfAListenerThrows) {
  LaunchWith(20);
  SpendOnServer(5);
  const Subscription throwing = QVInventory::OnInventoryUpdated().On([] { throw std::runtime_error("oops"); });
  std::vector<int> heard;
  QVInventory::RetrieveServerInventory(
      [&](const QVUserInventory& inventory) {
        heard = {updates, inventory.PrimaryBucket.Goods.at(0).Amount};
      },
      {});
  QVInventory::DisposeItems(Crystals(1));
  Drain(phone);
  EXPECT_THAT(heard, ElementsAre(1, 14));
  EXPECT_EQ(Counted("Crystal"), 14);
}

TEST_F(Goods, ARetrievalFailsOnceAndIsNotRepeated) {
  std::vector<std::exception_ptr> failures;
  const auto retrieve = [&] {
    QVInventory::RetrieveServerInventory([](auto) { ADD_FAILURE(); }, [&](auto why) { failures.push_back(why); });
  };
  phone.Open();
  retrieve();
  phone.Start();
  retrieve();
  server.FailNext("UserProfileService/retrieve", Fault::Reset());
  phone.Launch();
  retrieve();
  for (const Fault& fault : {Fault::Failure(), Fault::Status(500)}) {
    Drain(phone);
    server.FailNext("InventoryService/retrieve", fault);
    retrieve();
  }
  phone.Wait(40);
  ASSERT_EQ(failures.size(), 5u);
  EXPECT_TRUE(FailureAs<SdkNotInitedException>(failures[0]));
  EXPECT_TRUE(FailureAs<UserNotLoggedInException>(failures[1]));
  EXPECT_TRUE(FailureAs<UserDataNotSyncedException>(failures[2]));
  EXPECT_TRUE(FailureAs<CommonFailureTallyholdException>(failures[3]));
  EXPECT_TRUE(FailureAs<backend::TransportException>(failures[4]));
  EXPECT_EQ(server.Calls("InventoryService/retrieve").size(), 2u);
}

TEST_F(Goods, BeforeTheSdkIsReadyThereAreNone) {
  phone.Open();
  EXPECT_EQ(Shown("Crystal"), 0);
  QVInventory::GrantItems(Crystals(1));
  EXPECT_THROW(QVInventory::Inventory(), SdkNotInitedException);
  phone.Start();
  EXPECT_EQ(QVInventory::Inventory().PrimaryBucket.Id, "");
  QVInventory::GrantItems(Crystals(1));
  EXPECT_EQ(QVInventory::Inventory().PrimaryBucket.Id, "@");
}

TEST_F(Goods, NobodyIsCalledOnceTheSdkHasEnded) {
  LaunchWith(20);
  server.FailNext("InventoryService/retrieve", Fault::NoAnswer());
  QVInventory::RetrieveServerInventory([](auto) { ADD_FAILURE(); }, [](auto) { ADD_FAILURE(); });
  QVInventory::RetrieveServerInventory([](auto) { ADD_FAILURE(); }, [](auto) { ADD_FAILURE(); });
  QVInventory::DisposeItems(Crystals(1));
  phone.Step();
  phone.Kill();
  server.Heal();
  phone.Launch();
  Drain(phone);
  EXPECT_EQ(Counted("Crystal"), 19);
}

}  // namespace
}  // namespace lumora
