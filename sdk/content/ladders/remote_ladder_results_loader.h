/*
 * Declares the stateless reader of ladder results, whose queries all deliver a LadderRanks through
 * the same pair of callbacks.
 */
#pragma once
#include <functional>

#include "sdk/content/ladders/ladders_state.h"

namespace lumora {

using OnLadderRanks = std::function<void(const LadderRanks&)>;

// Reads results from the server. Nothing is tried again or kept. Both callbacks must be there.
class RemoteLadderResultsLoader {
 public:
  explicit RemoteLadderResultsLoader(backend::ranksmith::ProtectedUserScoreServiceClient client)
      : client(std::move(client)) {}

  // The flag changes rank numbers only: the entries stay in the order in which the server sent
  // them.
  void FetchTop(const LadderTable& table, int limit, bool sortLocalUserFirst, OnLadderRanks onSuccess,
                OnFail onFail) const;
  void FetchNearby(const LadderTable& table, const Guid& user, int limit, OnLadderRanks onSuccess, OnFail onFail) const;
  // Above and below start from a whole rank entry, not just a user id as in FetchNearby, so the
  // caller must already hold the pivot's entry.
  void FetchAboveRank(const LadderTable& table, const LadderRank& pivot, int limit, OnLadderRanks onSuccess,
                      OnFail onFail) const;
  void FetchBelowRank(const LadderTable& table, const LadderRank& pivot, int limit, OnLadderRanks onSuccess,
                      OnFail onFail) const;
  void FetchRank(const LadderTable& table, const Guid& user, OnLadderRanks onSuccess, OnFail onFail) const;  // as Me

 private:
  backend::ranksmith::ProtectedUserScoreServiceClient client;
};

}  // namespace lumora
