/*
 * Joins each ladder's fixed definition with its saved state and decides what a call on it may do.
 * Calls look the ladder up with Find, which first drops the results of a former player;
 * WhyUnavailable then checks the game event and its dates, and Validate adds the segment, which
 * completes the table that scores and results belong to. Scores go into the queue and reach the
 * cache only once the queue reports them as sent. A ladder made for a game event has a state of
 * its own but borrows the definition of a bundled ladder.
 */
#include "sdk/content/ladders/ladders_controller.h"

#include <algorithm>
#include <charconv>
#include <limits>

#include "base/text.h"
#include "sdk/content/ladders/ladder_exceptions.h"
#include "sdk/content/ladders/ladders_queue_processor.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/settings/settings.h"

namespace lumora {
namespace {

// Keyed by the ladder's own id; of two entries with the same id the later one wins.
OrderedMap<Guid, LaddersController::Definition> GetBundledLadders(const LeaderboardSettings& settings) {
  const Measured timer("GetBundledLadders");
  OrderedMap<Guid, LaddersController::Definition> ladders;
  for (const Json& entry : settings.BundledLadders) {
    const auto ladder = backend::FromJson<LaddersController::Definition>(entry.Write());
    ladders[ladder.Id.LadderId] = ladder;
  }
  return ladders;
}

// A missing key is not the same as an empty value, so setting "" for a new key counts as a change.
bool HoldsLadderValue(const LadderMeta& meta, const std::string& key, const std::string& value) {
  const std::string* held = meta.Find(key);
  return held && *held == value;
}

}  // namespace

// The order at the end matters. Reconcile works on the loaded state, and the queue is cleared
// last, when each bundled ladder has a state; earlier, waiting requests of a ladder whose state is
// still to be made would be dropped.
LaddersController::LaddersController(SdkRuntime& sdk, const backend::ranksmith::ProtectedUserScoreServiceClient& client,
                                     const ITraitsGetter& traits, const FormulaCalculator& formulas,
                                     const IGameEventsProvider& gameEvents)
    : ControllerWithSaveRoutine(sdk, {.DataPath = sdk.paths.User.LaddersState}),
      queue(sdk.Build<LaddersQueueProcessor>(client)),
      remote(client),
      segments(formulas, traits),
      eventsProvider(gameEvents),
      bundled(GetBundledLadders(sdk.Settings().Ladders)) {
  // The cache thus holds the last score that was sent, not the last one asked for, and SendScore
  // compares with it. The ladder is known here, because requests of unknown ones leave the queue
  // below.
  scoresSent = queue.OnScoreSent.On([this](const LadderTable& table, uint64_t score) {
    CachedDataOf(table).GetOrCreateLadderInstanceState(table.SegmentId).SetScoreForLocalUser(score);
    Save();
  });
  Load({.logError = false});
  Reconcile();
  queue.UpdateQueueBasedOnExistingLadders([this](const Guid& id) { return StateOf(id) != nullptr; });
}

// Forgets the ladders and game events that are gone, and gives each new ladder a state.
void LaddersController::Reconcile() {
  // A ladder made for a game event stays as long as the bundled one it refers to. Find relies on
  // this when it takes the definition without a check.
  const auto isGone = [this](const LadderSerializedData& ladder) {
    return !bundled.Contains(ladder.ReferenceLadder.value_or(ladder.LadderId));
  };
  if (std::erase_if(State.Ladders, isGone) > 0) Save();

  for (LadderSerializedData& ladder : State.Ladders) {
    // Collected first, so that the map does not change while it is walked.
    std::vector<std::string> forgotten;
    for (const auto& [key, cached] : ladder.EventDrivenCachedData) {
      // The keys are event ids as text. One that does not start with a number leaves 0, and the
      // provider is asked about that id.
      int64_t id = 0;
      std::from_chars(key.data(), key.data() + key.size(), id);
      if (!eventsProvider.EventExist(id)) forgotten.push_back(key);
    }
    for (const std::string& key : forgotten) ladder.EventDrivenCachedData.Remove(key);
    if (!forgotten.empty()) Save();
  }

  // Runs after the clean-up and adds only what is missing, so known ladders keep their scores and
  // segments.
  for (const auto& [id, definition] : bundled) {
    if (StateOf(id)) continue;
    State.Ladders.push_back({id});
    Save();
  }
}

// ---- The ladders

bool LaddersController::RuntimeLadderInstance::IsUnlimited() const {
  return LadderTemplate.Duration.As<backend::ranksmith::Duration::UnlimitedDuration>();
}

// The pointer leads into the vector, so it holds only until a ladder is added or removed.
LadderSerializedData* LaddersController::StateOf(const Guid& ladderId) {
  const auto found = std::ranges::find(State.Ladders, ladderId, &LadderSerializedData::LadderId);
  return found == State.Ladders.end() ? nullptr : &*found;
}

// Linking may have made the player another one, who has other scores.
void LaddersController::FollowPlayer() {
  const Guid player = sdk.LocalUserId();
  // While the player is not known yet, nothing is forgotten.
  if (player.IsEmpty() || player == State.Owner) return;
  // The first player to be noted keeps what is there; only a change from one known player to
  // another forgets the results.
  if (!std::exchange(State.Owner, player).IsEmpty()) State.ForgetResults();
  Save();
}

// FollowPlayer comes first, so that no caller sees the cache of a former player. The definition
// must exist: Reconcile has removed the states without one, and later states are made from those
// that have one.
std::optional<LaddersController::RuntimeLadderInstance> LaddersController::Find(const Guid& ladderId) {
  FollowPlayer();
  if (LadderSerializedData* state = StateOf(ladderId))
    return RuntimeLadderInstance{*bundled.Find(state->ReferenceLadder.value_or(ladderId)), *state};
  QVDebug::Ladders.LogError("LaddersController:: Cannot find ladder with id \"{0}\"!", {ladderId.Text()});
  return std::nullopt;
}

// An unlimited ladder has no event, even if the caller names one.
std::optional<SharedGameEventData> LaddersController::EventOf(const RuntimeLadderInstance& ladder,
                                                              EventId eventId) const {
  return !ladder.IsUnlimited() && eventId ? eventsProvider.TryGetEventById(*eventId) : std::nullopt;
}

LadderCachedData& LaddersController::CachedDataOf(const LadderTable& table) {
  return StateOf(table.LadderId)->GetOrCreateCachedData(table.GameEventId);
}

const LadderInstanceState& LaddersController::CachedScoresOf(const LadderTable& table) {
  return CachedDataOf(table).GetCachedScores(table.SegmentId);
}

// The pointer leads into the definitions, which do not change after construction, so it outlives
// the call.
const LaddersController::Definition* LaddersController::GetLeaderboard(const Guid& ladderId) {
  const auto ladder = Find(ladderId);
  return ladder ? &ladder->LadderTemplate : nullptr;
}

// Without a bucket the capacity is the greatest int, so callers can compare with it as usual; only
// an unknown ladder gives none.
std::optional<int> LaddersController::GetCapacity(const Guid& ladderId) {
  const Definition* definition = GetLeaderboard(ladderId);
  if (!definition) return std::nullopt;
  const auto* bucket = definition->LadderType.As<backend::ranksmith::LadderType::UniqueBucket>();
  return bucket ? bucket->Value.Count : std::numeric_limits<int>::max();
}

// The default date stands for an unknown ladder, an unlimited one and an event that is not found.
DateTime LaddersController::GetStartDate(const Guid& ladderId, EventId eventId) {
  const auto ladder = Find(ladderId);
  const auto event = ladder ? EventOf(*ladder, eventId) : std::nullopt;
  return event ? event->StartDate : DateTime();
}

// Here an unknown ladder and one without an event differ: the first gives the default date, the
// second Never. FetchTop compares this with the clock to see whether results are final.
DateTime LaddersController::GetEndDate(const Guid& ladderId, EventId eventId) {
  const auto ladder = Find(ladderId);
  if (!ladder) return DateTime();
  const auto event = EventOf(*ladder, eventId);
  return event ? event->EndDate : QVBaseLadder::Never;
}

// Repeated calls do nothing, so a ladder that has a state keeps it.
void LaddersController::CreateEventDrivenLeaderboardState(const Guid& referenceId, const Guid& ladderId) {
  if (StateOf(ladderId)) return;
  const LadderSerializedData* reference = StateOf(referenceId);
  if (!reference) {
    return QVDebug::Ladders.LogError("LaddersController:: Can't find bundled ladder with id \"{0}\".",
                                     {referenceId.Text()});
  }
  // Refers straight to the bundled ladder: if B was made from A and C is made from B, C refers to
  // A. One lookup is then enough to find the definition.
  State.Ladders.push_back({ladderId, reference->ReferenceLadder.value_or(referenceId)});
  Save();
}

// ---- What a ladder allows

bool LaddersController::IsAvailable(const Guid& ladderId, EventId eventId, RequestType type) {
  const auto ladder = Find(ladderId);
  return ladder && !WhyUnavailable(*ladder, eventId, type);
}

// No text means that the call may go on. Results can still be read after the end of an event,
// while scores and user data are refused from then on.
std::optional<std::string> LaddersController::WhyUnavailable(const RuntimeLadderInstance& ladder, EventId eventId,
                                                             RequestType type) const {
  if (ladder.IsUnlimited()) return std::nullopt;
  // All reasons share the same places: {0} is the event, {1} the date and {2} the ladder; each
  // uses those it needs.
  const auto because = [&](const std::string& reason, DateTime date = {}) {
    return Compose("LaddersController:: " + reason,
                   {eventId ? std::to_string(*eventId) : "", date.Text("MM/dd/yyyy HH:mm:ss"),
                    ladder.SerializedData.LadderId.Text()});
  };
  const auto event = EventOf(ladder, eventId);
  if (!event) return because("Event \"{0}\" is not found. Can't interact with ladder \"{2}\"");
  if (event->Participation != ParticipationEnum::Participate)
    return because("Event with id \"{0}\" is not active. Can't interact with ladder \"{2}\".");
  // Both ends belong to the event: a score at exactly StartDate or EndDate is taken.
  const DateTime now = sdk.clock.ReliableLocalTime();
  if (now < event->StartDate)
    return because("Event \"{0}\" has not come yet ({1}). Can't interact with ladder \"{2}\".", event->StartDate);
  if (type == RequestType::UpdateResult && now > event->EndDate)
    return because("Event \"{0}\" already passed ({1}). Can't interact with ladder \"{2}\".", event->EndDate);
  return std::nullopt;
}

// The gate before scores and results. A refusal goes to onFail, which SendScore and
// GetLocalLadderScores leave out, and gives nothing back, so callers just return.
std::optional<LaddersController::LadderValidationResult> LaddersController::Validate(const Guid& ladderId,
                                                                                     EventId eventId, RequestType type,
                                                                                     const OnFail& onFail) {
  const auto refuse = [&](const auto& error) {
    SafeCallback::Call(onFail, std::make_exception_ptr(error));
    return std::nullopt;
  };
  const auto ladder = Find(ladderId);
  if (!ladder) return refuse(LadderNotExistsException(ladderId));
  if (const auto why = WhyUnavailable(*ladder, eventId, type)) return refuse(LadderNotAvailableException(*why));

  const auto event = EventOf(*ladder, eventId);
  const auto& segmentation = ladder->LadderTemplate.Segmentation;
  LadderCachedData& cached = ladder->SerializedData.GetOrCreateCachedData(event ? eventId : std::nullopt);
  // GetSegment may lock a segment in the cached data. The copy of the old one, made before, shows
  // whether there is something to save.
  const LadderSegment locked = cached.LockedSegment, segment = segments.GetSegment(cached, segmentation, event);
  if (cached.LockedSegment != locked) Save();
  // Only custom segmentation needs a segment; with any other kind the table may go without one.
  if (!segment && segmentation.SegmentationType.As<backend::ranksmith::SegmentationType::CustomSegmentation>()) {
    QVDebug::Ladders.LogError(
        "LaddersController:: Cannot apply null or empty segment for ladder \"{0}\" with custom segmentation.",
        {ladderId.Text()});
    return refuse(IncorrectLadderSetupException());
  }
  // Only an event's results become final, so an unlimited ladder is always asked for on the
  // server.
  return LadderValidationResult{{ladderId, eventId, segment}, event, event && cached.ResultsAlreadyReceivedAfterEnd};
}

// ---- What the player brings

void LaddersController::StartSendingScores() { queue.StartSendingScores(); }

bool LaddersController::HaveNotSentScore(const Guid& ladderId) const { return queue.HaveNotSentScore(ladderId); }

void LaddersController::SendScore(const Guid& ladderId, uint64_t score, EventId eventId) {
  const auto call = Validate(ladderId, eventId, RequestType::UpdateResult);
  if (!call) return;
  // The ladder is known after Validate, so the definition is there.
  const auto* unlimited = GetLeaderboard(ladderId)->Duration.As<backend::ranksmith::Duration::UnlimitedDuration>();
  const bool mayHaveBegunAnew = unlimited && unlimited->Value.Reset;
  // A score that was already sent or is waiting is not sent twice: after 500 was sent, another 500
  // is dropped, but 400 goes out. In a ladder that resets, the same 500 may belong to a new
  // period, so it goes out again.
  const bool isKnown = CachedScoresOf(call->Table).LocalScore == score || queue.Holds(call->Table, score);
  if (!isKnown || mayHaveBegunAnew)
    queue.SendScore(call->Table, score, CachedDataOf(call->Table).UserData, call->Event);
}

void LaddersController::SetUserData(const Guid& ladderId, const std::string& key, const std::string& value,
                                    EventId eventId) {
  ChangeUserData(ladderId, eventId, [&](SharedLadderMeta& data) {
    // False tells ChangeUserData to neither save nor send.
    if (HoldsLadderValue(*data.values, key, value)) return false;
    (*data.values)[key] = value;
    return true;
  });
}

void LaddersController::SetUserData(const Guid& ladderId, const LadderValues& values, EventId eventId) {
  ChangeUserData(ladderId, eventId, [&](SharedLadderMeta& data) {
    const auto isHeld = [&](const auto& entry) { return HoldsLadderValue(*data.values, entry.first, entry.second); };
    // The sizes must match too: with a and b held, a new set of only a passes the check of values,
    // yet b has to go.
    if (data.values->Size() == values.size() && std::ranges::all_of(values, isHeld)) return false;
    // Starts from empty data, so keys that are not among the new values disappear.
    data = {};
    for (const auto& [key, value] : values) (*data.values)[key] = value;
    return true;
  });
}

// The callback edits the data in place and says whether anything changed.
void LaddersController::ChangeUserData(const Guid& ladderId, EventId eventId,
                                       const std::function<bool(SharedLadderMeta&)>& change) {
  const auto ladder = Find(ladderId);
  if (!ladder || WhyUnavailable(*ladder, eventId, RequestType::UpdateResult)) return;
  LadderCachedData& cached = ladder->SerializedData.GetOrCreateCachedData(eventId);
  if (!change(cached.UserData)) return;
  Save();
  // Otherwise the new data waits in the cache and travels with the next score.
  if (ladder->LadderTemplate.KeepConsistent)
    queue.UpdateUserDataForAllSegments(ladderId, eventId, cached.GetExistedSegments(), cached.UserData);
}

// Does not ask whether the ladder is available, so a segment can be chosen before the event
// starts.
void LaddersController::SetSegment(const Guid& ladderId, const std::string& segment, EventId eventId) {
  if (segment.empty()) {
    return QVDebug::Ladders.LogError(
        "LaddersController:: Can not set null or empty string as custom segment for ladder \"{0}\"!",
        {ladderId.Text()});
  }
  const auto ladder = Find(ladderId);
  if (!ladder) return;
  LadderSegment& locked = ladder->SerializedData.GetOrCreateCachedData(eventId).LockedSegment;
  // A locking ladder keeps its first segment that is not empty; others may change it at any time.
  if (ladder->LadderTemplate.Segmentation.LockSegment && locked && !locked->empty()) {
    return QVDebug::Ladders.LogError("LaddersController:: Custom segment for ladder \"{0}\" is already set (\"{1}\")!",
                                     {ladderId.Text(), *locked});
  }
  locked = segment;
  Save();
}

// Gives what is stored and evaluates nothing, so there is none until SetSegment or a validated
// call has set one.
LadderSegment LaddersController::GetCurrentSegment(const Guid& ladderId, EventId eventId) {
  const auto ladder = Find(ladderId);
  return ladder ? ladder->SerializedData.GetOrCreateCachedData(eventId).LockedSegment : std::nullopt;
}

}  // namespace lumora
