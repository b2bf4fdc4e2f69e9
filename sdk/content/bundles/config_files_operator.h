#pragma once
#include <cstdint>
#include <functional>
#include <memory>

#include "sdk/content/bundles/bundle_files_operator.h"

namespace lumora {

struct SpeedConfig;

// Chooses between the shipped configuration, the current download and the one that waits.
class ConfigFilesOperator : private BaseBundleFilesOperator {
 public:
  using Config = std::shared_ptr<const SpeedConfig>;
  struct Sources {
    std::function<Config(const std::string& text)> read;  // throws for a text that is no configuration
    std::function<Config()> makeDefault;
    // The game's check of a waiting one; may be empty. An exception is logged and counts as a refusal.
    std::function<bool(const Config&)> customAvailabilityChecking;
  };
  struct Loaded {
    Config config;
    bool isApplied = false;  // it is the one that waited
  };

  ConfigFilesOperator(SdkRuntime& sdk, FileStorageController& files, Sources sources);

  Loaded ApplyPreparingAndLoadCurrentOrDefault(bool isNewerWaiting);
  // Null when none waits that is newer, loads and is accepted. A refused one is kept in memory for the next time.
  Config ApplyFromPreparing(uint32_t versionInForce);
  bool DoesOneWait() const { return preparingConfig != nullptr; }  // that was refused
  void ClearPreparingFromCache() { preparingConfig = nullptr; }

 private:
  Config LoadConfig(Stage stage, const SpeedManifest& manifest) const;
  bool IsAccepted(const Config& config) const;

  const Sources sources;
  Config preparingConfig;
  std::shared_ptr<const SpeedManifest> preparingManifest;
};

}  // namespace lumora
