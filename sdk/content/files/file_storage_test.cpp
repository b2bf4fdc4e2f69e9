/*
 * Runs the file store on a simulated phone against a local content server and checks what callers
 * hear, what lies on the disk and what was requested. Boot builds the SDK anew on the same disk,
 * so a second Boot in a test stands for a restart. Bring registers files whose bytes arrive with a
 * bundle, Delay one that must be downloaded, and Ask requests a file and waits. Callbacks collect
 * in heard, while Requests empties the server's list, so each check sees only the calls since the
 * one before.
 */
#include "base/zip.h"
#include "engine/assets/assets.h"
#include "sdk/content/files/binaries_config_operator.h"
#include "sdk/content/files/qv_files.h"
#include "sdk/content/files/testing.h"
#include "sdk/core/util/file_utils.h"
#include "sdk/core/util/hashing.h"

namespace lumora {
namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

struct FileStore : FilesTest {
  // Both have id 7 and version 1 and differ only in their source, which is enough to make them
  // separate owners of a file.
  static constexpr ReferenceFile Flow{FileSource::Flow, 7, 1}, Event{FileSource::Event, 7, 1};

  static std::string BytesOf(const std::string& location) { return "bytes of " + location; }
  // Applies a bundle that has brought these files along.
  bool Bring(ReferenceFile bundle, const Texts& locations, std::vector<ReferencedFile> others = {}) {
    // The entries in others get no bytes here, so the store must already know them, accept them
    // without bytes, or refuse the whole bundle.
    std::vector<ReferencedFile> all;
    for (const std::string& location : locations) {
      WriteFile(OnDisk("source") / LocationToFileName(location), BytesOf(location));
      all.push_back({location, ContentStore::Sha256(BytesOf(location))});
      // The server gets the same bytes under the bundle's own folder, so that a file deleted or
      // damaged later can be fetched again.
      store.Put(BundleUrlFolder(bundle) + '/' + location, BytesOf(location));
    }
    all.insert(all.end(), others.begin(), others.end());
    return Files().SetReference(all, bundle, OnDisk("source"));
  }
  // The reference is always Flow, and SetReference replaces the whole list of a bundle. A second
  // Delay, or a Bring for Flow, would therefore drop the first file; tests that need both kinds
  // bring theirs with Event.
  void Delay(const std::string& location, const std::string& bytes) {
    store.Put("flows/7/1/" + location, bytes);
    ASSERT_TRUE(Files().SetReference({{location, ContentStore::Sha256(bytes), true}}, Flow));
  }
  void Ask(const std::string& location) {
    Files().GetBinaryFileAsync(location, Bytes(), Failure());
    phone.Wait();
  }
  // Call this after Boot, because the event belongs to the running SDK and not to the fixture.
  void HearOfRemovals() {
    QVFiles::OnFileRemoved().On([this](auto& file) { heard.push_back("removed " + file.Location); }).Forever();
  }
};

TEST_F(FileStore, AFileStaysForAsLongAsABundleNamesIt) {
  Boot();
  HearOfRemovals();
  // The two JSON names have no bytes in the source folder, yet the bundle is accepted and neither
  // appears in the storage later.
  ASSERT_TRUE(Bring(Flow, {"old/1", "both/1", "shared/1"}, {{"config.json"}, {"manifest.json"}}));
  ASSERT_TRUE(Bring(Event, {}, {{"shared/1"}}));
  // Registered files are moved rather than copied, so the source folder ends up empty.
  EXPECT_THAT(NamesIn("source"), IsEmpty());
  // Version 2 replaces version 1 of the same flow: old/1 loses its last owner, both/1 is named
  // again, and shared/1 is still held by Event.
  ASSERT_TRUE(Bring({FileSource::Flow, 7, 2}, {"new/1"}, {{"both/1"}}));
  EXPECT_THAT(heard, ElementsAre("removed old/1"));

  Boot();  // without a frame in which to save
  EXPECT_THAT(NamesIn("fileStorage"), ElementsAre("both-1", "new-1", "shared-1"));
  EXPECT_EQ(Files().GetBinaryFileSync("both/1"), BytesOf("both/1"));
  Files().DeleteFile("both/1");
  Ask("both/1");
  // The address follows version 2, which named the file last, although Bring has put these bytes
  // only under version 1.
  EXPECT_THAT(Requests(), ElementsAre("flows/7/2/both/1"));
  // Flow says version 1 but removes the claim of version 2 as well, since versions are not told
  // apart. Only the file of Event is left.
  Files().RemoveReference(Flow);
  EXPECT_THAT(NamesIn("fileStorage"), ElementsAre("shared-1"));
}

TEST_F(FileStore, BundlesOfAllKindsThatWaitForAFileTakeItAlong) {
  const auto fileAt = [](const std::string& location) { return ContentStore::File{location, BytesOf(location)}; };
  store.PutBundle(ContentStore::Flows, 8, 1, {"{}", {fileAt("sound/1"), fileAt("spoilt/1")}});
  // The server keeps the manifest zipped, while a waiting bundle has it unpacked in its folder.
  const std::string manifest = ZipUtils::Decompress(*store.Read("flows/8/1/manifest.json.zip"));
  Boot();
  ASSERT_TRUE(Bring(Flow, {"sound/1", "spoilt/1"}));
  // The length stays right, so only comparing the content can show that this copy must not be
  // handed on.
  SpoilOneBit("fileStorage/spoilt-1");

  const std::string kinds[] = {"cfg", "events/8", "experiments/8", "flows/8"};
  for (const std::string& kind : kinds) WriteFile(OnDisk("bundleFiles/preparing/" + kind + "/manifest.json"), manifest);
  // This takes the last reference from both files. Before they go, each waiting folder must
  // receive the sound one; the spoilt one is left out and has to be downloaded by whoever needs
  // it.
  Files().RemoveReference(Flow);
  EXPECT_THAT(NamesIn("fileStorage"), IsEmpty());
  for (const std::string& kind : kinds)
    EXPECT_THAT(NamesIn("bundleFiles/preparing/" + kind), ElementsAre("manifest.json", "sound-1"));
}

TEST_F(FileStore, ABundleThatCannotBeRegisteredChangesNothing) {
  Boot();
  ASSERT_TRUE(Bring(Flow, {"old/1"}));
  ASSERT_TRUE(Bring(Event, {"a/b"}));
  // Three ways to fail: a file that is neither in the source nor known, a location whose file name
  // a-b is already taken by a/b, and a name that would lead out of the storage folder.
  for (const ReferencedFile& spoiler : {ReferencedFile{"missing/1"}, {"a-b", "", true}, {"..", "", true}}) {
    errors.clear();
    EXPECT_FALSE(Bring({FileSource::Flow, 7, 2}, {"new/1"}, {spoiler}));
    EXPECT_EQ(errors.size(), 1);
    EXPECT_THAT(NamesIn("fileStorage"), ElementsAre("a-b", "old-1"));
    // The good file of the refused bundle is in the source folder again, so the bundle can be
    // tried once more.
    EXPECT_THAT(NamesIn("source"), ElementsAre("new-1"));
  }
}

TEST_F(FileStore, ADelayedFileComesOnceForAllWhoAsk) {
  Boot();
  // The space and the # must survive both the file name and the request's address.
  Delay("night sky #1/1", "stars");
  // Taken before the download starts, this one object must later show progress, the final sizes
  // and the path.
  const QVBinaryStatus status = Files().GetFileAvailability("night sky #1/1").value();
  EXPECT_THROW(Files().GetBinaryFileSync("night sky #1/1"), FileNotReadyException);
  Files().StartDownloading("night sky #1/1", Bytes(), Failure());
  EXPECT_EQ(status.Status(), DownloadStatus::DownloadInProgress);
  Ask("night sky #1/1");
  EXPECT_THAT(heard, ElementsAre("stars", "stars"));
  // Two callers joined one transfer, and the failed synchronous read started none.
  EXPECT_EQ(Requests().size(), 1);
  EXPECT_EQ(std::tuple(status.Status(), status.ReadyBytes(), status.TotalBytes()),
            std::tuple(DownloadStatus::Ready, 5, 5));
  EXPECT_EQ(ReadFile(status.LocationOnDisk()), "stars");
}

TEST_F(FileStore, AFailedDownloadIsToldOnceAndGoesOnWithoutEndAlsoAfterARestart) {
  Boot();
  Delay("sky/1", "starlight!");
  // The first answer breaks off after 5 of the 10 bytes, and every later one is a 404 until Heal.
  server.FailNext("sky/1", Fault::HalfBody().AfterActing());
  server.FailNext("sky/1", Fault::Status(404), LocalBackend::Always);
  Files().GetBinaryFileAsync("sky/1", {}, Failure());
  // Each step contains exactly one attempt: the first at once, the others after pauses that grow
  // and then stay at about half a minute.
  for (const double seconds : {0.5, 1.0, 5.0, 30.0, 30.0}) {
    phone.Wait(seconds);
    EXPECT_EQ(Requests().size(), 1) << seconds;
  }
  // Only the first failure is told; the 404s that follow reach nobody.
  EXPECT_THAT(heard, ElementsAre(HasSubstr("Connection was broken")));
  // A new request cuts the pause short and causes an attempt of its own, even with empty
  // callbacks.
  Files().StartDownloading("sky/1", {}, {});
  phone.Wait();
  EXPECT_EQ(Requests().size(), 1);

  server.Heal();
  Boot();
  phone.Wait();
  // Nobody asks after the restart: the store remembers unfinished downloads. The 404s have left
  // the partial file alone, so it goes on from byte 5.
  EXPECT_THAT(Requests(), ElementsAre("flows/7/1/sky/1 bytes=5-"));
  EXPECT_EQ(Files().GetBinaryFileSync("sky/1"), "starlight!");
}

TEST_F(FileStore, ThoseWhoWaitForADeletedFileHearOfTheFailure) {
  Boot();
  Delay("sky/1", "stars");
  Files().GetBinaryFileAsync("sky/1", Bytes(), Failure());
  Files().GetBinaryFileAsync("sky/1", {}, Failure());
  EXPECT_TRUE(Files().DeleteFile("sky/1"));
  phone.Wait(2);
  // Both callers get the failure, also the one without a success callback, and the pause shows
  // that no retry brings the file back.
  EXPECT_EQ(heard, Texts(2, R"(failed: File "sky/1" is not ready. Status: "NotDownloaded".)"));
  EXPECT_THAT(NamesIn("fileStorage"), IsEmpty());

  heard.clear();
  // The transfer given up here must not disturb the one that Ask starts for the same location.
  Files().GetBinaryFileAsync("sky/1", {}, {});
  Files().DeleteFile("sky/1");
  Ask("sky/1");
  EXPECT_THAT(heard, ElementsAre("stars"));
  EXPECT_EQ(Files().GetBinaryFileSync("sky/1"), "stars");
}

TEST_F(FileStore, AFileOnItsWayMayComeWithAnotherBundle) {
  Boot();
  Delay("sky/1", BytesOf("sky/1"));
  // With a silent server the bytes can come only from the bundle, and they must still reach the
  // caller who waits for the download.
  server.SetSilent(true);
  Files().GetBinaryFileAsync("sky/1", Bytes(), Failure());
  ASSERT_TRUE(Bring(Event, {"sky/1"}));
  phone.Wait();
  EXPECT_THAT(heard, ElementsAre(BytesOf("sky/1")));
}

TEST_F(FileStore, ADamagedFileIsRefusedAtOnceOrFetchedAgain) {
  // An easily predicted algorithm of the game's own; it has to be set in beforeBuilding because
  // the SDK refuses it once initialised.
  struct Reversed : QVBaseHashAlgorithm {
    std::string ComputeHash(std::string_view bytes, const std::string&) override {
      return {bytes.rbegin(), bytes.rend()};
    }
  };
  phone.settings->Bundles.Hashing.HashAlgorithm = AvaliableHashAlgorithm::Custom;
  beforeBuilding = [] { QVFiles::SetCustomLocalFilesHashAlgorithm(std::make_shared<Reversed>()); };
  Boot();
  ASSERT_TRUE(Bring(Flow, {"map/1"}));
  // The first text has the wrong length, the second has the right 14 characters and fails only by
  // its hash, and the third case removes the file.
  const std::pair<const char*, const char*> cases[] = {
      {"bytes", "is corrupted"}, {"BYTES OF MAP/1", "is corrupted"}, {nullptr, "is not found on disk"}};
  for (const auto& [bytes, message] : cases) {
    bytes ? WriteFile(OnDisk("fileStorage/map-1"), bytes) : RemoveFile(OnDisk("fileStorage/map-1"));
    EXPECT_THAT([&] { Files().GetBinaryFileSync("map/1"); },
                testing::ThrowsMessage<FileStorageException>(HasSubstr(message)));
    // Fetching a sound copy also restores the starting point for the next case.
    Ask("map/1");
  }
  EXPECT_EQ(heard, Texts(3, BytesOf("map/1")));
  EXPECT_THAT(errors, IsEmpty());
  QVFiles::SetCustomLocalFilesHashAlgorithm(nullptr);
  // The call came after initialisation and was ignored, so the earlier algorithm is still set.
  EXPECT_NE(QVFiles::CustomLocalFilesHashAlgorithm(), nullptr);
}

TEST_F(FileStore, WhatCameBeforeTheGameHashedIsNotFetchedAgainUnlessItIsDamaged) {
  const std::string icons = WriteZip({{"readme.txt", "icons"}});
  Boot();
  Delay("icons/1", icons);
  Ask("icons/1");
  // The file is already stored when hashing is switched on, and the setting takes effect with the
  // next Boot.
  phone.settings->Bundles.Hashing.HashAlgorithm = AvaliableHashAlgorithm::SHA256;
  const auto open = [&] {
    Boot();
    // Discards the calls made so far, so that only those caused by this opening are counted.
    Requests();
    Files().GetAssetBundleFileAsync(
        "icons/1", [&](auto bundle) { heard.push_back(bundle->Names().at(0)); }, Failure());
    phone.Wait();
  };
  open();
  EXPECT_THAT(Requests(), IsEmpty());
  SpoilOneBit("fileStorage/icons-1");
  open();
  EXPECT_THAT(Requests(), ElementsAre("flows/7/1/icons/1"));
  EXPECT_THAT(heard, ElementsAre(icons, "readme", "readme"));
}

TEST_F(FileStore, ShippedFilesAreServedFromTheResourcesAndCopiedForAllButTheConfiguration) {
  // Each location is paired with the name of its package. No package called none is opened, which
  // makes lost/1 unreadable.
  phone.settings->Bundles.BundledFiles = {{"level/1", "all"}, {"icon/1", "all"}, {"lost/1", "none"}};
  beforeBuilding = [&] {
    const Json binaries = Json::Object({{"level/1", ToBase64("level")}, {"icon/1", ToBase64("icon")}});
    const Json package = Json::Object({{"class", "BinariesPackage"}, {"Binaries", binaries}});
    Assets& assets = phone.GetWorld().Use<Assets>();
    assets.classes.Add<BinariesPackage>();
    ASSERT_TRUE(assets.OpenResourceBytes(WriteZip({{"Binaries/all.json", package.Write()}})));
  };
  Boot();
  Files().StartDownloading("level/1", Bytes(), Failure());
  // There was no wait: a shipped file is answered within the call itself.
  EXPECT_THAT(heard, ElementsAre("level"));
  const QVBinaryStatus status = Files().GetFileAvailability("level/1").value();
  EXPECT_EQ(std::tuple(status.Status(), status.ReadyBytes(), status.LocationOnDisk()),
            std::tuple(DownloadStatus::Ready, 5, ""));

  // The configuration may refer to a shipped file without a copy on the disk, whereas the event's
  // icon/1 is copied.
  EXPECT_TRUE(Files().SetReference({{"level/1"}}, {FileSource::Config}));
  EXPECT_TRUE(Files().SetReference({{"icon/1"}}, Event));
  EXPECT_THAT(NamesIn("fileStorage"), ElementsAre("icon-1"));
  EXPECT_THROW(Files().GetBinaryFileSync("lost/1"), FileInfoNotFoundException);
  EXPECT_THAT(errors.at(0), HasSubstr("Cannot find binary package"));
}

TEST_F(FileStore, BinariesAreReadAsTextsDocumentsAndAssetBundles) {
  Boot();
  auto& binaries = Sdk().Build<BinariesConfigOperator>(Files());
  Delay("icons/1", WriteZip({{"readme.txt", "icons"}}));
  ASSERT_TRUE(Bring(Event, {"text/1"}));
  binaries.GetAssetBundleAsync(
      "icons/1", [&](auto bundle) { heard.push_back(bundle->Names().at(0)); }, Failure());
  phone.Wait();
  binaries.GetAssetBundleAsync("text/1", {}, Failure());
  binaries.GetBinaryAsJsonAsync(
      "text/1", [](const Json&) { FAIL(); }, Failure());
  binaries.GetBinaryAsStringAsync("unknown", Bytes(), Failure());
  // Only the first answer needed a wait. The plain text then fails as an asset bundle and as JSON,
  // and the unknown location has no record.
  EXPECT_THAT(heard, ElementsAre("readme", HasSubstr("is not asset bundle"), HasSubstr("line 1"),
                                 HasSubstr("Can't find file info")));
  EXPECT_EQ(binaries.TryGetBinaryAsStringSync("text/1"), BytesOf("text/1"));
  EXPECT_FALSE(binaries.TryGetBinaryAsJsonSync("text/1"));
  EXPECT_THROW(binaries.GetBinaryAvailability("unknown"), FileInfoNotFoundException);
}

TEST_F(FileStore, ADeletedFileComesAgainForWhoReadsItAtOnce) {
  Boot();
  auto& binaries = Sdk().Build<BinariesConfigOperator>(Files());
  Delay("sky/1", "stars");
  ASSERT_TRUE(Bring(Event, {"map/1", "other/1"}));
  for (const char* location : {"map/1", "other/1"}) EXPECT_TRUE(binaries.DeleteBinary(location));
  // A failed read of map/1 also starts its restoration. The delayed sky/1 is not fetched by this,
  // nor is other/1, which was deleted but never read.
  for (const char* location : {"map/1", "sky/1"}) EXPECT_FALSE(binaries.TryGetBinarySync(location)) << location;
  phone.Wait();
  EXPECT_EQ(binaries.TryGetBinarySync("map/1"), BytesOf("map/1"));
  EXPECT_THAT(Requests(), ElementsAre("gameevents/7/1/map/1")) << "a delayed file waits until it is asked for";
}

TEST_F(FileStore, WhatAnOlderLayoutHasLeftGoesAtTheStart) {
  Boot();
  ASSERT_TRUE(Bring(Event, {"map/1"}));
  WriteFile(OnDisk("bundles/old"), "");
  phone.Kill();
  phone.Start();
  // More goes than the old folder: the stored file and its record vanish together, so no record
  // promises a file that is gone.
  EXPECT_FALSE(exists(OnDisk("bundles")) || exists(OnDisk("fileStorage/map-1")) || Files().IsFileInfoExist("map/1"));
}

TEST_F(FileStore, ItsRecordsKeepTheirForm) {
  const std::string text =
      R"({"Files":{"a/1":{"Location":"a/1","LocalHash":"l","ServerHash":"s","TotalSize":9,"ReadySize":4,"Status":1,)"
      R"("References":[{"Source":3,"Id":7,"Version":2}]},"b":{"Location":"b","Status":0}},)"
      R"("FilesBeingDownloaded":["a/1"],"Version":0})";
  const JsonSerializer& serializer = PersistenceJsonSerializer;
  // The text must come back unchanged, since records on a disk outlive the running game. Empty
  // fields are left out, as in b, but Status is written even when it is 0, and reading fails
  // without it.
  EXPECT_EQ(serializer.Serialize(serializer.DeserializeText<FileStorageState>(text)), text);
  EXPECT_ANY_THROW(serializer.DeserializeText<FileStorageState>(Replace(text, R"(,"Status":0)", "")));
}

}  // namespace
}  // namespace lumora
