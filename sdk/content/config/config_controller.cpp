#include "sdk/content/config/config_controller.h"

#include "sdk/content/bundles/config_downloader_controller.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {
namespace {

ConfigFilesOperator::Sources SourcesOfConfig(SdkRuntime& sdk, ConfigAvailabilityCheck check) {
  ConfigFilesOperator::Sources sources;
  sources.read = [](const std::string& text) { return std::make_shared<SpeedConfig>(SpeedConfig::Parse(text)); };
  sources.makeDefault = [&sdk] { return DefaultConfigUtility::GetDefaultConfig(sdk); };
  if (check)
    sources.customAvailabilityChecking = [check](const auto& config) { return check(QVPreparingConfig(*config)); };
  return sources;
}

struct GenericVariableOfNode {
  using Variable = std::optional<GenericVariable>;
  template <class Value>
  static Variable Of(Value value) {
    return GenericVariable{std::optional(std::move(value))};
  }

  Variable operator()(const RuntimeConfigInt& value) const { return Of<int64_t>(value); }
  Variable operator()(const RuntimeConfigFlowId& value) const { return Of(value.Id); }
  template <class Kind>
  Variable operator()(const Kind& value) const {
    if constexpr (std::is_arithmetic_v<Kind> || std::same_as<Kind, std::string> || std::same_as<Kind, DateTime>)
      return Of(value);
    else if constexpr (requires { value.Id.Text(); })
      return Of(value.Id.Text());
    else
      return {};
  }
};

}  // namespace

ConfigController::ConfigController(SdkRuntime& sdk, FileStorageController& files, ConfigAvailabilityCheck check,
                                   const IExperimentsTree* experimentsTree, const IAuguryTree* auguryTree)
    : BaseController(sdk),
      currentConfig(std::make_shared<ConfigTree>(sdk, experimentsTree, auguryTree)),
      root(currentConfig->GetRootGroup()),
      remoteLoader(sdk.Build<ConfigDownloaderController>(files, [this] { return Version(); })),
      filesOperator(sdk, files, SourcesOfConfig(sdk, std::move(check))) {
  QVConfig::Inject(sdk, *this);
  remoteLoader.OnDownloadingStarted.On([this] { filesOperator.ClearPreparingFromCache(); }).Forever();
  InitialLoadConfig();
  DownloadRemoteBundles();
}

void ConfigController::InitialLoadConfig() {
  const Measured timer("InitialLoadConfig()");
  const auto [config, isApplied] = [this] {
    const Measured timer("ApplyPreparingAndLoadCurrentOrDefault()");
    return filesOperator.ApplyPreparingAndLoadCurrentOrDefault(PreparingConfigDownloaded());
  }();
  TakeIn(config);
  if (!filesOperator.DoesOneWait()) remoteLoader.ResetState();
  OnConfigApplied.Fire(Version(), isApplied);
}

bool ConfigController::CheckUpdates(bool withExperiments) {
  const Measured timer("ConfigController.CheckUpdates()");
  if (withExperiments) OnRequestExperimentsUpdate.Fire();
  ConfigFilesOperator::Config config;
  if (PreparingConfigDownloaded()) {
    const Measured timer("ApplyFromPreparing()");
    config = filesOperator.ApplyFromPreparing(Version());
    if (!filesOperator.DoesOneWait()) remoteLoader.ResetState();
  }
  if (config) {
    TakeIn(config);
    OnConfigApplied.Fire(Version(), true);
  }
  OnCheckUpdatesInvoked.Fire();
  return config != nullptr;
}

void ConfigController::Replace(std::shared_ptr<const SpeedConfig> document) {
  TakeIn(std::move(document));
  OnConfigApplied.Fire(Version(), true);
}

void ConfigController::TakeIn(std::shared_ptr<const SpeedConfig> document) {
  {
    const Measured timer("SetupTree()");
    currentConfig->SetupTree(std::move(document));
    root = currentConfig->GetRootGroup();
  }
  RecalculateMutations();
}

bool ConfigController::RecalculateMutations() {
  const Measured timer("RecalculateMutations()");
  return currentConfig->RecalculateMutations();
}

void ConfigController::DownloadRemoteBundles() {
  const auto tell = [this](bool isUpdated) {
    if (isUpdated) OnConfigDownloaded.Fire();
    OnConfigDownloadedOrSkipped.Fire();
  };
  remoteLoader.DownloadRemote(tell, {});
}

bool ConfigController::PreparingConfigDownloaded() const { return remoteLoader.IsConfigDownloaded(); }

std::optional<GenericVariable> ConfigController::TryGetVariable(std::string_view path) const {
  const RuntimeConfigNode* node = currentConfig->TryGetRuntimeNode(path);
  return node ? std::visit(GenericVariableOfNode(), node->Value) : std::nullopt;
}

}  // namespace lumora
