// How the ladders' results are read: from the server, or from the cache once they are final.
#include <limits>
#include <stdexcept>

#include "sdk/content/ladders/ladders_controller.h"
#include "sdk/core/time/time_controller.h"

namespace lumora {
namespace {

std::exception_ptr NotCached(const std::string& which) {
  return std::make_exception_ptr(std::runtime_error("Can't find cached user " + which));
}

// No ranks means that the user is not in the cache, which is a failure and not an empty list.
void AnswerAround(const Guid& user, const std::optional<LadderRanks>& ranks, const OnLadderRanks& onSuccess,
                  const OnFail& onFail) {
  ranks ? onSuccess(*ranks) : onFail(NotCached(user.Text()));
}

}  // namespace

void LaddersController::FetchTop(const Guid& ladderId, EventId eventId, int limit, bool sortLocalUserToTop,
                                 OnLadderRanks onSuccess, OnFail onFail) {
  const auto call = Validate(ladderId, eventId, RequestType::GetResult, onFail);
  if (!call) return;
  // Once the results are final, no request is made.
  if (call->LoadOnlyLocal) return onSuccess(CachedScoresOf(call->Table).Top(limit));

  // Whether the event is over is settled before the request goes out. An answer to a request made
  // before the end, but arriving after it, is therefore not taken as final.
  const auto fetch = [=, this, table = call->Table](bool isOver) {
    const auto keep = [=, this, player = sdk.LocalUserId()](const LadderRanks& top) {
      // The player changed while the request was under way. The caller still gets the answer, but
      // it must not enter the cache of the new player.
      if (player != sdk.LocalUserId()) return onSuccess(top);
      LadderCachedData& cached = CachedDataOf(table);
      cached.GetOrCreateLadderInstanceState(table.SegmentId).UpdateLocalCache(top);
      // Never cleared here, so a late answer to an earlier request cannot make final results open
      // again.
      cached.ResultsAlreadyReceivedAfterEnd |= isOver;
      Save();
      onSuccess(top);
    };
    remote.FetchTop(table, limit, sortLocalUserToTop, keep, onFail);
  };
  const auto isOver = [=, this] { return GetEndDate(ladderId, eventId) < sdk.clock.ReliableLocalTime(); };
  // The server's time is asked for only when the local clock puts the end in the past. If that
  // fails, the top is fetched all the same but not marked as final, so a later call can still
  // settle it.
  if (!isOver()) return fetch(false);
  // The device's clock may be ahead.
  sdk.Get<TimeController>().GetServerTime([=](DateTime) { fetch(isOver()); }, [=](auto) { fetch(false); });
}

void LaddersController::FetchNearby(const Guid& ladderId, EventId eventId, const Guid& user, int limit,
                                    OnLadderRanks onSuccess, OnFail onFail) {
  const auto call = Validate(ladderId, eventId, RequestType::GetResult, onFail);
  if (!call) return;
  if (!call->LoadOnlyLocal) return remote.FetchNearby(call->Table, user, limit, onSuccess, onFail);
  // The limit is passed for each side of the user, not for both together.
  AnswerAround(user, CachedScoresOf(call->Table).Around(user, limit, limit), onSuccess, onFail);
}

void LaddersController::FetchBeside(const Guid& ladderId, EventId eventId, const Guid& cachedPivot, Side side,
                                    int limit, OnLadderRanks onSuccess, OnFail onFail) {
  const auto call = Validate(ladderId, eventId, RequestType::GetResult, onFail);
  if (!call) return;
  const bool isAbove = side == Side::Above;
  const LadderInstanceState& cached = CachedScoresOf(call->Table);
  if (call->LoadOnlyLocal) {
    // Only the wanted side gets the limit: for 10 above, the cache is asked for 10 and 0.
    return AnswerAround(cachedPivot, cached.Around(cachedPivot, isAbove ? limit : 0, isAbove ? 0 : limit), onSuccess,
                        onFail);
  }
  // The server is asked relative to the pivot's cached rank, not just its id. A pivot that is not
  // in the cache ends in onFail with no request sent.
  const LadderRank* pivot = cached.GetUserRank(cachedPivot);
  if (!pivot) return onFail(NotCached(isAbove ? "for getting above." : "for getting below."));
  isAbove ? remote.FetchAboveRank(call->Table, *pivot, limit, onSuccess, onFail)
          : remote.FetchBelowRank(call->Table, *pivot, limit, onSuccess, onFail);
}

void LaddersController::FetchRank(const Guid& ladderId, EventId eventId, const Guid& user, OnLadderRanks onSuccess,
                                  OnFail onFail) {
  const auto call = Validate(ladderId, eventId, RequestType::GetResult, onFail);
  if (!call) return;
  if (!call->LoadOnlyLocal) return remote.FetchRank(call->Table, user, onSuccess, onFail);
  const LadderRank* rank = CachedScoresOf(call->Table).GetUserRank(user);
  // A single rank, with the rest of the result left empty.
  rank ? onSuccess({*rank, {}}) : onFail(NotCached(""));
}

// Never asks the server: it gives all that is cached, final or not, and nothing if the ladder is
// not available.
std::optional<LadderRanks> LaddersController::GetLocalLadderScores(const Guid& ladderId, EventId eventId) {
  const auto call = Validate(ladderId, eventId, RequestType::GetResult);
  if (!call) return std::nullopt;
  return CachedScoresOf(call->Table).Top(std::numeric_limits<int>::max());
}

}  // namespace lumora
