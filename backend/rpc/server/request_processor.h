#pragma once
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "backend/rpc/http/http_client.h"

namespace lumora::backend {

// One HTTP answer, or the reason why none came.
struct RequestProcessorOutput {
  std::exception_ptr NetworkError{};
  std::optional<std::string> Text{};
  std::optional<int> Code{};
  double RequestTime = 0;  // seconds

  bool IsTransportError() const { return NetworkError != nullptr; }
};

struct RequestProcessorInput {
  std::string Url{};
  std::string Method{};  // "GET" or "POST"
  std::optional<std::string> Body{};
  HttpHeaders Headers{};
  int Timeout = 0;  // seconds; 0: none

  // Work on the answer that should not hold up the main thread. A processor that has another thread calls it there,
  // once, before the callback; any other leaves it alone.
  std::function<void(const RequestProcessorOutput&)> Prepare{};
};

// Performs HTTP exchanges for transports. The callback is called once for each, on the main thread.
class IRequestProcessor {
 public:
  using Callback = std::function<void(const RequestProcessorOutput&)>;
  virtual ~IRequestProcessor() = default;
  virtual void ProcessRequest(RequestProcessorInput input, Callback callback) = 0;
  virtual bool WaitsForFrames() const { return false; }  // who lets the network finish must not wait for its answers
};

// Knows how a transport's request looks on the wire: JSON that no cache may keep.
class BaseRequestProcessor : public IRequestProcessor {
 public:
  static constexpr const char* CACHE_CONTROL_HEADER_KEY = "Cache-Control";
  static constexpr const char* CACHE_CONTROL_HEADER_VALUES = "private, max-age=0, no-cache, no-store";
  static constexpr const char* PRAGMA_HEADER_KEY = "Pragma";
  static constexpr const char* PRAGMA_HEADER_VALUES = "no-cache";

 protected:
  virtual HttpRequest CreateEngineWebRequest(const RequestProcessorInput& input) const;
};

// The processor of the game: all transports share one HTTP client and its connections.
class EngineWebRequestProcessor : public BaseRequestProcessor {
 public:
  explicit EngineWebRequestProcessor(std::shared_ptr<HttpClient> client) : client(std::move(client)) {}
  void ProcessRequest(RequestProcessorInput input, Callback callback) override;

  int ActiveRequests() const { return *active; }

 private:
  const std::shared_ptr<HttpClient> client;
  const std::shared_ptr<int> active = std::make_shared<int>(0);
};

// Performs each exchange in a blocking way on a thread that the given function starts. Of an answer with an error
// status it reports the status only. Unused in this game.
class HttpWebRequestProcessor : public IRequestProcessor {
 public:
  using Run = std::function<void(std::function<void()>)>;
  HttpWebRequestProcessor(Run mainThreadDispatcher, Run startThread)
      : mainThreadDispatcher(std::move(mainThreadDispatcher)), startThread(std::move(startThread)) {}
  void ProcessRequest(RequestProcessorInput input, Callback callback) override;

 private:
  const Run mainThreadDispatcher, startThread;
};

}  // namespace lumora::backend
