#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "backend/rpc/server/buzzer_transport.h"
#include "backend/rpc/server/server_context.h"
#include "backend/rpc/server/web_server.h"
#include "backend/rpc/transport_logger.h"
#include "backend/rpc/web_socket/web_socket_messages.h"

namespace lumora::backend {

// One connection, from its opening to its end.
struct ConnectionContext : ServerContext {
  std::shared_ptr<void> User;                // for the application; the server never looks at it
  std::shared_ptr<BuzzerTransport> Buzzers;  // for calls of the server to this client
  std::shared_ptr<WebServerSocket> Socket;
};

// What an application has to say about connections.
class IWebSocketServerHandlers {
 public:
  virtual ~IWebSocketServerHandlers() = default;
  // Answering false or throwing closes the connection, and nothing that the caller has sent behind is looked at.
  virtual bool OnConnect(ConnectionContext& context, const WebRequest& request) = 0;
  virtual bool OnAuthorize(ConnectionContext& context) = 0;  // the caller has sent new credentials: check them
  virtual void OnDisconnect(ConnectionContext& context) = 0;
};

// Offers services over WebSockets, to WebSocketTransport on the other side. Services and handlers are called on the one
// thread of the server.
class WebSocketServer {
 public:
  // The endpoint is an address of this machine, such as "ws://127.0.0.1:8080/v2/ws"; with port 0 the system chooses
  // one. Handlers may be null.
  WebSocketServer(const std::string& endpoint, std::shared_ptr<ILogger> logger,
                  std::shared_ptr<IWebSocketServerHandlers> handlers = nullptr);

  void AddServiceDispatcher(std::shared_ptr<IServiceDispatcher> service);  // throws after the start
  void Start();  // throws when the port is taken, and for "wss://": TLS takes a WebServer with a certificate
  void Stop();
  bool IsRunning() const { return _wss != nullptr; }
  int Port() const { return _wss ? _wss->Port() : 0; }

  // The handlers of connections, for a server that offers more than sockets. They must be called on one thread.
  WebHandlers Handlers();

 private:
  void Open(std::shared_ptr<WebServerSocket> socket, const WebRequest& request);
  void Close(WebServerSocket& socket);
  void Receive(WebServerSocket& socket, std::string_view frame, bool binary);
  void Answer(ConnectionContext& context, const WebSocketPackageMessageJson& request);
  bool Authorize(ConnectionContext& context, std::string_view credentials);
  void SendFailure(WebServerSocket& socket, const std::string& cause, std::string_view frame);

  const std::shared_ptr<ILogger> _logger;
  const std::shared_ptr<IWebSocketServerHandlers> _handlers;
  WebServer::Options _endpoint;
  std::string _path;
  Dispatcher _dispatcher;
  std::unordered_map<const WebServerSocket*, ConnectionContext> connections;
  std::unique_ptr<WebServer> _wss;  // last: its thread uses all of the above
};

}  // namespace lumora::backend
