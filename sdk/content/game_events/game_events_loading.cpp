// How game events come onto the device and into the controller.
#include <algorithm>

#include "sdk/content/files/file_storage_controller.h"
#include "sdk/content/game_events/game_events_controller.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/settings/settings.h"

namespace lumora {
namespace {

// Nothing, with an error in the log, if that cannot be read.
std::optional<DateTime> EndOfPromoted(const backend::pelagon2::liveops::GameEventPromoted& event) try {
  return event.DeviceTime ? AsDateTime(event.EndsAtStringified, true) : event.EndsAt;
} catch (const std::exception& error) {
  QVDebug::Bundles.LogError("GameEventsController:: Game event {0} is left out. {1}",
                            {std::to_string(event.Id.Id), error.what()});
  return {};
}

}  // namespace

void GameEventsController::InitialLoad(const std::function<void()>& loadExperiments) {
  {
    const Measured timer("LoadLocal()");
    AppendDownloaded(loader.ApplyPreparingAndLoadCurrentBundles(downloader.GetAndClearPreparingIds()));
    for (const std::string& text : files.GetDefaultGameEvents()) AppendShipped(text);
    loadExperiments();
    ComputeEventsAvailability();
  }
  DownloadRemoteBundles();
}

void GameEventsController::AppendDownloaded(EventFilesOperator::Loaded loaded) {
  for (SpeedGameEvent& document : loaded.documents) {
    const bool isUpdate = std::ranges::count(loaded.applied, document.Id) ||
                          State.Participations.GetOrCreate(document.Id)->HasSeenOtherThan(document.Version);
    Append(std::move(document), isUpdate);
  }
}

void GameEventsController::AppendShipped(const std::string& text) {
  SpeedGameEvent document;
  try {
    document = SpeedGameEvent::Parse(text);
  } catch (const std::exception& error) {
    return QVDebug::Bundles.LogError("GameEventsController:: A shipped game event is left out. {0}", {error.what()});
  }
  const ReferenceFile reference{FileSource::Event, document.Id, document.Version};
  const SharedGameEvent downloaded = Find(document.Id);
  if (downloaded && downloaded->Tree->Version() >= document.Version) return;
  if (downloaded) Unload(document.Id);
  Append(std::move(document), downloaded != nullptr);
  if (EventExist(reference.Id)) files.SetShippedReference(reference);
}

// In place of an older version, if there is one.
void GameEventsController::Append(SpeedGameEvent document, bool isUpdate) {
  const auto record = State.Participations.GetOrCreate(document.Id);
  if (record->Meet(document.Version, isUpdate)) Save();
  if (record->IsDeletedFromServer) return Unload(record->Id);

  const auto event = std::make_shared<RuntimeGameEventInstance>(
      std::make_shared<GameEventTree>(sdk, experimentsTree, std::move(document)), record);
  event->IsUpdated = isUpdate && record->TakesPart();
  if (record->TakesPart() && event->ApplyMutations()) Save();
  gameEvents[record->Id] = event;
}

void GameEventsController::Unload(int64_t id) {
  gameEvents.Remove(id);
  loader.RemoveCurrentBundle(id);
}

void GameEventsController::DownloadRemoteBundles() {
  const auto onItem = [this](int64_t id) {
    OnGameEventDownloaded.Fire(id);
    if (sdk.Settings().Bundles.GameEventsAutoEnrolling) CheckUpdates(true);
  };
  downloader.StartDownload(onItem, std::bind_front(&GameEventsController::MetadataListWasDownloaded, this),
                           [this](bool isComplete) {
                             if (isComplete) OnAllGameEventsDownloaded.Fire();
                             AskWhetherAnyIsOver();
                           });
}

auto GameEventsController::MetadataListWasDownloaded(const std::vector<Promoted>& descriptions)
    -> std::vector<Promoted> {
  listed.emplace();
  std::vector<Promoted> wanted;
  for (const Promoted& one : descriptions) {
    const std::optional<DateTime> end = EndOfPromoted(one);
    (*listed)[one.Id.Id] = one.Duration == 0 ? end : std::nullopt;
    if (!end) continue;
    if (const auto* const record = State.Participations.Find(one.Id.Id); record && (*record)->Hear(one.Version, *end))
      Save();
    if (IsWanted(one, *end)) wanted.push_back(one);
  }
  for (const auto& [id, record] : State.Participations) {
    const bool isListed = !IsWithdrawn(id);
    if (!isListed && !EventExist(id)) continue;
    if (std::exchange(record->IsDeletedFromServer, !isListed) == isListed) Save();
  }
  return wanted;
}

bool GameEventsController::IsWanted(const Promoted& description, DateTime end) const {
  const auto* const known = State.Participations.Find(description.Id.Id);
  if (known && (*known)->Finished) return false;
  const SharedGameEvent loaded = Find(description.Id.Id);
  if (loaded && loaded->Tree->Version() >= description.Version) return false;
  // Whatever the end date: the player's hours may outlast it, and this version may mend what is damaged or not sound.
  if (known && (*known)->TakesPart() && (!loaded || !loaded->IsSound() || loaded->Tree->UseDuration())) return true;
  return end.ToUtc() > sdk.clock.ReliableUtcTime();
}

}  // namespace lumora
