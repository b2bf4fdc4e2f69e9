// What a kill may cost in a first start, a purchase, a grant, a save and a flow.
#include "sdk/flows/testing.h"
#include "tools/sdk_driver/killing.h"

namespace lumora::driver {
namespace {

using testing::AnyOf, testing::ElementsAre;

// A kill must neither change the device's id once it is written nor leave a second account on the
// server.
TEST(Killed, InAFirstStartThePlayerKeepsTheIdentity) {
  const auto check = [](Stage& stage) {
    const std::vector<Guid> signedUp = stage.server.Players();
    // Read from the file before the program starts again, as that start may write an id; it is
    // empty if the death came before the first write.
    const std::string firstId = KeyValueStore(stage.phone.folder.path / "store.json").GetText("DeviceUniqueId");
    stage.phone.Do({"init", "login", "store"});
    const Guid player = stage.phone.Player();
    EXPECT_THAT(stage.server.Players(), ElementsAre(player));
    // The kill may fall on either side of the signup, but an account that was made must be the one
    // the next login uses.
    EXPECT_THAT(signedUp, AnyOf(ElementsAre(), ElementsAre(player)));
    // This one is what a reinstall would find.
    const std::string keptId = KeyValueStore(stage.phone.folder.path / "store.json").GetText("DeviceUniqueId");
    EXPECT_EQ(stage.phone("device"), keptId);
    EXPECT_THAT(firstId, AnyOf("", keptId));
    EXPECT_EQ(stage.phone("profile"), "level 0");
  };
  // Nothing is prepared, so that the lines themselves are the first start.
  KillAtEachPoint(
      {[](Stage&) {},
       {"init", "login", "store"},
       {"store.json", "deviceIdData.qv", "credentials.version", "/signup", "saveControllerState.qv", "OnInitialized"},
       check});
}

// The package has 50 crystals, of which the order may spend some at once.
std::function<void(Stage&)> ArrivesOnceIfPaid(int crystals, const char* bucket = "@") {
  return [=](Stage& stage) {
    DrivenPhone& phone = stage.phone;
    // Taken before the new start, which may go on with the purchase. Both kinds of transaction
    // count, so paid is 1 as soon as the store knows of the order.
    const int paid = phone.Transactions(true) + phone.Transactions(false);
    const std::string goods = "Crystal:" + std::to_string(crystals);
    // Goods in another bucket are listed after the main one, which is then empty: 41 crystals in
    // chest read "nothing; chest Crystal:41".
    const std::string once = IsMainBucketId(bucket) ? goods : "nothing; " + std::string(bucket) + ' ' + goods;
    EXPECT_LE(paid, 1);

    phone.Do({"init", "store"});
    // Both answers are right here, as the goods may not have been handed over yet; after the login
    // only one is.
    EXPECT_THAT(phone("inventory"), AnyOf("nothing", once)) << "before the login";
    phone.Do({"login"});
    EXPECT_EQ(phone("inventory"), paid ? once : "nothing");
    EXPECT_EQ(phone("history"), paid ? "SmallCrystals 199 USD" : "none");
    // The server must agree with the phone: nothing without a payment, and the goods a single time
    // with one.
    EXPECT_EQ(stage.Counted("Crystal", bucket), paid * crystals);
    // An order left open here could be handed over again at a later start.
    EXPECT_EQ(phone.Transactions(false), 0);
    EXPECT_THAT(stage.server.Players(), ElementsAre(phone.Player()));
  };
}

void OpenShop(Stage& stage) { stage.phone.Do({"init", "login", "store"}); }

// Each must turn up among the points of the rehearsal, so a renamed file fails these tests instead
// of silently leaving its points out.
const Lines PurchaseLandmarks{"store_transactions.json", "ProcessPurchase",    "unprocessedPurchase.qv",
                              "tallyHoldQueue.qv",       "purchaseHistory.qv", "userInventory.qv"};

TEST(Killed, InAPurchaseWhatWasPaidForArrivesOnce) {
  KillAtEachPoint({OpenShop, {"buy SmallCrystals"}, PurchaseLandmarks, ArrivesOnceIfPaid(50)});
}

TEST(Killed, InAPurchaseWhatWasPaidForArrivesOnceInANewInstall) {
  const auto check = [](Stage& stage) {
    // The device's own records go with the old install, so the goods have to come by way of the
    // store or the server.
    stage.phone.Reinstall();
    ArrivesOnceIfPaid(50)(stage);
  };
  KillAtEachPoint({OpenShop, {"buy SmallCrystals"}, PurchaseLandmarks, check});
}

TEST(Killed, InAPurchaseItsBucketAndItsSpendingAreNotForgotten) {
  // 50 - 9 = 41. Finding 50 would mean that the spending was lost, and 41 in the main bucket that
  // the bucket was.
  KillAtEachPoint(
      {OpenShop, {"buy-and-spend SmallCrystals Crystal:9 chest"}, PurchaseLandmarks, ArrivesOnceIfPaid(41, "chest")});
}

TEST(Killed, OnceMoreWhileAPurchaseIsRestoredItStillArrivesOnce) {
  const auto payAndDie = [](Stage& stage) {
    OpenShop(stage);
    // The first death comes when the order is paid but the game has not heard of it. The scene
    // proper is the next start, and there the second death strikes at each point.
    stage.Kill({"before:ProcessPurchase", 1}, {"buy-and-spend SmallCrystals Crystal:9 chest"});
    stage.phone.Do({"init"});
  };
  KillAtEachPoint({payAndDie, {"store", "login"}, PurchaseLandmarks, ArrivesOnceIfPaid(41, "chest")});
}

TEST(Killed, BetweenGainAndPriceEachIsMadeOnceIfItWasWrittenOrSent) {
  const auto check = [](Stage& stage) {
    stage.phone.Do({"init"});
    // Both are read before the login, which may send calls of its own.
    const bool hasGained = stage.Acted("InventoryService/grant"), hasPaid = stage.Acted("InventoryService/dispose");
    // On a slow network the change is written before the answer comes, so a grant that has merely
    // reached the server is also on the device by then.
    const bool hadTimeToWrite = stage.isSlow && !stage.server.Calls("InventoryService/grant").empty();
    stage.phone.Do({"login"});
    const int coins = stage.Counted("Coin");
    EXPECT_EQ(stage.phone("inventory"), "Coin:" + std::to_string(coins));
    // Neither is 100, the gain alone 105, and both 98. A price without its gain would leave 93,
    // which is not allowed, as the gain came first.
    EXPECT_THAT(coins, AnyOf(100, 105, 98));
    if (hasGained || hadTimeToWrite || stage.HadWritten("tallyHoldQueue.qv")) {
      EXPECT_NE(coins, 100);
    }
    if (hasPaid) {
      EXPECT_EQ(coins, 98);
    }
  };
  KillAtEachPoint({[](Stage& stage) {
                     stage.phone.Do({"init", "login", "grant Coin:100"});
                   },
                   {"grant Coin:5", "spend Coin:7"},
                   {"tallyHoldQueue.qv", "InventoryService/grant", "InventoryService/dispose", "userInventory.qv"},
                   check});
}

// Flow 7 stays as it is, 8 was stopped and gets a new version, and 9 is withdrawn.
TEST(Killed, WhileFlowsComeAndGoEachKeepsItsPlaceAndTheNewOneRuns) {
  // The variable starts with the version number, so 2 shows that version 2 began anew, while 42,
  // set by hand below, shows that flow 7 was left alone.
  const auto flow = [](int id, int version) {
    return TestFlow(id, version).Declare("n", "tel", version).On({{100}}).Rest();
  };
  const auto prepare = [&](Stage& stage) {
    TestFlow::Publish(stage.server.Store(), {flow(7, 1), flow(8, 1), flow(9, 1)});
    // The event takes all three flows past their first step, so a flow found at FilterEvent later
    // on must have begun again.
    stage.phone.Do(
        {"init", "wait 1", "apply-flows", "local-event 100", "flow-variable 7 n 42", "stop-flow 8", "wait 1"});
    TestFlow::Publish(stage.server.Store(), {flow(7, 1), flow(8, 2)});
  };
  const auto check = [](Stage& stage) {
    DrivenPhone& phone = stage.phone;
    // Without the server the phone has only what it had written when it died, and it must be able
    // to start from that.
    stage.server.GoDown();
    phone.Do({"init"});
    EXPECT_THAT(phone("flow 8"), AnyOf("NotActive", "at FilterEvent"));
    stage.server.ComeBack();
    phone.Restart({"init", "wait 1", "apply-flows"});
    EXPECT_EQ(phone("flow 7") + ", " + phone("flow-variable 7 n"), "at FilterFormula, 42");
    EXPECT_EQ(phone("flow 8") + ", " + phone("flow-variable 8 n"), "at FilterEvent, 2");
    EXPECT_EQ(phone("flow 9"), "failed: There is no flow 9");
  };
  KillAtEachPoint(
      {prepare, {"download-flows", "wait 1", "apply-flows", "wait 1"}, {"flow.qv", "flowPreparing.qv"}, check});
}

// The new one has the lower level, so that a merge with the old one would show.
TEST(Killed, InASaveTheProfileIsTheOldOneOrTheNewOne) {
  const auto check = [](Stage& stage) {
    const std::string before = "level 7 old", after = "level 3 new";
    stage.phone.Do({"init"});
    const std::string loaded = stage.phone("profile");
    EXPECT_THAT(loaded, AnyOf(before, after));
    // Once the file was written the old profile may not return; before that, either is right.
    EXPECT_TRUE(loaded == after || !stage.HadWritten("saveControllerState.qv"));

    // The server may have taken the save though the device lost it, and then the login brings the
    // new profile.
    const bool isNew = loaded == after || stage.Acted("update") > 0;
    stage.phone.Do({"login"});
    EXPECT_EQ(stage.phone("profile"), isNew ? after : before);
    // A new install has no profile of its own, so this one comes from the server.
    stage.phone.Reinstall();
    stage.phone.Do({"init", "login"});
    EXPECT_EQ(stage.phone("profile"), isNew ? after : before) << "on the server";
  };
  KillAtEachPoint({[](Stage& stage) {
                     stage.phone.Do({"init", "login", "save 7 old"});
                   },
                   {"save 3 new"},
                   {"saveControllerState.qv", "/update", "remotePlayerProfile.qv"},
                   check});
}

}  // namespace
}  // namespace lumora::driver
