#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "base/event.h"
#include "sdk/content/game_events/qv_game_event.h"

namespace lumora {

// Timed events, each with a configuration of its own. They begin and change only at a start and in ApplyLocalUpdates,
// unless the settings have each download applied at once. But their end is what the server's list told last, and what
// is over leaves GameEvents() by itself.
struct QVGameEvents {
  // The first three only for those that the player takes part in. What happens during initialisation is told at its
  // end.
  static Event<const QVGameEvent&>& OnGameEventApplied();
  static Event<const QVGameEvent&>& OnGameEventUpdated();
  static Event<const QVPastDueGameEvent&>& OnGameEventClosed();
  static Event<int64_t>& OnGameEventDownloaded();

  // The game's own condition, to be set before initialisation. One that throws counts as a no.
  using AvailabilityCheck = std::function<bool(const QVGameEvent&)>;
  static AvailabilityCheck CustomAvailabilityChecking();
  static void SetCustomAvailabilityChecking(AvailabilityCheck check);

  static std::vector<QVGameEvent> GameEvents();  // all that are not over, whether the player takes part or not
  static std::vector<QVPastDueGameEvent> PastDueGameEvents();  // over for good: the server has told the time
  static std::vector<int64_t> PreparingGameEvents();           // downloaded, not yet applied
  static bool IsExpectingNews();                               // some may be on their way, or wait to be applied

  // Also of those that are not here, by the server's last list:
  static bool IsWithdrawn(int64_t id);                 // it lacks this one
  static std::optional<DateTime> EndTime(int64_t id);  // for this player, in UTC; long ago if it was finished
  static bool MayBePutOff(DateTime end);               // it was read before that end, so nothing ends for good yet

  static bool ApplyLocalUpdates(bool withExperiments);  // true when an event has come or was decided
  static void DownloadRemoteUpdates();

 private:
  friend class GameEventsController;
  static void Inject(SdkRuntime& sdk, GameEventsController& controller);
};

}  // namespace lumora
