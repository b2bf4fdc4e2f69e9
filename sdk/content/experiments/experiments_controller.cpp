/*
 * Takes experiments from the downloaded bundle to the applied variant. A finished download only
 * waits in the downloader until InitialLoadExperiments or CheckUpdates passes it to the loader,
 * and Take then joins each document with the stored record of the player's participation.
 * RecalculateParticipation has the evaluator decide, brings the tree in line, tells the handlers
 * and writes the traits. The loaded instances share their records with the saved State, so whoever
 * changes a record must also call Save.
 */
#include "sdk/content/experiments/experiments_controller.h"

#include <algorithm>
#include <stdexcept>

#include "base/text.h"
#include "sdk/session/analytics/traits_controller.h"

namespace lumora {
namespace {

// For Events the right side is false, so everything that does not target the configuration
// matches, including an experiment with several targets.
bool IsOfKind(const backend::pelagon2::analytics::Experiment& experiment, UpdateExperimentsType kind) {
  return kind == UpdateExperimentsType::All || TargetsConfig(experiment) == (kind == UpdateExperimentsType::Config);
}

// {"12":"1","7":"0"}
std::string VariantsText(const std::vector<const SerializedExperimentData*>& records) {
  std::vector<std::string> entries;
  for (const auto* record : records)
    entries.push_back(Compose("\"{0}\":\"{1}\"", {std::to_string(record->Id), std::to_string(record->VariantId)}));
  return '{' + Join(entries, ",") + '}';
}

}  // namespace

ExperimentsController::ExperimentsController(SdkRuntime& sdk, TraitsController& traits, FileStorageController& files,
                                             ExperimentParticipationEvaluator evaluator)
    : ControllerWithSaveRoutine(sdk, {.DataPath = sdk.paths.Bundles.ExperimentsControllerState}),
      traits(traits),
      participationEvaluator(std::move(evaluator)),
      loader(
          sdk, files, FileSource::Experiment,
          [](const std::string& text) { return backend::FromJson<Experiment>(text); },
          [](const Experiment& one) {
            return ExperimentFilesOperator::Identity{one.Id, one.Version};
          }),
      downloader(sdk.Build<ExperimentsDownloaderController>(
          files, FileSource::Experiment, &backend::pelagon2::analytics::ExperimentsRemote::Experiments)) {
  // The stored records must be there before Take looks them up, or every player would start
  // afresh.
  Load();
  QVExperiments::Inject(sdk, *this);
}

void ExperimentsController::InitialLoadExperiments(const IGameEventsProvider& gameEvents) {
  const Measured timer("ExperimentsController.InitialLoadExperiments()");
  // The flag is set before the work begins, so a second call throws even if the first one failed
  // halfway.
  if (std::exchange(initialLoadComplete, true))
    throw std::logic_error("Initial load of experiments controller already handled.");
  // The unnamed timer lives until the end of the whole expression, so it spans the call after the
  // comma.
  const auto waiting = (Measured("GetAndClearPreparingIds()"), downloader.GetAndClearPreparingIds());
  {
    const Measured loading("ApplyPreparingAndLoadCurrentBundles()");
    // At the start, waiting bundles of both kinds are applied, since nothing is in use yet that
    // they could change under the player.
    Take(loader.ApplyPreparingAndLoadCurrentBundles(waiting));
  }
  RecalculateParticipation(UpdateExperimentsType::All, &gameEvents);
  DownloadRemoteBundles();
}

bool ExperimentsController::CheckUpdates(UpdateExperimentsType updateType, const IGameEventsProvider* gameEvents) {
  const Measured timer("ExperimentsController.CheckUpdates()");
  if (updateType != UpdateExperimentsType::Config && !gameEvents)
    throw std::invalid_argument(Compose(
        "Incorrect call ExperimentsController.CheckUpdates(). Update type is \"{0}\", but gameEventsProvider is null",
        {updateType == UpdateExperimentsType::All ? "All" : "Events"}));

  bool hasChanged = false;
  if (const auto waiting = downloader.GetAndClearPreparingIds(); !waiting.empty()) {
    const Measured loading("TryToLoadPreparingBundles()");
    auto loaded =
        loader.TryToLoadPreparingBundles(waiting, [&](const Experiment& one) { return IsOfKind(one, updateType); });
    // The waiting list was emptied above, so bundles of the other kind must be put back, or no
    // later update would find them.
    downloader.AddPreparingIds(loaded.refused);
    hasChanged = !loaded.applied.empty();
    // The old instance has to go before Take overwrites its entry: its values are still in the
    // tree, perhaps under another target, and the handlers are told of the removal with the old
    // instance.
    for (const int64_t id : loaded.applied) Unload(id);
    Take(std::move(loaded));
  }
  // The operator does not short-circuit, so the open experiments are asked again even if a bundle
  // has already brought a change.
  hasChanged |= RecalculateParticipation(updateType, gameEvents);
  OnCheckUpdatesInvoked.Fire(updateType);
  return hasChanged;
}

void ExperimentsController::Take(ExperimentFilesOperator::Loaded loaded) {
  for (Experiment& experiment : loaded.documents) {
    const auto record = State.Participations.GetOrCreate(experiment.Id);
    // The comparison of versions covers a restart after the bundle was moved but before the record
    // was saved. The loader then no longer reports it as applied, and only the record's older
    // version shows that it is an update.
    const bool isUpdate =
        std::ranges::count(loaded.applied, record->Id) || record->HasSeenOtherThan(experiment.Version);
    if (record->Meet(experiment.Version, isUpdate)) Save();
    // The document is moved away here, so its version has to be read before this line.
    experiments[record->Id] = std::make_shared<RuntimeExperimentInstance>(std::move(experiment), record);
  }
}

void ExperimentsController::Unload(int64_t id) {
  // Extracting the node keeps the instance alive for the handlers while it is already gone from
  // the map and the tree. The record stays in State, so the participation is remembered.
  const auto old = experiments.extract(id);
  if (!old) return;
  experimentsTree.RemoveExperiment(*old.mapped());
  OnExperimentRemoved.Fire(old.mapped());
}

// In the order of the ids: of two that exclude each other, the older has the first chance.
bool ExperimentsController::RecalculateParticipation(UpdateExperimentsType updateType,
                                                     const IGameEventsProvider* gameEvents) {
  const Measured timer("RecalculateParticipation()");
  bool hasChanged = false;
  // The loop runs over a copy, because Recalculate may unload entries and handlers may replace
  // them. An instance that is no longer the current one is skipped.
  for (const auto& [id, instance] : LoadedExperiments(experiments)) {
    const bool isStillLoaded = experiments.contains(id) && experiments.at(id) == instance;  // a handler may update, too
    if (isStillLoaded && IsOfKind(instance->Experiment, updateType)) hasChanged |= Recalculate(instance, gameEvents);
  }
  WriteTraits();
  if (hasChanged) Save();
  return hasChanged;
}

bool ExperimentsController::Recalculate(const SharedExperiment& instance, const IGameEventsProvider* gameEvents) {
  const SerializedExperimentData& record = *instance->SerializedData;
  // The flag was set when the last list arrived and takes effect only here. The record remains
  // readable after Unload, because the caller's copy of the map still holds the instance.
  if (record.IsDeletedFromServer) {
    Unload(record.Id);
    loader.RemoveCurrentBundle(record.Id);
    return true;
  }
  const bool isDecidedNow =
      participationEvaluator.CalculateParticipation(instance, experiments, gameEvents, sdk.LocalUserId());
  // This also runs without a new decision, since a restart or a new version leaves the tree to be
  // filled for a player who is already in. It comes before the event, so handlers find the new
  // values.
  experimentsTree.AddOrUpdateExperiment(*instance, gameEvents);
  if (isDecidedNow && record.TakesPart()) OnExperimentApplied.Fire(instance);
  return isDecidedNow;
}

void ExperimentsController::WriteTraits() {
  // These come from State and so include withdrawn experiments, while the current ones are taken
  // from the loaded map.
  traits.SetStringTrait("$Engagement.PastExperiments",
                        VariantsText(State.Participations.LatestEntered(MAX_PAST_DUE_TRAITS)),
                        UpdateTraitType::OverrideIfExists);
  std::vector<const SerializedExperimentData*> current;
  // Walking backwards puts the largest id first, as in {"3":"1","2":"1"}.
  for (auto entry = experiments.rbegin(); entry != experiments.rend(); ++entry)
    if (entry->second->SerializedData->TakesPart()) current.push_back(entry->second->SerializedData.get());
  traits.SetStringTrait("$Engagement.CurrentExperiments", VariantsText(current), UpdateTraitType::OverrideIfExists);
}

void ExperimentsController::ChangeParticipation(int64_t id, bool participation, uint16_t variantId,
                                                std::optional<std::string> segmentId) {
  if (!experiments.contains(id)) return;
  const SharedExperiment instance = experiments.at(id);
  SerializedExperimentData& record = *instance->SerializedData;
  // Must be read before Enter changes the record, because only a player who was not in before is
  // announced below.
  const bool tookPart = record.TakesPart();
  if (participation) {
    if (!instance->HasVariant(variantId) || (segmentId && !instance->HasSegment(*segmentId))) return;
    if (tookPart && record.VariantId == variantId && record.SegmentId == segmentId) return;
    instance->Enter(variantId, std::move(segmentId), sdk.clock.ReliableLocalTime());
  } else {
    if (record.Participation == ParticipationEnum::NotParticipate) return;
    record.Participation = ParticipationEnum::NotParticipate;
  }
  WriteTraits();
  Save();
  // Without the game events the tree lays the variant down but does not check whether it would
  // keep its event from running.
  experimentsTree.AddOrUpdateExperiment(*instance, nullptr);
  if (participation && !tookPart) OnExperimentApplied.Fire(instance);
}

void ExperimentsController::DownloadRemoteBundles() {
  downloader.StartDownload([this](int64_t id) { OnExperimentDownloaded.Fire(id); },
                           std::bind_front(&ExperimentsController::MetadataListWasDownloaded, this),
                           [this](bool isComplete) {
                             if (isComplete) OnAllExperimentsDownloaded.Fire();
                           });
}

auto ExperimentsController::MetadataListWasDownloaded(const std::vector<Promoted>& descriptions)
    -> std::vector<Promoted> {
  for (const auto& [id, record] : State.Participations) {
    // The list is taken as complete: a known id that is missing from it is marked as deleted, and
    // one that returns loses the mark. An empty list marks them all.
    const bool isDeleted = !std::ranges::count(descriptions, id, &Promoted::Id);
    if (std::exchange(record->IsDeletedFromServer, isDeleted) != isDeleted) Save();
  }
  std::vector<Promoted> wanted;
  for (const Promoted& one : descriptions) {
    // With version 3 loaded, a listed 3 is left alone and a 4 is fetched, unless its end has been
    // reached.
    const bool isNewer = !experiments.contains(one.Id) ||
                         experiments.at(one.Id)->Experiment.Version < static_cast<uint32_t>(one.Version);
    if (isNewer && one.EndsAt.ToUtc() > sdk.clock.ReliableUtcTime()) wanted.push_back(one);
  }
  return wanted;
}

}  // namespace lumora
