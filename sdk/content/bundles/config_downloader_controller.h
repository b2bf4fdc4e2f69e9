#pragma once
#include <cstdint>
#include <functional>
#include <memory>

#include "sdk/core/persistence/controller_with_save.h"

namespace lumora {

class BundleLoader;
class FileStorageController;
class PromotedListLoader;

struct ConfigDownloaderState {
  bool Downloaded = false;
  uint32_t Version = 0;
  void Describe(Fields& fields) {
    fields("Downloaded", Downloaded);
    fields("Version", Version);
  }
};

// Downloads the promoted configuration, if it is newer than the one in force, and remembers that it waits.
class ConfigDownloaderController : public ControllerWithSaveRoutine<ConfigDownloaderState> {
 public:
  ConfigDownloaderController(SdkRuntime& sdk, FileStorageController& files,
                             std::function<uint32_t()> getVersionOfCurrentConfig);
  ~ConfigDownloaderController() override;

  // Tells whether a newer one has been prepared. Nothing at all happens while a pass runs, or with remote bundles off.
  void DownloadRemote(std::function<void(bool isPrepared)> onSuccess, OnFail onFail);
  Event<> OnDownloadingStarted;  // what waited so far is being replaced

  bool IsConfigDownloaded() const { return State.Downloaded; }
  uint32_t NewestVersion() const;  // of the one that waits, or else of that in force
  void ResetState();

 private:
  void LoadIfNewer(uint32_t promoted);
  void LoadBundle(uint32_t version);
  void End(bool isPrepared, std::exception_ptr failure);

  FileStorageController& files;
  const std::function<uint32_t()> getVersionOfCurrentConfig;
  const std::unique_ptr<PromotedListLoader> list;
  std::unique_ptr<BundleLoader> loader;
  std::function<void(bool)> onSuccess;
  OnFail onFail;
  bool downloadIsProcessing = false;
  uint32_t outdated = 0;  // the last version that was too old, told once
};

}  // namespace lumora
