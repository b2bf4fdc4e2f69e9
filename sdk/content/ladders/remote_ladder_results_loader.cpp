/*
 * Sends each ladder query to the score service and brings the differently shaped answers into one
 * LadderRanks. An answer is either a result, which goes to onSuccess, or a refusal, which becomes
 * an exception for onFail. FetchTop can also rearrange the ranks on the device before it passes
 * them on.
 */
#include "sdk/content/ladders/remote_ladder_results_loader.h"

#include <algorithm>

#include "backend/rpc/client_transport.h"
#include "sdk/core/sdk_exceptions.h"

namespace lumora {
namespace {

// Shared by all five queries, so a change here affects every read in this class.
const auto* const ladderReading = &TransportFactory::TransportContextJwtFailOnAuth;

LadderRanks RanksOf(const backend::ranksmith::RankWithTop& answer) { return {answer.Me, answer.Ranks}; }
LadderRanks RanksOf(const backend::ranksmith::RankWithOthers& answer) { return {answer.Me, answer.Others}; }
// A single rank travels as Me with no Others, since QVLadder::FetchRank takes its result from Me.
LadderRanks RanksOf(const LadderRank& answer) { return {answer, {}}; }

// The generic lambda serves all answer types, with RanksOf chosen by overload. Neither callback is
// tested before the call, so an empty one would throw.
auto RanksOrRefusal(OnLadderRanks onSuccess, OnFail onFail) {
  return [onSuccess = std::move(onSuccess), onFail = std::move(onFail)](const auto& answer) {
    answer.IsRight() ? onSuccess(RanksOf(answer.GetRight()))
                     : onFail(std::make_exception_ptr(GenericFailureException(answer.GetLeft())));
  };
}

// The player takes the best rank among equal scores, and those who were ahead move down. The list keeps its order, and
// the player's own entry in it its rank.
void MoveLocalUserToTop(LadderRank& me, std::vector<LadderRank>& ranks) {
  auto entry = std::ranges::find(ranks, me.Score, &LadderRank::Score);
  // Nothing changes if nobody in the list shares the score, or if the first who does is not ahead
  // of the player.
  if (entry == ranks.end() || entry->Rank_ >= me.Rank_) return;
  // With the player 5th and equal scores at ranks 2, 3 and 4, the player becomes 2nd and the
  // others 3, 4 and 5. Reaching the former rank, 5, ends the loop just before the player's own
  // entry; a list cut short by the limit ends it sooner.
  const uint64_t former = std::exchange(me.Rank_, entry->Rank_);
  while (entry != ranks.end() && ++entry->Rank_ != former) ++entry;
}

}  // namespace

void RemoteLadderResultsLoader::FetchTop(const LadderTable& table, int limit, bool sortLocalUserFirst,
                                         OnLadderRanks onSuccess, OnFail onFail) const {
  const auto sorted = [=](LadderRanks top) {
    if (sortLocalUserFirst) MoveLocalUserToTop(*top.Me, top.Others);
    onSuccess(top);
  };
  client.FetchTop(table.Selection(), limit, RanksOrRefusal(sorted, onFail), onFail, {}, ladderReading);
}

void RemoteLadderResultsLoader::FetchNearby(const LadderTable& table, const Guid& user, int limit,
                                            OnLadderRanks onSuccess, OnFail onFail) const {
  client.FetchNearby(table.Selection(), {user}, limit, RanksOrRefusal(onSuccess, onFail), onFail, {}, ladderReading);
}

void RemoteLadderResultsLoader::FetchAboveRank(const LadderTable& table, const LadderRank& pivot, int limit,
                                               OnLadderRanks onSuccess, OnFail onFail) const {
  client.FetchAboveRank(table.Selection(), pivot, limit, RanksOrRefusal(onSuccess, onFail), onFail, {}, ladderReading);
}

void RemoteLadderResultsLoader::FetchBelowRank(const LadderTable& table, const LadderRank& pivot, int limit,
                                               OnLadderRanks onSuccess, OnFail onFail) const {
  client.FetchBelowRank(table.Selection(), pivot, limit, RanksOrRefusal(onSuccess, onFail), onFail, {}, ladderReading);
}

void RemoteLadderResultsLoader::FetchRank(const LadderTable& table, const Guid& user, OnLadderRanks onSuccess,
                                          OnFail onFail) const {
  client.FetchRank(table.Selection(), {user}, RanksOrRefusal(onSuccess, onFail), onFail, {}, ladderReading);
}

}  // namespace lumora
