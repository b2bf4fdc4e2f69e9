#include <random>

#include "sdk/economy/payments/testing.h"

namespace lumora {
namespace {

// Somebody wins, pays, trades and buys at random, on a network that loses requests and answers, with a server that goes
// and comes, and with a game that dies. Whenever all have had time to settle, each change was made once.
struct BadNetwork : PurchaseTest {
  int Roll(int sides) { return static_cast<int>(dice() % sides); }

  void Change() {
    const int amount = 1 + Roll(9);
    switch (Roll(6)) {
      case 0:
        QVInventory::GrantItems(Crystals(amount));
        crystals += amount;
        break;
      case 1:
        QVInventory::DisposeItems(Crystals(amount));
        crystals -= amount;
        break;
      case 2:
        QVInventory::TradeItems({Coins(amount), Coins(1)}, {Crystals(2)}, "", "");
        crystals -= 2;
        coins += amount + 1;
        break;
      case 3:
        QVInventory::GrantItems(Coins(amount), "bag");
        QVInventory::DropBucketFromAdditionalList("bag");
        break;
      default:
        const size_t sold = store.Transactions().size();
        Buy(SmallCrystals);
        crystals += store.Transactions().size() > sold ? 50 : 0;
    }
  }

  void Trouble() {
    const Fault faults[] = {Fault::Reset(),   Fault::HalfBody(),  Fault::Status(500),
                            Fault::Failure(), Fault::EmptyBody(), Fault::Html()};
    const Fault fault = faults[Roll(std::size(faults))];
    switch (Roll(6)) {
      case 0:
        server.GoDown();
        break;
      case 1:
        server.ComeBack();
        break;
      case 2:
        phone.Step();  // in which all is written
        OpenShop();
        break;
      default:
        server.FailNext("", Roll(2) ? fault.AfterActing() : fault, 1 + Roll(2));
    }
  }

  std::mt19937 dice;
  int crystals = 1000, coins = 0;
};

TEST_F(BadNetwork, LosesNothingAndRepeatsNothing) {
  OpenShop();
  QVInventory::GrantItems(Crystals(crystals));
  for (int round = 0; round < 40 && !HasFailure(); ++round) {
    SCOPED_TRACE("round " + std::to_string(round));
    dice.seed(round);
    for (int steps = 0; steps < 25; ++steps) {
      Roll(2) ? Change() : Trouble();
      if (Roll(3) == 0) phone.Wait(Roll(8));
    }
    server.Heal();
    server.ComeBack();
    phone.Wait(100);
    EXPECT_THAT((std::vector{Counted("Crystal"), Counted("Coin")}), testing::ElementsAre(crystals, coins));
    EXPECT_THAT((std::vector{Shown("Crystal"), Shown("Coin")}), testing::ElementsAre(crystals, coins));
    EXPECT_EQ(store.OpenTransactions(), 0);
  }
  errors.clear();
}

}  // namespace
}  // namespace lumora
