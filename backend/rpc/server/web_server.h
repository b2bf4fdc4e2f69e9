#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "backend/rpc/http/http_client.h"

namespace lumora::backend {

struct WebRequest {
  std::string method;
  std::string path;   // begins with "/"
  std::string query;  // behind the "?"
  HttpHeaders headers;
  std::string body;
};

struct WebAnswer {
  int status = 200;
  std::string body{};
  std::string type = "application/json";
  HttpHeaders headers{};
};

// One WebSocket connection on the side of the server. Its operations may be called from any thread; after the end of
// the connection they do nothing.
class WebServerSocket {
 public:
  virtual ~WebServerSocket() = default;
  virtual void Send(std::string text) = 0;
  virtual void Close(int status = 1000) = 0;  // what was sent before still goes out
};

// What a server does with its visitors. Handlers that are not set refuse.
struct WebHandlers {
  // Called on several threads at once if the options say so. An exception answers with status 500 and its message.
  std::function<WebAnswer(const WebRequest&)> onRequest{};

  // Called on the thread of the server, so they must be quick.
  std::function<void(std::shared_ptr<WebServerSocket>, const WebRequest&)> onConnect{};
  std::function<void(WebServerSocket&, std::string_view message, bool binary)> onMessage{};
  std::function<void(WebServerSocket&)> onDisconnect{};
};

// Serves HTTP requests and WebSocket connections on one port, from the constructor to the destructor.
class WebServer {
 public:
  struct Options {
    std::string address = "127.0.0.1";
    int port = 0;  // 0: the system chooses a free one
    // Threads for `onRequest`. With 0 the thread of the server calls it: the quickest way if no request takes long.
    int threads = 0;
    std::string certificate{}, key{};  // files; with them the server speaks TLS only

    // Host and port of an address such as "http://127.0.0.1:8080/v2/".
    static Options At(const std::string& address);
  };

  // Throws when the port is taken.
  WebServer(Options options, WebHandlers handlers);
  ~WebServer();
  WebServer(const WebServer&) = delete;
  WebServer& operator=(const WebServer&) = delete;

  int Port() const;

 private:
  class Loop;
  std::unique_ptr<Loop> loop;
};

}  // namespace lumora::backend
