#include "backend/rpc/server/web_socket_server.h"

#include <stdexcept>

#include "backend/rpc/transport_exception.h"
#include "base/log.h"

namespace lumora::backend {

using Kind = WebSocketMessageKind;

WebSocketServer::WebSocketServer(const std::string& endpoint, std::shared_ptr<ILogger> logger,
                                 std::shared_ptr<IWebSocketServerHandlers> handlers)
    : _logger(std::move(logger)), _handlers(std::move(handlers)) {
  if (!endpoint.starts_with("ws://") && !endpoint.starts_with("wss://")) {
    throw std::invalid_argument("Endpoint for a websocket server must start with ws:// or ws://");
  }
  _endpoint = WebServer::Options::At(endpoint);
  _path = AbsoluteUri(endpoint).substr(PathStart(endpoint));
  _logger->Logf(LogLevel::Trace, "WebSocketServer: Endpoint {0}", {endpoint.substr(0, PathStart(endpoint))});
  _logger->Logf(LogLevel::Trace, "WebSocketServer: Path {0}", {_path});
}

void WebSocketServer::AddServiceDispatcher(std::shared_ptr<IServiceDispatcher> service) {
  if (_wss) throw std::logic_error("Dispatchers should be all added before starting the server.");
  _dispatcher.Register(std::move(service));
}

void WebSocketServer::Start() {
  if (_wss) return;
  _logger->Logf(LogLevel::Debug, "Starting WebSocketServer...");
  _wss = std::make_unique<WebServer>(_endpoint, Handlers());
}

void WebSocketServer::Stop() {
  _wss = nullptr;
  _logger->Logf(LogLevel::Debug, "Stopped WebSocketServer");
}

WebHandlers WebSocketServer::Handlers() {
  return {.onConnect = [this](auto socket, const WebRequest& request) { Open(std::move(socket), request); },
          .onMessage = [this](WebServerSocket& socket, auto frame, bool binary) { Receive(socket, frame, binary); },
          .onPing = [this](WebServerSocket&) { _logger->Logf(LogLevel::Trace, "WebSocketServer: Ping received."); },
          .onDisconnect = [this](WebServerSocket& socket) { Close(socket); },
          .onError =
              [this](const std::string& problem) {
                _logger->Logf(LogLevel::Error, "WebSocketServer: Error: {0}. {1}", {problem, log::StackTrace()});
              }};
}

void WebSocketServer::Open(std::shared_ptr<WebServerSocket> socket, const WebRequest& request) {
  if (request.path != _path) return socket->Close();
  ConnectionContext& context = connections[socket.get()];
  context.Socket = socket;
  context.Buzzers = std::make_shared<BuzzerTransport>(socket);
  _logger->Logf(LogLevel::Trace, "WebSocketServer: Connection opened (Total: {0})",
                {std::to_string(connections.size())});
  if (_handlers && !_handlers->OnConnect(context, request)) socket->Close();
}

void WebSocketServer::Close(WebServerSocket& socket) {
  auto closed = connections.extract(&socket);
  if (!closed) return;
  _logger->Logf(LogLevel::Trace, "WebSocketServer: Connection closed (Total: {0})",
                {std::to_string(connections.size())});
  closed.mapped().Buzzers->Close();
  if (_handlers) _handlers->OnDisconnect(closed.mapped());
}

void WebSocketServer::Receive(WebServerSocket& socket, std::string_view frame, bool binary) {
  const auto connection = connections.find(&socket);
  if (connection == connections.end()) return;  // it is being closed
  if (binary) return _logger->Logf(LogLevel::Error, "WebSocketServer: Binary format messages are not supported.");
  _logger->Logf(LogLevel::Trace, "WebSocketServer: Incoming message: {0}", {ForLog(frame)});

  std::string kind;
  try {
    kind = ReadMessageBase(frame).Kind;
  } catch (const std::exception& problem) {
    _logger->Logf(LogLevel::Error, "Failure during processing of base message. {0}", {problem.what()});
    return SendFailure(socket, problem.what(), frame);
  }
  WebSocketPackageMessageJson request;
  try {
    if (kind == Kind::BUZZER_RESPONSE || kind == Kind::BUZZER_FAILURE) {
      if (connection->second.Buzzers->Receive(WebSocketResponseMessageJson::Read(frame))) return;
    }
    if (kind != Kind::RPC_REQUEST) return SendFailure(socket, "Unsupported request.", frame);
    request = WebSocketPackageMessageJson::Read(frame);
  } catch (const std::exception& problem) {
    _logger->Logf(LogLevel::Error, "Failure during processing of RPC request message. {0}", {problem.what()});
    return SendFailure(socket, problem.what(), frame);
  }
  Answer(connection->second, request);
}

void WebSocketServer::Answer(ConnectionContext& context, const WebSocketPackageMessageJson& request) {
  const std::string* credentials = request.Headers.Find("Authorization");
  if (credentials && !Authorize(context, *credentials)) return context.Socket->Close();
  WebSocketResponseMessageJson answer;
  answer.Kind = Kind::RPC_RESPONSE;
  answer.Ref = request.Id.value_or("");
  if (!request.Service.empty()) {  // else it only brought new headers
    try {
      answer.Data = _dispatcher.Dispatch(context, request.Service, request.Method, request.Data);
    } catch (...) {
      answer.Kind = Kind::RPC_FAILURE;
      answer.Data = MessageOf(std::current_exception());
    }
  }
  context.Socket->Send(answer.Write());
}

// Credentials that were not accepted do not stay: OnDisconnect must not take them for the caller's.
bool WebSocketServer::Authorize(ConnectionContext& context, std::string_view credentials) {
  const SystemContext before = context.System;
  context.System.UpdateAuth(credentials);
  try {
    if (!_handlers || _handlers->OnAuthorize(context)) return true;
  } catch (...) {
    context.System = before;
    throw;
  }
  context.System = before;
  return false;
}

void WebSocketServer::SendFailure(WebServerSocket& socket, const std::string& cause, std::string_view frame) {
  WebSocketFailureMessage failure;
  failure.Kind = Kind::FAILURE;
  failure.Cause = cause;
  failure.Data = frame;
  socket.Send(failure.Write());
}

}  // namespace lumora::backend
