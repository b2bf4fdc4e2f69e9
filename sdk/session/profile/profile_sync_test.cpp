#include <gmock/gmock.h>

#include <cmath>

#include "base/text.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/session/identity/identity_controller.h"
#include "sdk/session/login/qv_linker.h"
#include "sdk/session/profile/player_profile_data_controller.h"
#include "sdk/testing_online.h"
#include "sdk/whole/qv_api.h"

namespace lumora {
namespace {

namespace fs = std::filesystem;

// Its own values always win a merge, so a copy that is wrongly taken for the player's change shows.
struct StubbornProfile : PlayerProfileOf<StubbornProfile> {
  int level = 0, volume = 0, merges = 0;
  std::string name;
  double best = 0;
  void Describe(Fields& fields) override {
    fields("Level", level);
    fields("Name", name);
    fields("Best", best);
    fields("Volume", volume, {CofferDontSave});
  }
  bool Merge(IPlayerProfile&) override { return ++merges, false; }
};

struct ProfileSync : OnlineTest {
  static constexpr const char *Update = "CofferUpdateService/update", *Fetch = "fetchFiltered";
  static constexpr const char *Main = "saveControllerState.qv", *Backup = "saveControllerState.qv.backup",
                              *Remote = "remotePlayerProfile.qv";

  ProfileSync() {
    phone.makeProfile = [] { return std::make_shared<StubbornProfile>(); };
    phone.setup.aroundWrite = [this](const fs::path& path, const auto& write) {
      return !refuses(path.filename()) && write();
    };
  }
  ~ProfileSync() override { phone.Kill(); }

  static StubbornProfile& Own() { return static_cast<StubbornProfile&>(*QVApi::PlayerProfile()); }
  PlayerProfileDataController& Controller() { return phone.Use().Get<PlayerProfileDataController>(); }
  void Reach(int level) {
    Own().level = level;
    QVApi::SaveData();
    phone.Wait();
  }
  void Restart() {
    phone.Kill();
    phone.Launch();
  }
  int LevelOnServer() {
    const Json player = server.Player(QVApi::UserId());
    const Json* coffer = player.Find("records");
    return coffer ? std::stoi(coffer->At("records").At("CofferRecordId#Level").At("values").At(":long").Text()) : 0;
  }
  size_t Updates() { return server.Calls(Update).size(); }
  fs::path PathOf(const char* name) const { return phone.device.persistentData / name; }

  std::function<bool(const std::string& file)> refuses = [](const std::string&) { return false; };
};

TEST_F(ProfileSync, SendsOnlyWhatHasChangedAndNothingDeviceOnly) {
  phone.Launch();
  Reach(0);
  Own().volume = 7;
  Reach(0);
  EXPECT_EQ(Updates(), 0u);
  Reach(3);
  Restart();
  ASSERT_EQ(Updates(), 1u);
  const std::string sent = server.Calls(Update)[0].body;
  EXPECT_TRUE(sent.find("#Level") != sent.npos && sent.find("#Name") == sent.npos) << sent;
  EXPECT_TRUE(Own().level == 3 && Own().volume == 7 && Own().merges == 0);

  phone.Reinstall();
  phone.Start();
  Own().volume = 2;
  int changes = 0;
  const Subscription listening = QVApi::OnProfileUpdate().On([&] { ++changes; });
  phone.Launch();
  EXPECT_TRUE(Own().level == 3 && Own().volume == 2 && changes == 1 && Updates() == 1);
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(ProfileSync, WorksInTheOlderFormToo) {
  phone.settings->General.ProfileSerializerVersion = ProfileSerializerVersion::Legacy;
  phone.Launch();
  Own().name = "Ann";
  Own().volume = 7;
  Reach(3);
  Restart();
  EXPECT_TRUE(Own().level == 3 && Own().volume == 7);
  phone.Reinstall();
  phone.Launch();
  EXPECT_TRUE(Own().level == 3 && Own().name == "Ann" && Own().volume == 0);
  EXPECT_EQ(Updates(), 1u);
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(ProfileSync, ARecordThatTheServerHasInNoReadableFormCountsAsItWas) {
  phone.Launch();
  Reach(1);
  Reach(7);
  const std::string save = server.Calls(Update).back().body;
  phone.Kill();
  const std::string worse = Replace(Replace(save, R"("version":1)", R"("version":2)"), ":long", "");
  server.Perform(server.Players().at(0), "coffer/CofferUpdateService/update", worse);
  phone.Launch();
  EXPECT_EQ(Own().level, 7);
  phone.Wait();
  EXPECT_EQ(LevelOnServer(), 7);
}

TEST_F(ProfileSync, SavesThatMeetOneInFlightBecomeOneMore) {
  phone.Launch();
  const auto answer = HoldAnswers(phone.Use(), Update);
  for (int level = 1; level <= 5; ++level) {
    Own().level = level;
    QVApi::SaveData();
    phone.Step();
  }
  answer();
  phone.Wait();
  EXPECT_EQ(Updates(), 2u);
  EXPECT_EQ(LevelOnServer(), 5);
}

TEST_F(ProfileSync, ASaveWantedWhenThereIsNothingToSendStillHappens) {
  phone.Launch();
  Subscription once = Controller().OnSaveCompleted.On([&] {
    if (std::exchange(Own().level, 2) != 2) QVApi::SaveData();
  });
  Reach(0);
  EXPECT_EQ(LevelOnServer(), 2);
}

TEST_F(ProfileSync, WhatWasSavedOfflineOrOnQuittingArrivesLater) {
  server.GoDown();
  phone.Launch();
  Own().level = 4;
  QVApi::SaveData();
  EXPECT_TRUE(phone.Quit());
  phone.Launch();
  server.ComeBack();
  phone.Wait(40);
  EXPECT_EQ(LevelOnServer(), 4);
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(ProfileSync, IsOnTheDiskBeforeAnotherAppTakesItsPlace) {
  phone.Launch();
  phone.Wait();
  Own().volume = 7;  // which the server never gets
  QVApi::SaveData();
  phone.GetWorld().SetFocus(false);
  Restart();
  EXPECT_EQ(Own().volume, 7);
}

TEST_F(ProfileSync, WhatCouldNotBeSentArrivesOnceTheConnectionIsBack) {
  phone.Launch();
  server.GoDown();
  Reach(1);
  server.ComeBack();
  phone.Wait(2);
  EXPECT_EQ(LevelOnServer(), 1);

  server.GoDown();
  Reach(2);
  phone.Wait(38);  // whatever tries twice a minute has just done so
  server.ComeBack();
  EXPECT_TRUE(phone.Until([&] { return LevelOnServer() == 2; }, 11));

  server.GoDown();
  Reach(3);
  phone.Wait(7);
  server.ComeBack();
  QVInventory::GrantItems(QVInventoryItemAmountPair{QVInventoryItemsGenerated::Coin(), 1});  // finds the server there
  phone.Wait(2);
  EXPECT_EQ(LevelOnServer(), 3);

  server.ForgetCalls();
  server.FailNext(Update, Fault::Failure(), LocalBackend::Always);
  Reach(4);
  phone.Wait(100);
  EXPECT_TRUE(2 <= Updates() && Updates() <= 12) << Updates();
}

TEST_F(ProfileSync, OutlastsBadAnswers) {
  phone.Launch();
  auto faults = BadAnswers();
  faults.emplace_back("refusal", Fault::Failure());
  int level = 0;
  for (const auto& [name, fault] : faults) {
    SCOPED_TRACE(name);
    server.FailNext(Update, fault, LocalBackend::Always);
    Reach(++level);
    EXPECT_TRUE(phone.Until([&] { return !Controller().SavingInProcess(); }));
    EXPECT_EQ(LevelOnServer(), level - 1);

    phone.Kill();
    server.Heal();
    server.FailNext(Fetch, fault, LocalBackend::Always);
    phone.Start();
    int calledBack = 0;
    QVApi::Login([&] { ++calledBack; });
    phone.Wait(3);
    EXPECT_TRUE(calledBack == 1 && Own().level == level && !Controller().RemoteProfileIsLoaded());
    server.Heal();
    EXPECT_TRUE(phone.Until([&] { return LevelOnServer() == level; }));
    phone.Wait(1);
    EXPECT_EQ(calledBack, 1);
  }
}

// Each time the device loads the profile again, and comes to the same end. It must not do so in every frame.
TEST_F(ProfileSync, AnswersThatTurnItBackAreNotAskedForOverAndOver) {
  phone.Launch();
  Reach(1);
  server.ForgetCalls();
  server.FailNext(Update, Fault::Failure("VersionDiverge"), LocalBackend::Always);
  Reach(2);
  phone.Wait(10);
  EXPECT_TRUE(2 <= Updates() && Updates() <= 5) << Updates();
  server.Heal();
  EXPECT_TRUE(phone.Until([&] { return LevelOnServer() == 2; }));

  phone.Kill();
  phone.Start();
  std::string locked = server.Calls(Fetch).back().answer;
  const size_t id = locked.rfind("\"id\":{"), end = locked.find('}', locked.find('}', id) + 1) + 1;
  locked.insert(locked.find("\"records\""), "\"locked\":{\"replacedBy\":" + locked.substr(id + 5, end - id - 5) + "},");
  server.ForgetCalls();
  server.FailNext(Fetch, Fault::Body(locked), LocalBackend::Always);
  QVApi::Login({});
  phone.Wait(10);
  const size_t fetches = server.Calls(Fetch).size();
  EXPECT_TRUE(2 <= fetches && fetches <= 5) << fetches << locked;
  server.Heal();
  EXPECT_TRUE(phone.Until([&] { return Controller().RemoteProfileIsLoaded(); }));
}

TEST_F(ProfileSync, ASaveWhoseAnswerIsLostTakesEffectOnce) {
  phone.Launch();
  server.FailNext(Update, Fault::Reset().AfterActing());
  Reach(1);
  Reach(1);
  EXPECT_TRUE(phone.Until(QVApi::IsInStep));
  Reach(2);
  EXPECT_EQ(LevelOnServer(), 2);
  EXPECT_EQ(server.Player(QVApi::UserId()).At("records").At("version").At("version").Int(), 2);
}

TEST_F(ProfileSync, DoesNotSlowDownWhenAnswersAreLostInARow) {
  phone.Launch();
  for (int level = 1; level <= 6; ++level) {
    server.FailNext(Update, Fault::Reset().AfterActing());
    Reach(level);
    EXPECT_TRUE(phone.Until(QVApi::IsInStep, 12)) << level;
  }
}

TEST_F(ProfileSync, ASaveWhoseAnswerIsLostIsNoNewsHoweverOftenOthersFailBehindIt) {
  phone.Launch();
  int level = 0;
  for (const bool reachServer : {false, true}) {  // which refuses them, but that is lost, too
    server.FailNext(Update, Fault::Reset().AfterActing(), LocalBackend::Always);
    Reach(++level);
    if (!reachServer) server.GoDown();
    for (int others = 0; others < 20; ++others) {
      Reach(++level);
      phone.Wait(31);
    }
    server.Heal();
    server.ComeBack();
    EXPECT_TRUE(phone.Until([&] { return LevelOnServer() == level; }));
    EXPECT_EQ(Own().merges, 0);
  }
}

TEST_F(ProfileSync, AnAnswerThatItsSavesHaveOvertakenIsNoNews) {
  phone.Launch();
  Reach(1);
  int confirmed = 0;
  const std::function<void()> questions[] = {
      [&] { Controller().CatchUp([&](bool isAnother) { confirmed += !isAnother; }, {}); },
      [&] { Controller().LoadRemotePlayerProfile({}, {}); }};
  for (const auto& ask : questions) {
    server.ForgetCalls();
    const auto answerToSave = HoldAnswers(phone.Use(), Update);
    for (int save = 0; save < 2; ++save) {  // one is under way, and one follows
      ++Own().level;
      QVApi::SaveData();
      phone.Step();
    }
    while (Updates() == 0) phone.Step();
    const auto answer = HoldAnswers(phone.Use(), Fetch);
    ask();
    while (server.Calls(Fetch).empty()) phone.Step();
    answerToSave();
    while (Controller().SavingInProcess()) phone.Step();
    answer();
    phone.Wait(1);
    EXPECT_EQ(Own().merges, 0);
    EXPECT_EQ(Updates(), 2u);
    EXPECT_TRUE(Controller().IsInStep());
  }
  EXPECT_EQ(confirmed, 1);
  EXPECT_EQ(LevelOnServer(), 5);
}

// The player may have joined an account, whose copy has by chance the version that is expected.
TEST_F(ProfileSync, SendsNothingToACopyThatItHasYetToSee) {
  phone.Launch();
  const auto answerToSave = HoldAnswers(phone.Use(), Update);
  for (const int level : {1, 2}) {  // one is under way, and one waits
    Own().level = level;
    QVApi::SaveData();
    phone.Step();
  }
  while (Updates() == 0) phone.Step(0);
  const auto answer = HoldAnswers(phone.Use(), Fetch);
  Controller().LoadRemotePlayerProfile({}, {});
  answerToSave();
  while (Controller().SavingInProcess()) phone.Step();
  EXPECT_EQ(Updates(), 1u);
  answer();
  EXPECT_TRUE(phone.Until([&] { return LevelOnServer() == 2; }));
}

TEST_F(ProfileSync, TheAnswerToASaveDoesNotHideWhatAnotherDeviceHasSavedSince) {
  phone.Launch();
  const auto answer = HoldAnswers(phone.Use(), Update);
  Own().level = 1;
  QVApi::SaveData();
  while (server.Calls(Update).empty()) phone.Step();
  const std::string save = server.Calls(Update)[0].body, others = Replace(save, R"("version":0)", R"("version":1)");
  server.Perform(QVApi::UserId(), "coffer/CofferUpdateService/update", Replace(others, R"("1")", R"("7")"));
  ASSERT_EQ(LevelOnServer(), 7) << save;
  Controller().LoadRemotePlayerProfile({}, {});
  while (!Controller().RemoteProfileIsLoaded()) phone.Step();
  answer();
  phone.Wait(1);
  EXPECT_EQ(Own().merges, 1);
  EXPECT_EQ(Updates(), 2u);
  EXPECT_EQ(LevelOnServer(), 1);
}

TEST_F(ProfileSync, ArrivesThoughOthersHaveChangedTheServersCopyToAndFro) {
  phone.Launch();
  Reach(1);
  const std::string save = server.Calls(Update)[0].body;
  for (const auto& [version, level] : {std::pair("1", "7"), {"2", "1"}}) {
    const std::string others = Replace(save, R"("version":0)", std::string(R"("version":)") + version);
    server.Perform(QVApi::UserId(), "coffer/CofferUpdateService/update",
                   Replace(others, R"("1")", std::string("\"") + level + '"'));
    EXPECT_EQ(LevelOnServer(), std::stoi(level));
  }
  Reach(2);
  phone.Wait(2);
  EXPECT_EQ(LevelOnServer(), 2);
}

// The phone's guest joins an account that the tablet has.
struct Joining : ProfileSync {
  Joining() {
    tablet.makeProfile = phone.makeProfile;
    tablet.Launch();
    tablet.SignIn();
    Own().level = 5;
    QVApi::SaveData();
    tablet.Wait(1);
    phone.Launch();
    Reach(2);
  }
  void Link() {
    QVLinker::LinkFB("ann", "token", [this] { isLinked = true; }, {});
  }
  size_t Merges() { return server.Calls("merge").size(); }
  void Save(int level) {
    Own().level = level;
    QVApi::SaveData();
    while (!Controller().IsInStep()) phone.Step();
    EXPECT_EQ(LevelOnServer(), level);
  }

  TestDevice tablet{server.Address()};
  bool isLinked = false;
};

TEST_F(Joining, HappensOnceAndWhatIsSavedMeanwhileFollows) {
  server.FailNext("merge", Fault::Reset());
  Link();
  phone.Until([&] { return Merges() == 1; });
  const auto answer = HoldAnswers(phone.Use(), "merge");
  while (Merges() < 2) phone.Step();
  Own().level = 3;
  QVApi::SaveData();
  phone.Step();
  answer();
  EXPECT_TRUE(phone.Until([&] { return isLinked; }));
  phone.Wait(1);
  EXPECT_EQ(Own().merges, 1) << "though the server has named the guest's copy twice";
  EXPECT_EQ(LevelOnServer(), 3);
}

TEST_F(Joining, IsNoNewsWhenItsAnswerIsLost) {
  server.FailNext("merge", Fault::Reset().AfterActing());
  Link();
  while (Merges() == 0) phone.Step();
  Own().level = 6;
  EXPECT_TRUE(phone.Until([&] { return isLinked; }));
  phone.Wait(1);
  EXPECT_EQ(Own().merges, 1) << "with the guest's copy";
  EXPECT_EQ(LevelOnServer(), 6);
}

TEST_F(Joining, ALateAnswerDoesNotHideWhatWasSavedSince) {
  const auto answer = HoldAnswers(phone.Use(), "merge");
  Link();
  while (Merges() == 0) phone.Step();
  Controller().LoadRemotePlayerProfile({}, {});
  while (!Controller().RemoteProfileIsLoaded()) phone.Step();
  for (const int level : {3, 4}) Save(level);
  answer();
  EXPECT_TRUE(phone.Until([&] { return isLinked; }));
  Save(6);
  EXPECT_EQ(Own().merges, 1) << "with the guest's copy";
}

// The phone's identity becomes part of another player's, of which only a new token tells it.
struct BecomingAnother : ProfileSync {
  BecomingAnother() { tablet.makeProfile = phone.makeProfile; }

  // The backend has so many versions of the profile for either of them.
  void Play(int tabletsSaves, int phonesSaves) {
    tablet.Launch();
    QVLinker::LinkFB("ann", "token", {}, {});
    QVInventory::GrantItems(QVInventoryItemAmountPair{QVInventoryItemsGenerated::Coin(), 5});
    tablet.Wait(1);
    for (int level = 1; level <= tabletsSaves; ++level) {
      Own().level = 100 + level;
      QVApi::SaveData();
      tablet.Wait();
    }
    owner = QVApi::UserId();
    phone.Launch();
    for (int level = 1; level <= phonesSaves; ++level) Reach(level);
  }
  void BecomePart() {
    BecomePartOf(owner);
    Identity().InvalidateToken();
  }
  void RenewToken() {
    Identity().GetOrActualizeCredentials(true, {}, {}, "");
    while (QVApi::UserId() != owner) phone.Step();
  }
  IdentityController& Identity() { return phone.Use().Get<IdentityController>(); }

  TestDevice tablet{server.Address()};
  Guid owner;
};

TEST_F(BecomingAnother, OverwritesNothingAndBringsAllTogether) {
  Play(3, 3);
  BecomePart();
  RenewToken();
  Reach(20);
  phone.Wait(1);
  EXPECT_EQ(Own().merges, 2) << "with the account's copy, and with its own earlier one";
  EXPECT_EQ(LevelOnServer(), 20);
  EXPECT_EQ(QVInventory::GetItemAmount(QVInventoryItemsGenerated::Coin()), 5);
}

TEST_F(BecomingAnother, SoItIsWhenTheFirstSaveNeedsTheNewToken) {
  Play(3, 0);
  BecomePart();
  Reach(20);
  phone.Wait(1);
  EXPECT_EQ(Own().merges, 1);
  EXPECT_EQ(LevelOnServer(), 20);
  EXPECT_EQ(QVInventory::GetItemAmount(QVInventoryItemsGenerated::Coin()), 5);
}

TEST_F(BecomingAnother, TheGoodsFollowThoughNoSaveTellsOfIt) {
  Play(3, 0);
  BecomePart();
  RenewToken();
  Controller().CatchUp([](bool) {}, {});
  phone.Wait(1);
  EXPECT_EQ(QVInventory::GetItemAmount(QVInventoryItemsGenerated::Coin()), 5);
}

TEST_F(BecomingAnother, AnAnswerToTheFormerOneTellsNothingOfTheLatter) {
  Play(2, 3);
  const auto answer = HoldAnswers(phone.Use(), Update);
  Own().level = 20;
  QVApi::SaveData();
  for (const size_t before = Updates(); Updates() == before;) phone.Step();
  BecomePart();
  RenewToken();
  Controller().LoadRemotePlayerProfile({}, {});
  while (!Controller().RemoteProfileIsLoaded()) phone.Step();
  answer();
  Reach(21);
  phone.Wait(1);
  EXPECT_EQ(Own().merges, 2);
  EXPECT_EQ(LevelOnServer(), 21);
}

TEST_F(ProfileSync, NoDamagedFileLosesProgress) {
  const std::pair<const char*, std::function<void(const fs::path&)>> damages[] = {
      {"missing", [](const fs::path& file) { fs::remove(file); }},
      {"empty", [](const fs::path& file) { fs::resize_file(file, 0); }},
      {"cut", [](const fs::path& file) { fs::resize_file(file, fs::file_size(file) / 2); }},
      {"flipped",
       [](const fs::path& file) {
         std::string text = ReadFile(file).value();
         text[4] ^= 1;
         WriteFile(file, text);
       }},
      {"another's", [this](const fs::path& file) {
         WriteFile(file, ReadFile(PathOf(file.filename() == Remote ? Main : Remote)).value());
       }}};
  phone.Launch();
  int level = 0;
  for (const auto& [name, damage] : damages) {
    for (const std::vector<const char*>& files :
         {std::vector{Main}, {Backup}, {Remote}, {Main, Remote}, {Main, Backup}, {Main, Backup, Remote}}) {
      SCOPED_TRACE(name + testing::PrintToString(files));
      Reach(++level);
      phone.Kill();
      for (const char* file : files) damage(PathOf(file));
      phone.Start();
      EXPECT_EQ(Own().level, files.size() > 1 && files[1] == Backup ? 0 : level);
      phone.Launch();
      EXPECT_EQ(Own().level, level);
      EXPECT_EQ(LevelOnServer(), level);
    }
  }
}

TEST_F(ProfileSync, OnlyAnAnswerThatWaitsAsksForANewStart) {
  phone.Start();
  for (const char* const waiting : {"{}", R"({"Answer": ""})", R"({"Answer": null})", R"({"Updates": []})"}) {
    PersistenceManager(phone.Use(), {phone.Use().paths.User.WaitingPlayerProfile}).Save(Json::Parse(waiting));
    phone.Kill();
    phone.Start();
    EXPECT_FALSE(QVApi::NeedsNewStart()) << waiting;
  }
}

// The next start could not tell what it hears of that from another device's doing, and might pay the goods anew.
TEST_F(ProfileSync, OnAFullDiskTheServerHearsNothingAndBothFollowLater) {
  phone.Launch();
  Reach(1);
  refuses = [](const std::string& file) { return file == Main; };
  Reach(2);
  phone.Wait(40);
  EXPECT_EQ(LevelOnServer(), 1);
  refuses = [](const std::string&) { return false; };
  EXPECT_TRUE(phone.Until([&] { return LevelOnServer() == 2; }, 31));
  phone.Kill();
  phone.Start();
  EXPECT_EQ(Own().level, 2);
}

TEST_F(ProfileSync, IsNeverSavedAheadOfItsGrants) {
  phone.Launch();
  const auto coin = QVInventoryItemsGenerated::Coin();
  const auto win = [&] {
    server.FailNext("grant", Fault::Reset(), LocalBackend::Always);
    refuses = [](const std::string& file) { return file != Main && file != Backup && file != Remote; };
    QVInventory::GrantItems(QVInventoryItemAmountPair{coin, 5});
    Reach(1);
    EXPECT_EQ(LevelOnServer(), 0);
  };
  win();
  EXPECT_FALSE(phone.Quit());
  phone.Launch();
  EXPECT_EQ(Own().level, 0);

  win();
  refuses = [](const std::string&) { return false; };
  phone.Wait(6);
  Restart();
  EXPECT_TRUE(Own().level == 1 && LevelOnServer() == 1);
  EXPECT_EQ(QVInventory::GetItemAmount(coin), 5);
}

// One of its fields cannot be written for a while.
struct TornProfile : StubbornProfile {
  static inline bool isTorn = false;
  struct Torn {
    static void Read(int&, const Json&, FieldReader&) {}
    static void Write(const int&, JsonWriter& out) { isTorn ? throw std::runtime_error("torn") : out.Null(); }
  };
  int torn = 0;
  void Describe(Fields& fields) override {
    StubbornProfile::Describe(fields);
    fields.Converted<Torn>("Torn", torn);
  }
  std::shared_ptr<IPlayerProfile> New() const override { return std::make_shared<TornProfile>(); }
};

TEST_F(ProfileSync, KeepsItsGoodsFromTheDiskWhileItCannotBeWritten) {
  phone.makeProfile = [] { return std::make_shared<TornProfile>(); };
  server.GoDown();
  phone.Launch();
  TornProfile::isTorn = true;
  QVInventory::GrantItems(QVInventoryItemAmountPair{QVInventoryItemsGenerated::Coin(), 5});
  Reach(1);
  phone.Kill();
  TornProfile::isTorn = false;
  phone.Start();
  EXPECT_EQ(QVInventory::GetItemAmount(QVInventoryItemsGenerated::Coin()), Own().level * 5);
}

// The disk takes fewer and fewer of the writes before the game is killed.
TEST_F(ProfileSync, AndItsGoodsAreBothThereAfterAKillOrNeither) {
  phone.Launch();
  phone.Wait();
  const auto coin = QVInventoryItemsGenerated::Coin();
  int lost = 0;
  for (int writes = 12; writes >= 0; --writes) {
    const int before = Own().level;
    int left = writes;
    refuses = [&](const std::string&) { return left-- <= 0; };
    if (writes > 0) server.GoDown();  // or else an answer could come that the device forgets
    QVInventory::GrantItems(QVInventoryItemAmountPair{coin, 5});
    Reach(before + 1);
    phone.Kill();
    refuses = [](const std::string&) { return false; };
    server.ComeBack();
    phone.Launch();
    phone.Wait();
    SCOPED_TRACE(writes);
    EXPECT_EQ(QVInventory::GetItemAmount(coin), Own().level * 5);
    EXPECT_EQ(server.Amount(QVApi::UserId(), "Coin"), Own().level * 5);
    lost += Own().level == before;
  }
  EXPECT_TRUE(0 < lost && lost < 6) << lost;
}

TEST_F(ProfileSync, NothingIsCalledBackOnceTheSdkHasGoneWithASaveInFlight) {
  phone.Launch();
  server.FailNext(Update, Fault::NoAnswer().AfterActing());
  int calls = 0;
  Controller().OnSaveCompleted.On([&] { ++calls; }).Forever();
  Controller().OnSaveFailed.On([&](std::exception_ptr) { ++calls; }).Forever();
  Own().level = 1;
  QVApi::SaveData();
  phone.Step();
  ASSERT_TRUE(Controller().SavingInProcess());
  while (Updates() == 0) phone.Step(0);
  Restart();
  EXPECT_TRUE(calls == 0 && Own().level == 1 && LevelOnServer() == 1);
}

TEST_F(ProfileSync, AValueThatJsonCannotHoldCostsNoOther) {
  phone.Launch();
  int level = 0;
  for (const auto& [name, best] : {std::pair("cut \xC3", 0.0), {"", NAN}, {"", INFINITY}}) {
    Own().name = name;
    Own().best = best;
    Reach(++level);
    EXPECT_EQ(LevelOnServer(), level);
    bool isConfirmed = false;
    Controller().CatchUp([&](bool isAnother) { isConfirmed = !isAnother; }, {});
    phone.Wait();
    EXPECT_TRUE(isConfirmed) << name;
    phone.Kill();
    phone.Start();
    EXPECT_EQ(Own().level, level);
    phone.Launch();
  }
}

}  // namespace
}  // namespace lumora
