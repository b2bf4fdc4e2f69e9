#pragma once
#include <memory>

#include "backend/local/gate.h"
#include "backend/rpc/server/web_socket_server.h"

namespace lumora::backend {

// The WebSockets at "/skirmo/v2/ws": leads their calls through the gate. A bad token closes the socket.
class Sockets {
 public:
  explicit Sockets(Gate& gate);
  ~Sockets();

  WebHandlers Handlers();
  void CloseAll();  // from any thread

 private:
  class Connections;
  class Service;

  Gate& gate;
  const std::shared_ptr<Connections> connections;
  WebSocketServer server;  // never started: it only speaks the protocol
};

}  // namespace lumora::backend
