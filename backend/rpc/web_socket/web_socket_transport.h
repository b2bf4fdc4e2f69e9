#pragma once
#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "backend/rpc/authorization.h"
#include "backend/rpc/main_thread.h"
#include "backend/rpc/transport_logger.h"
#include "backend/rpc/web_socket/web_socket.h"
#include "backend/rpc/web_socket/web_socket_messages.h"
#include "backend/wire/call.h"
#include "backend/wire/dispatcher.h"
#include "base/event.h"

namespace lumora::backend {

// Ticks on the main thread.
class ITimer {
 public:
  virtual ~ITimer() = default;
  virtual void Start() = 0;
  virtual void Stop() = 0;

  bool AutoReset = false;
  float Interval = 0;  // seconds
  Event<> Elapsed;
};

enum class WebSocketTransportState { Connecting, Connected, Stopping, Stopped };

// The way of the game's calls to a realtime service, and of that service's calls ("buzzers") to the game: JSON over one
// WebSocket. Everything happens on the main thread. It never reconnects by itself, but may be opened again after a
// close. Any callback, buzzer or handler may drop it.
class WebSocketTransport : public IClientTransport {
 public:
  WebSocketTransport(const std::string& endpoint, std::shared_ptr<ILogger> logger, std::shared_ptr<ITimer> timer,
                     std::shared_ptr<IMainThreadDispatcher> mainThreadDispatcher,
                     std::chrono::milliseconds requestTimeout, std::chrono::milliseconds connectionTimeout);
  ~WebSocketTransport() override;  // closes with 1001 and fails the calls that wait; no event fires

  Event<> OnOpen;
  Event<std::string> OnError;       // what went wrong; the state stays
  Event<int, std::string> OnClose;  // status and reason

  // False when the state does not allow it.
  bool Open();
  bool Close();  // answers to the server's calls still go out
  WebSocketTransportState State() const { return state; }
  // Calls are taken only then: the socket is open and no header update is on its way.
  bool Ready() const { return state == WebSocketTransportState::Connected && headersUpdated; }

  void Send(std::string_view service, std::string_view method, wire::Box request, ClientTransportCallback callback,
            const IClientTransportContext* context) override;

  // Headers belong to the connection: they hold from one update to the next. False, and none of the two is called, when
  // the socket is not open or another update is on its way.
  bool SendHeaders(std::function<void()> onSuccess, std::function<void(std::exception_ptr)> onFail);
  void SetHeaders(HeaderMap changed) { headers = std::move(changed); }
  HeaderMap& GetHeaders() { return headers; }
  void SetAuthorization(std::shared_ptr<AuthMethod> changed) { auth = std::move(changed); }
  const std::shared_ptr<AuthMethod>& GetAuthorization() const { return auth; }

  // Receivers of the server's calls, and what they get to know about the caller.
  bool RegisterBuzzer(std::shared_ptr<IServiceDispatcher> buzzer) { return dispatcher.Register(std::move(buzzer)); }
  bool UnregisterBuzzer(std::string_view service) { return dispatcher.Unregister(service); }
  void SetBuzzerContext(std::shared_ptr<ICallContext> changed) { context = std::move(changed); }
  const std::shared_ptr<ICallContext>& GetBuzzerContext() const { return context; }

  static std::string GetRandomMessageId(const std::string& prefix = {});

 private:
  // A request that waits for its answer.
  struct WebSocketPackage {
    std::chrono::steady_clock::time_point DispatchTime;
    std::function<void(const WebSocketResponseMessageJson&)> Success;
    std::function<void(std::exception_ptr)> Failure;
  };

  template <class Action>
  auto OnMainThread(Action action);
  void Log(LogLevel level, std::string_view format, std::initializer_list<std::string> arguments = {});
  void LogUnreadable(std::string_view what, const std::exception& problem);

  void SendPackage(const WebSocketPackageMessageJson& message, WebSocketPackage package);
  void FailRequest(const std::string& id, std::exception_ptr error);
  void OnTimerElapsed();
  void Stop();

  void Opened();
  void Failed(const std::string& message);
  void Closed(int status, const std::string& reason);
  void Pinged();
  void Received(const std::string& frame, bool binary);
  void HandleAnswer(const WebSocketResponseMessageJson& answer);
  void HandleBuzzer(const WebSocketPackageMessageJson& request);
  void BuzzerSent();

  const std::string endpoint;
  const std::shared_ptr<ILogger> logger;
  const std::shared_ptr<ITimer> timer;
  const std::shared_ptr<IMainThreadDispatcher> mainThreadDispatcher;
  const std::chrono::milliseconds requestTimeout;

  WebSocketTransportState state = WebSocketTransportState::Stopped;
  bool headersUpdated = true;
  HeaderMap headers;
  std::shared_ptr<AuthMethod> auth;
  std::unordered_map<std::string, WebSocketPackage> unverifiedPackages;  // by request id
  Subscription timerTicks;
  bool isTimerRunning = false;

  Dispatcher dispatcher;
  std::shared_ptr<ICallContext> context;
  int unverifiedBuzzersCount = 0;  // answers to the server that have not gone out yet
  bool closeAfterSentAllBuzzers = false;

  const std::shared_ptr<bool> alive = std::make_shared<bool>(true);  // for what outlives the transport
  std::shared_ptr<WebSocket> ws;
};

}  // namespace lumora::backend
