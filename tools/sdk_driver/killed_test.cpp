// The driver is killed at each point of a scene in turn, and starts again. A rehearsal, in which it lives, tells the
// points: before and after each write, each answer of the store and each call that the server acts on.
#include <algorithm>
#include <array>
#include <atomic>
#include <cstdio>
#include <thread>

#include "sdk/flows/testing.h"
#include "tools/sdk_driver/testing.h"

namespace lumora::driver {
namespace {

using testing::AnyOf, testing::Contains, testing::ElementsAre;
using Lines = DrivenPhone::Lines;

struct Death {
  std::string point;  // "before:credentials.qv", "after:signet/SignupService/signup"
  int visit;
  bool IsAtServer() const { return point.find('/') != point.npos; }
  bool IsBefore() const { return point.starts_with("before:"); }
  std::string Name() const { return point.substr(point.find(':') + 1); }
};

// A new phone with a server of its own.
struct Stage {
  // Plays the lines, which must end in that death.
  void Kill(const Death& death, const Lines& lines) {
    death.IsAtServer() ? AmbushAtServer(death)
                       : phone.Do({"die-at " + death.point + ' ' + std::to_string(death.visit)});
    for (const std::string& line : lines)
      if (phone(line) == DrivenPhone::Dead) break;
    server.SetHook({});
    server.Heal();
    EXPECT_EQ(phone.End(), -SIGKILL) << "The point was not reached";
  }
  void AmbushAtServer(const Death& death) {
    if (death.visit > 1) server.FailNext(death.Name(), {}, death.visit - 1);
    server.FailNext(death.Name(), {.kind = LocalBackend::Fault::Kind::NoAnswer, .acts = !death.IsBefore()});
    server.SetHook(
        [name = death.Name(), left = death.visit, &program = phone.Program()](auto& call, auto moment) mutable {
          if (call.name == name && moment == LocalBackend::Moment::AfterActing && --left == 0) program.Kill();
        });
  }

  // These two count from the beginning of the scene.
  bool HadWritten(const std::string& file) const { return std::ranges::count(survived, "after:" + file) > 0; }
  int Acted(const char* method) const {
    return std::ranges::count(server.Calls(method), true, &LocalBackend::Call::acted);
  }
  int Counted(const char* item, const char* bucket = "@") const {
    return server.Amount(server.Players().at(0), item, bucket);
  }

  LocalBackend server{{}};
  DrivenPhone phone{server, {}};
  bool isSlow = false;  // its network
  Lines survived;       // the points of the scene that lay before the death
};

struct Scene {
  std::function<void(Stage&)> prepare;
  Lines lines;
  Lines landmarks;                    // some of its points: a rehearsal that misses one has not seen the scene
  std::function<void(Stage&)> check;  // after the death; it starts the program again
};

Lines PointsOf(DrivenPhone& phone) {
  const std::string points = phone("points");
  return points == "none" ? Lines() : Split(Replace(points, " ", ""), ',');
}

void Prepare(Stage& stage, const Scene& scene, bool isSlow) {
  scene.prepare(stage);
  stage.server.ForgetCalls();
  stage.isSlow = isSlow;
  if (isSlow) stage.phone.Do({"slow-network"});
}

// The device's points in their order, then the server's.
Lines Rehearse(const Scene& scene, bool isSlow) {
  Stage stage;
  Prepare(stage, scene, isSlow);
  const size_t before = PointsOf(stage.phone).size();
  stage.phone.Do(scene.lines);
  Lines points = PointsOf(stage.phone);
  points.erase(points.begin(), points.begin() + before);
  for (const auto& call : stage.server.Calls())
    points.insert(points.end(), {"before:" + call.name, "after:" + call.name});
  return points;
}

// On a quick network an answer comes before what was changed with its call is written, on a slow one afterwards.
void KillAtEachPoint(const Scene& scene) {
  for (const bool isSlow : {false, true}) {
    const Lines points = Rehearse(scene, isSlow);
    for (const std::string& landmark : scene.landmarks) ASSERT_THAT(points, Contains(testing::EndsWith(landmark)));

    std::atomic<size_t> next = 0, deaths = 0;
    const auto work = [&] {
      for (size_t index; (index = next++) < points.size(); ++deaths) {
        const auto here = points.begin() + index;
        const Death death{*here, static_cast<int>(std::count(points.begin(), here + 1, *here))};
        SCOPED_TRACE(death.point + ", visit " + std::to_string(death.visit) + (isSlow ? ", slow" : ", quick"));
        Stage stage;
        Prepare(stage, scene, isSlow);
        if (!death.IsAtServer()) stage.survived = {points.begin(), here + 1};
        stage.Kill(death, scene.lines);
        scene.check(stage);
      }
    };
    std::ranges::for_each(std::array{std::thread(work), std::thread(work), std::thread(work)}, &std::thread::join);
    std::printf("killed at %zu points on a %s network\n", deaths.load(), isSlow ? "slow" : "quick");
  }
}

TEST(Killed, InAFirstStartThePlayerKeepsTheIdentity) {
  const auto check = [](Stage& stage) {
    const std::vector<Guid> signedUp = stage.server.Players();
    const std::string firstId = KeyValueStore(stage.phone.folder.path / "store.json").GetText("DeviceUniqueId");
    stage.phone.Do({"init", "login", "store"});
    const Guid player = stage.phone.Player();
    EXPECT_THAT(stage.server.Players(), ElementsAre(player));
    EXPECT_THAT(signedUp, AnyOf(ElementsAre(), ElementsAre(player)));
    // This one is what a reinstall would find.
    const std::string keptId = KeyValueStore(stage.phone.folder.path / "store.json").GetText("DeviceUniqueId");
    EXPECT_EQ(stage.phone("device"), keptId);
    EXPECT_THAT(firstId, AnyOf("", keptId));
    EXPECT_EQ(stage.phone("profile"), "level 0");
  };
  KillAtEachPoint({[](Stage&) {},
                   {"init", "login", "store"},
                   {"store.json", "deviceIdData.qv", "credentials.version", "/signup", "saveControllerState.qv.backup",
                    "OnInitialized"},
                   check});
}

// The package has 50 crystals, of which the order may spend some at once.
std::function<void(Stage&)> ArrivesOnceIfPaid(int crystals, const char* bucket = "@") {
  return [=](Stage& stage) {
    DrivenPhone& phone = stage.phone;
    const int paid = phone.Transactions(true) + phone.Transactions(false);
    const std::string goods = "Crystal:" + std::to_string(crystals);
    const std::string once = IsMainBucketId(bucket) ? goods : "nothing; " + std::string(bucket) + ' ' + goods;
    EXPECT_LE(paid, 1);

    phone.Do({"init", "store"});
    EXPECT_THAT(phone("inventory"), AnyOf("nothing", once)) << "before the login";
    phone.Do({"login"});
    EXPECT_EQ(phone("inventory"), paid ? once : "nothing");
    EXPECT_EQ(phone("history"), paid ? "SmallCrystals 199 USD" : "none");
    EXPECT_EQ(stage.Counted("Crystal", bucket), paid * crystals);
    EXPECT_EQ(phone.Transactions(false), 0);
    EXPECT_THAT(stage.server.Players(), ElementsAre(phone.Player()));
  };
}

void OpenShop(Stage& stage) { stage.phone.Do({"init", "login", "store"}); }

const Lines PurchaseLandmarks{"store_transactions.json", "ProcessPurchase",    "unprocessedPurchase.qv",
                              "tallyHoldQueue.qv",       "purchaseHistory.qv", "userInventory.qv"};

TEST(Killed, InAPurchaseWhatWasPaidForArrivesOnce) {
  KillAtEachPoint({OpenShop, {"buy SmallCrystals"}, PurchaseLandmarks, ArrivesOnceIfPaid(50)});
}

TEST(Killed, InAPurchaseItsBucketAndItsSpendingAreNotForgotten) {
  KillAtEachPoint(
      {OpenShop, {"buy-and-spend SmallCrystals Crystal:9 chest"}, PurchaseLandmarks, ArrivesOnceIfPaid(41, "chest")});
}

TEST(Killed, OnceMoreWhileAPurchaseIsRestoredItStillArrivesOnce) {
  const auto payAndDie = [](Stage& stage) {
    OpenShop(stage);
    stage.Kill({"before:ProcessPurchase", 1}, {"buy-and-spend SmallCrystals Crystal:9 chest"});
    stage.phone.Do({"init"});
  };
  KillAtEachPoint({payAndDie, {"store", "login"}, PurchaseLandmarks, ArrivesOnceIfPaid(41, "chest")});
}

TEST(Killed, InAGrantNothingIsLostThatWasWrittenOrSent) {
  const auto check = [](Stage& stage) {
    stage.phone.Do({"init"});
    const int acted = stage.Acted("InventoryService/grant");
    const bool hadTimeToWrite = stage.isSlow && !stage.server.Calls("InventoryService/grant").empty();
    stage.phone.Do({"login"});
    const int coins = stage.Counted("Coin");
    EXPECT_EQ(stage.phone("inventory"), "Coin:" + std::to_string(coins));
    EXPECT_GE(coins, acted || hadTimeToWrite || stage.HadWritten("tallyHoldQueue.qv") ? 105 : 100);
    EXPECT_LE(coins, 105 + 5 * acted);  // a grant has no id: when its answer is lost, it is sent again
  };
  KillAtEachPoint({[](Stage& stage) {
                     stage.phone.Do({"init", "login", "grant Coin:100"});
                   },
                   {"grant Coin:5"},
                   {"tallyHoldQueue.qv", "InventoryService/grant", "userInventory.qv"},
                   check});
}

// The new one has the lower level, so that a merge with the old one would show.
// Flow 7 stays as it is, 8 was stopped and gets a new version, and 9 is withdrawn.
TEST(Killed, WhileFlowsComeAndGoEachKeepsItsPlaceAndTheNewOneRuns) {
  const auto flow = [](int id, int version) {
    return TestFlow(id, version).Declare("n", "tel", version).On({{100}}).Rest();
  };
  const auto prepare = [&](Stage& stage) {
    TestFlow::Publish(stage.server.Store(), {flow(7, 1), flow(8, 1), flow(9, 1)});
    stage.phone.Do(
        {"init", "wait 1", "apply-flows", "local-event 100", "flow-variable 7 n 42", "stop-flow 8", "wait 1"});
    TestFlow::Publish(stage.server.Store(), {flow(7, 1), flow(8, 2)});
  };
  const auto check = [](Stage& stage) {
    DrivenPhone& phone = stage.phone;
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

TEST(Killed, InASaveTheProfileIsTheOldOneOrTheNewOne) {
  const auto check = [](Stage& stage) {
    const std::string before = "level 7 old", after = "level 3 new";
    stage.phone.Do({"init"});
    const std::string loaded = stage.phone("profile");
    EXPECT_THAT(loaded, AnyOf(before, after));
    EXPECT_TRUE(loaded == after || !stage.HadWritten("saveControllerState.qv"));

    const bool isNew = loaded == after || stage.Acted("update") > 0;
    stage.phone.Do({"login"});
    EXPECT_EQ(stage.phone("profile"), isNew ? after : before);
    stage.phone.Reinstall();
    stage.phone.Do({"init", "login"});
    EXPECT_EQ(stage.phone("profile"), isNew ? after : before) << "on the server";
  };
  KillAtEachPoint({[](Stage& stage) {
                     stage.phone.Do({"init", "login", "save 7 old"});
                   },
                   {"save 3 new"},
                   {"saveControllerState.qv", "saveControllerState.qv.backup", "/update", "remotePlayerProfile.qv"},
                   check});
}

}  // namespace
}  // namespace lumora::driver
