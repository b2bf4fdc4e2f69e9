#include "sdk/content/bundles/config_downloader_controller.h"

#include <algorithm>

#include "sdk/content/bundles/bundle_loader.h"
#include "sdk/content/bundles/promoted_list_loader.h"
#include "sdk/content/files/file_storage_controller.h"
#include "sdk/core/logging/qv_debug.h"

namespace lumora {

ConfigDownloaderController::ConfigDownloaderController(SdkRuntime& sdk, FileStorageController& files,
                                                       std::function<uint32_t()> getVersionOfCurrentConfig)
    : ControllerWithSaveRoutine(sdk, {sdk.paths.Bundles.ConfigDownloaderState}),
      files(files),
      getVersionOfCurrentConfig(std::move(getVersionOfCurrentConfig)),
      list(std::make_unique<PromotedListLoader>(sdk, files.Downloader, FileSource::Config)) {
  Load();
}

ConfigDownloaderController::~ConfigDownloaderController() = default;

void ConfigDownloaderController::DownloadRemote(std::function<void(bool)> success, OnFail fail) {
  if (!list->IsEnabled() || std::exchange(downloadIsProcessing, true)) return;
  onSuccess = std::move(success);
  onFail = std::move(fail);
  const auto version = std::make_shared<uint32_t>();
  list->Load({.read = [version](const std::string& text) { *version = ReadVersion(Json::Parse(text).At("version")); },
              .onRead = [=, this] { LoadIfNewer(*version); },
              .onNothingPromoted = [this] { End(false, {}); },
              .onFail = [this](std::exception_ptr failure) { End(false, failure); }});
}

void ConfigDownloaderController::LoadIfNewer(uint32_t promoted) {
  const uint32_t inForce = getVersionOfCurrentConfig();
  if (State.Downloaded && promoted == State.Version) return End(true, {});
  if (promoted > inForce) return LoadBundle(promoted);
  // So it is after a new build, and nothing that was published before shows any more.
  if (promoted < inForce && std::exchange(outdated, promoted) != promoted)
    QVDebug::Bundles.LogWarning(
        "ConfigDownloaderController:: The server's configuration (version {0}) is older than that of the game (version "
        "{1}), and is not used until it is published anew.",
        {std::to_string(promoted), std::to_string(inForce)});
  End(false, {});
}

void ConfigDownloaderController::LoadBundle(uint32_t version) {
  const auto onPrepared = [=, this] {
    State = {true, version};
    Save();
    End(true, {});
  };
  const auto onStarted = [this] {
    ResetState();
    OnDownloadingStarted.Fire();
  };
  loader = std::make_unique<BundleLoader>(sdk, files, ReferenceFile{FileSource::Config, 0, version},
                                          sdk.paths.Bundles.Preparing.ConfigFolder);
  loader->Start({onPrepared, [this](std::exception_ptr failure) { End(false, failure); }, onStarted});
}

uint32_t ConfigDownloaderController::NewestVersion() const {
  return std::max(State.Version, getVersionOfCurrentConfig());
}

void ConfigDownloaderController::ResetState() {
  if (std::exchange(State, {}).Downloaded) Save();
}

void ConfigDownloaderController::End(bool isPrepared, std::exception_ptr failure) {
  downloadIsProcessing = false;
  failure ? SafeCallback::Call(std::exchange(onFail, {}), failure)
          : SafeCallback::Call(std::exchange(onSuccess, {}), isPrepared);
}

}  // namespace lumora
