#include <thread>

#include "framework/profile/testing.h"

namespace lumora {
namespace {

struct GoodsOfTwoDevices : OnlineTest {
  GoodsOfTwoDevices() {
    classes.Add<ClaimsPlayerProfile>();
    classes.Add<WonLevels>();
    classes.Add<PlayedMissions>();
    for (TestDevice* device : {&phone, &tablet}) {
      device->makeProfile = [this] {
        auto profile = std::make_shared<PlayerProfileEntitiesContainer>();
        profile->FindPartsAmong(&classes);
        return profile;
      };
      device->Launch();
      bool isLinked = false;
      QVLinker::LinkFB("ann", "token", [&] { isLinked = true; }, {});
      EXPECT_TRUE(device->Until([&] { return isLinked; }));
    }
    QVInventory::GrantItems(SomeCoins(100));
    tablet.Wait(1);
  }
  ~GoodsOfTwoDevices() override { EXPECT_THAT(errors, testing::IsEmpty()); }

  // A word for each thing that a device does: "L1" is a won level, "M1" a mission.
  static void Play(TestDevice& device, const std::string& things) {
    device.Use();
    CurrentProfile profiles;
    for (const std::string& thing : Split(things, ' ')) {
      if (thing.empty()) continue;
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
      device.Wait();
    }
  }
  static void Restart(TestDevice& device) {
    device.Quit();
    device.Launch();
    device.Wait(1);
  }
  int Coins() { return server.Amount(QVApi::UserId(), "Coin"); }
  void ExpectEverywhere(int coins) {
    for (TestDevice* device : {&phone, &tablet}) Restart(*device);
    for (TestDevice* device : {&phone, &tablet}) {
      Restart(*device);
      EXPECT_EQ(QVInventory::GetItemAmount(QVInventoryItemsGenerated::Coin()), coins);
      EXPECT_EQ(Coins(), coins);
    }
  }

  ClassTable classes;
  TestDevice tablet{server.Address()};
};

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
    phone.Wait(1);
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

TEST_F(GoodsOfTwoDevices, AreSentWhileTheGameGoesOnSaving) {
  Restart(phone);
  server.FailNext("CofferUpdateService/update", Fault::Delay(std::chrono::milliseconds(5)), LocalBackend::Always);
  CurrentProfile profiles;
  {
    const ClaimOf<WonLevels> claim("L1");
    QVInventory::GrantItems(SomeCoins(10));
  }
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

}  // namespace
}  // namespace lumora
