#pragma once
#include <gmock/gmock.h>

#include "backend/rpc/transport_exception.h"
#include "base/text.h"
#include "sdk/content/files/file_downloader.h"
#include "sdk/content/files/file_exceptions.h"
#include "sdk/content/files/file_storage_controller.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/testing_online.h"

namespace lumora {

// For tests: a device whose SDK has nothing but its downloader and its file store, and their server.
class FilesTest : public OnlineTest {
 protected:
  using Texts = std::vector<std::string>;

  void Boot() {
    phone.Open();
    Sdk().LoadSettings();
    beforeBuilding();
    options.storageAddress = server.Endpoint("datastorage");
    Sdk().Build<FileStorageController>(Sdk().Build<FileDownloader>(options));
    Sdk().isInitialized = true;
    Sdk().OnInit.Fire();
  }
  SdkRuntime& Sdk() { return phone.Use(); }
  FileStorageController& Files() { return Sdk().Get<FileStorageController>(); }

  // Callbacks that write into `heard`.
  auto Bytes() {
    return [this](const std::string& bytes) { heard.push_back(bytes); };
  }
  OnFail Failure() {
    return [this](std::exception_ptr error) { heard.push_back("failed: " + backend::MessageOf(failure = error)); };
  }

  std::filesystem::path OnDisk(const std::string& path) const { return phone.device.persistentData / path; }
  Texts NamesIn(const std::string& folder) const {
    Texts names;
    for (const auto& entry : BundlePersistenceManager::Entries(OnDisk(folder))) names.push_back(entry.filename());
    return names;
  }
  // As a worn-out disk does: one bit is another, and the length stays.
  void SpoilOneBit(const std::string& path) const {
    std::string bytes = ReadFile(OnDisk(path)).value();
    ASSERT_FALSE(bytes.empty());
    bytes[bytes.size() / 2] ^= 1;
    ASSERT_TRUE(WriteFile(OnDisk(path), bytes));
  }
  // What the server was asked for since the last time: "config/promoted.json", "map/1 bytes=5-".
  Texts Requests() {
    Texts paths;
    for (const auto& call : server.Calls())
      paths.push_back(Replace(call.name, "datastorage/", "") + (call.body.empty() ? "" : ' ' + call.body));
    server.ForgetCalls();
    return paths;
  }

  const ContentStore& store = server.Store();
  FileDownloader::Options options{.appId = "app", .gameVersion = "1.4", .sdkVersion = SdkVersionText};
  std::function<void()> beforeBuilding = [] {};
  Texts heard;
  std::exception_ptr failure;  // the last one
};

}  // namespace lumora
