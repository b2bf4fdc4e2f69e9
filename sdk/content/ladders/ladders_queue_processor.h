#pragma once
#include <functional>
#include <vector>

#include "sdk/content/ladders/ladders_state.h"
#include "sdk/core/runtime/deferred_call.h"

namespace lumora {

struct SharedGameEventData;

enum class UpdateLadderRequestType { ScoreAndMeta, OnlyMeta };

struct LadderUpdateRequest {
  LadderTable Table;
  UpdateLadderRequestType UpdateType = UpdateLadderRequestType::ScoreAndMeta;
  SharedLadderMeta Meta{};
  DateTime Timestamp{};  // when the score was made
  uint64_t Score = 0;
  std::optional<backend::ranksmith::EventData> EventDrivenData{};
  void Describe(Fields& fields);

  bool HasScore() const { return UpdateType == UpdateLadderRequestType::ScoreAndMeta; }
  bool IsPastDue(DateTime utcNow) const;  // a score whose game event is over
};

struct LaddersQueueState {
  std::vector<LadderUpdateRequest> Queue;
  void Describe(Fields& fields);
};

// Carries scores and the player's ladder data to the server: one at a time, in order, across restarts, until each has
// arrived or is refused for good. A table has at most one request, which holds its newest score.
class LaddersQueueProcessor : public ControllerWithSaveRoutine<LaddersQueueState> {
 public:
  LaddersQueueProcessor(SdkRuntime& sdk, backend::ranksmith::ProtectedUserScoreServiceClient client);

  void UpdateQueueBasedOnExistingLadders(const std::function<bool(const Guid&)>& exists);  // before the start
  void StartSendingScores();

  void SendScore(const LadderTable& table, uint64_t score, const SharedLadderMeta& userData,
                 const std::optional<SharedGameEventData>& gameEvent);
  void UpdateUserDataForAllSegments(const Guid& ladderId, std::optional<int64_t> gameEventId,
                                    const std::vector<LadderSegment>& segments, const SharedLadderMeta& userData);
  bool HaveNotSentScore(const Guid& ladderId) const;
  bool Holds(const LadderTable& table, uint64_t score);
  Event<const LadderTable&, uint64_t> OnScoreSent;  // the server has accepted it

 private:
  enum class ResendOption { None, OnlyMeta, ScoreAndMeta };

  LadderUpdateRequest* Find(const LadderTable& table);
  void NoteChange(const LadderUpdateRequest& request, ResendOption change);
  void SendNextRequest();
  void SendScoreOf(const LadderUpdateRequest& request);
  void SendMetaOf(const LadderUpdateRequest& request);
  void DropIfPastDue();
  void HandleSuccessRequest();
  void Retry();

  const backend::ranksmith::ProtectedUserScoreServiceClient client;
  DeferredCall deferredCall{sdk};
  bool queueStarted = false;
  bool queueIsProcessing = false;                // the first request is in flight, or waits for its retry
  ResendOption needResend = ResendOption::None;  // what has changed in it since it left
  Subscription sending;
};

}  // namespace lumora
