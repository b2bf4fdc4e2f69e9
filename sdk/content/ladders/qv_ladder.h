#pragma once
#include "sdk/content/ladders/ladder_exceptions.h"
#include "sdk/content/ladders/qv_base_ladder.h"

namespace lumora {

// A leaderboard whose players' data the game reads as a T. The game derives a class for each, and offers what it needs:
//
//   struct AllTime : QVLadder<std::string> {
//     AllTime() : QVLadder(id) {}
//     using QVLadder::UpdateScore, QVLadder::FetchTop;
//     std::string MapToUserData(const LadderValues& data) const override { ... }
//   };
//
// Queries need the login. Those of a ladder that is destroyed meanwhile call nobody back.
template <class T>
class QVLadder : public QVBaseLadder {
 protected:
  using QVBaseLadder::QVBaseLadder;
  using OnUsers = std::function<void(const QVLadderUsers<T>&)>;

  virtual T MapToUserData(const LadderValues& data) const = 0;

  // All of the table, with the player first among equal scores.
  void FetchAll(EventId eventId, OnUsers onSuccess, OnFail onFail = {}) const {
    Fetch(Query::All, {}, 0, eventId, Typed(onSuccess), onFail);
  }
  void FetchTop(int limit, EventId eventId, OnUsers onSuccess, OnFail onFail = {}) const {
    Fetch(Query::Top, {}, limit, eventId, Typed(onSuccess), onFail);
  }
  void FetchNearby(const Guid& user, EventId eventId, int count, OnUsers onSuccess, OnFail onFail = {}) const {
    Fetch(Query::Nearby, user, count, eventId, Typed(onSuccess), onFail);
  }
  // The pivot of these two is the player, or one of the last top that was fetched.
  void FetchAbove(const Guid& pivot, EventId eventId, int count, OnUsers onSuccess, OnFail onFail = {}) const {
    Fetch(Query::Above, pivot, count, eventId, Typed(onSuccess), onFail);
  }
  void FetchBelow(const Guid& pivot, EventId eventId, int count, OnUsers onSuccess, OnFail onFail = {}) const {
    Fetch(Query::Below, pivot, count, eventId, Typed(onSuccess), onFail);
  }
  void FetchRank(const Guid& user, EventId eventId, std::function<void(const QVLadderUserData<T>&)> onSuccess,
                 OnFail onFail = {}) const {
    const auto answer = [onSuccess](const QVLadderUsers<T>& users) { SafeCallback::Call(onSuccess, *users.Me); };
    Fetch(Query::Rank, user, 0, eventId, Typed(answer), onFail);
  }
  // The last top that was fetched; none only before the SDK is initialised.
  std::optional<QVLadderUsers<T>> FetchCachedScores(EventId eventId = {}) const {
    const auto users = CachedScores(eventId);
    return users ? std::optional(Typed(*users)) : std::nullopt;
  }

 private:
  QVLadderUserData<T> Typed(const QVLadderUserData<LadderValues>& user) const {
    return {user.IdentityId, user.Rank, user.Score, user.CreatedAt, MapToUserData(user.UserData)};
  }
  QVLadderUsers<T> Typed(const Users& users) const {
    QVLadderUsers<T> typed;
    if (users.Me) typed.Me = Typed(*users.Me);
    for (const auto& other : users.Others) typed.Others.push_back(Typed(other));
    return typed;
  }
  std::function<void(const Users&)> Typed(OnUsers onSuccess) const {
    return [this, onSuccess](const Users& users) { SafeCallback::Call(onSuccess, Typed(users)); };
  }
};

// The ladder of one game event, to be made once the SDK is initialised. Its class is constructed from the ids of the
// game event and the ladder, and passes its `gameEventId` to the operations.
template <class T>
class QVEventDrivenLadder : public QVLadder<T> {
 protected:
  QVEventDrivenLadder(const Guid& ladderId, int64_t gameEventId, const Guid& referenceId)
      : QVLadder<T>(ladderId, gameEventId, referenceId) {}
};

}  // namespace lumora
