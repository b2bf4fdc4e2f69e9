/*
 * Runs QVConfig through whole sessions of a test phone and a content server: a configuration is
 * published, downloaded, applied, and read again after restarts. The LiveConfig fixture gives the
 * phone a configuration of version 1, and most tests about updates publish version 2 over it. What
 * the phone ships with has to be set before Start(), and event listeners go between Open() and
 * Start(), because a start can itself apply a waiting download. Callbacks write to the shared list
 * "heard", so its content shows which events came and in what order.
 */
#include "sdk/content/config/qv_config.h"

#include <gmock/gmock.h>

#include "sdk/content/config/config_controller.h"
#include "sdk/content/config/testing.h"
#include "sdk/content/files/file_exceptions.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/settings/qv_inventory_item.h"
#include "sdk/economy/store/qv_store.h"
#include "sdk/session/analytics/qv_traits.h"
#include "sdk/session/analytics/traits_controller.h"
#include "sdk/testing_online.h"

namespace lumora {
namespace {

std::string MessageOfFailure(std::exception_ptr failure) { return FailureAs<std::exception>(failure)->what(); }

class LiveConfig : public OnlineTest {
 protected:
  // Both places say version 1, so that a test which publishes version 2 offers something newer
  // than what the phone has.
  LiveConfig() {
    phone.settings->Bundles.DefaultConfigVersion = 1;
    phone.setup.config = ConfigOf(Json::Object({{"moves", 5}}), 1);
  }
  // Stores the document under the same version number that is written inside it, then promotes it.
  // The order matters: the promotion names the version just stored.
  void Publish(uint32_t version, const Json& plain, std::vector<ContentStore::File> files = {}) {
    server.Store().PutConfig(version, {ConfigDocument(plain, version).Write(), std::move(files)});
    server.Store().PromoteConfig(version);
  }
  // Leaves Start() to the test, which can so hear events that are raised during the start itself.
  void OpenAndListen() {
    phone.Open();
    QVConfig::OnConfigDownloaded().On([this] { heard.push_back("downloaded"); }).Forever();
    QVConfig::OnConfigApplied()
        .On([this](uint32_t version) { heard.push_back("applied " + std::to_string(version)); })
        .Forever();
    QVConfig::OnMutationsRecalculated().On([this] { heard.push_back("mutated"); }).Forever();
  }
  void AwaitDownload() { ASSERT_TRUE(phone.Until(QVConfig::IsPreparingConfigExists)); }
  // Dereferences the trait unchecked, so it is for tests that have started the phone.
  std::string VersionTrait() {
    return phone.Use().Get<TraitsController>().TryGetTrait("$Device.ConfigVersion")->Text();
  }

  // Texts from callbacks in the order of their calls; the listeners above and several tests append
  // to it.
  std::vector<std::string> heard;
};

TEST_F(LiveConfig, AnswersNothingBeforeTheSdkIsInitialised) {
  phone.Open();
  std::vector<std::string> failures;
  const OnFail note = [&](std::exception_ptr failure) { failures.push_back(MessageOfFailure(failure)); };
  EXPECT_EQ(QVConfig::GetInt("moves"), 0);
  EXPECT_FALSE(QVConfig::GetNode("a"));
  EXPECT_FALSE(QVConfig::ApplyLocalUpdates(true));
  // Three asynchronous calls take the same failure callback, yet two messages are expected below.
  // The error count is separate: three plain reads and three asynchronous calls make six.
  QVConfig::StartDownloadBinary("a", {}, note);
  QVConfig::GetBinaryAsync("a", {}, note);
  QVBinaryInfo().GetBinaryAsJsonAsync({}, note);
  EXPECT_EQ(failures, std::vector<std::string>(2, "SdkState init check wasn't complete!"));
  EXPECT_EQ(errors.size(), 6u);

  phone.Start();
  // The check has to be set between Open() and Start(), as TheGameMayRefuseADownload does. After
  // the start the call leaves no check in place.
  QVConfig::SetCustomAvailabilityChecking([](const auto&) { return false; });
  EXPECT_FALSE(QVConfig::CustomAvailabilityChecking()) << "it is too late for that";
}

TEST_F(LiveConfig, ADownloadWaitsUntilItIsApplied) {
  Publish(2, Json::Object({{"moves", 7}}));
  OpenAndListen();
  phone.Start();
  // Taken before the update on purpose: the same group object must read 7 once version 2 is
  // applied, so it may not stay bound to the old values.
  const QVConfigGroup root = *QVConfig::GetRootGroup();
  AwaitDownload();
  EXPECT_EQ(QVConfig::GetInt("moves"), 5);
  EXPECT_EQ(VersionTrait(), "1");

  EXPECT_TRUE(QVConfig::ApplyLocalUpdates(true));
  // Nothing waits any more after the first call, so the second returns false and adds no second
  // "applied 2" to the list.
  EXPECT_FALSE(QVConfig::ApplyLocalUpdates(true));
  EXPECT_EQ(root.GetInt("moves"), 7);
  EXPECT_EQ(VersionTrait(), "2");
  EXPECT_THAT(heard, testing::ElementsAre("downloaded", "applied 2"));
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(LiveConfig, AStartAppliesWhatWaitsAndKeepsItWithoutANetwork) {
  Publish(2, Json::Object({{"moves", 7}}));
  phone.Start();
  AwaitDownload();
  phone.Quit();
  // Without a backend the next starts can use only what the device has kept.
  phone.setup.backend = "";
  // The first round applies the waiting version 2 during Start(); the second finds it already in
  // use. That is why a single "applied 2" is expected after both rounds.
  for (int start = 0; start < 2; ++start) {
    OpenAndListen();
    phone.Start();
    EXPECT_EQ(QVConfig::GetInt("moves"), 7);
    EXPECT_EQ(QVConfig::ConfigVersion(), 2);
    EXPECT_FALSE(QVConfig::IsPreparingConfigExists());
    phone.Quit();
  }
  EXPECT_THAT(heard, testing::ElementsAre("applied 2"));
}

TEST_F(LiveConfig, WhatWasAppliedNoLongerWaitsAfterAKill) {
  Publish(2, Json::Object({{"moves", 7}}));
  phone.Start();
  AwaitDownload();
  EXPECT_TRUE(QVConfig::ApplyLocalUpdates(true));
  // Kill() stands where other tests call Quit(), so the applied version has to be stored by the
  // time ApplyLocalUpdates returns, not at an orderly end.
  phone.Kill();
  phone.setup.backend = "";
  phone.Start();
  EXPECT_EQ(QVConfig::ConfigVersion(), 2);
  EXPECT_FALSE(QVConfig::IsPreparingConfigExists());
}

TEST_F(LiveConfig, TheGameMayRefuseADownload) {
  Publish(2, Json::Object({{"moves", 7}}));
  phone.Open();
  bool accepts = false;
  QVConfig::SetCustomAvailabilityChecking([&](const QVPreparingConfig& waiting) {
    EXPECT_EQ(waiting.GetInt("moves"), 7);
    // A waiting configuration converts no numbers: 7 is held as an int, and reading it as a long
    // throws instead of widening it.
    EXPECT_THROW(waiting.GetLong("moves"), QVWrongTypeException);
    return accepts;
  });
  phone.Start();
  AwaitDownload();
  EXPECT_FALSE(QVConfig::ApplyLocalUpdates(false));
  EXPECT_EQ(QVConfig::ConfigVersion(), 1);
  // The lambda holds this flag by reference, so the change reaches the check already set. The
  // second attempt succeeds with no new download, which shows that a refusal leaves the waiting
  // configuration in place.
  accepts = true;
  EXPECT_TRUE(QVConfig::ApplyLocalUpdates(false));
}

TEST_F(LiveConfig, MutationsFollowTheTraitsWhenTheyAreToldTo) {
  // The condition reads "HighestLevel_Player > 5", so a level of 6 is the lowest whole number that
  // meets it.
  const Json pastLevel5 = Json::Parse(R"({"raw": "", "expression": {"bo": {"op": ">", "right": {"li": {"value": 5}},
                                          "left": {"om": {"group": "Progress", "entry": "HighestLevel_Player"}}}}})");
  phone.setup.config = ConfigOf(Json::Object({{"moves", 5}}), 1,
                                Json::List({ConfigMutation("kind", "moves", pastLevel5, Json::Object({{"", 8}}))}));
  OpenAndListen();
  phone.Start();
  // The condition does not hold yet, so nothing changes: the call returns false and raises no
  // event. Hence the one "mutated" in the list belongs to the second call.
  EXPECT_FALSE(QVConfig::RecalculateConfigMutations());
  QVTraitsGenerated::Progress::HighestLevel_Player.Set(6);
  // A changed trait alone does not alter the values; 5 stays until the recalculation turns it into
  // 8.
  EXPECT_EQ(QVConfig::GetInt("moves"), 5);
  EXPECT_TRUE(QVConfig::RecalculateConfigMutations());
  EXPECT_EQ(QVConfig::GetInt("moves"), 8);
  EXPECT_THAT(heard, testing::ElementsAre("mutated"));
  phone.Quit();
  // The mutated value must also be there after a restart, with no further call to recalculate.
  phone.Start();
  EXPECT_EQ(QVConfig::GetInt("moves"), 8);
}

TEST_F(LiveConfig, FilesComeWithItOrWhenTheyAreWanted) {
  // "level" arrives together with the configuration, while "late" is marked as delayed both in the
  // document and in the store, so it is fetched only on request.
  Publish(2,
          Json::Object({{"level", ConfigBinary("level.json", "level/1")},
                        {"late", ConfigBinary("late.txt", "late/1", "", true)}}),
          {{.location = "level/1", .bytes = R"({"moves": 3})"},
           {.location = "late/1", .bytes = "at last", .isDelayed = true}});
  phone.Start();
  AwaitDownload();
  QVConfig::ApplyLocalUpdates(false);
  EXPECT_EQ(QVConfig::GetBinaryAsJsonSync("level").At("moves").Int(), 3);
  // For a file that is not on the device yet, the Get form throws and the Try form returns an
  // empty optional.
  EXPECT_THROW(QVConfig::GetBinarySync("late"), FileNotReadyException);
  EXPECT_EQ(QVConfig::TryGetBinaryFileSync("late"), std::nullopt);

  const QVBinaryInfo late = QVConfig::GetBinaryInfo("late");
  // Asking for the content is what starts the download here; no StartDownloadBinary is needed
  // first.
  late.GetBinaryAsStringAsync([&](std::string text) { heard.push_back(text); });
  ASSERT_TRUE(phone.Until([&] { return !heard.empty(); }));
  EXPECT_EQ(late.GetBinarySync(), "at last");
  EXPECT_TRUE(QVConfig::DeleteBinary("late"));
  EXPECT_EQ(QVConfig::GetBinaryAvailability("late")->Status(), DownloadStatus::NotDownloaded);

  const OnFail note = [&](std::exception_ptr failure) { heard.push_back(MessageOfFailure(failure)); };
  // Both failures must be reported before the calls return, since the list is checked with no wait
  // in between. Each call has its own message for an unknown path.
  QVConfig::GetBinaryAsync("none", {}, note);
  QVConfig::StartDownloadBinary("none", {}, note);
  EXPECT_THAT(heard, testing::ElementsAre("at last", "Binary info by path \"none\" is null!",
                                          "Can't find binary by path: \"none\""));
}

TEST_F(LiveConfig, EachKindOfValueIsReadAsWhatItIs) {
  const std::string app = "7c1f4d52-9b3e-4a68-8d27-5e0a6c91b3f4", any = "bb36a225-dda1-420b-95a5-533d607ac43b";
  // Plain JSON numbers, booleans and texts stand for themselves, while other kinds are wrapped in
  // an object whose key tells the kind. The long lies above 2147483647, the largest int32_t.
  Json plain = Json::Parse(R"({"int": 4, "double": 0.5, "bool": true, "text": "word", "long": {"nlo": 5000000000},
                               "date": {"ndt": "2024-03-05T14:07:09Z"}, "flow": {"nfl": "FlowID#1:77"}})");
  // The id that is read back is the part after the colon, so the item yields "any" and not "app";
  // likewise the flow "FlowID#1:77" yields 77.
  plain["item"]["nit"] = "ItemID#" + app + ':' + any;
  plain["package"]["npk"] = "PackageID#" + app + ':' + any;
  phone.setup.config = ConfigOf(plain);
  phone.Start();
  // Checks one kind four ways: Get and Try agree on a present path, and on an absent one Try is
  // empty while Get throws.
  const auto reads = [](const char* path, const auto& value, auto get, auto tryGet) {
    EXPECT_EQ(get(path), value) << path;
    EXPECT_EQ(tryGet(path), value) << path;
    EXPECT_EQ(tryGet("none"), std::nullopt) << path;
    EXPECT_THROW(get("none"), QVNotFoundValueException) << path;
  };
  reads("int", 4, QVConfig::GetInt, QVConfig::TryGetInt);
  reads("long", 5'000'000'000, QVConfig::GetLong, QVConfig::TryGetLong);
  reads("double", 0.5, QVConfig::GetDouble, QVConfig::TryGetDouble);
  reads("bool", true, QVConfig::GetBool, QVConfig::TryGetBool);
  reads("text", std::string("word"), QVConfig::GetString, QVConfig::TryGetString);
  reads("date", DateTime(2024, 3, 5, 14, 7, 9), QVConfig::GetDateTime, QVConfig::TryGetDateTime);
  reads("flow", 77, QVConfig::GetFlowId, QVConfig::TryGetFlowId);
  reads("item", *Guid::Parse(any), QVConfig::GetItemId, QVConfig::TryGetItemId);
  reads("package", *Guid::Parse(any), QVConfig::GetPackageId, QVConfig::TryGetPackageId);
  EXPECT_EQ(QVConfig::TryGetVariable("int")->Name, "int");
  EXPECT_EQ(QVConfig::UpdatedAt(), DateTime(2024, 3, 5, 14, 7, 9));
}

TEST_F(LiveConfig, AFileIsReadByItsPathAndByItself) {
  ShippedFiles shipped;
  const std::string bundle = WriteZip({{"Note.json", "{}"}});
  phone.setup.config = ConfigOf(Json::Object({{"level", shipped.Add("level.json", "level/1", R"({"moves": 3})")},
                                              {"view", shipped.Add("view", "view/1", bundle)}}));
  phone.Open();
  // Needs the settings and world of an opened phone, and must come before Start() so that the
  // start finds the files.
  shipped.Install(*phone.settings, phone.GetWorld());
  phone.Start();
  const QVBinaryInfo level = *QVConfig::TryGetBinaryInfo("level"), view = QVConfig::GetBinaryInfo("view");
  const std::string text = R"({"moves": 3})";
  EXPECT_THAT((std::vector{QVConfig::GetBinaryAsStringSync("level"), *QVConfig::TryGetBinaryAsStringSync("level"),
                           *QVConfig::TryGetBinaryFileSync("level"), level.GetBinaryAsStringSync(),
                           *level.TryGetBinaryAsStringSync(), *level.TryGetBinaryFileSync()}),
              testing::Each(text));
  EXPECT_THAT((std::vector{*QVConfig::TryGetBinaryAsJsonSync("level"), level.GetBinaryAsJsonSync(),
                           *level.TryGetBinaryAsJsonSync()}),
              testing::Each(Json::Parse(text)));
  EXPECT_EQ(QVConfig::TryGetBinaryAvailability("level")->Status(), DownloadStatus::Ready);
  EXPECT_EQ(level.TryGetBinaryAvailability()->Status(), level.GetBinaryAvailability().Status());
  EXPECT_TRUE(QVConfig::GetAssetBundleSync("view") && view.GetAssetBundleSync() && view.TryGetAssetBundleSync());

  // The generic parameter lets one callback take text, JSON and bundles alike. Each of the five
  // calls below adds the same word, so the count is checked and the order is not.
  const auto hear = [&](const auto&) { heard.push_back("file"); };
  QVConfig::GetBinaryAsStringAsync("level", hear);
  QVConfig::GetBinaryAsJsonAsync("level", hear);
  QVConfig::GetAssetBundleAsync("view", hear);
  view.GetAssetBundleAsync(hear);
  level.StartDownloadBinary(hear);
  phone.Wait(1);
  EXPECT_EQ(heard, std::vector<std::string>(5, "file"));
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(LiveConfig, TheShippedFileStandsInForADamagedOneUntilThatHasComeAgain) {
  ShippedFiles shipped;
  phone.setup.config = ConfigOf(Json::Object({{"level", shipped.Add("1.json", "level/1", "shipped")}}), 1);
  const auto start = [&] {
    phone.Open();
    shipped.Install(*phone.settings, phone.GetWorld());
    phone.Start();
  };
  Publish(2, Json::Object({{"level", ConfigBinary("1.json", "level/2")}}), {{.location = "level/2", .bytes = "live"}});
  start();
  AwaitDownload();
  QVConfig::ApplyLocalUpdates(false);
  EXPECT_EQ(QVConfig::GetBinarySync("level"), "live");
  phone.Quit();
  // Damages the stored copy of "level/2", whose file name has a dash for the slash: "liv" is three
  // bytes where "live" has four.
  WriteFile(phone.device.persistentData / "fileStorage/level-2", "liv");
  server.GoDown();
  start();
  // The second round shows that the fallback holds for repeated reads, not just for the first
  // after the start.
  for (int time = 0; time < 2; ++time) {
    EXPECT_EQ(QVConfig::GetBinarySync("level"), "shipped");
    QVConfig::GetBinaryAsync("level", [this](const std::string& bytes) { heard.push_back(bytes); });
    ASSERT_TRUE(phone.Until([&] { return !heard.empty(); }, 2)) << "nobody waits for the next try";
    // The exchange empties the list, or the wait in the next round would end at once on the old
    // entry.
    EXPECT_EQ(std::exchange(heard, {}), std::vector<std::string>{"shipped"});
  }
  server.ComeBack();
  // With the server back, the phone fetches the file again by itself, and the live content
  // replaces the shipped one.
  EXPECT_TRUE(phone.Until([] { return QVConfig::GetBinarySync("level") == "live"; }, 40));
}

TEST_F(LiveConfig, IdsNameItemsAndPackages) {
  const std::string app = "7c1f4d52-9b3e-4a68-8d27-5e0a6c91b3f4", crystal = "bb36a225-dda1-420b-95a5-533d607ac43b",
                    small = "11a9a637-5b0c-40e8-94d4-a1ca1fb30bd3";
  Json plain;
  plain["item"]["nit"] = "ItemID#" + app + ':' + crystal;
  plain["package"]["npk"] = "PackageID#" + app + ':' + small;
  // A well-formed package id that carries the crystal's guid, which no package in the store has.
  plain["unknown"]["npk"] = "PackageID#" + app + ':' + crystal;
  plain["flow"]["nfl"] = "FlowID#1:77";
  plain["group"]["number"] = 4;
  phone.setup.config = ConfigOf(plain);
  phone.Start();
  EXPECT_EQ(QVConfig::GetItem("item")->Name, "Crystal");
  EXPECT_EQ(QVConfig::GetPackage("package").Name, "SmallCrystals");
  EXPECT_EQ(QVConfig::GetVariable("item")->As<QVItemId>()->Value.Text(), crystal);
  // The path exists but holds a package id, and an item read does not accept that kind.
  EXPECT_EQ(QVConfig::TryGetItem("package"), nullptr);
  EXPECT_FALSE(QVConfig::TryGetPackage("unknown"));
  EXPECT_THROW(QVConfig::GetPackage("unknown"), QVNotFoundValueException);
  // The id 77 can be read, but no flow has it.
  EXPECT_EQ(QVConfig::TryGetFlow("flow"), nullptr);

  // Through this interface values come in fewer kinds: an item id becomes its guid as text, flow
  // ids and ints both become 64-bit integers, and a group has no value.
  const IVariablesStorage& forFlows = phone.Use().Get<ConfigController>();
  EXPECT_EQ(forFlows.TryGetVariable("item"), GenericVariable{StringVariable(crystal)});
  EXPECT_EQ(forFlows.TryGetVariable("flow"), GenericVariable{Int64Variable(77)});
  EXPECT_EQ(forFlows.TryGetVariable("group.number"), GenericVariable{Int64Variable(4)});
  EXPECT_EQ(forFlows.TryGetVariable("group"), std::nullopt);
}

}  // namespace
}  // namespace lumora
