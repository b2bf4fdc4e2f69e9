#include "backend/api/pelagon2_liveops.h"
#include "base/log_recorder.h"
#include "base/test_disk.h"
#include "base/thread_pool.h"
#include "base/zip.h"
#include "sdk/content/bundles/bundle_files_operator.h"
#include "sdk/content/bundles/bundles_downloader_controller.h"
#include "sdk/content/bundles/config_downloader_controller.h"
#include "sdk/content/bundles/config_files_operator.h"
#include "sdk/content/bundles/periodic_bundles_loader.h"
#include "sdk/content/config/speed_config.h"
#include "sdk/content/files/binaries_config_operator.h"
#include "sdk/content/files/qv_files.h"
#include "sdk/content/files/testing.h"
#include "sdk/core/util/file_utils.h"

namespace lumora {
namespace {

using backend::pelagon2::liveops::FlowPromoted, backend::pelagon2::liveops::FlowsRemote;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::UnorderedElementsAre;
using Ids = std::vector<int64_t>;

// A list whose documents tell nothing but their id and version.
struct Bundles : FilesTest {
  using Downloader = BundlesDownloaderController<FlowsRemote, FlowPromoted>;
  using Operator = BundleListFilesOperator<Json>;

  static ContentStore::File FileAt(const std::string& location) { return {location, "bytes of " + location}; }
  static std::string Document(int id, int version) { return Json::Object({{"id", id}, {"version", version}}).Write(); }
  void Publish(int id, int version, std::vector<ContentStore::File> files = {}) {
    store.PutBundle(ContentStore::Flows, id, version, {Document(id, version), std::move(files)});
    std::erase_if(listed, [&](const FlowPromoted& flow) { return flow.Id == id; });
    listed.emplace_back().Id = id;
    listed.back().Version = version;
    listed.back().Name = "flow";
    Promote();
  }
  void Promote() { store.Put("flows/promoted.json", backend::ToJson(FlowsRemote{.Flows = listed})); }

  // Answers with the bundles in force, as "7.1".
  Texts Start() {
    Boot();
    Sdk().Build<ConfigDownloaderController>(Files(), [] { return 1; });
    Sdk().Build<Downloader>(Files(), FileSource::Flow, &FlowsRemote::Flows);
    return Named(Folders().ApplyPreparingAndLoadCurrentBundles(List().GetAndClearPreparingIds()));
  }
  Texts Apply() { return Named(Folders().TryToLoadPreparingBundles(List().GetAndClearPreparingIds())); }
  // Answers with the end of the pass, if it comes within so much time.
  std::optional<bool> Download(double seconds = 0) {
    end.reset();
    List().StartDownload({}, std::identity(), [this](bool isComplete) { end = isComplete; });
    phone.Wait(seconds);
    return end;
  }
  void Install(int id, int version, std::vector<ContentStore::File> files) {
    Publish(id, version, std::move(files));
    Start();
    ASSERT_EQ(Download(), true);
    ASSERT_EQ(Apply().size(), 1);
    Requests();
  }

  Downloader& List() { return Sdk().Get<Downloader>(); }
  Operator Folders() {
    return {Sdk(), Files(), FileSource::Flow, Json::Parse, [](const Json& document) {
              return Operator::Identity{document.At("id").Int(), uint32_t(document.At("version").Int())};
            }};
  }
  static Texts Named(const Operator::Loaded& loaded) {
    Texts names;
    for (const Json& one : loaded.documents) names.push_back(one.At("id").Write() + '.' + one.At("version").Write());
    return names;
  }

  std::vector<FlowPromoted> listed;
  std::optional<bool> end;
};

TEST_F(Bundles, OneIsDownloadedWaitsOverARestartAndReplacesItsFormerVersion) {
  Install(7, 1, {FileAt("old/1"), FileAt("both/1")});
  Publish(7, 2, {FileAt("both/1"), {"packed/1", "plain", false, true}, {"late/1", "late", true}});
  EXPECT_EQ(Download(), true);
  EXPECT_THAT(Requests(), ElementsAre("flows/promoted.json", "flows/7/2/manifest.json.zip", "flows/7/2/config.json.zip",
                                      "flows/7/2/packed/1.zip"));
  EXPECT_THAT(NamesIn("fileStorage"), ElementsAre("both-1", "old-1"));
  EXPECT_EQ(Download(), true);
  EXPECT_THAT(Requests(), ElementsAre("flows/promoted.json"));

  for (int start = 0; start < 2; ++start) {
    EXPECT_THAT(Start(), ElementsAre("7.2"));
    EXPECT_THAT(NamesIn("fileStorage"), ElementsAre("both-1", "packed-1"));
    EXPECT_THAT(NamesIn("bundleFiles/current/flows/7"), ElementsAre("config.json", "manifest.json"));
    EXPECT_EQ(Files().GetBinaryFileSync("packed/1"), "plain");
    EXPECT_TRUE(Files().IsFileInfoExist("late/1"));
  }
  Folders().RemoveCurrentBundle(7);
  EXPECT_THAT(NamesIn("fileStorage"), IsEmpty());
  EXPECT_THAT(Start(), IsEmpty());
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Bundles, WhateverHasComeIsSyncedBeforeThePowerIsCut) {
  std::mutex mutex;
  std::set<std::filesystem::path> synced;
  const BeforeSync listening([&](int file) {
    const std::lock_guard lock(mutex);
    synced.insert(std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file)));
    return 0;
  });
  const auto unsyncedIn = [&](const std::string& folder) {
    ThreadPool::Settle();
    Texts names = NamesIn(folder);
    std::erase_if(names, [&](const std::string& name) { return synced.contains(OnDisk(folder) / name); });
    return names;
  };
  Publish(7, 1, {FileAt("map/1"), {"late/1", "late", true}});
  Start();
  Download();
  EXPECT_THAT(NamesIn("bundleFiles/preparing/flows/7"), ElementsAre("config.json", "manifest.json", "map-1"));
  EXPECT_THAT(unsyncedIn("bundleFiles/preparing/flows/7"), IsEmpty());
  Apply();
  Files().GetBinaryFileAsync("late/1", Bytes(), Failure());
  phone.Wait();
  EXPECT_THAT(heard, ElementsAre("late"));
  EXPECT_THAT(unsyncedIn("fileStorage"), ElementsAre("map-1")) << "it was synced under its first name";
}

TEST_F(Bundles, OfAnEarlierRunOnlyTheFilesAreKeptWhoseHashFits) {
  Publish(7, 1, {FileAt("whole/1"), FileAt("cut/1"), FileAt("stale/1")});
  Start();
  server.FailNext("stale/1", Fault::Status(404));
  EXPECT_EQ(Download(), false);
  for (const int version : {1, 2}) {
    WriteFile(OnDisk("bundleFiles/preparing/flows/7/cut-1"), "byt");
    if (version == 2) Publish(7, 2, {FileAt("whole/1"), FileAt("cut/1")});
    Requests();
    EXPECT_EQ(Download(), true);
    EXPECT_THAT(Requests(), testing::AllOf(testing::Contains(HasSubstr("cut/1")),
                                           testing::Not(testing::Contains(HasSubstr("whole/1")))));
  }
  EXPECT_THAT(Apply(), ElementsAre("7.2"));
  EXPECT_EQ(Files().GetBinaryFileSync("cut/1"), "bytes of cut/1");
  EXPECT_THAT(NamesIn("bundleFiles/current/flows/7"), ElementsAre("config.json", "manifest.json"));
}

TEST_F(Bundles, AStoredFileThatHasVanishedComesAgainWithTheNextVersionOrWhenItIsRead) {
  Install(7, 1, {FileAt("map/1")});
  RemoveFile(OnDisk("fileStorage/map-1"));
  Publish(7, 2, {FileAt("map/1")});
  Download();
  EXPECT_THAT(Apply(), ElementsAre("7.2"));
  EXPECT_EQ(Files().GetBinaryFileSync("map/1"), "bytes of map/1");

  RemoveFile(OnDisk("fileStorage/map-1"));
  EXPECT_THAT(Start(), ElementsAre("7.2"));
  Files().GetBinaryFileAsync("map/1", Bytes(), Failure());
  phone.Wait();
  EXPECT_THAT(heard, ElementsAre("bytes of map/1"));
}

// It is not downloaded twice, and the one that has brought it may go first.
TEST_F(Bundles, AFileStaysWhileOneThatWaitsOrIsOnItsWayNeedsIt) {
  bool isFull = false;
  phone.setup.aroundWrite = [&](auto&, auto& write) { return !isFull && write(); };
  const std::pair<const char*, std::function<void()>> waysToGo[] = {
      {"with its bundle", [&] { Folders().RemoveCurrentBundle(7); }},
      {"on a full disk", [&] { isFull = true, Folders().RemoveCurrentBundle(7); }},
      {"by itself", [&] { Files().DeleteFile("map/1"); }},
      {"with all records", [&] { phone.Kill(), WriteFile(OnDisk("files.qv"), "?"), Start(); }}};
  for (const bool isOnItsWay : {false, true}) {
    for (const auto& [way, go] : waysToGo) {
      SCOPED_TRACE(way);
      phone.Reinstall();
      listed.clear();
      Install(7, 1, {FileAt("map/1")});
      listed.clear();
      Publish(9, 1, {FileAt("map/1"), FileAt("own/1")});
      if (isOnItsWay) server.FailNext("own/1", Fault::Status(500));
      Download();
      go();
      phone.Kill();
      isFull = false;
      Texts inForce = Start();
      if (isOnItsWay) Download(), inForce = Apply();
      EXPECT_THAT(inForce, testing::Contains("9.1"));
      EXPECT_EQ(Files().GetBinaryFileSync("map/1"), "bytes of map/1");
      EXPECT_THAT(Requests(), testing::Not(testing::Contains(HasSubstr("map/1"))));
    }
  }
}

TEST_F(Bundles, WhatLeavesTheListNoLongerWaits) {
  Publish(5, 1);
  Publish(9, 1);
  Start();
  Download();
  WriteFile(OnDisk("bundleFiles/preparing/flows/tmp/note"), "");
  listed = {listed[0], listed[0]};
  Promote();
  Requests();
  EXPECT_EQ(Download(), true);
  EXPECT_THAT(Requests(), ElementsAre("flows/promoted.json"));
  EXPECT_THAT(List().PreparingIds(), ElementsAre(5));
  EXPECT_THAT(NamesIn("bundleFiles/preparing/flows"), ElementsAre("5", "tmp"));
}

TEST_F(Bundles, OneThatTheConditionRefusesGoesOnWaiting) {
  Publish(5, 1);
  Publish(9, 1);
  Start();
  Download();
  const auto loaded =
      Folders().TryToLoadPreparingBundles({5, 9, 11}, [](auto& one) { return one.At("id").Int() == 9; });
  EXPECT_EQ(std::pair(loaded.applied, loaded.refused), std::pair(Ids{9}, Ids{5}));
  EXPECT_THAT(Apply(), ElementsAre("5.1"));
}

TEST_F(Bundles, OneGoesOnWaitingWhileItsNextVersionCannotBeHad) {
  Publish(5, 1);
  Start();
  Download();
  Publish(5, 2);
  server.FailNext("manifest.json.zip", Fault::Status(404));
  EXPECT_EQ(Download(), false);
  EXPECT_THAT(Start(), ElementsAre("5.1"));
}

TEST_F(Bundles, ListsAndFilesAreTriedAgainOnTheirSchedules) {
  const std::tuple<const char*, int, std::vector<double>, bool> cases[] = {{"promoted.json", 500, {15, 30}, false},
                                                                           {"promoted.json", 404, {}, true},
                                                                           {"map/1", 500, {15, 30, 45}, false},
                                                                           {"map/1", 404, {}, false}};
  Publish(7, 1, {FileAt("map/1")});
  Start();
  for (const auto& [file, status, waits, result] : cases) {
    SCOPED_TRACE(file + std::to_string(status));
    server.Heal();
    server.ForgetCalls();
    server.FailNext(file, Fault::Status(status), LocalBackend::Always);
    Download();
    for (size_t attempts = 1; const double seconds : waits) {
      List().StartDownload({}, std::identity(), [](bool) { FAIL() << "Two passes at once"; });
      phone.Wait(seconds - 0.5);
      EXPECT_EQ(server.Calls(file).size(), attempts);
      phone.Until([&] { return server.Calls(file).size() > attempts; }, 1);
      EXPECT_EQ(server.Calls(file).size(), ++attempts);
    }
    EXPECT_EQ(end, result);
  }
}

// Else nothing more would come until the next start.
TEST_F(Bundles, APassIsCompleteThoughTheLastOneHasFailedOrNothingIsListed) {
  Publish(7, 1, {FileAt("map/1")});
  Start();
  server.FailNext("map/1", Fault::Status(404));
  EXPECT_EQ(Download(), false);
  EXPECT_EQ(Download(), true);
  listed.clear();
  Promote();
  EXPECT_EQ(Download(), true);
  Publish(9, 1);
  EXPECT_EQ(Download(), true);
  EXPECT_THAT(Apply(), ElementsAre("9.1"));
}

TEST_F(Bundles, WithoutANetworkNoErrorIsLogged) {
  Start();
  server.GoDown();
  EXPECT_EQ(Download(50), false);
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Bundles, AHostileOneGivesOneErrorAndTakesOutOnlyItself) {
  const std::string manifest = "flows/7/2/manifest.json.zip";
  const auto zipped = [&](std::string text) { return [=, this] { store.Put(manifest, WriteZip({{"m", text}})); }; };
  const auto edited = [&](std::string from, std::string to) {
    return [=, this] { zipped(Replace(ZipUtils::Decompress(*store.Read(manifest)), from, to))(); };
  };
  const auto faulty = [&](Fault fault) { return [=, this] { server.FailNext("new/1", fault, LocalBackend::Always); }; };
  const auto document = [&](std::string text) {
    return [=, this] { store.PutBundle(ContentStore::Flows, 7, 2, {text}); };
  };
  const std::pair<std::function<void()>, const char*> cases[] = {
      {faulty(Fault::HalfBody().AfterActing()), "Connection was broken"},
      {faulty(Fault::Falsified()), "SHA for"},
      {faulty(Fault::Html()), "SHA for"},
      {edited(ContentStore::Sha256(Document(7, 2)), "00"), "SHA for \"config.json\""},
      {[&] { store.Put(manifest, store.Read(manifest)->substr(0, 100)); }, "no zip archive"},
      {[&] { store.Put(manifest, store.Read(manifest)->replace(60, 4, "oops")); }, "damaged"},
      {zipped(std::string(17 << 20, ' ')), "too large"},
      {zipped(std::string(100'000, '[')), "line 1"},
      {edited("createdAt", "madeAt"), "createdAt"},
      {edited("\"new/1\"", "\"..\""), "is not allowed"},
      {edited("\"new/1\"", "\"a/../../b\""), "is not allowed"},
      {edited("\"new/1\"", "\"./a\""), "is not allowed"},
      {edited("\"new/1\"", "\"\""), "is not allowed"},
      {edited("\"new/1\"", "\"a\\u0000b\""), "is not allowed"},
      {edited("config.json.zip", "../../5/1/config.json.zip"), "is not allowed"},
      {edited("\"new/1\"", "\"old-1\""), "is taken"},
      {edited("\"new/1\"", "\"config.json.enc\""), "is taken"},
      {document(std::string(100'000, '[')), "Loading config is failed. Parsing entity \"config.json\""},
      {document(Document(7, 2) + std::string(17 << 20, ' ')), "too large"},
      {document(Document(5, 2)), "Its id is 5"}};
  for (const auto& [spoil, message] : cases) {
    SCOPED_TRACE(message);
    phone.Reinstall();
    server.Heal();
    listed.clear();
    Install(7, 1, {FileAt("old/1")});
    Publish(5, 1);
    Publish(7, 2, {FileAt("old/1"), FileAt("new/1")});
    spoil();
    errors.clear();
    const size_t logged = quiet.Text().size();
    Download();
    ASSERT_TRUE(phone.Until([&] { return phone.Wait(10), end.has_value(); }));
    EXPECT_THAT(Start(), UnorderedElementsAre("5.1", "7.1"));
    EXPECT_THAT(NamesIn("fileStorage"), ElementsAre("old-1"));
    EXPECT_EQ(errors.size(), message == std::string("Connection was broken") ? 0 : 1) << "a tunnel is no error";
    EXPECT_THAT(quiet.Text().substr(logged), HasSubstr(message));
  }
}

TEST_F(Bundles, AListThatIsTooLargeIsNotRead) {
  Publish(7, 1);
  store.Put("flows/promoted.json", *store.Read("flows/promoted.json") + std::string(17 << 20, ' '));
  Start();
  EXPECT_EQ(Download(50), false);
  EXPECT_THAT(errors, ElementsAre(HasSubstr("larger than")));
}

TEST_F(Bundles, AFileThatCannotBeWrittenUsesUpItsRetries) {
  phone.setup.aroundWrite = [](auto& path, auto& write) { return path.filename() != "map-1" && write(); };
  Publish(7, 1, {FileAt("map/1")});
  Start();
  int told = 0;
  QVFiles::OnWriteBundleFileOnDiskFailed().On([&](std::exception_ptr) { ++told; }).Forever();
  EXPECT_EQ(Download(95), false);
  EXPECT_EQ(told, 4);
  EXPECT_THAT(List().PreparingIds(), IsEmpty());
}

TEST_F(Bundles, WhicheverStepOfApplyingTheDiskRefusesOneVersionIsWhole) {
  int stepsLeft = -1;
  phone.setup.aroundWrite = [&](auto&, auto& write) { return stepsLeft-- != 0 && write(); };
  phone.setup.moveFile = [&](auto& from, auto& to) { return stepsLeft-- != 0 && MoveFile(from, to); };
  int refusals = 0;
  for (int step = 0; step < 6; ++step) {
    SCOPED_TRACE(step);
    phone.Reinstall();
    stepsLeft = -1;
    Install(7, 1, {FileAt("old/1")});
    Publish(7, 2, {FileAt("new/1")});
    Download();
    stepsLeft = step;
    const bool isApplied = !Apply().empty();
    refusals += !isApplied;
    EXPECT_TRUE(Files().HasBytes(isApplied ? "new/1" : "old/1"));
    stepsLeft = -1;
    phone.Quit();
    EXPECT_THAT(Start(), ElementsAre(isApplied ? "7.2" : "7.1"));
    EXPECT_THAT(NamesIn("fileStorage"), ElementsAre(isApplied ? "new-1" : "old-1"));
    Download();
    EXPECT_THAT(Start(), ElementsAre("7.2"));
  }
  EXPECT_EQ(refusals, 4);  // the file, the records, and the two moves of folders
}

TEST_F(Bundles, ACurrentOneThatDoesNotLoadIsRemovedWithItsFiles) {
  Install(7, 1, {FileAt("map/1")});
  WriteFile(OnDisk("bundleFiles/current/flows/7/config.json"), Document(8, 1));
  WriteFile(OnDisk("bundleFiles/current/flows/07/config.json"), Document(7, 1));
  EXPECT_THAT(Start(), IsEmpty());
  EXPECT_THAT(NamesIn("bundleFiles/current/flows"), IsEmpty());
  EXPECT_THAT(NamesIn("fileStorage"), IsEmpty());
}

TEST_F(Bundles, AnEncryptedDocumentIsReadInPlaceOfThePlainOne) {
  Install(7, 1, {});
  const auto document = OnDisk("bundleFiles/current/flows/7/config.json");
  ASSERT_TRUE(BundlePersistenceManager(Sdk()).Save(document, Document(7, 1), phone.settings->General.AppIdString));
  EXPECT_THAT(ReadFile(document.string() + ".enc").value(), testing::Not(HasSubstr("version")));
  WriteFile(document, "the plain one");
  EXPECT_THAT(Start(), ElementsAre("7.1"));
}

TEST_F(Bundles, ThePeriodicLoaderAsksEachInTurnWhenItsIntervalHasPassed) {
  struct Kind : IBundlesDownloader {
    Kind(Texts& heard, std::string name) : heard(heard), name(name) {}
    void DownloadRemoteBundles() override { heard.push_back(name); }
    Texts& heard;
    std::string name;
  } first(heard, "first"), second(heard, "second");
  Boot();
  Sdk().Build<PeriodicBundlesLoader>(std::chrono::seconds(30), std::vector<IBundlesDownloader*>{&first, &second});
  phone.Wait(29);
  EXPECT_THAT(heard, IsEmpty());
  phone.Wait(29);
  EXPECT_THAT(heard, ElementsAre("first", "second"));

  heard.clear();
  phone.ShiftClock(-std::chrono::hours(3));  // the server's time has come, and the device's was ahead
  phone.Wait(29);
  EXPECT_THAT(heard, ElementsAre("first", "second"));
}

// The configuration's document is its version, here.
struct ConfigBundles : FilesTest {
  ConfigBundles() { phone.settings->Bundles.DefaultConfigVersion = 3; }
  static ConfigFilesOperator::Config OfVersion(uint32_t version) {
    const auto config = std::make_shared<SpeedConfig>();
    config->Version = version;
    return config;
  }
  uint32_t Start() {
    Boot();
    auto& downloader = Sdk().Build<ConfigDownloaderController>(Files(), [this] { return inForce; });
    const ConfigFilesOperator::Sources sources{
        [this](auto& text) { return ++reads, OfVersion(Json::Parse(text).Int()); },
        [this] { return OfVersion(phone.settings->Bundles.DefaultConfigVersion); }, [this](auto&) { return check(); }};
    folders.emplace(Sdk(), Files(), sources);
    inForce = folders->ApplyPreparingAndLoadCurrentOrDefault(downloader.IsConfigDownloaded()).config->Version;
    if (!folders->DoesOneWait()) downloader.ResetState();
    return inForce;
  }
  std::string Download(uint32_t version) {
    store.PutConfig(version, {std::to_string(version), {{"level/" + std::to_string(version), "level"}}});
    store.PromoteConfig(version);
    return Download();
  }
  std::string Download() {
    const auto tell = [this](bool isPrepared) { heard.push_back(isPrepared ? "prepared" : "nothing"); };
    Sdk().Get<ConfigDownloaderController>().DownloadRemote(tell, Failure());
    phone.Wait();
    return Join(std::exchange(heard, {}), ", ");
  }

  std::optional<ConfigFilesOperator> folders;
  std::function<bool()> check = [] { return true; };
  uint32_t inForce = 0;
  int reads = 0;
};

TEST_F(ConfigBundles, OnlyANewerOneReplacesWhatIsInForceAndANewerBuildReplacesThat) {
  phone.settings->Bundles.DelayedFiles = {{{FileSource::Config, 0, 3}, {{"hash", "late/1"}}}};
  EXPECT_EQ(Start(), 3);
  EXPECT_TRUE(Files().IsFileInfoExist("late/1"));
  EXPECT_EQ(Download(), "nothing");
  EXPECT_EQ(Download(3), "nothing");
  EXPECT_EQ(Download(4), "prepared");
  EXPECT_EQ(Start(), 4);
  EXPECT_FALSE(Files().IsFileInfoExist("late/1"));
  EXPECT_EQ(Start(), 4);
  EXPECT_EQ(Download(5), "prepared");

  phone.settings->Bundles.DefaultConfigVersion = 5;
  EXPECT_EQ(Start(), 5);
  for (const char* folder : {"fileStorage", "bundleFiles/current", "bundleFiles/preparing"})
    EXPECT_THAT(NamesIn(folder), IsEmpty());
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(ConfigBundles, OneThatIsOlderThanTheBuildIsToldOnce) {
  Start();
  const log::Recorder log;
  Download(3);
  EXPECT_EQ(log.Text(), "");
  Download(2);
  EXPECT_THAT(log.Text(), HasSubstr("(version 2) is older"));
  const std::string told = log.Text();
  Download();
  EXPECT_EQ(log.Text(), told);
}

TEST_F(ConfigBundles, ABrokenOneGivesWayToTheShippedOneUntilItHasComeAgain) {
  const std::string waiting = "bundleFiles/preparing/cfg/level-4", manifest = "bundleFiles/current/cfg/manifest.json";
  const auto write = [&](const std::string& path, const char* bytes) {
    return [=, this] { ASSERT_TRUE(exists(OnDisk(path)) && WriteFile(OnDisk(path), bytes)); };
  };
  const auto remove = [&](const std::string& path) {
    return [=, this] { ASSERT_TRUE(exists(OnDisk(path)) && RemoveFile(OnDisk(path))); };
  };
  const auto otherVersion = [&] {
    const std::string text = ReadFile(OnDisk(manifest)).value();
    ASSERT_TRUE(text.ends_with("4}"));
    WriteFile(OnDisk(manifest), text.substr(0, text.size() - 2) + "5}");
  };
  const std::tuple<const char*, bool, std::function<void()>> cases[] = {
      {"the records of its files damaged", true, write("files.qv", "?")},
      {"the manifest damaged", true, write(manifest, R"({"files": []})")},
      {"the manifest missing", true, remove(manifest)},
      {"the document cut", true, write("bundleFiles/current/cfg/config.json", "")},
      {"one bit of the document wrong", true, [&] { SpoilOneBit("bundleFiles/current/cfg/config.json"); }},
      {"one bit of the manifest wrong", true, otherVersion},
      {"one bit wrong while it waits", false, [&] { SpoilOneBit(waiting); }},
      {"cut while it waits", false, write(waiting, "lev")},
      {"missing while it waits", false, remove(waiting)}};
  for (const auto& [name, isInForce, damage] : cases) {
    SCOPED_TRACE(name);
    phone.Reinstall();
    Start();
    ASSERT_EQ(Download(4), "prepared");
    if (isInForce) {
      ASSERT_EQ(Start(), 4);
    }
    phone.Kill();
    damage();

    server.GoDown();
    for (int start = 0; start < 2; ++start) EXPECT_EQ(Start(), 3);
    server.ComeBack();
    bool isFull = true;
    phone.setup.aroundWrite = [&](auto&, auto& write) { return !isFull && write(); };
    EXPECT_EQ(Start(), 3);
    Download();
    EXPECT_EQ(Start(), 3);
    isFull = false;
    EXPECT_EQ(Download(), "prepared");
    EXPECT_EQ(Start(), 4);
    EXPECT_EQ(Files().GetBinaryFileSync("level/4"), "level");
    phone.setup.aroundWrite = JustWrite;
  }
}

// The others, and the configuration itself, stay what they are.
TEST_F(ConfigBundles, ADamagedFileComesAgainByItself) {
  const std::string file = "fileStorage/level-4";
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"one bit", [&] { SpoilOneBit(file); }},
      {"cut", [&] { WriteFile(OnDisk(file), "lev"); }},
      {"emptied", [&] { WriteFile(OnDisk(file), ""); }},
      {"missing", [&] { RemoveFile(OnDisk(file)); }},
      {"a folder", [&] { RemoveFile(OnDisk(file)), WriteFile(OnDisk(file + "/note"), ""); }},
      {"all files missing", [&] { remove_all(OnDisk("fileStorage")); }}};
  phone.settings->Bundles.Hashing.HashAlgorithm = AvaliableHashAlgorithm::SHA256;
  const auto start = [this] {
    EXPECT_EQ(Start(), 4);
    QVFiles::OnFileRestored().On([this](const std::string& location) { heard.push_back(location); }).Forever();
    return &Sdk().Build<BinariesConfigOperator>(Files());
  };
  for (const auto& [name, damage] : cases) {
    SCOPED_TRACE(name);
    phone.Reinstall();
    Start();
    ASSERT_EQ(Download(4), "prepared");
    ASSERT_EQ(Start(), 4);
    phone.Kill();
    damage();

    server.GoDown();
    for (int run = 0; run < 2; ++run) EXPECT_FALSE(start()->TryGetBinarySync("level/4"));
    phone.Kill();
    server.ComeBack();
    server.FailNext("level/4", Fault::Falsified());
    bool isFull = true;
    phone.setup.aroundWrite = [&](auto&, auto& write) { return !isFull && write(); };
    auto* binaries = start();
    EXPECT_FALSE(binaries->TryGetBinarySync("level/4"));
    phone.Wait(0.5);
    EXPECT_THAT(heard, IsEmpty());
    EXPECT_FALSE(binaries->TryGetBinarySync("level/4"));
    phone.Wait(2);
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre("level/4"));
    EXPECT_EQ(binaries->GetBinarySync("level/4"), "level");
    isFull = false;
    binaries = start();
    EXPECT_EQ(binaries->GetBinarySync("level/4"), "level");
    phone.setup.aroundWrite = JustWrite;
  }
}

TEST_F(ConfigBundles, ARefusedOneWaitsAndIsNotReadAgain) {
  Start();
  Download(4);
  check = [] { return false; };
  EXPECT_EQ(folders->ApplyFromPreparing(3), nullptr);
  check = []() -> bool { throw std::runtime_error("the game's mistake"); };
  EXPECT_EQ(folders->ApplyFromPreparing(3), nullptr);
  EXPECT_THAT(errors, ElementsAre(HasSubstr("ConfigAvailabilityCustomChecking has an error!")));
  check = [] { return true; };
  EXPECT_NE(folders->ApplyFromPreparing(3), nullptr);
  EXPECT_EQ(reads, 1);
  EXPECT_THAT(NamesIn("fileStorage"), ElementsAre("level-4"));
}

TEST_F(ConfigBundles, AnUnreadableListFailsAndWithDownloadsOffNothingHappens) {
  Start();
  for (const char* list : {"", "null", "{}", "<html>", R"({"version": -1})"}) {
    store.Put("config/promoted.json", list);
    EXPECT_THAT(Download(), HasSubstr("failed: ")) << list;
  }
  phone.settings->Bundles.LoadRemoteBundles = false;
  EXPECT_EQ(Download(4), "");
}

}  // namespace
}  // namespace lumora
