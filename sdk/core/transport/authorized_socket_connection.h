#pragma once
#include <functional>
#include <memory>

#include "backend/rpc/web_socket/web_socket_transport.h"
#include "sdk/core/runtime/safe_callback.h"

namespace lumora::backend {
class IAuthenticator;
}

namespace lumora {

// A socket that tells the server who the player is, each time it opens. It tries nothing again. A callback may connect
// or close anew, or drop it.
class AuthorizedSocketConnection {
 public:
  AuthorizedSocketConnection(std::shared_ptr<backend::WebSocketTransport> transport,
                             backend::IAuthenticator& authenticator);
  AuthorizedSocketConnection(const AuthorizedSocketConnection&) = delete;

  const std::shared_ptr<backend::WebSocketTransport> Transport;
  backend::WebSocketTransportState State() const { return Transport->State(); }

  // Succeeds when the server has accepted the token. Its callbacks replace those of a connect that has not ended.
  void Connect(std::function<void()> onSuccess, OnFail onFail);
  void Close(std::function<void()> onSuccess);

 private:
  void OnSocketOpened();
  void OnAuthenticated(const backend::AuthMethod& given);
  void OnSocketClosed(const std::string& reason);
  void EndConnect(std::exception_ptr failure = nullptr);
  template <class... Args>
  std::function<void(Args...)> WhileOpen(std::function<void(Args...)> callback) const;

  backend::IAuthenticator& authenticator;
  std::function<void()> onConnectionSuccess, onConnectionClosed;
  OnFail onConnectionFail;
  std::shared_ptr<bool> thisOpening = std::make_shared<bool>();  // answers for an earlier one find theirs gone
  Subscription opening, closing;
};

}  // namespace lumora
