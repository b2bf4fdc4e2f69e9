#include <thread>

#include "framework/profile/testing.h"
#include "sdk/economy/coupons/qv_coupons.h"
#include "sdk/economy/inventory/inventory_requests.h"
#include "sdk/economy/payments/qv_payments.h"
#include "sdk/session/identity/identity_controller.h"

namespace lumora {
namespace {

TEST(ClaimsOfAProfile, TellWhichGoodsAreStillOnTheirWay) {
  const ProfileOfSmallGame makeProfile;
  const auto phone = makeProfile(), tablet = makeProfile();
  EXPECT_FALSE(phone->NoteArrival({}));
  for (const auto& profile : {phone, tablet}) {
    profile->Stamp();
    EXPECT_FALSE(profile->AwaitsOthers());
  }
  tablet->Merge(*phone);
  EXPECT_TRUE(tablet->AwaitsOthers());
  EXPECT_TRUE(tablet->BearsAllOf(*phone));
  EXPECT_TRUE(phone->NoteArrival({}));
  EXPECT_FALSE(phone->NoteArrival({}));
  EXPECT_FALSE(tablet->BearsAllOf(*phone)) << "or a server's backup would seem to have what had not arrived yet";
  tablet->Merge(*phone);
  EXPECT_FALSE(tablet->AwaitsOthers());
}

// They were given in a device's name.
TEST(ClaimsOfAProfile, TakeOverTheStampsOfAnEarlierVersion) {
  ClaimsPlayerProfile claims;
  const std::string device = "0f8fad5b-d9cb-469f-a165-70867728950e";
  claims.Stamps[device] = 3;
  claims.Arrived[device] = 2;
  EXPECT_EQ(claims.StateOf(device + " 2"), StampState::Settled);
  EXPECT_EQ(claims.StateOf(device + " 3"), StampState::Awaited);
  EXPECT_EQ(claims.StateOf(claims.Renew(device + " 3")), StampState::Awaited);
  EXPECT_EQ(claims.StateOf(device + " 3"), StampState::Settled);
}

// That drops what it does not know, and saves the rest.
TEST(ClaimsOfAProfile, AwaitGoodsThatAnEarlierVersionHasForgotten) {
  ClaimsPlayerProfile claims;
  const std::string stamp = claims.Stamp();
  claims.Awaited.clear();
  EXPECT_EQ(claims.StateOf(stamp), StampState::Awaited);
  EXPECT_TRUE(claims.NoteArrival({}));
  EXPECT_EQ(claims.StateOf(stamp), StampState::Settled);
}

// Their device may be gone for ever.
TEST(ClaimsOfAProfile, ExpectNoMoreGoodsThatHaveBeenOnTheirWayForTooManyRuns) {
  ClaimsPlayerProfile claims;
  claims.Awaited = {"1:lost 1"};
  for (const bool isTooLate : {false, true}) {
    claims.Stamps[std::to_string(ClaimsPlayerProfile::Most + isTooLate) + ":later"] = 1;
    EXPECT_EQ(claims.AwaitsOthers(), !isTooLate);
  }
}

// Or each run after many would find that the server has lost something.
TEST(ClaimsOfAProfile, LackNothingThoughTheOldestRunsAreForgotten) {
  ClaimsPlayerProfile older, later;
  older.Stamp();
  later.Merge(older);
  later.Stamps[std::to_string(ClaimsPlayerProfile::Most) + ":later"] = 1;
  later.Stamp();
  EXPECT_EQ(later.Stamps.Size(), 2u);
  EXPECT_TRUE(later.BearsAllOf(older));
  EXPECT_FALSE(older.BearsAllOf(later));
}

TEST(ClaimsOfAProfile, CountTheLatestNamesOnceEach) {
  ClaimsPlayerProfile claims;
  for (size_t day = 0; day <= ClaimsPlayerProfile::Most; ++day)
    for (int twice = 0; twice < 2; ++twice) claims.Note(std::to_string(day));
  EXPECT_FALSE(claims.Counts("0"));
  EXPECT_TRUE(claims.Counts("1"));
  EXPECT_EQ(claims.NextOf("0"), "0");
  EXPECT_EQ(claims.NextOf("1"), "1 2");
}

struct GoodsOfTwoDevices : OnlineTest {
  GoodsOfTwoDevices() {
    for (TestDevice* device : {&phone, &tablet}) {
      device->makeProfile = std::ref(makeProfile);
      device->Launch();
      device->SignIn();
    }
    QVInventory::GrantItems(SomeCoins(100));
    tablet.Wait(1);
  }
  ~GoodsOfTwoDevices() override { EXPECT_THAT(errors, testing::IsEmpty()); }

  // A word for each thing that a device does: "L1" is a won level, "M1" a mission.
  static void Play(TestDevice& device, const std::string& things) {
    device.Use();
    for (const std::string& thing : Split(things, ' ')) {
      if (thing.empty()) continue;
      Do(thing);
      device.Wait();
    }
  }
  static void Do(const std::string& thing) {
    CurrentProfile profiles;
    if (thing[0] == 'L') {
      const ClaimOf<WonLevels> claim(thing);
      QVInventory::GrantItems(SomeCoins(10));
      profiles.GetOrEmpty<WonLevels>()->done.push_back(thing);
    } else {
      const ClaimOf<PlayedMissions> claim(thing);
      QVInventory::DisposeItems(SomeCoins(1));
      profiles.GetOrEmpty<PlayedMissions>()->done.push_back(thing);
    }
    profiles.Save();
  }
  static void Restart(TestDevice& device) {
    device.Quit();
    device.Launch();
    device.Wait(2);  // in which it sends what has waited
  }
  static void CopyData(const std::filesystem::path& from, const std::filesystem::path& to) {
    std::filesystem::remove_all(to);
    std::filesystem::copy(from, to, std::filesystem::copy_options::recursive);
  }
  // The tablet is set up with the phone's data.
  void CopyPhone() {
    tablet.Quit();
    CopyData(phone.FilesAtRest(), tablet.device.persistentData);
  }
  // While the phone shows no game.
  void Transfer() {
    phone.Use().world.SetFocus(false);
    CopyPhone();
    phone.GetWorld().SetFocus(true);
  }
  // Both have won the same level, which only the tablet was paid for. Since the phone's win no save is answered.
  void TransferWhatIsNotDue() {
    Restart(phone);
    Play(tablet, "L1");
    tablet.Wait(1);
    server.FailNext("CofferUpdateService/update", Fault::Reset().AfterActing(), LocalBackend::Always);
    Play(phone, "L1");
    phone.Wait(1);
    Transfer();
  }
  // It lies in a drawer since, with a won level whose goods the server still awaits.
  void LetTabletOweTen() {
    server.SetHostAway("tallyhold", true);
    Play(tablet, "L1");
    tablet.Wait(1);
    tablet.Quit();
    server.SetHostAway("tallyhold", false);
  }
  int Coins() { return server.Amount(QVApi::UserId(), "Coin"); }
  double SizeOfQueue() { return phone.Use().files.Read(phone.Use().paths.User.TallyholdQueue).value().size(); }
  void ExpectEverywhere(int coins) {
    for (TestDevice* device : {&phone, &tablet}) Restart(*device);
    for (TestDevice* device : {&phone, &tablet}) {
      Restart(*device);
      EXPECT_EQ(QVInventory::GetItemAmount(QVInventoryItemsGenerated::Coin()), coins);
      EXPECT_EQ(Coins(), coins);
    }
  }

  const ProfileOfSmallGame makeProfile;
  TestDevice tablet{server.Address()};
};

// Only a new token tells his device of it.
TEST_F(GoodsOfTwoDevices, OfAGuestArriveOnceThoughHeHasBecomeAnotherMeanwhile) {
  const Guid owner = QVApi::UserId();
  TestDevice guests{server.Address()};
  guests.makeProfile = std::ref(makeProfile);
  guests.Launch();
  server.SetHostAway("tallyhold", true);
  Play(guests, "L1 L2");
  BecomePartOf(owner);
  guests.Use().Get<IdentityController>().InvalidateToken();
  server.SetHostAway("tallyhold", false);
  guests.Wait(31);
  EXPECT_EQ(QVInventory::GetItemAmount(QVInventoryItemsGenerated::Coin()), 120);
  Play(guests, "L3");
  Restart(guests);
  ExpectEverywhere(130);
}

TEST_F(GoodsOfTwoDevices, OfAGuestComeThoughTheAccountThatHeJoinsHasJustAsMuch) {
  const Guid owner = QVApi::UserId();
  QVInventory::DisposeItems(SomeCoins(90));
  tablet.Wait(1);
  TestDevice guests{server.Address()};
  guests.makeProfile = std::ref(makeProfile);
  guests.Launch();
  server.FailNext("grant", Fault::Reset());
  Play(guests, "L1");
  guests.Wait(1);
  BecomePartOf(owner);
  guests.Wait(31);
  EXPECT_EQ(QVApi::UserId(), owner);
  Restart(guests);
  EXPECT_EQ(Coins(), 20);
}

TEST_F(GoodsOfTwoDevices, ComeThoughAGuestWhoJoinsTheAccountBringsJustAsMuch) {
  const Guid owner = QVApi::UserId();
  Restart(phone);
  server.FailNext("grant", Fault::Reset());
  Play(phone, "L1");
  phone.Wait(1);
  TestDevice guests{server.Address()};
  guests.makeProfile = std::ref(makeProfile);
  guests.Launch();
  Play(guests, "L2");
  guests.Wait(1);
  BecomePartOf(owner);
  phone.Use();
  phone.Wait(31);
  Restart(phone);
  EXPECT_EQ(Coins(), 120);
}

// So many that the profile has forgotten the first. The phone plays the last three without the server.
TEST_F(GoodsOfTwoDevices, ArePaidForEachTimeOfWhatComesAgain) {
  constexpr int Games = ClaimsPlayerProfile::Most + 5;
  const auto play = [&](int games) {
    for (CurrentProfile profiles; games > 0; --games) {
      const RepeatedClaim claim(profiles, "game");
      QVInventory::GrantItems(SomeCoins(10));
      profiles.Save();
      phone.Wait();
    }
  };
  Restart(phone);
  play(Games);
  phone.Wait(10);
  Restart(tablet);
  server.GoDown();
  phone.Use();
  play(3);
  server.ComeBack();
  Play(tablet, "L1");
  tablet.Wait(10);
  ExpectEverywhere(100 + 10 * (Games + 3) + 10);
}

// The tablet has won the same meanwhile, and the phone does not know.
TEST_F(GoodsOfTwoDevices, AreOnlyPaidToWhomTheServerTakesTheProgressFrom) {
  Restart(phone);
  Play(tablet, "L1");
  Play(phone, "L1 L2");
  phone.Wait(10);
  EXPECT_EQ(Coins(), 110);
  EXPECT_EQ(QVInventory::GetItemAmount(QVInventoryItemsGenerated::Coin()), 120) << "but they show at once";
  ExpectEverywhere(120);
}

TEST_F(GoodsOfTwoDevices, AreAllThereForWhoHasOneDeviceWhicheverOfItsFilesIsLost) {
  int coins = 100, level = 0;
  for (const char* lost : {"", "saveControllerState.qv", "remotePlayerProfile.qv", "unansweredUpdates.qv"}) {
    SCOPED_TRACE(lost);
    Restart(phone);
    server.FailNext("grant", Fault::Status(503), LocalBackend::Always);
    Play(phone, 'L' + std::to_string(++level));
    phone.Kill();
    if (*lost) {
      EXPECT_TRUE(std::filesystem::remove(phone.device.persistentData / lost));
    }
    server.Heal();
    phone.Launch();
    Play(phone, 'L' + std::to_string(++level));
    phone.Wait(6);
    EXPECT_EQ(Coins(), coins += 20);
  }
}

struct Meeting {
  const char *before, *phone, *tablet;  // what each does without a server; then the phone is the first to come back
  int change;
  friend std::ostream& operator<<(std::ostream& out, const Meeting& one) {
    return out << one.before << " | " << one.phone << " | " << one.tablet;
  }
};
struct GoodsWhereTwoCopiesMeet : GoodsOfTwoDevices, testing::WithParamInterface<Meeting> {};

INSTANTIATE_TEST_SUITE_P(With, GoodsWhereTwoCopiesMeet,
                         testing::Values(Meeting{"", "L1 L2", "L1 L2", 20},             // both have won the same
                                         Meeting{"L1", "L2", "L2 L3 L4", 40},           // one has got further
                                         Meeting{"L1", "L2 L3 L4", "L2", 40},           //
                                         Meeting{"L1 L2 L3", "M1", "M1", 29},           // both have paid for the same
                                         Meeting{"L1 L2 L3", "M1 M2", "M1 M3 M4", 27},  // M2 was paid, and is given up
                                         Meeting{"L1 L2 L3", "M1 M3 M4", "M1 M2", 27},  // M2 never was
                                         Meeting{"L1 L2 L3 M1", "M2", "L4 M3 M4 L5", 47},  //
                                         Meeting{"L1 M1", "L2 M2 M3 L3", "L2 M4 L3 M5 M6 L4", 36}));

TEST_P(GoodsWhereTwoCopiesMeet, FollowTheProgressThatStays) {
  Play(tablet, GetParam().before);
  tablet.Wait(1);
  Restart(phone);
  server.GoDown();
  Play(phone, GetParam().phone);
  Play(tablet, GetParam().tablet);
  server.ComeBack();
  ExpectEverywhere(100 + GetParam().change);
}

// The phone's last save has arrived, but not its answer; and then the player goes on with the tablet.
TEST_F(GoodsOfTwoDevices, ComeThoughAnotherDeviceHasSavedSinceTheAnswerWasLost) {
  Restart(phone);
  server.FailNext("CofferUpdateService/update", Fault::Reset().AfterActing());
  Play(phone, "L1");
  phone.Kill();
  Restart(tablet);
  Play(tablet, "L2");
  phone.Launch();
  ExpectEverywhere(120);
}

// The server awaits them under the stamp that they had then.
TEST_F(GoodsOfTwoDevices, ComeHoweverOftenTheGameWasHiddenInATunnelSinceTheServerHasHeardOfThem) {
  Restart(phone);
  server.SetHostAway("tallyhold", true);
  Play(phone, "L1");
  phone.Wait(1);
  server.GoDown();
  for (int times = 0; times <= InventoryChangeRequest::MostFormer; ++times) {
    phone.GetWorld().SetFocus(false);
    phone.Step();
    phone.GetWorld().SetFocus(true);
    phone.Wait(31);
  }
  server.Heal();
  server.ComeBack();
  Restart(tablet);
  Play(tablet, "L2");
  phone.Wait(31);
  ExpectEverywhere(120);
}

TEST_F(GoodsOfTwoDevices, ArePaidOnceThoughTheDeviceGoesOnFromABackup) {
  const TestFolder backup;
  Restart(phone);
  server.SetHostAway("tallyhold", true);
  Play(phone, "L1");
  phone.Wait(1);
  CopyData(phone.FilesAtRest(), backup.path);
  server.SetHostAway("tallyhold", false);
  Play(phone, "L2 L3 M1 M2");
  phone.Wait(10);
  phone.Quit();
  CopyData(backup.path, phone.device.persistentData);
  server.GoDown();
  phone.Launch();
  Play(phone, "L2 M1 M2");
  server.ComeBack();
  ExpectEverywhere(128);
}

TEST_F(GoodsOfTwoDevices, ArePaidOnceThoughTheyWaitOnTwoDevicesWithTheSameData) {
  int coins = 100, level = 0;
  for (const bool isLoginComplete : {true, false}) {  // or it waits for the economy, too
    SCOPED_TRACE(isLoginComplete);
    if (isLoginComplete) Restart(phone);
    server.SetHostAway("tallyhold", true);
    if (!isLoginComplete) Restart(phone);
    Play(phone, 'L' + std::to_string(++level));
    phone.Wait(1);
    Transfer();
    server.SetHostAway("tallyhold", false);
    tablet.Launch();
    tablet.Wait(1);
    EXPECT_EQ(Coins(), coins += 10);
    phone.Use();
    phone.Wait(60);
    ExpectEverywhere(coins);
  }
}

// The server takes the progress, but not yet the goods.
TEST_F(GoodsOfTwoDevices, ArePaidOnceThoughTheGameRunsOnBehindAnotherWindowWhileItsDataIsCopied) {
  Restart(phone);
  server.FailNext("grant", Fault::Status(503), LocalBackend::Always);
  Play(phone, "L1");
  phone.GetWorld().SetFocus(false);
  phone.Wait(40);
  CopyPhone();
  tablet.Launch();
  tablet.Wait(2);
  server.Heal();
  phone.Use();
  phone.Wait(40);
  phone.GetWorld().SetFocus(true);
  phone.Wait(2);
  ExpectEverywhere(110);
}

// The tablet goes on with the phone's data, finds that the phone's goods are not due, and the server hears no more than
// its first save.
TEST_F(GoodsOfTwoDevices, ArePaidOnceThoughACopyThatGivesThemUpCanSaveOnlyOnce) {
  TransferWhatIsNotDue();
  tablet.Launch();
  tablet.Kill();
  phone.Kill();
  phone.Launch();
  phone.Wait(1);
  server.Heal();
  tablet.Launch();
  ExpectEverywhere(110);
}

// Here the economy is away, so only the profile tells the phone of it.
TEST_F(GoodsOfTwoDevices, ArePaidOnceThoughACopyThatGivesThemUpCannotReachTheEconomy) {
  TransferWhatIsNotDue();
  server.Heal();
  server.SetHostAway("tallyhold", true);
  tablet.Launch();
  tablet.Wait(2);
  tablet.Kill();
  phone.Kill();
  server.SetHostAway("tallyhold", false);
  phone.Launch();
  phone.Wait(10);
  EXPECT_EQ(Coins(), 110);
  tablet.Launch();
  ExpectEverywhere(110);
}

// The phone has slept in the meantime.
TEST_F(GoodsOfTwoDevices, ArePaidOnceThoughTheAnswerToTheirSaveIsReadWhenACopyHasThem) {
  Restart(phone);
  const char* const save = "CofferUpdateService/update";
  const auto wakeUp = HoldAnswers(phone.Use(), save);
  server.ForgetCalls();
  Do("L1");
  EXPECT_TRUE(phone.UntilHeard([&] { return !server.Calls(save).empty(); }));
  Transfer();
  tablet.Launch();
  tablet.Wait(1);
  EXPECT_EQ(Coins(), 110);
  phone.Use();
  wakeUp();
  phone.Wait(10);
  ExpectEverywhere(110);
}

// Neither waits for the other, and each may take the other's save for its own whose answer was lost.
TEST_F(GoodsOfTwoDevices, ArePaidOnceThoughTwoDevicesWithTheSameDataComeOutOfATunnelTogether) {
  int coins = 100, level = 0;
  for (int time = 0; time < 5; ++time) {
    Restart(phone);
    server.GoDown();
    for (int won = 0; won < 8; ++won) Play(phone, 'L' + std::to_string(++level));
    Transfer();
    tablet.Launch();
    server.ComeBack();
    for (int frame = 0; frame < 300; ++frame) {
      for (TestDevice* device : {&phone, &tablet}) device->Step(0.1);
      std::this_thread::sleep_for(std::chrono::microseconds(150));
    }
    ExpectEverywhere(coins += 80);
  }
}

// The phone was set up anew while it sent them, and lies in a drawer since.
TEST_F(GoodsOfTwoDevices, ArePaidOnceThoughACopyWasMadeBeforeTheFirstOfManyHadArrived) {
  Restart(phone);
  server.SetHostAway("tallyhold", true);
  Play(phone, "L1 L2 L3");
  phone.Wait(1);
  Transfer();
  server.FailNext("grant", Fault::Delay(std::chrono::milliseconds(0)), 2);
  server.FailNext("grant", Fault::Status(503), LocalBackend::Always);
  server.SetHostAway("tallyhold", false);
  phone.Wait(100);
  EXPECT_EQ(Coins(), 120);
  phone.Kill();
  server.Heal();
  tablet.Launch();
  tablet.Wait(10);
  EXPECT_EQ(Coins(), 120);
  phone.Launch();
  ExpectEverywhere(130);
}

// All levels pay the same, so what the tablet has won looks like what the phone has asked for.
TEST_F(GoodsOfTwoDevices, ComeThoughAnotherDeviceHasWonAsMuchSinceTheirRequestWasCutOff) {
  int coins = 100, level = 0;
  for (const Fault& fault : {Fault::Reset(), Fault::Status(401), Fault::Status(503)}) {
    for (const bool isKilled : {true, false}) {
      SCOPED_TRACE(std::to_string(fault.status) + (isKilled ? ", killed" : ""));
      Restart(phone);
      server.FailNext("grant", fault);
      Play(phone, 'L' + std::to_string(++level));
      if (isKilled) phone.Kill();
      Restart(tablet);
      Play(tablet, 'L' + std::to_string(++level));
      if (isKilled) phone.Launch();
      phone.Wait(10);
      ExpectEverywhere(coins += 20);
    }
  }
}

TEST_F(GoodsOfTwoDevices, ArriveOnceThoughTheirAnswerIsLostWhileAnotherDeviceLiesInADrawer) {
  Play(tablet, "L1");
  tablet.Wait(1);
  tablet.Quit();
  int coins = 110;
  for (const bool isKilled : {false, true}) {
    Restart(phone);
    server.FailNext("grant", Fault::Reset().AfterActing());
    Play(phone, isKilled ? "L3" : "L2");
    if (isKilled) Restart(phone);
    phone.Wait(10);
    EXPECT_EQ(Coins(), coins += 10);
  }
}

// A gain then takes three calls: into a bucket of its own, on to where it belongs, and the end of that bucket.
TEST_F(GoodsOfTwoDevices, ArriveOnceWhicheverOfTheirCallsFailsWhileAnotherDeviceStillOwesSome) {
  LetTabletOweTen();
  Restart(phone);

  const auto win = [] { QVInventory::GrantItems(SomeCoins(10)); };
  const auto buy = [] { QVInventory::TradeItems({{QVInventoryItemsGenerated::Crystal(), 2}}, {SomeCoins(3)}, "", ""); };
  const struct {
    std::function<void()> change;
    int coins, crystals;
    std::vector<const char*> calls;
  } cases[] = {{win, 10, 0, {"grant", "trade", "drop"}}, {buy, -3, 2, {"trade", "trade", "drop"}}};
  const Fault faults[] = {Fault::Status(503), Fault::Reset(), Fault::Reset().AfterActing(),
                          Fault::NoAnswer().AfterActing()};
  std::vector expected{100, 0};
  const auto shown = [] {
    return std::vector{QVInventory::GetItemAmount(QVInventoryItemsGenerated::Coin()),
                       QVInventory::GetItemAmount(QVInventoryItemsGenerated::Crystal())};
  };
  for (const auto& one : cases) {
    for (size_t step = 0; step < one.calls.size(); ++step) {
      for (const Fault& fault : faults) {
        for (const bool isKilled : {true, false}) {
          if (!isKilled && fault.kind == Fault::Kind::NoAnswer) continue;  // it would take its time
          SCOPED_TRACE(Compose("{0} coins, call {1}, fault {2}{3}",
                               {std::to_string(one.coins), std::to_string(step), std::to_string(&fault - faults),
                                isKilled ? ", killed" : ""}));
          server.ForgetCalls();
          for (size_t i = 0; i <= step; ++i)
            server.FailNext(one.calls[i], i < step ? Fault::Delay(std::chrono::milliseconds(0)) : fault);
          const auto sent = std::count_if(one.calls.begin(), one.calls.begin() + step + 1,
                                          [&](std::string_view call) { return call == one.calls[step]; });
          one.change();
          expected[0] += one.coins;
          expected[1] += one.crystals;
          const auto hasFailed = [&] {
            EXPECT_EQ(shown(), expected);
            EXPECT_THAT(QVInventory::Inventory().AdditionalBuckets, testing::IsEmpty());
            const auto calls = server.Calls(one.calls[step]);
            return std::ssize(calls) == sent && calls.back().acted == fault.acts;
          };
          ASSERT_TRUE(phone.UntilHeard(hasFailed));
          if (isKilled) phone.Kill();
          if (isKilled) phone.Launch();
          phone.Wait(15);
          ASSERT_EQ(shown(), expected);
          ASSERT_EQ(Coins(), expected[0]);
          ASSERT_EQ(server.Amount(QVApi::UserId(), "Crystal"), expected[1]);
        }
      }
    }
  }
  tablet.Launch();
  ExpectEverywhere(expected[0] + 10);
}

TEST_F(GoodsOfTwoDevices, AreFoundOnTheirWayWhenTheirOwnDeviceIsGone) {
  LetTabletOweTen();
  Restart(phone);
  server.FailNext("InventoryService/trade", Fault::Status(503), LocalBackend::Always);
  Play(phone, "L2");
  phone.Wait(1);
  EXPECT_EQ(Coins(), 100);
  phone.Reinstall();
  server.Heal();
  tablet.Launch();
  tablet.Wait(10);
  EXPECT_EQ(Coins(), 120);
  phone.Launch();
  ExpectEverywhere(120);
}

// They belong to nothing in it. What is won later must not wait for them, either.
TEST_F(GoodsOfTwoDevices, ComeThoughTheProfileThatBearsTheirStampIsLost) {
  Restart(phone);
  server.GoDown();
  QVInventory::GrantItems(SomeCoins(10));
  phone.Wait();
  phone.Kill();
  for (const char* file : {"saveControllerState.qv", "saveControllerState.qv.backup"})
    std::filesystem::remove(phone.device.persistentData / file);
  server.ComeBack();
  phone.Launch();
  Play(phone, "L1");
  phone.Wait(10);
  EXPECT_EQ(Coins(), 120);
}

// The phone has died before its request was sent, and its login waits for the economy.
TEST_F(GoodsOfTwoDevices, ComeThoughAnotherDeviceHasWonAsMuchDuringTheLogin) {
  Restart(phone);
  server.FailNext("grant", Fault::Reset());
  Play(phone, "L1");
  phone.Kill();
  server.SetHostAway("tallyhold", true);
  phone.Launch();
  phone.Wait(3);
  Restart(tablet);
  Play(tablet, "L2");
  server.SetHostAway("tallyhold", false);
  tablet.Wait(35);
  EXPECT_EQ(Coins(), 110);
  phone.Use();
  phone.Wait(60);
  ExpectEverywhere(120);
}

TEST_F(GoodsOfTwoDevices, ComeThoughTheAnswerToACouponOfAsMuchWasLostBefore) {
  const auto crystals = [&] { return server.Amount(QVApi::UserId(), "Crystal"); };
  Restart(phone);
  server.FailNext("CouponsService/claim", Fault::Reset().AfterActing());
  QVCoupons::Claim("WELCOME", {}, {});
  phone.Wait(5);
  const int gift = crystals();
  server.FailNext("grant", Fault::Reset());
  QVInventory::GrantItems({QVInventoryItemsGenerated::Crystal(), gift});
  phone.Wait(20);
  EXPECT_EQ(crystals(), 2 * gift);
}

TEST_F(GoodsOfTwoDevices, KeepNoOthersWaitingForTheirProfile) {
  Restart(phone);
  server.FailNext("CofferUpdateService/update", Fault::Status(503), LocalBackend::Always);
  bool isClaimed = false;
  QVInventory::DisposeItems(SomeCoins(5));
  Do("L1");
  QVInventory::DisposeItems(SomeCoins(100));  // needs the ten
  QVInventory::DisposeItems(SomeCoins(1));
  QVCoupons::Claim("WELCOME", [&](auto) { isClaimed = true; }, {});
  phone.Wait(1);
  EXPECT_TRUE(isClaimed);
  EXPECT_EQ(Coins(), 100);
  server.Heal();
  phone.Wait(10);
  EXPECT_EQ(Coins(), 4);
}

TEST_F(GoodsOfTwoDevices, MakeNoSavesWhileTheEconomyIsAwayForHours) {
  Restart(phone);
  server.SetHostAway("tallyhold", true);
  Play(phone, "L1 L2");
  phone.Wait(10);
  server.ForgetCalls();
  phone.Wait(3600);
  EXPECT_THAT(server.Calls("CofferUpdateService/update"), testing::IsEmpty());
  server.SetHostAway("tallyhold", false);
  phone.Wait(35);
  EXPECT_EQ(Coins(), 120);
}

TEST_F(GoodsOfTwoDevices, CostFewSavesAndNoRoomWhileTheServerRefusesThemForHours) {
  const struct {
    const char *refused, *things;
    int coins;
  } cases[] = {{"grant", "L1 L2 L3 L4 L5", 150}, {"dispose", "M1 M2 M3 M4 M5", 145}};
  for (const auto& one : cases) {
    SCOPED_TRACE(one.refused);
    Restart(phone);
    const int before = Coins();
    server.FailNext(one.refused, Fault::Status(503), LocalBackend::Always);
    Play(phone, one.things);
    phone.Wait(10);
    const double sizeBefore = SizeOfQueue();
    server.ForgetCalls();
    phone.Wait(4 * 3600);
    EXPECT_LT(SizeOfQueue(), 1.5 * sizeBefore);
    EXPECT_LT(server.Calls("CofferUpdateService/update").size(), 12u);
    EXPECT_EQ(Coins(), before);
    server.Heal();
    phone.Wait(35);
    EXPECT_EQ(Coins(), one.coins);
  }
  ExpectEverywhere(145);
}

// The server refuses only what must go before that.
TEST_F(GoodsOfTwoDevices, ThatCannotComeForNowTellWhy) {
  Restart(phone);
  QVInventory::GrantItems(SomeCoins(1), "bag");
  phone.Wait(1);
  server.FailNext("drop", Fault::Status(503), LocalBackend::Always);
  QVInventory::DropBucketFromAdditionalList("bag");
  phone.Wait(1000);
  std::exception_ptr why;
  QVPayments::CollectDeliveries(Guid::New(), "bag", {}, [&](std::exception_ptr failure) { why = failure; });
  phone.Wait(1);
  EXPECT_TRUE(why);
}

TEST_F(GoodsOfTwoDevices, TakeNoMoreRoomEachTheLongerAFlightLasts) {
  Restart(phone);
  server.GoDown();
  int level = 0;
  const auto sizeAfterAnotherHour = [&] {
    for (int minutes = 0; minutes < 60; ++minutes) {
      phone.ShiftClock(std::chrono::seconds(61));
      Play(phone, 'L' + std::to_string(++level));
    }
    return SizeOfQueue();
  };
  const double size = sizeAfterAnotherHour();
  EXPECT_LT(sizeAfterAnotherHour(), 2.2 * size);
  server.ComeBack();
  phone.Wait(60);
  EXPECT_EQ(Coins(), 1300);
}

TEST_F(GoodsOfTwoDevices, AreSentWhileTheGameGoesOnSaving) {
  Restart(phone);
  server.FailNext("CofferUpdateService/update", Fault::Delay(std::chrono::milliseconds(5)), LocalBackend::Always);
  CurrentProfile profiles;
  Do("L1");
  for (int i = 0; i < 1000 && Coins() < 110; ++i) {
    profiles.GetOrEmpty<WonLevels>()->done.push_back("L1");
    profiles.Save();
    phone.Step();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_EQ(Coins(), 110);
}

TEST_F(GoodsOfTwoDevices, AreSettledOnAnotherThreadWithoutTellingTheGame) {
  Restart(phone);
  Play(tablet, "L1");
  Play(phone, "L1 L2");
  phone.Wait(10);
  ASSERT_TRUE(QVApi::NeedsNewStart());
  phone.Quit();
  phone.Open();
  bool isReady = false, isTold = false;
  const auto listening = QVInventory::OnInventoryUpdated().On([&] { isTold |= !isReady; });
  QVApi::MultiThreadInit(phone.makeProfile(), [&] { isReady = true; }, {});
  EXPECT_TRUE(phone.Until([&] { return isReady; }));
  EXPECT_FALSE(isTold);
  ExpectEverywhere(120);
}

// The server comes back from yesterday's backup. Then the device has the goods as well as the progress.
struct GoodsAfterABackup : testing::Test {
  GoodsAfterABackup() {
    for (TestDevice* device : {&phone, &tablet}) {
      device->makeProfile = std::ref(makeProfile);
      device->setup.backend = server->Address();
    }
    tablet.device.store = phone.device.store;  // so both sign up as one player
  }

  static void Win(int levels) {
    CurrentProfile profiles;
    for (; levels > 0; --levels) {
      auto& won = profiles.GetOrEmpty<WonLevels>()->done;
      const ClaimOf<WonLevels> claim(std::to_string(won.size()));
      QVInventory::GrantItems(SomeCoins(10));
      won.push_back(std::to_string(won.size()));
    }
    profiles.Save();
  }
  int Coins() { return server->Amount(QVApi::UserId(), "Coin"); }

  const log::Recorder quiet;
  const log::Errors errors;
  const ProfileOfSmallGame makeProfile;
  ServerWithBackup server;
  TestDevice phone, tablet;
};

enum class Comes { BeforeTheStart, DuringIt, InPlay };
struct OneWhoMeetsABackup : GoodsAfterABackup, testing::WithParamInterface<std::tuple<int, Comes>> {};
INSTANTIATE_TEST_SUITE_P(ThatKnows, OneWhoMeetsABackup,
                         testing::Combine(testing::Values(0, 2),  // levels; without any there is no profile, either
                                          testing::Values(Comes::BeforeTheStart, Comes::DuringIt, Comes::InPlay)));

TEST_P(OneWhoMeetsABackup, HasAllGoodsOnce) {
  const auto [levels, when] = GetParam();
  phone.Launch();
  Win(levels);
  phone.Wait(1);
  phone.Quit();
  server.KeepBackup();
  phone.Launch();
  Win(5 - levels);
  phone.Wait(1);
  EXPECT_EQ(Coins(), 50);

  if (when != Comes::InPlay) phone.Quit();
  server.Revert();
  if (when == Comes::DuringIt) {  // so that the game goes on without the answer
    server->GoDown();
    phone.Launch();
    server->ComeBack();
    phone.Wait(60);
  }
  for (int won = 5; won < 9; ++won) {
    if (when == Comes::BeforeTheStart || won > 5) phone.Launch();
    phone.Wait(1);
    if (won > 5) {
      EXPECT_EQ(Coins(), 10 * won);
    }
    EXPECT_EQ(QVInventory::GetItemAmount(QVInventoryItemsGenerated::Coin()), 10 * won);
    Win(1);
    phone.Wait(10);
    phone.Quit();
  }
  EXPECT_THAT(errors, testing::IsEmpty());
}

// What the player does around that, while the game runs on. Most answers hold all that the server has: it is less.
struct OneWhosePlayMeetsABackup : GoodsAfterABackup, testing::WithParamInterface<std::tuple<int, const char*>> {};
INSTANTIATE_TEST_SUITE_P(
    ThatKnows, OneWhosePlayMeetsABackup,
    testing::Combine(testing::Values(0, 2),  // levels, as above
                     testing::Values("backup asks", "backup buys", "backup wins buys", "unheard buys backup",
                                     "unheard buys backup wins", "backup lost leaves",
                                     "backup unfetched wins buys fetched", "leaves closed starts backup",
                                     "leaves closed starts backup waits", "leaves closed starts backup unasked waits",
                                     "leaves closed starts backup unsure waits")));

TEST_P(OneWhosePlayMeetsABackup, HasAllThatHeHasWonAndPaidFor) {
  const auto [levels, words] = GetParam();
  const Guid fiftyCrystals = *Guid::Parse("11a9a637-5b0c-40e8-94d4-a1ca1fb30bd3");
  int coins = 50, crystals = 20;
  const auto start = [&] {
    phone.Kill();
    phone.Launch();
    QVPayments::InitStore({}, {});
    phone.Wait(1);
  };
  start();
  Win(levels);
  phone.Wait(1);
  server.KeepBackup();
  start();
  QVInventory::GrantItems({QVInventoryItemsGenerated::Crystal(), crystals});
  Win(5 - levels);
  phone.Wait(1);
  for (const std::string& word : Split(words, ' ')) {
    using Fault = LocalBackend::Fault;
    if (word == "backup") server.Revert();
    if (word == "asks") QVInventory::RetrieveServerInventory({}, {});
    if (word == "unheard") server->FailNext("purchase", Fault::Reset().AfterActing(), LocalBackend::Always);
    if (word == "lost") server->FailNext("CofferUpdateService/update", Fault::Reset().AfterActing());
    if (word == "leaves") phone.Quit();
    if (word == "closed") server->SetHostAway("tallyhold", true);
    if (word == "unsure") server->FailNext("fetchFiltered", Fault::Failure(), 2);
    if (word == "unasked") server->FailNext("fetchFiltered", Fault::Status(503));
    if (word == "starts") start();
    if (word == "buys") {
      QVPayments::Purchase(fiftyCrystals, "", {}, {});
      crystals += 50;
    }
    if (word == "unfetched") server->FailNext("retrieve", Fault::Status(503), LocalBackend::Always);
    if (word == "fetched") server->Heal();
    if (word == "wins") {
      Win(1);
      coins += 10;
    }
    if (word == "buys" || word == "wins" || word == "asks" || word == "waits") phone.Wait(10);
  }
  for (int starts = 0; starts < 2; ++starts) {
    start();
    phone.Wait(30);
    EXPECT_EQ(QVInventory::GetItemAmount(QVInventoryItemsGenerated::Coin()), coins);
    EXPECT_EQ(QVInventory::GetItemAmount(QVInventoryItemsGenerated::Crystal()), crystals);
    EXPECT_EQ(Coins(), coins);
    EXPECT_EQ(server->Amount(QVApi::UserId(), "Crystal"), crystals);
  }
}

// Each start stamps them anew, and the backup knows one of the first stamps.
TEST_F(GoodsAfterABackup, AreAllThereThoughTheyHaveWaitedThroughManyStarts) {
  int coins = 0;
  for (const int starts : {3, InventoryChangeRequest::MostFormer}) {
    for (int start = 0; start < starts; ++start) {
      server->FailNext("grant", LocalBackend::Fault::Status(503), LocalBackend::Always);
      phone.Launch();
      if (start == 0) Win(1);
      phone.Wait(1);
      phone.Quit();
      if (start == 1) server.KeepBackup();
    }
    server.Revert();
    phone.Launch();
    phone.Wait(1);
    EXPECT_EQ(Coins(), coins += 10);
    phone.Quit();
  }
}

// The next start finds them on the server, which then loses them before it has heard that they have arrived.
TEST_F(GoodsAfterABackup, ComeBackOnceThoughTheirAnswerWasLost) {
  using Fault = LocalBackend::Fault;
  phone.Launch();
  phone.Quit();
  server.KeepBackup();
  phone.Launch();
  server->FailNext("grant", Fault::Reset().AfterActing());
  Win(1);
  phone.Wait(1);
  phone.Kill();
  server->FailNext("CofferUpdateService/update", Fault::Reset(), LocalBackend::Always);
  phone.Launch();
  phone.Kill();
  server.Revert();
  phone.Launch();
  phone.Wait(10);
  EXPECT_EQ(Coins(), 10);
}

// The server has another profile by now, at the number that the tablet last knew.
TEST_F(GoodsAfterABackup, AreAllThereThoughTheServerHasComeToTheSameVersionAgain) {
  const auto version = [this] { return server->Player(server->Players().at(0)).At("records").At("version").Write(); };
  phone.Launch();
  Win(1);
  phone.Wait(1);
  phone.Quit();
  server.KeepBackup();
  tablet.Launch();
  Win(2);
  tablet.Wait(1);
  tablet.Quit();
  const std::string known = version();

  server.Revert();
  phone.Launch();
  Win(1);
  phone.Wait(1);
  for (int gift = 0; version() != known && gift < 10; ++gift) {
    CurrentProfile().GetOrEmpty<ClaimsPlayerProfile>()->Note(std::to_string(gift));
    CurrentProfile().Save();
    phone.Wait(1);
  }
  ASSERT_EQ(version(), known);
  phone.Quit();
  for (TestDevice* device : {&tablet, &phone}) {
    device->Launch();
    device->Wait(1);
    EXPECT_EQ(CurrentProfile().GetOrEmpty<WonLevels>()->done.size(), 3u);
    EXPECT_EQ(Coins(), 30);
    device->Quit();
  }
}

// Then the server's versions of the profile look as if nothing were missing.
TEST_F(GoodsAfterABackup, AreAllThereThoughAnotherDeviceHasSavedMoreOftenMeanwhile) {
  for (TestDevice* device : {&phone, &tablet}) {
    device->Launch();
    Win(1);
    device->Wait(1);
    device->Quit();
  }
  server.KeepBackup();
  phone.Launch();
  Win(4);
  phone.Wait(1);
  EXPECT_EQ(Coins(), 60);
  phone.Quit();

  server.Revert();
  tablet.Launch();
  for (const char* gift : {"1", "2", "3", "4", "5"}) {
    CurrentProfile().GetOrEmpty<ClaimsPlayerProfile>()->Note(gift);
    CurrentProfile().Save();
    tablet.Wait(1);
  }
  EXPECT_EQ(Coins(), 20);
  tablet.Quit();
  phone.Launch();
  phone.Wait(1);
  EXPECT_EQ(CurrentProfile().GetOrEmpty<WonLevels>()->done.size(), 6u);
  EXPECT_EQ(Coins(), 60);
}

// One brings them back, though the other was to do so, too, and was killed before the server had heard of that.
TEST_F(GoodsAfterABackup, ComeBackOnceThoughTwoDevicesKnowThem) {
  using Fault = LocalBackend::Fault;
  enum { InPlay, AtAStart };
  for (const auto meets : {InPlay, AtAStart}) {
    phone.Launch();
    const int before = Coins();
    phone.Wait(1);
    phone.Quit();
    server.KeepBackup();
    phone.Launch();
    Win(4);
    phone.Wait(1);
    phone.Quit();
    tablet.Launch();
    tablet.Wait(1);
    EXPECT_EQ(Coins(), before + 40);
    tablet.Quit();

    if (meets == InPlay) phone.Launch();
    server.Revert();
    if (meets == InPlay) {
      Win(1);
    } else {
      server->FailNext("CofferUpdateService/update", Fault::Reset(), LocalBackend::Always);
      phone.Launch();
    }
    phone.Wait(2);
    phone.Kill();
    server->Heal();
    const int won = meets == InPlay ? 50 : 40;
    tablet.Launch();
    tablet.Wait(2);
    tablet.Quit();
    for (TestDevice* device : {&phone, &tablet}) {
      device->Launch();
      device->Wait(2);
      EXPECT_EQ(Coins(), before + won) << meets;
      device->Quit();
    }
  }
}

// What the phone has paid in vain.
TEST_F(GoodsOfTwoDevices, ComeBackOnceThoughTheCopiesMeetAgainBeforeTheServerHasHeardOfThat) {
  Play(tablet, "L1 L2 L3");
  tablet.Wait(1);
  Restart(phone);
  server.GoDown();
  Play(phone, "M1 M2");
  Play(tablet, "M1 M3 M4");
  server.ComeBack();
  Restart(phone);
  EXPECT_EQ(Coins(), 128);
  server.FailNext("CofferUpdateService/update", Fault::Reset(), LocalBackend::Always);
  Restart(tablet);
  tablet.Quit();
  server.Heal();
  Restart(phone);
  Play(phone, "L4");
  phone.Wait(2);
  EXPECT_EQ(Coins(), 138);
  tablet.Launch();
  ExpectEverywhere(137);
}

// The server has not heard yet that they come back.
TEST_F(GoodsAfterABackup, ComeBackThoughAnotherDeviceThatKnowsNoneOfThemSavesFirst) {
  using Fault = LocalBackend::Fault;
  phone.Launch();
  Win(1);
  phone.Wait(1);
  phone.Quit();
  tablet.Launch();
  tablet.Wait(1);
  tablet.Quit();
  server.KeepBackup();
  phone.Launch();
  Win(4);
  phone.Wait(1);
  EXPECT_EQ(Coins(), 50);
  phone.Quit();
  server.Revert();
  server->FailNext("CofferUpdateService/update", Fault::Reset(), LocalBackend::Always);
  phone.Launch();
  phone.Wait(2);
  phone.Quit();
  server->Heal();
  tablet.Launch();
  CurrentProfile().GetOrEmpty<ClaimsPlayerProfile>()->Note("gift");
  CurrentProfile().Save();
  tablet.Wait(2);
  EXPECT_EQ(Coins(), 10);
  tablet.Quit();
  for (int starts = 0; starts < 2; ++starts) {
    phone.Launch();
    phone.Wait(5);
    EXPECT_EQ(QVInventory::GetItemAmount(QVInventoryItemsGenerated::Coin()), 50);
    EXPECT_EQ(Coins(), 50);
    phone.Quit();
  }
}

}  // namespace
}  // namespace lumora
