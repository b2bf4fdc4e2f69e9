// The part of ApiController that builds live content: files, flows, experiments, the configuration and game events.
#include "base/version.h"
#include "sdk/content/files/binaries_config_operator.h"
#include "sdk/content/files/file_downloader.h"
#include "sdk/content/files/file_storage_controller.h"
#include "sdk/core/api_controller.h"
#include "sdk/core/environment_space.h"
#include "sdk/core/settings/settings.h"

namespace lumora {
namespace {

// The folder of an older layout goes last, so that a kill leaves it to remind the next start.
void DeleteLegacyBundles(SdkRuntime& sdk) {
  const BundlePersistenceManager disk(sdk);
  const BundlesDataPaths& paths = sdk.paths.Bundles;
  if (!disk.Exists(paths.LegacyBundles)) return;
  for (const auto& path : {paths.FileStorage, paths.FileStorageState, paths.LegacyBundles}) disk.Remove(path);
}

FileStorageController& BuildFileStore(SdkRuntime& sdk, const std::string& address, const DottedVersion& appVersion) {
  DeleteLegacyBundles(sdk);
  const General::Settings& settings = sdk.Settings();
  const FileDownloader::Options options{
      .storageAddress = address,
      .space = EnvironmentSpace{sdk.device}.GetSpace(settings.Environment()),
      .appId = settings.General.AppIdString,
      .requestTimeout = settings.General.HttpRequestTimeout,
      .maxNumberOfSimultaneousDownloads = settings.Bundles.MaxNumberOfSimultaneousDownloads,
      .gameVersion = VersionText(appVersion),
      .sdkVersion = SdkVersionText};
  return sdk.Build<FileStorageController>(sdk.Build<FileDownloader>(options));
}

}  // namespace

void ApiController::BuildContent(const ServiceEndpoints& endpoints) {
  const Measured timer("InitializeBundles()");
  const DottedVersion appVersion = TryParseVersion(device.version).value_or(DottedVersion{0, 0, 0});
  auto& files = BuildFileStore(*this, endpoints.DataStorage, appVersion);

  Build<BinariesConfigOperator>(files);
}

}  // namespace lumora
