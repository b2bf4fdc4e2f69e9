#pragma once
#include <vector>

#include "sdk/content/bundles/bundle_files_operator.h"
#include "sdk/content/bundles/bundles_downloader_controller.h"
#include "sdk/content/bundles/periodic_bundles_loader.h"
#include "sdk/content/experiments/experiment_participation_evaluator.h"
#include "sdk/content/experiments/experiments_tree.h"

namespace lumora {

class TraitsController;

enum class UpdateExperimentsType { Events, Config, All };  // Events: all whose target is not the configuration

// Owns the player's experiments: downloads them, has each open one decided, and lays the chosen variants over the
// configuration and the game events. A download changes nothing before the next update of its kind, or the next start.
class ExperimentsController : public ControllerWithSaveRoutine<ExperimentsControllerState>, public IBundlesDownloader {
 public:
  static constexpr size_t MAX_PAST_DUE_TRAITS = 50;

  ExperimentsController(SdkRuntime& sdk, TraitsController& traits, FileStorageController& files,
                        ExperimentParticipationEvaluator evaluator);
  // Once, when the game events are loaded but not yet decided.
  void InitialLoadExperiments(const IGameEventsProvider& gameEvents);

  // Applies what waits, and asks the open ones again. True when something has changed. Only Config does without the
  // game events.
  bool CheckUpdates(UpdateExperimentsType updateType, const IGameEventsProvider* gameEvents);
  void DownloadRemoteBundles() override;
  // A tester's decision. A variant or segment that the experiment lacks changes nothing.
  void ChangeParticipation(int64_t id, bool participation, uint16_t variantId, std::optional<std::string> segmentId);

  const IExperimentsTree& Overlay() const { return experimentsTree; }
  const LoadedExperiments& Experiments() const { return experiments; }
  std::vector<int64_t> PreparingExperiments() const { return downloader.PreparingIds(); }

  Event<const SharedExperiment&> OnExperimentApplied, OnExperimentRemoved;
  Event<int64_t> OnExperimentDownloaded;
  Event<> OnAllExperimentsDownloaded;
  Event<UpdateExperimentsType> OnCheckUpdatesInvoked;
  Event<>& OnConfigOverlaid() { return experimentsTree.OnConfigOverlaid; }

 private:
  using Experiment = backend::pelagon2::analytics::Experiment;
  using Promoted = backend::pelagon2::analytics::ExperimentPromoted;
  using ExperimentsDownloaderController =
      BundlesDownloaderController<backend::pelagon2::analytics::ExperimentsRemote, Promoted>;
  using ExperimentFilesOperator = BundleListFilesOperator<Experiment>;

  void Take(ExperimentFilesOperator::Loaded loaded);
  void Unload(int64_t id);
  bool RecalculateParticipation(UpdateExperimentsType updateType, const IGameEventsProvider* gameEvents);
  bool Recalculate(const SharedExperiment& instance, const IGameEventsProvider* gameEvents);
  void WriteTraits();
  std::vector<Promoted> MetadataListWasDownloaded(const std::vector<Promoted>& descriptions);

  TraitsController& traits;
  const ExperimentParticipationEvaluator participationEvaluator;
  ExperimentFilesOperator loader;
  ExperimentsDownloaderController& downloader;
  LoadedExperiments experiments;
  ExperimentsTree experimentsTree;
  bool initialLoadComplete = false;
};

}  // namespace lumora
