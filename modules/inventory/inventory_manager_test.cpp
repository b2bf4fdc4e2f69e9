/*
 * Runs the inventory module against the SDK and checks amounts, journal entries, logged errors and
 * the number of update signals together. The first fixture starts each test with 20 crystals and
 * one journal entry from that grant. The tests on GoodsTest add a server, to see which calls are
 * made and how late refusals reach the game.
 */
#include "modules/inventory/inventory_manager.h"

#include <gmock/gmock.h>

#include <climits>

#include "framework/contracts/story.h"
#include "framework/testing.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/economy/inventory/testing.h"
#include "story/missions/progress/mission_payments.h"

namespace lumora {

// Declared by hand, as the module's function is defined in a source file.
ModuleLibrary InventoryModule();

namespace {

// Members are initialised in the order of their declaration: the project comes before the
// interfaces drawn from it, and the counter before the subscription that raises it.
class PlayersItems : public testing::Test {
 protected:
  using Amounts = TransactionEntity::Amounts;

  PlayersItems() {
    InitSdk();
    items->GrantItem({crystal, 20}, "");
    // The subscription already heard the grant above, so the count starts again here.
    signals = 0;
  }
  int Shown() { return inventory->AmountOf(crystal); }
  // Asks the SDK directly, so announced and frozen amounts do not show up, unlike in Shown.
  static int Owned() { return QVInventory::GetItemAmount(QVInventoryItemsGenerated::Crystal()); }

  const Guid crystal = QVInventoryItemsGenerated::Crystal_Id, coin = QVInventoryItemsGenerated::Coin_Id;
  TestProject game{{InventoryModule()}};
  const std::shared_ptr<IItemsManager> items = game.project.Get<IItemsManager>();
  const std::shared_ptr<IInventoryManager> inventory = game.project.Get<IInventoryManager>();
  int signals = 0;
  const Subscription counting = game.project.Get<SignalBus>()->On<InventoryUpdatedSignal>([this](auto&) { ++signals; });
};

TEST_F(PlayersItems, EveryChangeIsRecordedAndTold) {
  const Guid id = Guid::New();
  const Transaction grant = items->GrantItems({{coin, 1}, {crystal, 0}, {coin, 2}}, "", false);
  const Transaction spending = items->DisposeItems({{crystal, 5}, {coin, 0}}, "", id);
  const Transaction trade = items->Trade({{coin, 100}}, {{crystal, 10}}, "", "");
  // 1 + 2 coins are added up, and the crystal entry of 0 disappears.
  EXPECT_EQ(grant->CurrencySource, (Amounts{{coin, 3}}));
  EXPECT_EQ(spending->CurrencySink, (Amounts{{crystal, -5}}));
  EXPECT_EQ(spending->Id, id);
  // Crystals go 20 - 5 = 15 and then 15 - 10 = 5, while coins reach 3 + 100 = 103.
  EXPECT_EQ(trade->BalanceBefore[crystal], 15);
  EXPECT_EQ(trade->BalanceAfter[crystal], 5);
  EXPECT_EQ(trade->BalanceAfter[coin], 103);
  // A balance has an entry for every catalogue item, not just for those that were traded.
  EXPECT_EQ(trade->BalanceAfter.Size(), 20u);
  // The wildcard stands for the grant made by the fixture.
  EXPECT_THAT(items->TransactionEntities(), testing::ElementsAre(testing::_, grant, spending, trade));
  EXPECT_EQ(signals, 3);
  EXPECT_THAT(game.errors, testing::IsEmpty());
}

TEST_F(PlayersItems, AFrozenAmountShowsThePriceButNotWhatStillFlies) {
  inventory->LockItems({crystal});
  items->Trade({{crystal, 10}}, {{crystal, 15}}, "", "");
  // The frozen 20 less the price of 15; the 10 that came in stay hidden until the unlock, when the
  // owned 20 + 10 - 15 = 15 appear.
  EXPECT_EQ(Shown(), 5);
  inventory->UnlockItem(crystal);
  EXPECT_EQ(Shown(), 15);
}

TEST_F(PlayersItems, WhatCostsNothingIsGivenToAPlayerWithoutMoneyToo) {
  items->DisposeItem({crystal, 20}, "");
  // The player has no crystals left, so this passes only because the cost of 0 is removed before
  // the SDK sees it.
  items->Trade({{coin, 3}}, {{crystal, 0}}, "", "");
  EXPECT_EQ(inventory->AmountOf(coin), 3);
  EXPECT_THAT(game.errors, testing::IsEmpty());
}

TEST_F(PlayersItems, ASpendingThatTheSdkRefusesIsRecordedWithEqualBalances) {
  // One more than the 20 owned. The call returns a transaction all the same, and its equal
  // balances are the sign of the refusal.
  const Transaction spending = items->DisposeItem({crystal, 21}, "");
  EXPECT_EQ(spending->BalanceBefore, spending->BalanceAfter);
  EXPECT_EQ(spending->CurrencySink, (Amounts{{crystal, -21}}));
  MissionPaymentsPlayerProfile payments;
  payments.Note("a mission", spending);
  // A refused spending must not be noted as a cost, since nothing was taken that could be given
  // back.
  EXPECT_TRUE(payments.Costs().Empty()) << "or it would come back";
  // Amount 0 is tried too, because the lookup has to fail before empty amounts are filtered out.
  for (const int amount : {0, 1}) EXPECT_THROW(items->GrantItem({Guid::New(), amount}, ""), QVNotFoundValueException);
}

TEST_F(PlayersItems, AnAnnouncedChangeShowsWhenAskedAndCountsWhenConfirmed) {
  const Guid grant = items->PreGrantItems({{crystal, 5}}, false, "")->Id;
  const Transaction cost = items->PreDisposeItems({{crystal, 2}}, true, "");
  EXPECT_EQ(cost->CurrencySink, (Amounts{{crystal, -2}}));
  // The hidden grant does not count yet, but the visible cost does: 20 - 2 = 18.
  EXPECT_EQ(Shown(), 18);
  EXPECT_TRUE(items->ApplyPreGrantToInterface(grant));
  EXPECT_FALSE(items->ApplyPreGrantToInterface(grant));
  // Shown is 20 - 2 + 5 = 23 while the SDK still has 20. Signals came from the two announcements
  // and the first apply; the repeated apply fired none.
  EXPECT_EQ((std::vector{Shown(), Owned(), signals}), (std::vector{23, 20, 3}));
  // The announced 5 cannot be spent yet, while the announced cost of 2 is already held back.
  EXPECT_EQ(inventory->SpendableAmountOf(crystal), 18);
  EXPECT_EQ(items->TransactionEntities().size(), 1u);

  items->ConfirmPreGrantedItems(grant);
  EXPECT_EQ(items->ConfirmPreDisposeItems(cost->Id, grant)->Id, grant);
  EXPECT_FALSE(items->ConfirmPreGrantedItems(grant));
  EXPECT_FALSE(items->ConfirmPreDisposeItems(cost->Id));
  EXPECT_FALSE(items->ApplyPreDisposeToInterface(cost->Id));
  // Confirming moves the change from the lists into the SDK, so the shown 23 stays and the owned
  // amount catches up with it. The three failed lookups add errors but no signals.
  EXPECT_EQ((std::vector{Shown(), Owned(), signals}), (std::vector{23, 23, 5}));
  EXPECT_EQ(game.errors.size(), 3u);
}

TEST_F(PlayersItems, RewardAndCostOfAMissionThatWasBrokenOffShowAgainAtItsNextTry) {
  const Guid grant = items->PreGrantItems({{crystal, 5}}, true, "")->Id;
  const Guid cost = items->PreDisposeItems({{crystal, 2}}, true, "")->Id;
  EXPECT_EQ(Shown(), 23);
  // Goes through the module's signal handler to HideAnnounced, which keeps the entries; that is
  // why both ids can still be applied below.
  game.Fire(OnMissionCanceledSignal{});
  EXPECT_EQ(Shown(), 20);
  EXPECT_TRUE(items->ApplyPreDisposeToInterface(cost));
  EXPECT_TRUE(items->ApplyPreGrantToInterface(grant));
  EXPECT_EQ(Shown(), 23);
}

TEST_F(PlayersItems, SeveralAnnouncedGrantsAreConfirmedAsOneEachIntoItsBucket) {
  const Guid first = items->PreGrantItems({{crystal, 5}}, false, "")->Id;
  const Guid second = items->PreGrantItems({{crystal, 2}}, false, "bag")->Id;
  // The unknown id in the middle is logged and skipped, and the other two make 5 + 2 = 7.
  EXPECT_EQ(items->ConfirmPreGrantedItems({first, Guid::New(), second})->CurrencySource, (Amounts{{crystal, 7}}));
  // The 2 crystals in the other bucket are not part of this amount, hence 20 + 5.
  EXPECT_EQ(Owned(), 25);
  EXPECT_EQ(game.errors.size(), 1u);

  // Returns the buckets by value, so the copy outlives the temporary snapshot that it is read
  // from.
  const auto bags = [&] { return dynamic_cast<UserInventoryEntity&>(*inventory->GetInventory()).AdditionalBuckets; };
  EXPECT_EQ(bags().at(0).Goods.at(0).Amount, 2);
  signals = 0;
  // A bucket that does not exist fires no signal, so the single one counted below belongs to the
  // real bucket.
  inventory->DropBucket("nowhere");
  inventory->DropBucket("bag");
  EXPECT_TRUE(bags().empty());
  EXPECT_EQ(signals, 1);
}

TEST_F(PlayersItems, AFrozenAmountKeepsItsFirstValueUntilItIsUnlocked) {
  items->GrantItems({{crystal, 5}}, "", true);
  // The second lock finds the item frozen at 20 and keeps that number, although 20 + 5 + 1 = 26
  // are owned and spendable.
  EXPECT_EQ(items->GrantItems({{crystal, 1}}, "", true)->BalanceAfter[crystal], 20);
  EXPECT_EQ(inventory->SpendableAmountOf(crystal), 26);
  game.Fire(UnlockInventoryItemSignal{crystal});
  EXPECT_EQ(Shown(), 26);
  // One for each grant and one for the unlock; freezing alone fires none.
  EXPECT_EQ(signals, 3);
}

TEST_F(PlayersItems, APaymentIsRecordedWhenItsGoodsHaveCome) {
  const Guid id = Guid::New();
  const Callback complete = items->AddPendingPaymentTransaction({{crystal, 50}}, id);
  // Granted past the manager, as a payment would be, so neither the journal nor the signal count
  // changes.
  QVInventory::GrantItems({QVInventoryItemsGenerated::Crystal(), 50});
  EXPECT_EQ(items->TransactionEntities().size(), 1u);
  complete();
  const Transaction payment = items->TransactionEntities().back();
  EXPECT_EQ(payment->Id, id);
  // 20 was captured when the callback was made and 70 is read when it runs.
  EXPECT_EQ((std::vector{payment->BalanceBefore[crystal], payment->BalanceAfter[crystal], signals}),
            (std::vector{20, 70, 0}));
}

TEST_F(PlayersItems, AmountsStayWithinTheirRange) {
  EXPECT_EQ(items->GrantItems({{crystal, INT_MAX}, {crystal, 1}}, "", false)->CurrencySource[crystal], INT_MAX);
  // One more crystal on top of a full amount must not wrap the shown number round to a negative
  // one.
  items->PreGrantItems({{crystal, 1}}, true, "");
  EXPECT_EQ(Shown(), INT_MAX);
}

TEST_F(PlayersItems, TheCatalogueTellsTheSettingsTexts) {
  const auto catalogue = game.project.Get<IInventoryItemsInfoManager>();
  EXPECT_EQ(catalogue->GetItemByName("Crystal")->NameForDisplay, "Crystals");
  EXPECT_EQ(catalogue->GetItemById(coin)->IconName, "art/coin");
  // The lookup goes by the internal name, so the display name finds nothing.
  EXPECT_FALSE(catalogue->GetItemByName("Crystals"));
  EXPECT_FALSE(game.project.Get<IItemsIconsManager>()->GetIconSprite(Guid::New()));
}

using ItemsOnServer = GoodsTest;

TEST_F(ItemsOnServer, NothingOfAnItemIsRecordedButNeedsNoCall) {
  TestProject game({InventoryModule()});
  LaunchWith(20);
  const auto items = game.project.Get<IItemsManager>();
  items->GrantItem({QVInventoryItemsGenerated::Coin_Id, 0}, "");
  items->ConfirmPreGrantedItems(items->PreGrantItems({{QVInventoryItemsGenerated::Gear_Id, 0}}, true, "")->Id);
  items->GrantItems({{QVInventoryItemsGenerated::Coin_Id, 0}, {QVInventoryItemsGenerated::Crystal_Id, 1}}, "", false);
  Drain(phone);
  EXPECT_EQ(items->TransactionEntities().size(), 3u);
  // The first two grants hold only zeros and never reach the backend; the third is sent for its
  // one crystal. All three are in the journal.
  EXPECT_EQ(server.Calls("grant").size(), 1u);
  EXPECT_EQ(Counted("Crystal"), 21);
}

TEST_F(ItemsOnServer, TheGameHearsWhenTheServerRefusesOrChangesSomething) {
  TestProject game({InventoryModule()});
  LaunchWith(20);
  const Guid crystal = QVInventoryItemsGenerated::Crystal_Id;
  const auto inventory = game.project.Get<IInventoryManager>();
  std::vector<int> counter;
  const Subscription showing = game.project.Get<SignalBus>()->On<InventoryUpdatedSignal>(
      [&](auto&) { counter.push_back(inventory->AmountOf(crystal)); });

  // The server now has 5 crystals while the game still counts 20, so the spending of 9 is accepted
  // locally and refused later.
  SpendOnServer(15);
  game.project.Get<IItemsManager>()->DisposeItem({crystal, 9}, "");
  Drain(phone);
  int retrieved = 0, failed = 0;
  server.FailNext("InventoryService/retrieve", Fault::Status(500));
  for (int i = 0; i < 2; ++i) inventory->RetrieveFromServer([&](auto) { ++retrieved; }, [&](auto&) { ++failed; });
  Drain(phone);
  // 20 - 9 = 11 is shown at once, 20 returns with the refusal, and the retrieval that succeeds
  // brings the server's 5.
  EXPECT_THAT(counter, testing::ElementsAre(11, 20, 5));
  EXPECT_EQ((std::vector{retrieved, failed}), (std::vector{1, 1}));
}

}  // namespace
}  // namespace lumora
