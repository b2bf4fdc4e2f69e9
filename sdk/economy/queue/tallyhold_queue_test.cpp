#include "base/files.h"
#include "sdk/economy/inventory/inventory_requests.h"
#include "sdk/economy/inventory/testing.h"

namespace lumora {
namespace {

struct EconomyQueue : GoodsTest {
  // The calls that have reached the economy since the last look.
  std::string Sent() {
    std::string methods;
    for (const auto& call : server.Calls())
      if (call.name.starts_with("tallyhold/")) methods += call.name.substr(call.name.rfind('/') + 1) + ' ';
    server.ForgetCalls();
    return methods;
  }
  int SecondsToNextGrant() {
    const size_t before = server.Calls("grant").size();
    const double start = phone.GetWorld().clock.real;
    phone.Until([&] { return server.Calls("grant").size() > before; });
    return static_cast<int>(std::lround(phone.GetWorld().clock.real - start));
  }
};

TEST_F(EconomyQueue, TriesAgainAfterGrowingWaitsWhichASuccessResets) {
  LaunchWith(1);
  for (const std::vector<int>& waits : {std::vector{5, 10, 30, 30}, std::vector{5}}) {
    server.FailNext("grant", Fault::Status(500), std::ssize(waits));
    QVInventory::GrantItems(Coins(1));
    phone.Wait();
    for (const int wait : waits) EXPECT_EQ(SecondsToNextGrant(), wait);
    Drain(phone);
  }
  EXPECT_EQ(Counted("Coin"), 2);
}

TEST_F(EconomyQueue, UrgentRequestsGoFirstInTheirOrderAndCutTheWaitShort) {
  LaunchWith(20);
  server.FailNext("grant", Fault::Status(500));
  QVInventory::GrantItems(Coins(1));
  QVInventory::DisposeItems(Crystals(1));
  phone.Wait(1);
  EXPECT_EQ(Sent(), "grant ");

  std::string answered;
  Queue().SafeRetrieveFullUserProfile([&] { answered += "profile "; });
  QVInventory::RetrieveServerInventory([&](auto) { answered += "inventory"; }, {});
  phone.Wait(1);
  EXPECT_EQ(Sent(), "retrieve retrieve retrieve grant dispose ");
  EXPECT_EQ(answered, "profile inventory");
}

// They may be another player's by now.
TEST_F(EconomyQueue, HearsWhatGoodsThereAreBeforeItSendsAnyThoughTheFirstTryFails) {
  LaunchWith(20);
  for (const char* call : {"grant", "UserProfileService/retrieve"}) server.FailNext(call, Fault::Status(503));
  QVInventory::GrantItems(Coins(1));
  phone.Wait(1);
  Queue().SafeRetrieveFullUserProfile({});
  Drain(phone);
  EXPECT_EQ(Sent(), "grant retrieve retrieve grant ");
}

TEST_F(EconomyQueue, TurnsNobodyAwayWhoCutsItsWaitShortWheneverHeComes) {
  LaunchWith(1);
  int answers = 0;
  for (int tenths = 10; tenths < 35; ++tenths) {
    server.FailNext("grant", Fault::Status(500));
    QVInventory::GrantItems(Coins(1));
    phone.Wait(tenths * 0.1);
    QVInventory::RetrieveServerInventory([&](auto) { ++answers; }, {});
    Drain(phone);
  }
  EXPECT_EQ(answers, 25);
}

TEST_F(EconomyQueue, TurnsNobodyAwayWhomASlowAnswerMayServe) {
  phone.makeProfile = [] { return std::make_shared<LevelProfile>(); };
  LaunchWith(1);
  std::string heard;
  const auto answer = HoldAnswers(phone.Use(), "fetchFiltered");
  QVInventory::RetrieveServerInventory([&](auto) { heard += "done "; }, [&](auto) { heard += "failed "; });
  for (int tenths = 0; tenths < 50; ++tenths) phone.Step(0.1);
  answer();
  Drain(phone);
  EXPECT_EQ(heard, "done ");
}

TEST_F(EconomyQueue, StartsOnlyOnce) {
  LaunchWith(20);
  QVInventory::GrantItems(Coins(1));
  Queue().StartProcessing();
  Drain(phone);
  EXPECT_EQ(Sent(), "grant ");
  EXPECT_THAT(errors, testing::ElementsAre(testing::HasSubstr("Queue already started.")));
}

TEST_F(EconomyQueue, WhatIsDoneBeforeThereIsAPlayerSurvivesAKillAndArrivesInItsOrder) {
  server.GoDown();
  phone.Launch();
  QVInventory::GrantItems(Crystals(20));
  QVInventory::GrantItems(Coins(9), "bag");
  Queue().SafeRetrieveFullUserProfile({});
  QVInventory::TradeItems({Coins(100)}, {Crystals(10)}, "chest", "");
  QVInventory::DisposeItems(Crystals(3));
  QVInventory::DropBucketFromAdditionalList("bag");
  phone.Step();
  phone.Kill();

  phone.Launch();
  EXPECT_EQ(Queue().GetQueue().size(), 5u);
  EXPECT_EQ(Shown("Crystal"), 7);
  server.ComeBack();
  Drain(phone);
  EXPECT_THAT(Sent(), testing::EndsWith("grant grant trade dispose drop "));
  EXPECT_EQ(Counted("Crystal"), 7);
  EXPECT_EQ(Counted("Coin", "chest"), 100);
  EXPECT_EQ(Shown("Coin", "chest"), 100);
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(EconomyQueue, WhatAKillCutsOffFromItsAnswerIsMadeOnce) {
  LaunchWith(20);
  for (int coins = 5; coins <= 10; coins += 5) {
    server.FailNext("grant", Fault::NoAnswer().AfterActing());
    QVInventory::GrantItems(Coins(5));
    while (Counted("Coin") < coins) phone.Step(0);
    phone.Kill();
    phone.Launch();
    Drain(phone);
    EXPECT_EQ(Counted("Coin"), coins);
  }
}

TEST_F(EconomyQueue, GoesOnAfterAFullDiskAndKnowsThatItHasSentNothing) {
  bool isFull = false;
  phone.setup.aroundWrite = [&](auto&, auto& write) { return !isFull && write(); };
  LaunchWith(20);
  for (const bool isKilled : {false, true}) {
    const int before = Counted("Coin");
    server.FailNext("grant", Fault::Status(500));
    QVInventory::GrantItems(Coins(1));
    phone.Wait(1);
    isFull = true;
    phone.Wait(20);
    isFull = false;
    EXPECT_EQ(Counted("Coin"), before);
    if (isKilled) {
      ChangeOnServer("grant", QVInventoryItemsGenerated::Coin_Id, 1);  // another device does the same
      phone.Quit();
      phone.Launch();
    }
    Drain(phone);
    EXPECT_EQ(Counted("Coin"), before + 1 + isKilled);
  }
}

TEST_F(EconomyQueue, ItsFileHasTheFormThatLaterVersionsMustRead) {
  phone.Start();
  QVInventory::GrantItems(Crystals(2));
  phone.Step();
  const Json file = PersistenceManager(phone.Use(), {phone.Use().paths.User.TallyholdQueue}).Peek().value();
  EXPECT_EQ(file.At("$type").Text(), "Korvo.QV.Mediator.Tallyhold.TallyholdState, QVSDK-Client");
  const Json& grant = file.At("RequestsQueue").Items().at(0);
  EXPECT_EQ(grant.At("$type").Text(), "Korvo.QV.Mediator.Tallyhold.Inventory.GrantItemsRequest, QVSDK-Client");
  EXPECT_EQ(grant.At("Items").At("$values").Items().at(0).At("amount").Int(), 2);
  EXPECT_THAT(grant.At("Bucket").Text(), testing::StartsWith("BucketID#" + QVApi::AppId().Text() + ":%40:"));
  EXPECT_TRUE(grant.At("unprocessed").Bool());
}

TEST_F(EconomyQueue, ADamagedFileCostsNothingThatTheServerKnows) {
  LaunchWith(20);
  const UserDataPaths paths = phone.Use().paths.User;
  const std::function<void(std::string&)> damages[] = {
      [](std::string& text) { text.clear(); },
      [](std::string& text) { text.resize(text.size() / 2); },
      [](std::string& text) { text[1] ^= 1; },
  };
  for (const auto& file : {paths.TallyholdQueue, paths.UserInventory}) {
    for (const auto& damage : damages) {
      phone.Quit();
      std::string text = ReadFile(file).value();
      damage(text);
      WriteFile(file, text);
      phone.Launch();
      EXPECT_EQ(Shown("Crystal"), 20);
      QVInventory::GrantItems(Coins(1));
      Drain(phone);
    }
  }
  EXPECT_EQ(Counted("Coin"), 6);
}

// Nothing could be saved, if the queue could not.
TEST_F(EconomyQueue, AFileWithAPurchaseThatLacksItsPaymentHarmsNothingElse) {
  phone.Start();
  PersistenceManager(phone.Use(), {phone.Use().paths.User.TallyholdQueue}).Save(Json::Parse(R"({"RequestsQueue": [
      {"$type": "Korvo.QV.Mediator.Tallyhold.Payments.PurchaseRequest, QVSDK-Client"}]})"));
  phone.Kill();
  phone.Launch();
  QVInventory::GrantItems(Coins(1));
  EXPECT_TRUE(QVApi::SaveUnsaved());
  Drain(phone);
}

TEST_F(EconomyQueue, AFileWithAnUnknownKindIsSetAside) {
  phone.Start();
  const auto file = phone.Use().paths.User.TallyholdQueue;
  PersistenceManager(phone.Use(), {file}).Save(Json::Parse(R"({"RequestsQueue": [{"$type": "FromTheFuture"}]})"));
  phone.Kill();
  phone.Start();
  EXPECT_THAT(Queue().GetQueue(), testing::IsEmpty());
  EXPECT_TRUE(std::filesystem::exists(file.string() + ".unreadable.1"));
}

TEST_F(EconomyQueue, TheGamesModifierTakesThePlaceOfTheRuleAndTheInventoryShowsWhatItLeaves) {
  const struct {
    TallyholdQueueModifierOnRequestFail modifier;
    int coins;
  } cases[] = {{[](auto&, auto&) { return false; }, 3},
               {[](auto& failed, TallyholdRequests& queue) {
                  EXPECT_TRUE(dynamic_cast<const DisposeItemsRequest*>(&failed));
                  queue.front() = nullptr;
                  queue.push_back(std::make_shared<GrantItemsRequest>(static_cast<GrantItemsRequest&>(*queue.back())));
                  return true;
                },
                4},
               {[](auto&, TallyholdRequests& queue) -> bool {
                  queue.clear();
                  throw std::runtime_error("oops");
                },
                3}};
  int coins = 0;
  for (const auto& one : cases) {
    phone.Open();
    QVApi::SetCustomTallyholdQueueModifierOnRequestFail(one.modifier);
    LaunchWith(20);
    SpendOnServer(20);
    QVInventory::DisposeItems(Crystals(20));
    QVInventory::GrantItems(Coins(1));
    QVInventory::GrantItems(Coins(2));
    Drain(phone);
    phone.Wait();
    coins += one.coins;
    EXPECT_EQ(Shown("Coin"), coins);
    EXPECT_EQ(Counted("Coin"), coins);
  }
  QVApi::SetCustomTallyholdQueueModifierOnRequestFail({});
  EXPECT_TRUE(QVApi::CustomTallyholdQueueModifierOnRequestFail());
  EXPECT_THAT(errors, testing::ElementsAre(testing::HasSubstr("modifier has an error!"),
                                           testing::HasSubstr("after initialization.")));
}

}  // namespace
}  // namespace lumora
