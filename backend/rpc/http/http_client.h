#pragma once
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "backend/rpc/main_thread.h"

namespace lumora::backend {

using HttpHeaders = std::vector<std::pair<std::string, std::string>>;

// The first header of this name, in any case; empty when there is none.
std::string_view FindHeader(const HttpHeaders& headers, std::string_view name);

struct HttpResponse {
  int status = 0;       // 0: no answer came
  bool sent = false;    // the request went out, at least in part: the server may have acted on it
  std::string error{};  // why the exchange failed or broke off; empty when the whole answer is here
  std::string body{};   // decompressed
  HttpHeaders headers{};
  int64_t length = -1;  // announced length of the body in bytes; -1: not announced
  double seconds = 0;   // from sending to the end
};

struct HttpRequest {
  std::string url{};
  std::string method = "GET";
  std::optional<std::string> body{};
  HttpHeaders headers{};
  std::chrono::milliseconds timeout{0};  // for the whole exchange; 0: as long as it takes
  std::chrono::seconds stall{0};         // gives up when nothing moved for so long; 0: never
  size_t maxBodySize = 64 << 20;         // of `HttpResponse::body`, unpacked; beyond it the exchange fails
  // Whether it may go out again when a kept connection breaks before the answer. Not for what a server acts on: it may
  // have done so already.
  bool repeatable = false;

  // For large downloads: takes the body part by part, on the worker thread, in place of `HttpResponse::body`. The head
  // is all that came before the body. Answering false ends the exchange.
  std::function<bool(const HttpResponse& head, std::string_view part)> onData{};
  std::optional<int64_t> from{};  // asks for the bytes from this one on; status 206 tells that the server agreed
};

struct HttpOptions {
  std::string certificates{};  // file with the authorities to trust; empty: the system's
  int connectionsPerHost = 8;
  std::function<void()> beforeEach{};  // exchange, on the worker thread
};

class HttpSockets;

// Performs HTTP exchanges, any number at once, on one worker thread that keeps its connections. Server certificates are
// checked. Redirects are followed, but one that would drop the request's body or its TLS fails the exchange.
class HttpClient {
 public:
  using Done = std::function<void(HttpResponse)>;
  class Exchange;

  // Without a main thread, results are delivered on the worker thread.
  explicit HttpClient(std::shared_ptr<IMainThreadDispatcher> mainThread, HttpOptions options = {});
  ~HttpClient();  // ends every exchange; their results are dropped. A callback may do this, too.
  HttpClient(const HttpClient&) = delete;
  HttpClient& operator=(const HttpClient&) = delete;

  // Returns at once; `done` is called exactly once, on the main thread, unless the exchange is cancelled before. What
  // `prepare` does to the response, it does on the worker thread: the place to read a large answer.
  std::shared_ptr<Exchange> Send(HttpRequest request, Done done, std::function<void(HttpResponse&)> prepare = {});
  // Ends the exchange. Called on the main thread, it makes certain that `done` does not run any more.
  void Cancel(const std::shared_ptr<Exchange>& exchange);

 private:
  class Worker;
  const std::shared_ptr<Worker> worker;  // shared with its thread
};

// Performs one exchange at a time on the calling thread, which waits for it. Keeps its connection between them.
// Unused in this game.
class BlockingHttpClient {
 public:
  explicit BlockingHttpClient(HttpOptions options = {});
  ~BlockingHttpClient();
  BlockingHttpClient(const BlockingHttpClient&) = delete;
  BlockingHttpClient& operator=(const BlockingHttpClient&) = delete;

  HttpResponse Perform(const HttpRequest& request);

 private:
  const HttpOptions options;
  const std::unique_ptr<HttpSockets> sockets;
  void* handle;
};

}  // namespace lumora::backend
