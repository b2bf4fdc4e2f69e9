#pragma once
#include <memory>
#include <string>

#include "backend/rpc/server/server_context.h"
#include "backend/rpc/server/web_server.h"

namespace lumora::backend {

struct SimpleHttpServerContext : ServerContext {
  explicit SimpleHttpServerContext(const WebRequest& request) {
    System.UpdateAuth(FindHeader(request.headers, "Authorization"));
  }
};

// Offers services over HTTP, each method at its own address: prefix, service, "/", method. Unused in this game.
class SimpleHttpServer {
 public:
  // The prefix is an address of this machine, such as "http://127.0.0.1:8080/v2/". With port 0 the system chooses one.
  explicit SimpleHttpServer(const std::string& prefix);

  // Service implementations are called on several threads at once. A second one of the same name is ignored.
  void AddServiceDispatcher(std::shared_ptr<IServiceDispatcher> service) { dispatcher.Register(std::move(service)); }
  void Start();  // throws when the port is taken, and for "https://": TLS takes a WebServer with a certificate
  void Stop();
  int Port() const { return listener ? listener->Port() : 0; }

  // Answers a request without a listener of its own, for a server that offers more than services.
  WebAnswer Answer(const WebRequest& request) const;

 private:
  WebServer::Options options;
  std::string path;  // of the prefix
  Dispatcher dispatcher;
  std::unique_ptr<WebServer> listener;
};

}  // namespace lumora::backend
