#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "base/date_time.h"
#include "base/event.h"
#include "base/guid.h"
#include "sdk/core/runtime/safe_callback.h"

namespace lumora {

struct SkirmoException : std::runtime_error {
  using runtime_error::runtime_error;
};

// The server has refused.
struct CommonFailureSkirmoException : SkirmoException {
  CommonFailureSkirmoException(const std::string& message, int code)
      : SkirmoException("Common failure. Message: \"" + message + "\". Code: " + std::to_string(code) + '.') {}
};

struct QVMatchUser {
  Guid Id;
  std::map<std::string, std::string> Meta;
  int8_t Priority = 0, Team = 0;
};

struct QVMessage {
  enum class Type { Text, Bytes };
  std::string Author;
  DateTime Timestamp;
  std::vector<uint8_t> Payload;
  std::optional<std::vector<Guid>> Recipients;
  Type MessageType = Type::Text;
};

struct QVConnectionResult {
  std::vector<Guid> UsersInRoom;
  std::vector<QVMessage> Messages;  // the history, oldest first
};

enum class RoomState { Connecting = 1, Connected, Stopping, Stopped };

// Where the players of a match meet. It never reconnects by itself, but a stopped room can be connected again. When the
// game lets go of it, it leaves once its calls have ended. When the SDK ends it is stopped, without a word.
class QVRoom {
 public:
  using Recipients = std::optional<std::vector<Guid>>;  // none: everybody
  using OnDone = std::function<void()>;

  virtual ~QVRoom() = default;

  // --- the match; nothing here looks at its dates
  Guid MatchConfigId;
  DateTime MatchedAt, ConnectBefore, DisconnectAfter;
  std::vector<QVMatchUser> Users;

  RoomState State() const { return state; }
  const std::vector<Guid>& OnlineUsers() const { return onlineUsers; }

  // The sender is null when it is none of the Users.
  Event<const std::string&, const QVMatchUser*> OnTextReceived;
  Event<const std::vector<uint8_t>&, const QVMatchUser*> OnBytesReceived;
  Event<const QVMatchUser&> OnUserJoined, OnUserLeaved;
  Event<int, const std::string&> OnConnectionClosed;  // status and reason; from here on it may be connected again

  virtual void Connect(std::optional<int> messageHistorySize, std::function<void(const QVConnectionResult&)> onSuccess,
                       OnFail onFail) = 0;
  virtual void Disconnect(OnDone onSuccess) = 0;

  virtual void SendText(const std::string& text, Recipients recipients, OnDone onSuccess, OnFail onFail) = 0;
  virtual void SendBytes(const std::vector<uint8_t>& data, Recipients recipients, OnDone onSuccess, OnFail onFail) = 0;
  void SendText(const std::string& text, OnDone onSuccess = {}, OnFail onFail = {}) {
    SendText(text, std::nullopt, std::move(onSuccess), std::move(onFail));
  }
  void SendBytes(const std::vector<uint8_t>& data, OnDone onSuccess = {}, OnFail onFail = {}) {
    SendBytes(data, std::nullopt, std::move(onSuccess), std::move(onFail));
  }

 protected:
  RoomState state = RoomState::Stopped;
  std::vector<Guid> onlineUsers;
};

}  // namespace lumora
