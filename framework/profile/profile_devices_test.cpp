#include <gmock/gmock.h>

#include "base/text.h"
#include "framework/profile/player_profile_entities_container.h"
#include "sdk/session/profile/player_profile_data_controller.h"
#include "sdk/testing_online.h"

namespace lumora {
namespace {

// When both devices have changed it, each keeps its own.
struct CountingPart : BasePlayerProfile {
  int count = 0, volume = 0;
  void Describe(Fields& fields) override {
    fields("Count", count);
    fields("Volume", volume, {CofferDontSave});
  }
  bool Merge(const BasePlayerProfile&) override { return false; }
};
struct MapPart : CountingPart {
  static constexpr NameOf<MapPart> FullName = "Tests.MapPart";
};
struct StoryPart : CountingPart {
  static constexpr NameOf<StoryPart> FullName = "Tests.StoryPart";
};
// These two tell one tale.
struct ChapterPart : CountingPart {
  static constexpr NameOf<ChapterPart> FullName = "Tests.ChapterPart";
  ProfileLine Line() const override { return ProfileLine::Story; }
  bool IsFurtherThan(const BasePlayerProfile& other) const override {
    return count > dynamic_cast<const ChapterPart&>(other).count;
  }
};
struct HousePart : CountingPart {
  static constexpr NameOf<HousePart> FullName = "Tests.HousePart";
  ProfileLine Line() const override { return ProfileLine::Story; }
};
// What is there in another copy was never used up.
struct SpenderPart : BasePlayerProfile {
  static constexpr NameOf<SpenderPart> FullName = "Tests.SpenderPart";
  int left = 0;
  void Describe(Fields& fields) override { fields("Left", left); }
  bool Merge(const BasePlayerProfile& other) override {
    left = std::max(left, dynamic_cast<const SpenderPart&>(other).left);
    return true;
  }
};
struct NewerPart : CountingPart {  // not among the classes
  static constexpr NameOf<NewerPart> FullName = "Tests.NewerPart";
};

struct ProfileOnDevices : OnlineTest {
  ProfileOnDevices() {
    classes.Add<MapPart>();
    classes.Add<StoryPart>();
    classes.Add<ChapterPart>();
    classes.Add<HousePart>();
    phone.makeProfile = tablet.makeProfile = [this] {
      auto profile = std::make_shared<PlayerProfileEntitiesContainer>();
      profile->FindPartsAmong(&classes);
      return profile;
    };
  }
  ~ProfileOnDevices() override { EXPECT_THAT(errors, testing::IsEmpty()); }

  template <class Part>
  static Part& On(TestDevice& device) {
    device.Use();
    return *static_cast<PlayerProfileEntitiesContainer&>(*QVApi::PlayerProfile()).Get<Part>();
  }
  template <class Part>
  static void Play(TestDevice& device, int count) {
    On<Part>(device).count = count;
    QVApi::SaveData();
    device.Wait(0.2);
    if (QVApi::NeedsNewStart()) Restart(device);  // as the game does
  }
  static void Restart(TestDevice& device) {
    device.Kill();
    device.Launch();
  }
  void LaunchBothAsOnePlayer() {
    for (TestDevice* device : {&phone, &tablet}) {
      device->Launch();
      device->SignIn();
    }
  }
  // After their next logins; what the server holds shows after a reinstall.
  template <class One = MapPart, class Other = StoryPart>
  void ExpectEverywhere(int one, int other) {
    for (TestDevice* device : {&phone, &tablet, &phone}) {
      Restart(*device);
      EXPECT_EQ(std::pair(On<One>(*device).count, On<Other>(*device).count), std::pair(one, other));
      if (device == &tablet) phone.Reinstall();
    }
  }

  ClassTable classes;
  TestDevice tablet{server.Address()};
};

struct GuestsTale : ProfileOnDevices, testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(PlaysOn, GuestsTale, testing::Bool());

// Its account has got further, and has never had a house.
TEST_P(GuestsTale, LeavesNothingBehindWhenItIsGivenUp) {
  tablet.Launch();
  tablet.SignIn();
  Play<ChapterPart>(tablet, 5);
  phone.Launch();
  On<HousePart>(phone).volume = 7;
  Play<ChapterPart>(phone, 2);
  Play<HousePart>(phone, 9);
  phone.SignIn();
  if (GetParam()) Play<MapPart>(phone, 1);  // the copies meet at the next start
  Restart(phone);
  EXPECT_EQ(On<HousePart>(phone).volume, 7);
  ExpectEverywhere<ChapterPart, HousePart>(5, 0);
}

TEST_F(ProfileOnDevices, AGuestsTaleStaysWholeWhereHisAccountHasNone) {
  tablet.Launch();
  tablet.SignIn();
  phone.Launch();
  Play<ChapterPart>(phone, 2);
  Play<HousePart>(phone, 9);
  phone.SignIn();
  Play<ChapterPart>(phone, 3);  // the copies meet at the next start
  ExpectEverywhere<ChapterPart, HousePart>(3, 9);
}

TEST_F(ProfileOnDevices, TwoTakeTurnsAndThePartsThatModulesHoldFollow) {
  LaunchBothAsOnePlayer();
  Play<MapPart>(phone, 1);
  Restart(tablet);
  Play<MapPart>(tablet, On<MapPart>(tablet).count + 1);
  phone.Kill();
  phone.Start();
  const MapPart& held = On<MapPart>(phone);
  phone.Launch();
  EXPECT_EQ(&held, &On<MapPart>(phone));
  ExpectEverywhere(2, 0);
}

TEST_F(ProfileOnDevices, TwoChangeItAtTheSameTime) {
  LaunchBothAsOnePlayer();
  Play<MapPart>(phone, 1);
  Play<StoryPart>(tablet, 1);
  Play<MapPart>(phone, 2);
  Play<StoryPart>(tablet, 2);
  ExpectEverywhere(2, 2);
  Play<MapPart>(phone, 3);
  Play<MapPart>(tablet, 4);
  ExpectEverywhere(4, 2);
}

TEST_F(ProfileOnDevices, APartThatThePlayerEmptiedStaysEmpty) {
  LaunchBothAsOnePlayer();
  Play<MapPart>(phone, 1);
  Play<StoryPart>(tablet, 1);
  Play<MapPart>(phone, 0);
  Play<StoryPart>(tablet, 2);
  ExpectEverywhere(0, 2);
}

TEST_F(ProfileOnDevices, APartOfANewerVersionIsNotSetBackByADeviceThatOnlyCarriesIt) {
  LaunchBothAsOnePlayer();
  Play<NewerPart>(phone, 1);
  Restart(tablet);
  Play<NewerPart>(phone, 2);
  Play<MapPart>(tablet, 1);
  ExpectEverywhere(1, 0);
  EXPECT_EQ(On<NewerPart>(phone).count, 2);
}

struct GuestsProfile : ProfileOnDevices, testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(WhenTheAnswerIsLostOf, GuestsProfile, testing::Values("nothing", "merge", "fetchFiltered"));

TEST_P(GuestsProfile, JoinsThatOfAnOlderAccount) {
  tablet.Launch();
  On<StoryPart>(tablet);
  Play<MapPart>(tablet, 9);
  tablet.SignIn();
  phone.Launch();
  On<StoryPart>(phone).volume = 7;
  Play<MapPart>(phone, 1);
  Play<StoryPart>(phone, 2);
  server.FailNext(GetParam(), Fault::Reset().AfterActing());
  phone.SignIn();
  EXPECT_EQ(On<StoryPart>(phone).volume, 7);
  ExpectEverywhere(9, 2);
}

TEST_P(GuestsProfile, StaysAsAWholeWhereItHasGotFurther) {
  tablet.Launch();
  Play<ChapterPart>(tablet, 1);
  Play<HousePart>(tablet, 9);
  tablet.SignIn();
  phone.Launch();
  Play<ChapterPart>(phone, 5);
  Play<HousePart>(phone, 4);
  server.FailNext(GetParam(), Fault::Reset().AfterActing());
  phone.SignIn();
  ExpectEverywhere<ChapterPart, HousePart>(5, 4);
}

TEST_F(ProfileOnDevices, ForAGuestsUnsentChangeThePartsOwnRuleDecides) {
  tablet.Launch();
  Play<MapPart>(tablet, 9);
  tablet.SignIn();
  phone.Launch();
  Play<MapPart>(phone, 1);
  server.FailNext("CofferUpdateService/update", Fault::Reset());
  Play<MapPart>(phone, 2);
  phone.SignIn();
  ExpectEverywhere(2, 0);
}

TEST_F(ProfileOnDevices, AReinstallWhoseFirstStartIsOfflineLosesNothing) {
  LaunchBothAsOnePlayer();
  Play<MapPart>(phone, 9);
  phone.Reinstall();
  server.GoDown();
  phone.Launch();
  On<MapPart>(phone).volume = 7;
  Play<StoryPart>(phone, 1);
  server.ComeBack();
  Restart(phone);
  EXPECT_EQ(On<MapPart>(phone).volume, 7);
  ExpectEverywhere(9, 1);
}

// The game goes on with what it has read, and the copies meet at its next start.
TEST_F(ProfileOnDevices, AnAnswerThatComesInPlayWaitsForANewStartEvenOneWithoutAServer) {
  LaunchBothAsOnePlayer();
  Play<MapPart>(phone, 9);
  phone.Reinstall();
  server.GoDown();
  phone.Launch();
  Play<StoryPart>(phone, 1);
  server.ComeBack();
  ASSERT_TRUE(phone.Until(QVApi::NeedsNewStart));
  EXPECT_EQ(On<MapPart>(phone).count, 0);
  On<StoryPart>(phone).count = 2;
  QVApi::SaveData();
  phone.Wait();
  server.GoDown();
  Restart(phone);
  EXPECT_EQ(std::pair(On<MapPart>(phone).count, On<StoryPart>(phone).count), std::pair(9, 2));
  server.ComeBack();
  phone.Wait(40);
  EXPECT_FALSE(QVApi::NeedsNewStart());
  ExpectEverywhere(9, 2);
}

TEST_F(ProfileOnDevices, WhoBeganAnewWithoutTheServerGetsBackWhatHeHadIfThatIsMore) {
  const auto isBack = [this] {
    const auto& profile = static_cast<PlayerProfileEntitiesContainer&>(*QVApi::PlayerProfile());
    return profile.WasBehind() && QVApi::HasBegunAlone();
  };
  phone.Launch();
  Play<ChapterPart>(phone, 3);
  phone.Reinstall();
  phone.Launch();
  EXPECT_FALSE(isBack()) << "he has seen nothing else";
  for (const int begun : {1, 3, 4}) {
    phone.Reinstall();
    server.GoDown();
    phone.Launch();
    Play<ChapterPart>(phone, begun);
    server.ComeBack();
    Restart(phone);
    EXPECT_EQ(isBack(), begun < 3);
    Restart(phone);
    EXPECT_FALSE(isBack()) << "he knows";
  }
}

TEST_F(ProfileOnDevices, AnAnswerThatBringsNothingNewAsksForNoNewStart) {
  phone.Launch();
  Play<MapPart>(phone, 1);
  server.FailNext("CofferUpdateService/update", Fault::Reset().AfterActing());
  Play<MapPart>(phone, 2);
  Play<MapPart>(phone, 3);
  phone.Wait(40);
  EXPECT_FALSE(QVApi::NeedsNewStart());
  server.GoDown();
  Restart(phone);
  server.ComeBack();
  phone.Wait(40);
  EXPECT_FALSE(QVApi::NeedsNewStart());
  EXPECT_EQ(On<MapPart>(phone).count, 3);
}

TEST_F(ProfileOnDevices, AServerThatKnowsAnOlderStateHearsOfTheLater) {
  classes.Add<SpenderPart>();
  phone.Launch();
  On<SpenderPart>(phone).left = 1;
  Play<MapPart>(phone, 1);
  Restart(phone);
  const std::string older = server.Calls("fetchFiltered").back().answer;
  On<SpenderPart>(phone).left = 0;
  Play<MapPart>(phone, 2);
  phone.Kill();
  server.FailNext("fetchFiltered", Fault::Body(older));
  phone.Launch();
  EXPECT_EQ(On<MapPart>(phone).count, 2);
  EXPECT_EQ(On<SpenderPart>(phone).left, 0);
}

TEST_F(ProfileOnDevices, AServersCopyThatNobodyCanReadAsksForNoNewStart) {
  phone.Launch();
  Play<MapPart>(phone, 1);
  Restart(phone);
  const std::string unreadable = Replace(server.Calls("fetchFiltered").back().answer, "%24ed.", "%24ea.");
  server.FailNext("fetchFiltered", Fault::Body(unreadable), LocalBackend::Always);
  int successes = 0, failures = 0;
  phone.Use().Get<PlayerProfileDataController>().CatchUp([&](bool) { ++successes; }, [&](auto) { ++failures; });
  phone.Wait(40);
  EXPECT_TRUE(successes == 0 && failures == 1) << successes << failures;
  EXPECT_FALSE(QVApi::NeedsNewStart());
  EXPECT_THAT(errors, testing::Not(testing::IsEmpty()));
  errors.clear();
  server.Heal();
  EXPECT_TRUE(phone.Until(QVApi::IsInStep));
}

TEST_F(ProfileOnDevices, APartThatTheServerHasInNoReadableFormStays) {
  phone.Launch();
  Play<StoryPart>(phone, 1);
  Play<MapPart>(phone, 7);
  const std::string save = server.Calls("CofferUpdateService/update").back().body;
  phone.Kill();
  const std::string worse = Replace(Replace(save, R"("version":1)", R"("version":2)"), "Count:long", "Count");
  server.Perform(server.Players().at(0), "coffer/CofferUpdateService/update", worse);
  phone.Launch();
  EXPECT_EQ(On<MapPart>(phone).count, 7);
  phone.Wait();
  phone.Reinstall();
  phone.Launch();
  EXPECT_EQ(On<MapPart>(phone).count, 7) << "and the server has it again";
}

// The device quits before the answer, and meets its own save again after it has gone on.
TEST_F(ProfileOnDevices, ASaveThatWasSentInTheLastMomentIsNoNewsAtTheNextStart) {
  classes.Add<SpenderPart>();
  phone.Launch();
  Play<MapPart>(phone, 1);
  On<SpenderPart>(phone).left = 1;
  server.FailNext("CofferUpdateService/update", Fault::Reset().AfterActing());
  QVApi::SaveData();
  phone.Quit();
  server.GoDown();
  phone.Launch();
  On<SpenderPart>(phone).left = 0;
  QVApi::SaveData();
  phone.Quit();
  server.ComeBack();
  phone.Launch();
  EXPECT_EQ(On<SpenderPart>(phone).left, 0);
}

TEST_F(ProfileOnDevices, DeviceOnlyValuesOfAPartThatNobodyReadsNeverLeaveAndSurvive) {
  LaunchBothAsOnePlayer();
  On<MapPart>(phone).volume = 7;
  Play<MapPart>(phone, 1);
  Restart(phone);
  Play<StoryPart>(phone, 1);
  Play<MapPart>(tablet, 2);
  Restart(phone);  // takes over the server's copy
  Play<MapPart>(tablet, 3);
  Play<StoryPart>(phone, 2);  // merges it
  Restart(phone);
  EXPECT_EQ(std::pair(On<MapPart>(phone).count, On<MapPart>(phone).volume), std::pair(3, 7));
  for (const auto& call : server.Calls("CofferUpdateService/update"))
    EXPECT_THAT(call.body, testing::Not(testing::HasSubstr("Volume")));
}

}  // namespace
}  // namespace lumora
