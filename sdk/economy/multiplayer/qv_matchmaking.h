#pragma once
#include <memory>

#include "sdk/economy/multiplayer/qv_room.h"

namespace lumora {

enum class MatchmakingState { NotInitialized, Finding, Found, Canceled, Failed };
enum class MatchmakingFailReason { SocketError, ServiceError, InvalidUser, NotFound };

// How a search stands: one of the five below.
struct IQVMatchmakingState {
  explicit IQVMatchmakingState(MatchmakingState state) : State(state) {}
  virtual ~IQVMatchmakingState() = default;
  const MatchmakingState State;

  template <class T>
  const T* As() const {
    return dynamic_cast<const T*>(this);
  }
};

struct QVMatchmakingPendingState : IQVMatchmakingState {
  QVMatchmakingPendingState() : IQVMatchmakingState(MatchmakingState::Finding) {}
};

// Enough players are there, and the server waits a little for more.
struct QVMatchmakingPreparingState : IQVMatchmakingState {
  explicit QVMatchmakingPreparingState(std::vector<QVMatchUser> users)
      : IQVMatchmakingState(MatchmakingState::Finding), Users(std::move(users)) {}
  std::vector<QVMatchUser> Users;
};

struct QVMatchmakingFoundState : IQVMatchmakingState {
  QVMatchmakingFoundState() : IQVMatchmakingState(MatchmakingState::Found) {}
  std::vector<QVMatchUser> Users;
  DateTime ConnectBefore, MatchedAt, DisconnectAfter, StartedAt;
};

struct QVMatchmakingFailedState : IQVMatchmakingState {
  explicit QVMatchmakingFailedState(MatchmakingFailReason reason)
      : IQVMatchmakingState(MatchmakingState::Failed), Reason(reason) {}
  MatchmakingFailReason Reason;
};

struct QVMatchmakingCanceledState : IQVMatchmakingState {
  QVMatchmakingCanceledState() : IQVMatchmakingState(MatchmakingState::Canceled) {}
};

// One search for a match. It ends when the game lets go of it, and without a word when the SDK ends.
class QVMatchmaking {
 public:
  virtual ~QVMatchmaking() = default;

  const IQVMatchmakingState* State() const { return lastState.get(); }  // null before the first
  Event<const IQVMatchmakingState&> OnUpdated;
  bool IsReady() const { return lastState && lastState->State == MatchmakingState::Found; }
  const std::shared_ptr<QVRoom>& Room() const { return room; }  // of a found match; not yet connected

  virtual void Cancel(std::function<void()> onSuccess) = 0;  // throws SkirmoException when the search is over

 protected:
  std::shared_ptr<const IQVMatchmakingState> lastState;
  std::shared_ptr<QVRoom> room;
};

struct ApiMultiplayerHelper {
  // Players meet who search for the same match in the same group; the meta is what the others learn of this one. The
  // first state comes after onSuccess.
  static void Join(const Guid& matchConfigId, std::optional<std::string> group,
                   std::optional<std::map<std::string, std::string>> userMeta,
                   std::function<void(std::shared_ptr<QVMatchmaking>)> onSuccess, OnFail onFail);
};

}  // namespace lumora
