#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "backend/api/skirmo.h"
#include "sdk/core/transport/authorized_socket_connection.h"
#include "sdk/economy/multiplayer/qv_room.h"

namespace lumora {

// What a search and a room share: a socket of their own, and a life that belongs to the game. They may outlive the SDK;
// their socket may not, and SkirmoController takes it away.
class SkirmoSocket : public std::enable_shared_from_this<SkirmoSocket> {
 public:
  virtual ~SkirmoSocket() = default;

  void Attach(std::unique_ptr<AuthorizedSocketConnection> given);
  virtual void Detach();  // for good; nobody is called back

 protected:
  // For an answer: it keeps this alive, and stays silent once the socket is taken away.
  template <class Callback>
  auto Awaited(Callback callback) {
    return [self = shared_from_this(), callback](auto... arguments) {
      if (self->connection) callback(arguments...);
    };
  }
  void CloseThen(std::function<void()> then);  // at once when it is closed, else just before Closed

  static std::exception_ptr Refusal(const backend::shared::CommonFailure& failure);
  static std::vector<QVMatchUser> UsersOf(const std::vector<backend::skirmo::MatchUser>& users);

  std::unique_ptr<AuthorizedSocketConnection> connection;

 private:
  virtual std::shared_ptr<backend::IServiceDispatcher> MakeBuzzer() = 0;
  virtual void Closed(int status, const std::string& reason) = 0;

  std::vector<std::function<void()>> afterClose;
  Subscription closing;
};

}  // namespace lumora
