/*
 * Ties an object to its socket from Attach to Detach. When the socket closes, the queued CloseThen
 * callbacks run first and Closed follows.
 */
#include "sdk/economy/multiplayer/skirmo_socket.h"

namespace lumora {

void SkirmoSocket::Attach(std::unique_ptr<AuthorizedSocketConnection> given) {
  connection = std::move(given);
  connection->Transport->RegisterBuzzer(MakeBuzzer());
  closing = connection->Transport->OnClose.On([this](int status, const std::string& reason) {
    const auto self = shared_from_this();
    // The list is emptied before the calls, so one that queues another does not disturb the loop.
    // A call may also lead to Detach, hence the check below.
    for (const auto& then : std::exchange(afterClose, {})) SafeCallback::Call(then);
    if (connection) Closed(status, reason);
  });
}

void SkirmoSocket::Detach() {
  // Ended first, so that destroying the connection cannot lead back into Closed.
  closing.End();
  connection.reset();  // which fails the calls that wait; they find it gone
  afterClose.clear();
}

void SkirmoSocket::CloseThen(std::function<void()> then) {
  if (connection->State() == backend::WebSocketTransportState::Stopped) return SafeCallback::Call(then);
  afterClose.push_back(Awaited(std::move(then)));
  connection->Close({});
}

std::exception_ptr SkirmoSocket::Refusal(const backend::shared::CommonFailure& failure) {
  return std::make_exception_ptr(CommonFailureSkirmoException(failure.Message, failure.Code));
}

std::vector<QVMatchUser> SkirmoSocket::UsersOf(const std::vector<backend::skirmo::MatchUser>& users) {
  std::vector<QVMatchUser> copies;
  for (const auto& user : users)
    copies.push_back({user.Id, {user.Meta.begin(), user.Meta.end()}, user.Priority, user.Team});
  return copies;
}

}  // namespace lumora
