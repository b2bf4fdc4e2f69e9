/*
 * Maps the path of an HTTP request to a service and a method and runs them through the dispatcher.
 * Start puts a WebServer with four threads in front of Answer, and Stop takes it away.
 */
#include "backend/rpc/server/simple_http_server.h"

#include <cstdio>

#include "backend/rpc/transport_address.h"
#include "base/text.h"

namespace lumora::backend {

SimpleHttpServer::SimpleHttpServer(const std::string& prefix)
    : options(WebServer::Options::At(prefix)), path(prefix.substr(PathStart(prefix))) {
  options.threads = 4;
  // The slash at the end keeps a prefix of "/v2" from matching "/v20/Shop/Buy".
  if (!path.ends_with('/')) path += '/';
}

void SimpleHttpServer::Start() {
  if (listener) return;
  listener = std::make_unique<WebServer>(
      options, WebHandlers{.onRequest = [this](const WebRequest& request) { return Answer(request); }});
  std::puts("SimpleHttpServer running...");
}

void SimpleHttpServer::Stop() {
  listener = nullptr;
  std::puts("SimpleHttpServer stopped.");
}

WebAnswer SimpleHttpServer::Answer(const WebRequest& request) const {
  if (!request.path.starts_with(path)) return {.status = 404};
  const std::string rest = request.path.substr(path.size());
  // With the prefix "/v2/", "/v2/Shop/Buy" gives "Shop" and "Buy"; "/v2/Shop" gives one part and
  // gets the 500.
  const std::vector<std::string> parts = Split(rest, '/');
  if (parts.size() != 2) {
    return {.status = 500, .body = "protocol://endpoint/service/method is expected, got " + rest, .type = "text/plain"};
  }
  // Only a POST passes its body on; for other methods the dispatcher gets empty data.
  const std::string_view data = request.method == "POST" ? request.body : std::string_view();
  return {.body = dispatcher.Dispatch(SimpleHttpServerContext(request), parts[0], parts[1], data)};
}

}  // namespace lumora::backend
