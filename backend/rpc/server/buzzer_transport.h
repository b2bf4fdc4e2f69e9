#pragma once
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

#include "backend/rpc/server/web_server.h"
#include "backend/rpc/web_socket/web_socket_messages.h"
#include "backend/wire/call.h"

namespace lumora::backend {

// The server's way to the buzzers of one client, for generated push clients. Usable from any thread; callbacks run on
// the thread of the server.
class BuzzerTransport : public IClientTransport {
 public:
  explicit BuzzerTransport(std::shared_ptr<WebServerSocket> socket) : socket(std::move(socket)) {}

  void Send(std::string_view service, std::string_view method, wire::Box request, ClientTransportCallback callback,
            const IClientTransportContext* context) override;

  // Hands an answer to the call that waits for it; false when none does.
  bool Receive(const WebSocketResponseMessageJson& answer);
  // Fails everything that still waits; later calls fail at once, on the thread that makes them.
  void Close();

 private:
  const std::shared_ptr<WebServerSocket> socket;
  std::mutex mutex;
  bool isClosed = false;
  std::map<std::string, ClientTransportCallback, std::less<>> pending;  // by id
};

}  // namespace lumora::backend
