#pragma once
#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "backend/rpc/http/http_client.h"
#include "backend/rpc/web_socket/close_status.h"

namespace lumora::backend {

struct WebRequest {
  std::string method;
  std::string path;   // begins with "/"; decoded, and without "//", "." and ".."
  std::string query;  // behind the "?", as it came
  HttpHeaders headers;
  std::string body;
};

struct WebAnswer {
  int status = 200;
  std::string body{};
  std::string type = "application/json";
  HttpHeaders headers{};

  // For servers that play a bad network: how much of the answer goes out, and when.
  enum class Delivery { Whole, HalfBody, Reset, Never } delivery = Delivery::Whole;
  std::chrono::milliseconds delay{0};
};

// One WebSocket connection on the side of the server. Its operations may be called from any thread; after the end of
// the connection they do nothing.
class WebServerSocket {
 public:
  virtual ~WebServerSocket() = default;
  virtual void Send(std::string text) = 0;
  // What was sent before still goes out, but no message of the peer is delivered any more.
  virtual void Close(int status = CloseStatus::normal) = 0;
};

// What a server does with its visitors. Handlers that are not set refuse.
struct WebHandlers {
  // Called on several threads at once if the options say so. An exception answers with status 500 and its message.
  std::function<WebAnswer(const WebRequest&)> onRequest{};

  // Called on the thread of the server, so they must be quick. An exception closes that connection with 1011.
  std::function<void(std::shared_ptr<WebServerSocket>, const WebRequest&)> onConnect{};
  std::function<void(WebServerSocket&, std::string_view message, bool binary)> onMessage{};
  std::function<void(WebServerSocket&)> onPing{};  // it needs no answer
  std::function<void(WebServerSocket&)> onDisconnect{};
  std::function<void(const std::string& problem)> onError{};  // hears of those exceptions in place of the log
};

// Serves HTTP requests and WebSocket connections on one port, from the constructor to the destructor. A body or
// message of more than 64 MB is refused with 413 or 1009, and so is the largest of several that are still coming in and
// have more than that together. Handlers must not destroy the server.
class WebServer {
 public:
  struct Options {
    std::string address = "127.0.0.1";
    int port = 0;  // 0: the system chooses a free one
    // Threads for `onRequest`. With 0 the thread of the server calls it: the quickest way if no request takes long.
    int threads = 0;
    std::string certificate{}, key{};  // files; with them the server speaks TLS only
    bool isSecure = false;             // without them it must not start

    // What an address such as "http://127.0.0.1:8080/v2/" says; throws std::invalid_argument if it is none.
    static Options At(const std::string& address);
  };

  // Throws when the port is taken, or when it should speak TLS and cannot.
  WebServer(Options options, WebHandlers handlers);
  ~WebServer();
  WebServer(const WebServer&) = delete;
  WebServer& operator=(const WebServer&) = delete;

  int Port() const;
  // Runs the action on the thread of the server, unless that has stopped by then. Callable from any thread.
  void After(std::chrono::milliseconds delay, std::function<void()> action);

 private:
  class Loop;
  std::unique_ptr<Loop> loop;
};

}  // namespace lumora::backend
