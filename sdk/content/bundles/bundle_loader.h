#pragma once
#include <filesystem>
#include <functional>
#include <set>
#include <string>

#include "sdk/content/bundles/speed_manifest.h"
#include "sdk/content/files/bundle_persistence_manager.h"
#include "sdk/core/runtime/deferred_call.h"
#include "sdk/core/runtime/safe_callback.h"

namespace lumora {

class FileStorageController;

// Brings one bundle into its preparing folder: the manifest, and then, one after another, the files that the device
// lacks. Each is tried again three times, after 15, 30 and 45 seconds. It must live until it has called back.
class BundleLoader {
 public:
  using Path = std::filesystem::path;
  struct Callbacks {
    std::function<void()> onSuccess;
    OnFail onFail;
    std::function<void()> onFilesDownloadingStarted;  // what waited in the folder is whole no more
  };

  BundleLoader(SdkRuntime& sdk, FileStorageController& files, ReferenceFile bundle, Path localFolder);
  void Start(Callbacks callbacks);

 private:
  // What a worker has made of a download.
  struct Arrival {
    std::string bytes;
    SpeedManifest manifest{};
    std::set<std::string> reusable{};  // the files in the folder that fit this manifest
    std::exception_ptr failure{};
  };
  static constexpr size_t TheManifest = -1;

  void Fetch();
  void Unpack(std::string bytes);
  void TakeManifest(Arrival& arrival);
  void Keep(const std::string& location, const std::string& bytes);
  void FetchNext();
  void Retry(std::exception_ptr failure);
  void End(std::exception_ptr failure);

  SdkRuntime& sdk;
  FileStorageController& files;
  const BundlePersistenceManager disk;
  const ReferenceFile bundle;
  const Path localFolder;
  DeferredCall retries;

  Callbacks callbacks;
  SpeedManifest manifest;
  size_t currentFileIndex = TheManifest;
  int retryAttempts = 0;
  bool isLoading = false;
};

}  // namespace lumora
