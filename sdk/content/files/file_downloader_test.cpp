#include "backend/rpc/raw_server.h"
#include "backend/rpc/server/web_server.h"
#include "sdk/content/files/qv_files.h"
#include "sdk/content/files/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre, testing::HasSubstr;

struct Downloads : FilesTest {
  void SetUp() override { store.Put("map", text); }
  void Fetch(bool intoFile) {
    heard.clear();
    Files().Downloader.Download({"map", ContentStore::Sha256(text), intoFile ? OnDisk("map") : ""}, Bytes(), Failure());
    phone.Wait();
  }
  // From another server than the backend.
  void FetchFrom(const std::string& address) {
    phone.Open();
    options.storageAddress = address;
    Sdk().Build<FileDownloader>(options).Download({"a/b"}, Bytes(), Failure());
    phone.Wait();
  }
  const std::string text = "0123456789";
};

TEST_F(Downloads, TheAddressNamesTheAppAndItsSpaceAndTheRequestTheVersions) {
  const auto echo = [](const backend::WebRequest& request) {
    return backend::WebAnswer{.body =
                                  request.path + ' ' + std::string(backend::FindHeader(request.headers, "User-Agent"))};
  };
  const backend::WebServer mirror({}, {.onRequest = echo});
  const std::string address = "http://127.0.0.1:" + std::to_string(mirror.Port()) + "/store//";
  FetchFrom(address);
  options.space = Guid::New();
  FetchFrom(address);
  EXPECT_THAT(heard, ElementsAre("/store/app/a/b App-1.4 SDK-2.3.0",
                                 "/store/app/spaces/" + options.space.Text() + "/a/b App-1.4 SDK-2.3.0"));
}

TEST_F(Downloads, ThoseBeyondTheLimitWaitUntilAnotherHasCalledBack) {
  options.maxNumberOfSimultaneousDownloads = 2;
  Boot();
  server.FailNext("slow", Fault::NoAnswer());
  const auto slow = Files().Downloader.Download({"slow"}, Bytes(), Failure());
  const auto throwing = [](const std::string&) { throw std::runtime_error("the game's mistake"); };
  Files().Downloader.Download({"map"}, throwing, Failure());
  const auto last = [&](const std::string& bytes) {
    heard.push_back(bytes + " after " + std::to_string(errors.size()));
    Files().Downloader.Cancel(slow);
  };
  Files().Downloader.Download({"map"}, last, Failure());
  EXPECT_EQ(Sdk().activeDownloads, 2);
  phone.Wait();
  EXPECT_THAT(heard, ElementsAre("0123456789 after 1"));
  EXPECT_EQ(Sdk().activeDownloads, 0);
}

TEST_F(Downloads, EachFailureTellsWhatWentWrong) {
  const std::tuple<Fault, const char*, std::optional<int>> cases[] = {
      {Fault::Status(404), "\". Code: NotFound", 404},
      {Fault::Status(503), "Code: ServiceUnavailable", 503},
      {Fault::HalfBody().AfterActing(), "Connection was broken or interrupted (downloaded: 5, total: 10)", 200},
      {Fault::Falsified(), "\". But expected: \"84d89877", 200},
      {Fault::EmptyBody(), "SHA for", 200},
      {Fault::NoAnswer(), "app/map\" with error: \"", std::nullopt}};
  for (const auto& [fault, message, code] : cases) {
    if (fault.kind == Fault::Kind::NoAnswer) options.requestTimeout = 1;
    Boot();
    server.FailNext("map", fault);
    Fetch(false);
    ASSERT_THAT(heard, ElementsAre(HasSubstr(message)));
    EXPECT_EQ(FailureAs<DownloadErrorException>(failure)->Code, code);
  }
}

TEST_F(Downloads, OneThatGetsThroughHasWhatWaitsForTheConnectionTriedOnce) {
  Boot();
  int tries = 0;
  const Subscription waiting = Sdk().connection.ConnectionStateChanged.On([&](bool mayBeBack) { tries += mayBeBack; });
  for (int loss = 0; loss < 2; ++loss) {
    server.FailNext("map", Fault::HalfBody().AfterActing());
    Fetch(false);
    EXPECT_EQ(tries, 0) << "it was cut off";
    for (int i = 0; i < 2; ++i) Fetch(false);
    EXPECT_EQ(std::exchange(tries, 0), 1);
    EXPECT_FALSE(Sdk().connection.IsOnline()) << "no call was answered";
    Sdk().connection.SetOnline(true);
    EXPECT_EQ(std::exchange(tries, 0), 1);
    Sdk().connection.SetOnline(false);
  }
}

TEST_F(Downloads, WhatIsOnTheDiskIsUsedIfItIsTheBeginningOfTheFile) {
  Boot();
  const std::pair<const char*, Texts> cases[] = {{"", {"map"}},
                                                 {"0123", {"map bytes=4-"}},
                                                 {"0123456789", {"map bytes=10-"}},
                                                 {"9876543210", {"map bytes=10-", "map"}},
                                                 {"0123456789 and more", {"map bytes=19-", "map"}}};
  for (const auto& [onDisk, requests] : cases) {
    WriteFile(OnDisk("map"), onDisk);
    Fetch(true);
    EXPECT_THAT(heard, ElementsAre(text)) << onDisk;
    EXPECT_EQ(ReadFile(OnDisk("map")), text);
    EXPECT_EQ(Requests(), requests);
  }
  WriteFile(OnDisk("map"), "0123");
  server.FailNext("map", Fault::Body(text));  // a server that knows no ranges
  Fetch(true);
  EXPECT_EQ(ReadFile(OnDisk("map")), text);
}

TEST_F(Downloads, ABrokenOneLeavesItsBeginningAndAFalseOneNothing) {
  Boot();
  for (const Fault& fault : {Fault::HalfBody().AfterActing(), Fault::Status(500)}) {
    server.FailNext("map", fault);
    Fetch(true);
    EXPECT_EQ(ReadFile(OnDisk("map")), "01234");
  }
  server.FailNext("map", Fault::Falsified());
  Fetch(true);
  EXPECT_FALSE(exists(OnDisk("map")));
}

TEST_F(Downloads, AFullDiskIsToldToTheGameAndNothingIsWritten) {
  phone.setup.freeMegabytes = [](auto&) { return 0.25f; };
  store.Put("map", std::string(1 << 19, 'x'));
  Boot();
  int told = 0;
  QVFiles::OnWriteBundleFileOnDiskFailed().On([&](std::exception_ptr) { ++told; }).Forever();
  Fetch(false);
  EXPECT_THAT(heard, ElementsAre(HasSubstr("Disk is full. Need: 0.5 MB. Available: 0.25 MB.")));
  Fetch(true);
  EXPECT_THAT(heard, ElementsAre(HasSubstr("Disk is full. Need: 0.5 MB. Avaiable: 0.25 MB.")));
  EXPECT_EQ(told, 2);
  EXPECT_FALSE(exists(OnDisk("map")));
}

TEST_F(Downloads, AnAnswerOfNoLengthOrOfAnAbsurdOneIsRefused) {
  FetchFrom(backend::RawServer("HTTP/1.1 200 OK\r\nContent-Length: 4000000000000\r\n\r\nand so on").Address());
  FetchFrom(backend::RawServer("HTTP/1.1 200 OK\r\n\r\nand so on").Address());
  FetchFrom("");
  EXPECT_THAT(heard, ElementsAre(HasSubstr("is larger than"), HasSubstr("announces no length"), "failed: "));
  EXPECT_TRUE(FailureAs<DownloaderNotInitedException>(failure));
}

TEST_F(Downloads, StalledOnesHoldUpNeitherTheStartNorAFrameNorTheEnd) {
  phone.settings->General.HttpRequestTimeout = 100'000;
  server.SetSilent(true);
  phone.Open();
  phone.Use().Init(nullptr, {});
  for (int frame = 0; frame < 10; ++frame) phone.Step();
  EXPECT_TRUE(Sdk().isInitialized);
  EXPECT_EQ(Sdk().activeDownloads, 4);  // the lists
  phone.Quit();
}

TEST_F(Downloads, TheBackendServesNothingOutsideItsStore) {
  const TestFolder outside;
  WriteFile(outside.path / "secret", "secret");
  create_directory_symlink(outside.path, store.folder / "link");
  Boot();
  const std::string up = outside.path.filename() / "secret";
  for (const std::string& path :
       {"../" + up, "%2e%2e/" + up, "..%2f" + up, std::string("link/secret"), (outside.path / "secret").string()}) {
    heard.clear();
    Files().Downloader.Download({path}, Bytes(), Failure());
    phone.Wait();
    EXPECT_THAT(heard, ElementsAre(HasSubstr("failed: "))) << path;
  }
  EXPECT_EQ(store.Read("../" + up), std::nullopt);
}

}  // namespace
}  // namespace lumora
