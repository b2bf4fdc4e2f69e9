#include "sdk/content/game_events/game_events_controller.h"

#include <algorithm>

#include "base/text.h"
#include "sdk/core/time/time_controller.h"
#include "sdk/session/analytics/traits_controller.h"

namespace lumora {

GameEventsController::GameEventsController(SdkRuntime& sdk, const IExperimentsTree& experimentsTree,
                                           FileStorageController& files, TraitsController& traits,
                                           GameEventsConditionsEvaluator evaluator)
    : ControllerWithSaveRoutine(sdk, {.DataPath = sdk.paths.Bundles.GameEventsControllerState,
                                      .BackupPath = sdk.paths.Bundles.GameEventsControllerStateBackup}),
      experimentsTree(experimentsTree),
      files(files),
      traits(traits),
      conditionsEvaluator(std::move(evaluator)),
      loader(sdk, files, FileSource::Event, SpeedGameEvent::Parse,
             [](const SpeedGameEvent& one) {
               return EventFilesOperator::Identity{one.Id, one.Version};
             }),
      downloader(sdk.Build<GameEventsDownloaderController>(files, FileSource::Event,
                                                           &backend::pelagon2::liveops::GameEventsRemote::Gameevents)) {
  Load();
  QVGameEvents::Inject(sdk, *this);
  followingTime = sdk.clock.ServerTimeUpdated.On([this] {
    CorrectEntries();
    EndWhatIsOver();
  });
}

bool GameEventsController::CheckUpdates(bool withExperiments) {
  const Measured timer("GameEventsController.CheckUpdates()");
  bool hasChanged = false;
  if (const auto waiting = downloader.GetAndClearPreparingIds(); !waiting.empty()) {
    const Measured loading("TryToLoadPreparingBundles()");
    auto loaded = loader.TryToLoadPreparingBundles(waiting);
    hasChanged = !loaded.applied.empty();
    AppendDownloaded(std::move(loaded));
  }
  if (withExperiments) RequestExperimentsUpdate.Fire();
  hasChanged |= ComputeEventsAvailability();
  AskWhetherAnyIsOver();
  OnCheckUpdatesInvoked.Fire();
  return hasChanged;
}

bool GameEventsController::ComputeEventsAvailability() {
  const Measured timer("ComputeEventsAvailability()");
  std::vector<SharedGameEvent> all;
  for (const auto& [id, event] : gameEvents) all.push_back(event);
  std::ranges::stable_partition(all, [](const auto& event) { return !event->IsSound() || !event->Tree->Exclusive(); });

  bool hasChanged = false;
  for (const SharedGameEvent& event : all)
    if (Find(event->Tree->Id) == event) hasChanged |= ComputeAvailability(event);  // a handler may update or remove
  WriteTraits();
  return hasChanged;
}

bool GameEventsController::ComputeAvailability(const SharedGameEvent& event) {
  const SerializedGameEventData& record = *event->SerializedData;
  if (record.IsDeletedFromServer) Unload(record.Id);
  if (record.IsDeletedFromServer || record.Finished || !event->IsSound()) return false;
  if (SeemsOver(event)) return false;
  const ParticipationEnum before = record.Participation;
  const bool isDecidedNow = conditionsEvaluator.CheckAvailability(event, gameEvents);
  if (record.Participation != before) Save();
  if (record.TakesPart()) ProcessActiveEvent(event, isDecidedNow);
  return isDecidedNow;
}

bool GameEventsController::SeemsOver(const SharedGameEvent& event) const {
  return !event->SerializedData->Finished && event->IsSound() && conditionsEvaluator.IsEventPastDue(*event);
}

void GameEventsController::CorrectEntries() {
  const TimeSpan ahead = sdk.clock.ReliableUtcTime() - sdk.device.utcNow();
  for (const auto& record : std::exchange(entriesByTheDevicesClock, {})) {
    record->ParticipationStartTime = record->ParticipationStartTime + ahead;
    Save();
  }
}

void GameEventsController::AskWhetherAnyIsOver() {
  if (std::ranges::any_of(gameEvents, [this](const auto& entry) { return SeemsOver(entry.second); }))
    sdk.Get<TimeController>().GetServerTime({}, {});
}

void GameEventsController::EndWhatIsOver() {
  bool hasEnded = false;
  for (const auto& [id, event] : LoadedGameEvents(gameEvents)) {
    if (Find(id) != event || !SeemsOver(event)) continue;  // a handler may update or remove
    if (MayBePutOff(event->EndTime())) continue;
    ParticipationEnum& participation = event->SerializedData->Participation;
    if (participation == ParticipationEnum::NotDefined) participation = ParticipationEnum::NotAvailable;
    if (!event->SerializedData->IsDeletedFromServer) Close(event);  // that one goes without a word
    hasEnded = true;
  }
  if (hasEnded) ComputeEventsAvailability();  // another may have waited for that
}

void GameEventsController::ProcessActiveEvent(const SharedGameEvent& event, bool isNew) {
  if (isNew && !sdk.clock.HasServerTime) entriesByTheDevicesClock.push_back(event->SerializedData);
  if (event->ApplyMutations()) Save();
  if (!event->IsSound()) return;
  if (isNew) {
    OnGameEventApplied.Fire(event);
  } else if (std::exchange(event->IsUpdated, false)) {
    OnGameEventUpdated.Fire(event);
  }
}

void GameEventsController::Close(const SharedGameEvent& event) {
  event->SerializedData->Finished = true;
  Save();
  if (event->SerializedData->TakesPart() && event->IsSound()) OnGameEventClosed.Fire(event);
}

void GameEventsController::WriteTraits() {
  std::vector<std::string> ids;
  for (const auto* record : State.Participations.LatestEntered(MAX_PAST_DUE_GAME_EVENTS_IN_TRAIT))
    ids.push_back('"' + std::to_string(record->Id) + '"');
  traits.SetStringTrait("$Engagement.PastEvents", '[' + Join(ids, ",") + ']', UpdateTraitType::OverrideIfExists);
}

void GameEventsController::ChangeParticipation(int64_t id, bool participation) {
  const SharedGameEvent event = Find(id);
  const auto wanted = participation ? ParticipationEnum::Participate : ParticipationEnum::NotParticipate;
  if (!event || std::exchange(event->SerializedData->Participation, wanted) == wanted) return;
  Save();
  if (!participation) return;
  event->SerializedData->Enter(sdk.clock.ReliableLocalTime());
  ProcessActiveEvent(event, true);
}

void GameEventsController::FinishGameEvent(int64_t id) {
  if (const SharedGameEvent event = Find(id); event && !event->SerializedData->Finished) Close(event);
}

void GameEventsController::RemoveFinishedGameEvent(int64_t id) {
  if (const SharedGameEvent event = Find(id); event && event->SerializedData->Finished) Unload(id);
}

SharedGameEvent GameEventsController::Find(int64_t id) const {
  const SharedGameEvent* event = gameEvents.Find(id);
  return event ? *event : nullptr;
}

std::vector<SharedGameEvent> GameEventsController::GameEvents() const {
  std::vector<SharedGameEvent> told;
  for (const auto& [id, event] : gameEvents)
    if (event->IsSound() && !SeemsOver(event)) told.push_back(event);
  return told;
}

bool GameEventsController::IsWithdrawn(int64_t id) const {
  const auto* record = State.Participations.Find(id);
  return listed ? !listed->contains(id) : record && (*record)->IsDeletedFromServer;
}

// What lasts from the player's entry tells no end where he has not entered.
std::optional<DateTime> GameEventsController::EndTime(int64_t id) const {
  const SharedGameEvent event = Find(id);
  if (event && event->IsSound() && event->RunsByDuration() == event->Tree->UseDuration())
    return event->SerializedData->Finished ? DateTime() : event->EndTime();
  const auto told = listed && listed->contains(id) ? listed->at(id) : std::nullopt;
  return told ? std::optional(told->ToUtc()) : std::nullopt;
}

std::string GameEventsController::FlawOf(int64_t id) const {
  const SharedGameEvent event = Find(id);
  return event ? event->Tree->Flaw() : "";
}

std::optional<SharedGameEventData> GameEventsController::TryGetEventById(int64_t id) const {
  const SharedGameEvent event = Find(id);
  if (!event || !event->IsSound()) return std::nullopt;
  const GameEventTree& tree = *event->Tree;
  return SharedGameEventData{id, tree.StartDate(), event->EndDate(), event->SerializedData->Participation,
                             tree.LadderSegmentationOverride()};
}

}  // namespace lumora
