/*
 * Sends scores and user data to the server one request at a time, from the front of a saved queue.
 * Each table has at most one request, so a newer score replaces the one that waits. The front
 * request stays in the queue until its answer comes and so survives a restart; queueIsProcessing
 * keeps a second one from starting meanwhile. Changes made to it under way are noted in
 * needResend, which decides after the answer whether it leaves or goes again.
 */
#include "sdk/content/ladders/ladders_queue_processor.h"

#include <algorithm>

#include "sdk/content/participation.h"
#include "sdk/core/json/saved_types.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/time/time_controller.h"

namespace lumora {

// A waiting request is saved under these names; a renamed field would be lost from queues that are
// already on devices.
void LadderUpdateRequest::Describe(Fields& fields) {
  fields("UpdateType", UpdateType);
  fields("SegmentId", Table.SegmentId);
  fields("GameEventId", Table.GameEventId);
  fields("LadderId", Table.LadderId);
  fields("Meta", Meta);
  fields("Timestamp", Timestamp);
  fields("Score", Score);
  fields("EventDrivenData", EventDrivenData);
}

// Only scores of game events expire; user data and scores without an event wait as long as they
// must. At exactly the end a score still counts.
bool LadderUpdateRequest::IsPastDue(DateTime utcNow) const {
  return HasScore() && EventDrivenData && EventDrivenData->End.ToUtc() < utcNow;
}

void LaddersQueueState::Describe(Fields& fields) { fields("Queue", Queue); }

LaddersQueueProcessor::LaddersQueueProcessor(SdkRuntime& sdk,
                                             backend::ranksmith::ProtectedUserScoreServiceClient client)
    : ControllerWithSaveRoutine(sdk, {.DataPath = sdk.paths.User.LaddersQueue}), client(std::move(client)) {
  Load();
  // Asked on each update, but nothing goes out before StartSendingScores.
  sending = sdk.behaviour.ApplicationUpdate([this](float, DateTime) { SendNextRequest(); });
}

// Belongs before the start of sending: if the front request were removed while under way, its
// answer would be applied to the next one.
void LaddersQueueProcessor::UpdateQueueBasedOnExistingLadders(const std::function<bool(const Guid&)>& exists) {
  const auto isVoid = [&](const LadderUpdateRequest& request) { return !exists(request.Table.LadderId); };
  if (std::erase_if(State.Queue, isVoid) > 0) Save();
}

void LaddersQueueProcessor::StartSendingScores() {
  if (std::exchange(queueStarted, true))
    return QVDebug::Ladders.LogError("LaddersQueueProcessor:: Requests queue already started.");
  SendNextRequest();
}

void LaddersQueueProcessor::SendScore(const LadderTable& table, uint64_t score, const SharedLadderMeta& userData,
                                      const std::optional<SharedGameEventData>& gameEvent) {
  LadderUpdateRequest* request = Find(table);
  // Growing the queue may move the requests, even the one under way, so no reference to them may
  // be kept between calls.
  if (!request) request = &State.Queue.emplace_back(LadderUpdateRequest{table});
  // A request that held only user data becomes a full one. The new score replaces the old one even
  // if it is lower.
  request->UpdateType = UpdateLadderRequestType::ScoreAndMeta;
  request->Score = score;
  request->Meta = userData;
  request->Timestamp = sdk.clock.ReliableLocalTime();
  if (gameEvent) request->EventDrivenData = {.End = gameEvent->EndDate, .Start = gameEvent->StartDate};
  NoteChange(*request, ResendOption::ScoreAndMeta);
}

void LaddersQueueProcessor::UpdateUserDataForAllSegments(const Guid& ladderId, std::optional<int64_t> gameEventId,
                                                         const std::vector<LadderSegment>& segments,
                                                         const SharedLadderMeta& userData) {
  for (const LadderSegment& segment : segments) {
    const LadderTable table{ladderId, gameEventId, segment};
    // Segments with nothing waiting get a request for user data alone.
    if (!Find(table)) State.Queue.push_back({table, UpdateLadderRequestType::OnlyMeta});
  }
  // Goes through the whole queue, so waiting scores get the new data as well and remain scores.
  for (LadderUpdateRequest& request : State.Queue) {
    if (request.Table.LadderId != ladderId || request.Table.GameEventId != gameEventId) continue;
    request.Meta = userData;
    NoteChange(request, ResendOption::OnlyMeta);
  }
}

// A score under way still counts as not sent, as it stays in the queue until the answer.
bool LaddersQueueProcessor::HaveNotSentScore(const Guid& ladderId) const {
  return std::ranges::any_of(State.Queue, [&](const LadderUpdateRequest& request) {
    return request.Table.LadderId == ladderId && request.HasScore();
  });
}

bool LaddersQueueProcessor::Holds(const LadderTable& table, uint64_t score) {
  const LadderUpdateRequest* request = Find(table);
  return request && request->HasScore() && request->Score == score;
}

LadderUpdateRequest* LaddersQueueProcessor::Find(const LadderTable& table) {
  const auto found = std::ranges::find(State.Queue, table, &LadderUpdateRequest::Table);
  return found == State.Queue.end() ? nullptr : &*found;
}

void LaddersQueueProcessor::NoteChange(const LadderUpdateRequest& request, ResendOption change) {
  // Only the front request can be under way; the others go out later with their newest values
  // anyway. The greater mark wins, so a change of user data does not hide a new score.
  if (&request == &State.Queue.front()) needResend = std::max(needResend, change);
  Save();
}

void LaddersQueueProcessor::SendNextRequest() {
  if (!queueStarted || queueIsProcessing || State.Queue.empty()) return;
  const LadderUpdateRequest& request = State.Queue.front();
  // What goes out now has all changes so far, so only later ones count.
  needResend = ResendOption::None;
  queueIsProcessing = true;
  if (request.IsPastDue(sdk.clock.ReliableUtcTime())) return DropIfPastDue();
  request.HasScore() ? SendScoreOf(request) : SendMetaOf(request);
}

// The device's clock may be ahead.
void LaddersQueueProcessor::DropIfPastDue() {
  const auto told = [this](DateTime now) {
    // An expired score leaves the queue like a sent one, but OnScoreSent is not fired, so the
    // cache does not take it.
    if (State.Queue.front().IsPastDue(now)) return HandleSuccessRequest();
    queueIsProcessing = false;
    SendNextRequest();
  };
  sdk.Get<TimeController>().GetServerTime(told, [this](std::exception_ptr) { Retry(); });
}

void LaddersQueueProcessor::SendScoreOf(const LadderUpdateRequest& request) {
  const auto where = request.Table.Selection();
  // Copied, because by the time of the answer the request may have moved or hold a newer score;
  // the event must report the one that was sent.
  const auto answered = [this, table = request.Table, score = request.Score,
                         player = sdk.LocalUserId()](const auto& answer) {
    using enum backend::shared::GenericFailureCode;
    if (player != sdk.LocalUserId()) return Retry();  // linking has made the player another one, who lacks the score
    // These three refusals are taken as the last word: the score is dropped without OnScoreSent.
    // After any other failure it is sent again.
    if (answer.IsRight()) {
      OnScoreSent.Fire(table, score);
    } else if (const auto code = answer.GetLeft().Code;
               code != EntityNotFound && code != ConditionNotMet && code != AssertionFailed) {
      return Retry();
    }
    HandleSuccessRequest();
  };
  client.UpdateScore({request.Timestamp,
                      request.Score,
                      {where.Period, where.Segment, where.GameEvent, where.Id},
                      *request.Meta.values,
                      request.EventDrivenData},
                     answered, [this](std::exception_ptr) { Retry(); });
}

void LaddersQueueProcessor::SendMetaOf(const LadderUpdateRequest& request) {
  const auto answered = [this](const auto& answer) {
    // A missing entry cannot take user data, so the request is given up; other failures are tried
    // again.
    const bool isDone =
        answer.IsRight() || answer.GetLeft().Code == backend::shared::GenericFailureCode::EntityNotFound;
    isDone ? HandleSuccessRequest() : Retry();
  };
  client.UpdateMeta(request.Table.Selection(), *request.Meta.values, answered, [this](std::exception_ptr) { Retry(); });
}

void LaddersQueueProcessor::HandleSuccessRequest() {
  deferredCall.Reset();
  queueIsProcessing = false;
  // If 700 arrives while 500 is under way, the request already holds 700 and is marked
  // ScoreAndMeta: it stays as it is and goes again. If only user data changed, the score is done
  // and just the data is sent again. Without a change the request leaves.
  if (needResend == ResendOption::None) State.Queue.erase(State.Queue.begin());
  if (needResend == ResendOption::OnlyMeta) State.Queue.front().UpdateType = UpdateLadderRequestType::OnlyMeta;
  Save();
  SendNextRequest();
}

void LaddersQueueProcessor::Retry() {
  // queueIsProcessing stays set until the deferred call runs, so the updates in between send
  // nothing. The front request then goes out with whatever values it has by that time.
  deferredCall.Call([this] {
    queueIsProcessing = false;
    SendNextRequest();
  });
}

}  // namespace lumora
