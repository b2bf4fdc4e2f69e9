#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "sdk/content/ladders/ladders_segment_evaluator.h"
#include "sdk/content/ladders/qv_base_ladder.h"
#include "sdk/content/ladders/remote_ladder_results_loader.h"

namespace lumora {

class LaddersQueueProcessor;

// All ladders that the device knows, and whether each may take a score or give results right now. A ladder is
// unlimited, or lives inside game events, one of which every call on it names. An unknown ladder is logged.
class LaddersController : public ControllerWithSaveRoutine<LaddersState> {
 public:
  using EventId = std::optional<int64_t>;
  using Definition = backend::ranksmith::LadderTemplate;
  enum class RequestType { UpdateResult, GetResult };

  // Builds the queue, too.
  LaddersController(SdkRuntime& sdk, const backend::ranksmith::ProtectedUserScoreServiceClient& client,
                    const ITraitsGetter& traits, const FormulaCalculator& formulas,
                    const IGameEventsProvider& gameEvents);

  // --- the ladders
  const std::vector<LadderSerializedData>& Ladders() const { return State.Ladders; }
  const Definition* GetLeaderboard(const Guid& ladderId);
  std::optional<int> GetCapacity(const Guid& ladderId);
  DateTime GetStartDate(const Guid& ladderId, EventId eventId);
  DateTime GetEndDate(const Guid& ladderId, EventId eventId);
  bool IsAvailable(const Guid& ladderId, EventId eventId, RequestType type);
  void CreateEventDrivenLeaderboardState(const Guid& referenceId, const Guid& ladderId);
  // Where a game event keeps the one facade of its ladder; empty at first.
  std::shared_ptr<QVBaseLadder>& GetLadder(int64_t eventId, const Guid& ladderId) {
    return apiEventDrivenLadders[{eventId, ladderId}];
  }

  // --- what the player brings. What the ladder does not take now is dropped.
  void StartSendingScores();
  void SendScore(const Guid& ladderId, uint64_t score, EventId eventId);
  bool HaveNotSentScore(const Guid& ladderId) const;
  void SetUserData(const Guid& ladderId, const std::string& key, const std::string& value, EventId eventId);
  void SetUserData(const Guid& ladderId, const LadderValues& values, EventId eventId);
  void SetSegment(const Guid& ladderId, const std::string& segment, EventId eventId);
  LadderSegment GetCurrentSegment(const Guid& ladderId, EventId eventId);

  // --- results; both callbacks must be there. Only the top is cached, and the first one that comes after the end of a
  // game event is final: from then on the cache answers everything.
  void FetchTop(const Guid& ladderId, EventId eventId, int limit, bool sortLocalUserToTop, OnLadderRanks onSuccess,
                OnFail onFail);
  void FetchNearby(const Guid& ladderId, EventId eventId, const Guid& user, int limit, OnLadderRanks onSuccess,
                   OnFail onFail);
  enum class Side { Above, Below };
  void FetchBeside(const Guid& ladderId, EventId eventId, const Guid& cachedPivot, Side side, int limit,
                   OnLadderRanks onSuccess, OnFail onFail);
  void FetchRank(const Guid& ladderId, EventId eventId, const Guid& user, OnLadderRanks onSuccess, OnFail onFail);
  std::optional<LadderRanks> GetLocalLadderScores(const Guid& ladderId, EventId eventId);

 private:
  // A definition and its state; for the length of a call.
  struct RuntimeLadderInstance {
    const Definition& LadderTemplate;
    LadderSerializedData& SerializedData;
    bool IsUnlimited() const;
  };
  struct LadderValidationResult {
    LadderTable Table;
    std::optional<SharedGameEventData> Event;
    bool LoadOnlyLocal = false;
  };

  void Reconcile();
  void FollowPlayer();
  LadderSerializedData* StateOf(const Guid& ladderId);
  std::optional<RuntimeLadderInstance> Find(const Guid& ladderId);
  std::optional<SharedGameEventData> EventOf(const RuntimeLadderInstance& ladder, EventId eventId) const;
  LadderCachedData& CachedDataOf(const LadderTable& table);  // of a known ladder
  const LadderInstanceState& CachedScoresOf(const LadderTable& table);

  std::optional<std::string> WhyUnavailable(const RuntimeLadderInstance& ladder, EventId eventId,
                                            RequestType type) const;
  std::optional<LadderValidationResult> Validate(const Guid& ladderId, EventId eventId, RequestType type,
                                                 const OnFail& onFail = {});
  void ChangeUserData(const Guid& ladderId, EventId eventId, const std::function<bool(SharedLadderMeta&)>& change);

  LaddersQueueProcessor& queue;
  const RemoteLadderResultsLoader remote;
  const LaddersSegmentEvaluator segments;
  const IGameEventsProvider& eventsProvider;
  OrderedMap<Guid, Definition> bundled;
  std::map<std::pair<int64_t, Guid>, std::shared_ptr<QVBaseLadder>> apiEventDrivenLadders;
  Subscription scoresSent;
};

}  // namespace lumora
