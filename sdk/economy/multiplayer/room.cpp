/*
 * Runs a match room over its own socket. Connect opens the socket, then hands the room token to
 * the service, and the answer fills the list of online users and makes the room Connected. From
 * then on the Buzzer turns the server's pushes into events, and sends go out through Service. The
 * state decides which calls are let through, and it leaves Stopped only while there is a
 * connection. Disconnect and a failed Connect both go through Stopping, and Closed brings the room
 * back to Stopped, ready for another Connect.
 */
#include "sdk/economy/multiplayer/room.h"

#include <algorithm>

#include "sdk/core/sdk_exceptions.h"

namespace lumora {
namespace {

using backend::skirmo::RoomService;

QVConnectionResult ConnectionResultOf(const backend::skirmo::Joined& joined) {
  QVConnectionResult result{joined.Users, {}};
  for (const auto& message : joined.Messages) {
    // The cast carries the number over unchanged, so the wire must use the values of
    // QVMessage::Type: 0 for Text, 1 for Bytes.
    result.Messages.push_back({message.Author, message.Timestamp, message.Payload, message.Recipients,
                               static_cast<QVMessage::Type>(message.MessageType)});
  }
  return result;
}

}  // namespace

// Each push holds the room, for a handler may let go of it.
struct Room::Buzzer : backend::skirmo::RoomBuzzerDispatcher {
  explicit Buzzer(Room& room) : room(room) {}

  void ReceiveText(const backend::ICallContext&, backend::wire::Text data, std::optional<Guid> sender) override {
    const auto held = room.shared_from_this();
    SafeCallback::Fire(room.OnTextReceived, data, room.UserOf(sender));
  }
  void ReceiveBytes(const backend::ICallContext&, std::vector<uint8_t> data, std::optional<Guid> sender) override {
    const auto held = room.shared_from_this();
    SafeCallback::Fire(room.OnBytesReceived, data, room.UserOf(sender));
  }
  void ReceiveUserJoined(const backend::ICallContext&, Guid id) override {
    const auto held = room.shared_from_this();
    // The list changes before the event fires, so a handler sees the newcomer in OnlineUsers. An
    // id that is not among Users is listed too, but raises no event.
    room.onlineUsers.push_back(id);
    if (const QVMatchUser* user = room.UserOf(id)) SafeCallback::Fire(room.OnUserJoined, *user);
  }
  void RecieveUserLeaved(const backend::ICallContext&, Guid id) override {
    const auto held = room.shared_from_this();
    const auto online = std::ranges::find(room.onlineUsers, id);
    // An id that was not listed is passed over, since erasing end() would be undefined.
    if (online != room.onlineUsers.end()) room.onlineUsers.erase(online);
    if (const QVMatchUser* user = room.UserOf(id)) SafeCallback::Fire(room.OnUserLeaved, *user);
  }

  Room& room;
};

Room::Room(const backend::skirmo::MatchFoundState& matchInfo) : roomToken(matchInfo.RoomToken) {
  MatchConfigId = matchInfo.Id.Id;
  MatchedAt = matchInfo.MatchedAt;
  ConnectBefore = matchInfo.ConnectBefore;
  DisconnectAfter = matchInfo.DisconnectAfter;
  Users = UsersOf(matchInfo.Users);
}

// The Buzzer gets a plain reference. A shared_ptr would let the room and the connection it owns
// keep each other alive.
std::shared_ptr<backend::IServiceDispatcher> Room::MakeBuzzer() { return std::make_shared<Buzzer>(*this); }

backend::skirmo::RoomServiceClient Room::Service() const {
  // Needs a connection. The sends make sure of it by requiring Connected, Connect by checking
  // first and by wrapping its later step in Awaited.
  return backend::skirmo::RoomServiceClient(connection->Transport);
}

const QVMatchUser* Room::UserOf(const std::optional<Guid>& id) const {
  // An id without a value equals no Guid, so a push without a sender gives null. The pointer leads
  // into Users and holds only while that vector is unchanged.
  const auto found = std::ranges::find_if(Users, [&](const QVMatchUser& user) { return user.Id == id; });
  return found == Users.end() ? nullptr : &*found;
}

bool Room::Require(RoomState needed, const std::string& action, const OnFail& onFail) const {
  if (state == needed) return true;
  // RoomState starts at 1, so the first entry only fills place 0. A SendText during Connecting
  // reads "Can't send text because current state is: Connecting".
  static constexpr const char* names[] = {"", "Connecting", "Connected", "Stopping", "Stopped"};
  const SkirmoException error("Can't " + action + " because current state is: " + names[static_cast<int>(state)]);
  SafeCallback::Call(onFail, std::make_exception_ptr(error));
  return false;
}

// ---- Coming and going

void Room::Connect(std::optional<int> historySize, std::function<void(const QVConnectionResult&)> onSuccess,
                   OnFail onFail) {
  // Must come before the state check: a detached room is Stopped as well and would pass it, only
  // to use a null connection below.
  if (!connection) return SafeCallback::Call(onFail, std::make_exception_ptr(SdkNotInitedException()));
  if (!Require(RoomState::Stopped, "connect", onFail)) return;
  state = RoomState::Connecting;

  const auto fail = Awaited([this, onFail](std::exception_ptr error) {
    state = RoomState::Stopping;
    // onFail runs before Closed, while the state is still Stopping. A new Connect from inside it
    // is refused; OnConnectionClosed is the place for that.
    CloseThen([onFail, error] { SafeCallback::Call(onFail, error); });
  });
  const auto answered = Awaited([this, onSuccess, fail](const RoomService::OutConnect& answer) {
    if (const auto* refusal = answer.As<RoomService::OutConnect::CommonFailure>()) return fail(Refusal(refusal->Value));
    const auto& joined = answer.As<RoomService::OutConnect::Joined>()->Value;
    // List and state are set before onSuccess, so the callback may send at once.
    onlineUsers = joined.Users;
    state = RoomState::Connected;
    SafeCallback::Call(onSuccess, ConnectionResultOf(joined));
  });
  // Two steps share one fail: the socket may not open, or the service may not answer. The lambdas
  // hold a bare this, which stays valid because Awaited keeps the room alive along with them.
  connection->Connect(Awaited([=, this] { Service().Connect(roomToken, historySize, answered, fail); }), fail);
}

void Room::Disconnect(OnDone onSuccess) {
  if (state == RoomState::Stopped) return SafeCallback::Call(onSuccess);
  state = RoomState::Stopping;
  CloseThen([onSuccess] { SafeCallback::Call(onSuccess); });
}

void Room::Closed(int status, const std::string& reason) {
  // Everything is reset before the event, so that a handler can call Connect again.
  onlineUsers.clear();
  state = RoomState::Stopped;
  SafeCallback::Fire(OnConnectionClosed, status, reason);
}

void Room::Detach() {
  onlineUsers.clear();
  // Stopped without firing OnConnectionClosed. A later Disconnect then answers at once and never
  // reaches CloseThen, which needs the connection.
  state = RoomState::Stopped;
  SkirmoSocket::Detach();
}

// ---- Messages

template <class Answer>
std::function<void(Answer)> Room::WhenSent(OnDone onSuccess, OnFail onFail) {
  return Awaited([onSuccess, onFail](const Answer& answer) {
    // A refusal concerns this one message: the state is left alone and the room stays Connected,
    // unlike after a refused Connect.
    const auto* refusal = answer.template As<typename Answer::CommonFailure>();
    refusal ? SafeCallback::Call(onFail, Refusal(refusal->Value)) : SafeCallback::Call(onSuccess);
  });
}

OnFail Room::WhenFailed(OnFail onFail) {
  // Wrapped only for Awaited, which drops the error once the socket has been taken away.
  return Awaited([onFail](std::exception_ptr error) { SafeCallback::Call(onFail, error); });
}

void Room::SendText(const std::string& text, Recipients recipients, OnDone onSuccess, OnFail onFail) {
  if (!Require(RoomState::Connected, "send text", onFail)) return;
  Service().SendText(text, recipients, WhenSent<RoomService::OutSendText>(onSuccess, onFail), WhenFailed(onFail));
}

void Room::SendBytes(const std::vector<uint8_t>& data, Recipients recipients, OnDone onSuccess, OnFail onFail) {
  // The odd word is part of the error text, and a test compares it literally.
  if (!Require(RoomState::Connected, "send textbytes", onFail)) return;
  Service().SendBytes(data, recipients, WhenSent<RoomService::OutSendBytes>(onSuccess, onFail), WhenFailed(onFail));
}

}  // namespace lumora
