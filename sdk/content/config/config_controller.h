#pragma once
#include <cstdint>
#include <memory>
#include <optional>

#include "base/event.h"
#include "sdk/content/bundles/config_files_operator.h"
#include "sdk/content/bundles/periodic_bundles_loader.h"
#include "sdk/content/config/config_tree.h"
#include "sdk/content/config/qv_config_group.h"
#include "sdk/content/formulas/formula_calculator.h"

namespace lumora {

class ConfigDownloaderController;

// Owns the configuration in force. It starts with the one that waits, else the last download, else the game's own; it
// fetches newer ones in the background, and applies them when it is told to. Flows read it as "$config".
class ConfigController : public BaseController, public IBundlesDownloader, public IVariablesStorage {
 public:
  // The check may be empty, the layers null.
  ConfigController(SdkRuntime& sdk, FileStorageController& files, ConfigAvailabilityCheck customAvailabilityChecking,
                   const IExperimentsTree* experimentsTree, const IAuguryTree* auguryTree);

  const ConfigTree& CurrentConfig() const { return *currentConfig; }  // the same tree for all time
  const QVConfigGroup& GetRootGroup() const { return root; }
  uint32_t Version() const { return currentConfig->Version(); }
  DateTime Updated() const { return currentConfig->UpdatedAt(); }
  bool RecalculateMutations();  // true when something has changed

  void DownloadRemoteBundles() override;
  Event<> OnConfigDownloaded;
  Event<> OnConfigDownloadedOrSkipped;  // after each look for news that has not failed
  bool PreparingConfigDownloaded() const;

  bool CheckUpdates(bool withExperiments);  // applies the one that waits, if it is accepted
  Event<> OnRequestExperimentsUpdate;       // before that
  Event<uint32_t /*version*/, bool /*isNew*/> OnConfigApplied;
  Event<> OnCheckUpdatesInvoked;  // after that, whatever came of it

  // For checks of content: as if it were downloaded and applied.
  void Replace(std::shared_ptr<const SpeedConfig> document);

  // A tester's, in memory only. False for a path without a value of this kind.
  bool ChangeValue(std::string_view path, RuntimeConfigValue value) {
    return currentConfig->ChangeRawValue(path, std::move(value));
  }

  std::string_view GetGroupName() const override { return "$config"; }
  std::optional<GenericVariable> TryGetVariable(std::string_view path) const override;

 private:
  void InitialLoadConfig();
  void TakeIn(std::shared_ptr<const SpeedConfig> document);

  const std::shared_ptr<ConfigTree> currentConfig;
  QVConfigGroup root;
  ConfigDownloaderController& remoteLoader;
  ConfigFilesOperator filesOperator;
};

}  // namespace lumora
