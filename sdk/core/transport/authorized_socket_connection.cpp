#include "sdk/core/transport/authorized_socket_connection.h"

#include <stdexcept>
#include <utility>

#include "backend/rpc/client_transport.h"

namespace lumora {

AuthorizedSocketConnection::AuthorizedSocketConnection(std::shared_ptr<backend::WebSocketTransport> transport,
                                                       backend::IAuthenticator& authenticator)
    : Transport(std::move(transport)), authenticator(authenticator) {
  opening = Transport->OnOpen.On([this] { OnSocketOpened(); });
  closing = Transport->OnClose.On([this](int, const std::string& reason) { OnSocketClosed(reason); });
}

void AuthorizedSocketConnection::Connect(std::function<void()> onSuccess, OnFail onFail) {
  onConnectionSuccess = std::move(onSuccess);
  onConnectionFail = std::move(onFail);
  if (State() == backend::WebSocketTransportState::Connected) return OnSocketOpened();
  if (State() != backend::WebSocketTransportState::Stopped || !Transport->Open())
    EndConnect(std::make_exception_ptr(std::runtime_error("")));
}

void AuthorizedSocketConnection::Close(std::function<void()> onSuccess) {
  if (State() == backend::WebSocketTransportState::Stopped) return SafeCallback::Call(onSuccess);
  onConnectionClosed = std::move(onSuccess);
  Transport->Close();
}

template <class... Args>
std::function<void(Args...)> AuthorizedSocketConnection::WhileOpen(std::function<void(Args...)> callback) const {
  return [callback, opened = std::weak_ptr(thisOpening)](Args... arguments) {
    if (!opened.expired()) callback(arguments...);
  };
}

void AuthorizedSocketConnection::OnSocketOpened() {
  authenticator.GetOrActualizeCredentials(
      true, WhileOpen(std::function([this](const backend::AuthMethod& given) { OnAuthenticated(given); })),
      WhileOpen(OnFail([this](std::exception_ptr error) { EndConnect(error); })), "OnSocketOpen");
}

void AuthorizedSocketConnection::OnAuthenticated(const backend::AuthMethod& given) {
  const auto kept = backend::AuthMethod::ForValue(given.ToValue());
  kept->FromValue(given.ToValue());
  Transport->SetAuthorization(kept);
  const OnFail fail = WhileOpen(OnFail([this](std::exception_ptr error) { EndConnect(error); }));
  if (!Transport->SendHeaders(WhileOpen(std::function([this] { EndConnect(); })), fail))
    fail(std::make_exception_ptr(std::runtime_error("The socket takes no header update now.")));
}

void AuthorizedSocketConnection::OnSocketClosed(const std::string& reason) {
  thisOpening = std::make_shared<bool>();
  const auto onClosed = std::exchange(onConnectionClosed, {});
  EndConnect(std::make_exception_ptr(std::runtime_error(reason)));
  SafeCallback::Call(onClosed);
}

void AuthorizedSocketConnection::EndConnect(std::exception_ptr failure) {
  const auto onSuccess = std::exchange(onConnectionSuccess, {});
  const auto onFail = std::exchange(onConnectionFail, {});
  failure ? SafeCallback::Call(onFail, failure) : SafeCallback::Call(onSuccess);
}

}  // namespace lumora
