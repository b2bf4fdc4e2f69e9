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

struct HttpResponse {
  int status = 0;      // 0: no answer came
  std::string error;   // why the exchange failed or broke off; empty when the whole answer is here
  std::string body;    // as sent before compression
  HttpHeaders headers;
  int64_t length = -1;  // announced length of the body in bytes; -1: not announced
  double seconds = 0;   // from sending to the end

  // The first header of this name, in any case; empty when there is none.
  std::string_view Header(std::string_view name) const;
};

struct HttpRequest {
  std::string url;
  std::string method = "GET";
  std::optional<std::string> body;
  HttpHeaders headers;
  std::chrono::milliseconds timeout{0};  // for the whole exchange; 0: as long as it takes
  std::chrono::seconds stall{0};         // gives up when nothing moved for so long; 0: never

  // For large downloads: takes the body part by part, on the worker thread, instead of `HttpResponse::body`. The
  // response it sees holds everything that came before the body. Answering false ends the exchange.
  std::function<bool(const HttpResponse& head, std::string_view part)> onData;
  std::optional<int64_t> from;  // asks for the bytes from this one on; status 206 tells that the server agreed
};

// Performs HTTP exchanges, any number at once, on one worker thread that keeps its connections. Redirects are followed,
// server certificates are checked.
class HttpClient {
 public:
  struct Options {
    std::string certificates;  // file of trusted authorities; empty: the system's
    int connectionsPerHost = 8;
  };
  using Done = std::function<void(HttpResponse)>;
  class Exchange;

  // Without a main thread, results are delivered on the worker thread.
  explicit HttpClient(std::shared_ptr<IMainThreadDispatcher> mainThread);
  HttpClient(std::shared_ptr<IMainThreadDispatcher> mainThread, Options options);
  ~HttpClient();  // ends every exchange; their results are dropped
  HttpClient(const HttpClient&) = delete;
  HttpClient& operator=(const HttpClient&) = delete;

  // Returns at once; `done` is called exactly once, on the main thread, unless the exchange is cancelled first.
  std::shared_ptr<Exchange> Send(HttpRequest request, Done done);
  // Ends the exchange. Called on the main thread, it makes certain that `done` does not run any more.
  void Cancel(const std::shared_ptr<Exchange>& exchange);
  // Sends the request and blocks the caller until the end. Not for the main thread of a game.
  HttpResponse Perform(HttpRequest request);

 private:
  class Worker;
  const std::shared_ptr<IMainThreadDispatcher> mainThread;
  std::unique_ptr<Worker> worker;
};

}  // namespace lumora::backend
