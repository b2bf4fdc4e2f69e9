#include "sdk/content/bundles/config_files_operator.h"

#include "sdk/content/bundles/speed_manifest.h"
#include "sdk/content/config/speed_config.h"
#include "sdk/content/files/file_exceptions.h"
#include "sdk/content/files/file_storage_controller.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/settings/settings.h"

namespace lumora {

ConfigFilesOperator::ConfigFilesOperator(SdkRuntime& sdk, FileStorageController& files, Sources sources)
    : BaseBundleFilesOperator(sdk, files, FileSource::Config), sources(std::move(sources)) {}

ConfigFilesOperator::Loaded ConfigFilesOperator::ApplyPreparingAndLoadCurrentOrDefault(bool isNewerWaiting) {
  const uint32_t defaultVersion = sdk.Settings().Bundles.DefaultConfigVersion;
  const std::optional<SpeedManifest> manifest = LoadManifest(folders.current);
  const Config current =
      manifest && manifest->Version > defaultVersion ? LoadConfig(Stage::Current, *manifest) : nullptr;
  if (!current) disk.Remove(folders.current);

  if (isNewerWaiting)
    if (Config newer = ApplyFromPreparing(current ? manifest->Version : defaultVersion)) return {newer, true};
  if (current)
    DropOtherFiles({0, manifest->Version}, *manifest);
  else
    files.SetShippedReference({FileSource::Config, 0, defaultVersion});
  return {current ? current : sources.makeDefault()};
}

ConfigFilesOperator::Config ConfigFilesOperator::ApplyFromPreparing(uint32_t versionInForce) {
  if (!preparingConfig) {
    const std::optional<SpeedManifest> manifest = LoadManifest(folders.preparing);
    if (!manifest) {
      disk.Remove(sdk.paths.Bundles.Preparing.ManifestJson);
    } else if (manifest->Version <= versionInForce) {
      disk.Remove(folders.preparing);
    } else {
      preparingManifest = std::make_shared<SpeedManifest>(*manifest);
      preparingConfig = LoadConfig(Stage::Preparing, *manifest);
    }
  }
  if (!preparingConfig || !IsAccepted(preparingConfig)) return nullptr;
  const Config config = std::exchange(preparingConfig, nullptr);
  return ApplyPreparingBundle({0, preparingManifest->Version}, *preparingManifest) ? config : nullptr;
}

ConfigFilesOperator::Config ConfigFilesOperator::LoadConfig(Stage stage, const SpeedManifest& manifest) const {
  Config config;
  TryToLoadBundle(0, stage, manifest, [&](const std::string& text) {
    const Config found = sources.read(text);
    if (found->Version != manifest.Version) throw FileCorruptedException(ManifestFileName);
    config = found;
  });
  return config;
}

bool ConfigFilesOperator::IsAccepted(const Config& config) const {
  try {
    return !sources.customAvailabilityChecking || sources.customAvailabilityChecking(config);
  } catch (const std::exception& error) {
    QVDebug::Bundles.LogError("ConfigFilesOperator:: ConfigAvailabilityCustomChecking has an error! {0}",
                              {error.what()});
    return false;
  }
}

}  // namespace lumora
