#pragma once
#include <map>
#include <optional>
#include <vector>

#include "backend/api/pelagon2_liveops.h"
#include "sdk/content/bundles/bundle_files_operator.h"
#include "sdk/content/bundles/bundles_downloader_controller.h"
#include "sdk/content/bundles/periodic_bundles_loader.h"
#include "sdk/content/game_events/game_events_conditions_evaluator.h"

namespace lumora {

class TraitsController;

// Owns the player's game events, shipped and downloaded. A pass, at the start, in each CheckUpdates and when one has
// ended, lets the player into those that are open. What is over by the present clock is left out at once. It ends for
// good when the server tells the time, as the device's clock may be years off, and if a list that was read behind that
// end has not put it off. It waits for no download. One that the server withdraws goes without a word.
class GameEventsController : public ControllerWithSaveRoutine<GameEventControllerState>,
                             public IBundlesDownloader,
                             public IGameEventsProvider {
 public:
  static constexpr size_t MAX_PAST_DUE_GAME_EVENTS_IN_TRAIT = 50;

  GameEventsController(SdkRuntime& sdk, const IExperimentsTree& experimentsTree, FileStorageController& files,
                       TraitsController& traits, GameEventsConditionsEvaluator evaluator);
  // Once, when all who listen are there. The experiments load between the events and the first pass.
  void InitialLoad(const std::function<void()>& loadExperiments);

  bool CheckUpdates(bool withExperiments);  // true when an event has come or was decided
  void DownloadRemoteBundles() override;
  void ChangeParticipation(int64_t id, bool participation);  // a tester's decision
  void FinishGameEvent(int64_t id);
  void RemoveFinishedGameEvent(int64_t id);  // it is never downloaded again

  std::vector<SharedGameEvent> GameEvents() const;  // the sound ones, without those that are over but not yet for good
  const LoadedGameEvents& HeldEvents() const { return gameEvents; }
  std::vector<int64_t> PreparingGameEvents() const { return downloader.PreparingIds(); }
  std::optional<SharedGameEventData> TryGetEventById(int64_t id) const override;
  bool EventExist(int64_t id) const override { return gameEvents.Contains(id); }
  std::string FlawOf(int64_t id) const override;
  // As in QVGameEvents
  bool IsWithdrawn(int64_t id) const;
  std::optional<DateTime> EndTime(int64_t id) const;
  bool MayBePutOff(DateTime end) const { return downloader.ListedAt() < end.ToUtc(); }
  bool IsExpectingNews() const { return downloader.IsExpectingNews(); }

  Event<const SharedGameEvent&> OnGameEventApplied, OnGameEventUpdated, OnGameEventClosed;
  Event<int64_t> OnGameEventDownloaded;
  Event<> OnAllGameEventsDownloaded, OnCheckUpdatesInvoked, RequestExperimentsUpdate;

 private:
  using Promoted = backend::pelagon2::liveops::GameEventPromoted;
  using GameEventsDownloaderController =
      BundlesDownloaderController<backend::pelagon2::liveops::GameEventsRemote, Promoted>;
  using EventFilesOperator = BundleListFilesOperator<SpeedGameEvent>;

  // In game_events_loading.cpp
  void AppendDownloaded(EventFilesOperator::Loaded loaded);
  void AppendShipped(const std::string& text);
  void Append(SpeedGameEvent document, bool isUpdate);
  void Unload(int64_t id);
  std::vector<Promoted> MetadataListWasDownloaded(const std::vector<Promoted>& descriptions);
  bool IsWanted(const Promoted& description, DateTime end) const;

  // In game_events_controller.cpp
  SharedGameEvent Find(int64_t id) const;
  bool ComputeEventsAvailability();
  bool ComputeAvailability(const SharedGameEvent& event);
  bool SeemsOver(const SharedGameEvent& event) const;  // by the present clock, and not yet for good
  void AskWhetherAnyIsOver();                          // the server, if it seems so
  void EndWhatIsOver();
  void CorrectEntries();
  void ProcessActiveEvent(const SharedGameEvent& event, bool isNew);
  void Close(const SharedGameEvent& event);
  void WriteTraits();

  const IExperimentsTree& experimentsTree;
  FileStorageController& files;
  TraitsController& traits;
  const GameEventsConditionsEvaluator conditionsEvaluator;
  EventFilesOperator loader;
  GameEventsDownloaderController& downloader;
  LoadedGameEvents gameEvents;
  std::optional<std::map<int64_t, std::optional<DateTime>>> listed;  // by the server, in this run: their ends
  std::vector<std::shared_ptr<SerializedGameEventData>> entriesByTheDevicesClock;  // to be corrected
  Subscription followingTime;
};

}  // namespace lumora
