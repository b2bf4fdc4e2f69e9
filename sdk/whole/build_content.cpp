// The part of ApiController that builds live content: files, flows, experiments, the configuration and game events.
#include "base/version.h"
#include "sdk/content/config/config_controller.h"
#include "sdk/content/config/flow_config_getter.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/content/experiments/experiments_controller.h"
#include "sdk/content/files/binaries_config_operator.h"
#include "sdk/content/files/file_downloader.h"
#include "sdk/content/files/file_storage_controller.h"
#include "sdk/content/formulas/formula_calculator.h"
#include "sdk/content/game_events/game_events_controller.h"
#include "sdk/core/environment_space.h"
#include "sdk/core/settings/settings.h"
#include "sdk/flows/flows_controller.h"
#include "sdk/flows/prediction/augury_controller.h"
#include "sdk/session/analytics/analytics_controller.h"
#include "sdk/session/analytics/system_analytics_controller.h"
#include "sdk/session/analytics/traits_controller.h"
#include "sdk/session/clients/service_clients.h"
#include "sdk/whole/api_controller.h"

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

void TellOfEvents(SdkRuntime& sdk, const std::function<void(int64_t, const AnalyticsCustomVariables&)>& tell) {
  sdk.Get<AnalyticsController>().OnAnalyticsEventPreAdded.On(tell).Forever();
  sdk.Get<LocalEventsController>().OnLocalEventRaised.On(tell).Forever();
}

FlowsController& BuildFlows(SdkRuntime& sdk, FileStorageController& files) {
  auto& flows = sdk.Build<FlowsController>(sdk.Get<TraitsController>(), sdk.Get<FormulaCalculator>(), files);
  TellOfEvents(sdk, std::bind_front(&FlowsController::AnalyticsEventPreRaised, &flows));
  sdk.Build<FlowConfigGetterController>([&flows](int64_t id) {
    const auto flow = flows.TryGetFlowById(id);
    return flow ? flow->GetApiFlow() : nullptr;
  });
  return flows;
}

// Null when it is switched off.
const IAuguryTree* BuildPrediction(SdkRuntime& sdk, FlowsController& flows) {
  if (!sdk.Settings().General.AuguryEnabled) return nullptr;
  auto& prediction = sdk.Build<AuguryController>(flows, sdk.Get<TraitsController>(), sdk.Get<FormulaCalculator>(),
                                                 sdk.Get<ServiceClients>().Augury);
  TellOfEvents(sdk, std::bind_front(&AuguryController::AnalyticsEventPreRaised, &prediction));
  return &prediction.Tree();
}

ExperimentsController& BuildExperiments(SdkRuntime& sdk, FileStorageController& files,
                                        const DottedVersion& appVersion) {
  auto& experiments = sdk.Build<ExperimentsController>(
      sdk.Get<TraitsController>(), files,
      ExperimentParticipationEvaluator{sdk.clock, appVersion, sdk.Get<FormulaCalculator>(),
                                       QVExperiments::CustomAvailabilityChecking()});
  const auto report = [&analytics = sdk.Get<SystemAnalyticsController>()](const SharedExperiment& one) {
    const auto& [experiment, record] = *one;
    analytics.SendExperimentStart(record->Id, record->VariantId, record->SegmentId, experiment.General.StartsAt,
                                  experiment.General.EndsAt);
  };
  experiments.OnExperimentApplied.On(report).Forever();
  return experiments;
}

// This loads the experiments, too.
GameEventsController& BuildGameEvents(SdkRuntime& sdk, FileStorageController& files, const DottedVersion& appVersion,
                                      ExperimentsController& experiments) {
  auto& events =
      sdk.Build<GameEventsController>(experiments.Overlay(), files, sdk.Get<TraitsController>(),
                                      GameEventsConditionsEvaluator{sdk.clock, appVersion, sdk.Get<FormulaCalculator>(),
                                                                    QVGameEvents::CustomAvailabilityChecking()});
  const auto report = [&analytics = sdk.Get<SystemAnalyticsController>()](const SharedGameEvent& event) {
    analytics.SendGameEventStart(event->Tree->Id, event->EndTime());
  };
  events.OnGameEventApplied.On(report).Forever();
  events.RequestExperimentsUpdate.On([&] { experiments.CheckUpdates(UpdateExperimentsType::Events, &events); })
      .Forever();
  events.InitialLoad([&] { experiments.InitialLoadExperiments(events); });
  return events;
}

ConfigController& BuildConfig(SdkRuntime& sdk, FileStorageController& files, ExperimentsController& experiments,
                              const IAuguryTree* predictions) {
  auto& config =
      sdk.Build<ConfigController>(files, QVConfig::CustomAvailabilityChecking(), &experiments.Overlay(), predictions);
  const auto tellVersion = [&traits = sdk.Get<TraitsController>(), &config](auto...) {
    traits.SetIntTrait("$Device.ConfigVersion", config.Version(), UpdateTraitType::OverrideIfExists);
  };
  tellVersion();
  config.OnConfigApplied.On(tellVersion).Forever();
  config.OnRequestExperimentsUpdate.On([&] { experiments.CheckUpdates(UpdateExperimentsType::Config, nullptr); })
      .Forever();
  return config;
}

}  // namespace

void ApiController::BuildContent(const ServiceEndpoints& endpoints) {
  const Measured timer("InitializeBundles()");
  const DottedVersion appVersion = TryParseVersion(device.version).value_or(DottedVersion{0, 0, 0});
  auto& files = BuildFileStore(*this, endpoints.DataStorage, appVersion);

  auto& flows = BuildFlows(*this, files);
  const IAuguryTree* predictions = BuildPrediction(*this, flows);

  auto& experiments = BuildExperiments(*this, files, appVersion);
  Build<BinariesConfigOperator>(files);
  configController = &BuildConfig(*this, files, experiments, predictions);

  // These load what was published with the configuration, and so come after it.
  flows.Init(configController);
  auto& events = BuildGameEvents(*this, files, appVersion, experiments);

  if (const BundlesSettings& bundles = Settings().Bundles; bundles.LoadRemoteBundles)
    Build<PeriodicBundlesLoader>(bundles.IntervalBetweenDownloads,
                                 std::vector<IBundlesDownloader*>{configController, &events, &experiments, &flows});
}

}  // namespace lumora
