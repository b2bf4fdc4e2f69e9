#include "backend/rpc/web_socket/web_socket_transport.h"

#include <stdexcept>
#include <vector>

#include "backend/rpc/transport_address.h"
#include "backend/rpc/transport_exception.h"
#include "base/guid.h"
#include "base/log.h"

namespace lumora::backend {
namespace {

using Kind = WebSocketMessageKind;

constexpr int goingAway = 1001;

std::exception_ptr Plain(const std::string& message) { return std::make_exception_ptr(std::runtime_error(message)); }

}  // namespace

WebSocketTransport::WebSocketTransport(const std::string& endpoint, std::shared_ptr<ILogger> logger,
                                       std::shared_ptr<ITimer> timer,
                                       std::shared_ptr<IMainThreadDispatcher> mainThreadDispatcher,
                                       std::chrono::milliseconds requestTimeout,
                                       std::chrono::milliseconds connectionTimeout)
    : endpoint(AbsoluteUri(endpoint) + "v2/ws"),
      logger(std::move(logger)),
      timer(std::move(timer)),
      mainThreadDispatcher(std::move(mainThreadDispatcher)),
      requestTimeout(requestTimeout) {
  ws = std::make_unique<WebSocket>(
      this->endpoint, connectionTimeout,
      WebSocketHandlers{
          .onOpen = [this] { ToMainThread([this] { Opened(); }); },
          .onMessage =
              [this](std::string data, bool binary) {
                ToMainThread([this, data = std::move(data), binary] { Received(data, binary); });
              },
          .onError = [this](std::string message) { ToMainThread([this, message] { Failed(message); }); },
          .onClose = [this](int status,
                            std::string reason) { ToMainThread([this, status, reason] { Closed(status, reason); }); }});
}

WebSocketTransport::~WebSocketTransport() = default;

// Called by the thread of the socket. What it leaves for the main thread must not outlive the transport.
template <class Action>
void WebSocketTransport::ToMainThread(Action action) {
  mainThreadDispatcher->Dispatch([action = std::move(action), owner = std::weak_ptr<void>(alive)] {
    if (!owner.expired()) action();
  });
}

void WebSocketTransport::Log(LogLevel level, std::string_view format, std::initializer_list<std::string> arguments) {
  logger->Logf(level, "WebSocketTransport:: " + std::string(format), arguments);
}

void WebSocketTransport::LogUnreadable(std::string_view what, const std::exception& problem) {
  Log(LogLevel::Error, "Exception during " + std::string(what) + "message unmarshalling: \"{0}\".\nStacktrace:\n{1}",
      {problem.what(), log::StackTrace()});
}

bool WebSocketTransport::Open() {
  if (state != WebSocketTransportState::Stopped) return false;
  Log(LogLevel::Debug, "Opening socket \"{0}\"...", {endpoint});
  state = WebSocketTransportState::Connecting;
  ws->Connect();
  return true;
}

bool WebSocketTransport::Close() {
  if (state == WebSocketTransportState::Stopping || state == WebSocketTransportState::Stopped) return false;
  if (unverifiedBuzzersCount > 0) {
    Log(LogLevel::Debug, "Attempt to close socket but transport has unverified buzzers. Waiting for buzzers...");
    closeAfterSentAllBuzzers = true;
    return true;
  }
  Log(LogLevel::Debug, "Stopping socket...");
  state = WebSocketTransportState::Stopping;
  ws->Close(goingAway);
  return true;
}

std::string WebSocketTransport::GetRandomMessageId(const std::string& prefix) { return prefix + Guid::New().Text(); }

// ---- Calls to the server

void WebSocketTransport::Send(std::string_view service, std::string_view method, wire::Box request,
                              ClientTransportCallback callback, const IClientTransportContext*) {
  if (!Ready()) return callback.Failure(Plain("WebSocketTransport is not ready."));
  WebSocketPackageMessageJson message;
  message.Kind = Kind::RPC_REQUEST;
  message.Id = GetRandomMessageId();
  message.Service = service;
  message.Method = method;
  try {
    message.Data = request ? request.ToJson() : "null";
  } catch (...) {
    return callback.Failure(std::make_exception_ptr(
        TransportException("Unexpected exception occured during async request.", std::current_exception())));
  }

  const auto succeed = [callback](const WebSocketResponseMessageJson& answer) {
    wire::Box result;
    try {
      result = callback.Unmarshal(answer.Data);
    } catch (...) {
      return callback.Failure(std::make_exception_ptr(TransportMarshallingException(
          "Unexpected exception occured during unmarshalling.", std::current_exception())));
    }
    callback.Success(result);
  };
  const auto fail = [callback](std::exception_ptr error) {
    callback.Failure(std::make_exception_ptr(TransportException("Request failed. ", std::move(error))));
  };
  SendPackage(message, {.DispatchTime = {}, .Success = succeed, .Failure = fail});
}

bool WebSocketTransport::SendHeaders(std::function<void()> onSuccess, std::function<void(std::exception_ptr)> onFail) {
  if (state != WebSocketTransportState::Connected) {
    Log(LogLevel::Error, "Can't update headers because socket is not connected.");
    return false;
  }
  if (!headersUpdated) {
    Log(LogLevel::Error, "Can't update headers during processing of previous update.");
    return false;
  }
  headersUpdated = false;
  WebSocketPackageMessageJson message;
  message.Kind = Kind::RPC_REQUEST;
  message.Id = GetRandomMessageId("headersupdate-");
  message.Headers = headers;
  if (auth) message.Headers["Authorization"] = auth->ToValue();
  Log(LogLevel::Trace, "Updating headers.");

  const auto succeed = [this, onSuccess](const WebSocketResponseMessageJson&) {
    Log(LogLevel::Debug, "Headers updated successfully.");
    headersUpdated = true;
    if (onSuccess) onSuccess();
  };
  const auto fail = [this, onFail](std::exception_ptr error) {
    Log(LogLevel::Warning, "Headers update failed {0}", {MessageOf(error)});
    headersUpdated = true;
    if (onFail) onFail(std::move(error));
  };
  SendPackage(message, {.DispatchTime = {}, .Success = succeed, .Failure = fail});
  return true;
}

void WebSocketTransport::SendPackage(const WebSocketPackageMessageJson& message, WebSocketPackage package) {
  package.DispatchTime = std::chrono::steady_clock::now();
  unverifiedPackages[*message.Id] = std::move(package);
  const std::string text = message.Write();
  Log(LogLevel::Trace, "Outgoing message: \n{0}", {ForLog(text)});
  ws->Send(text, [this, id = *message.Id](bool sent) {
    if (!sent) ToMainThread([this, id] { FailRequest(id, Plain("Sending request failed.")); });
  });
}

void WebSocketTransport::FailRequest(const std::string& id, std::exception_ptr error) {
  const auto package = unverifiedPackages.extract(id);
  if (!package) {
    return Log(LogLevel::Warning, "Can't handle failure, request with ID {0} was not found in the list of requests.",
               {id});
  }
  Log(LogLevel::Warning, "Request \"{0}\" failed. \"{1}\".", {id, MessageOf(error)});
  package.mapped().Failure(std::move(error));
}

void WebSocketTransport::OnTimerElapsed() {
  const auto now = std::chrono::steady_clock::now();
  std::vector<std::string> expired;
  for (const auto& [id, package] : unverifiedPackages) {
    if (now - package.DispatchTime > requestTimeout) expired.push_back(id);
  }
  const auto error = std::make_exception_ptr(RequestTimeoutException());
  for (const std::string& id : expired) FailRequest(id, error);
}

// ---- What the socket reports

void WebSocketTransport::Opened() {
  Log(LogLevel::Debug, "Socket connection with \"{0}\" was opened.", {endpoint});
  state = WebSocketTransportState::Connected;
  timerTicks = timer->Elapsed.On([this] { OnTimerElapsed(); });
  timer->AutoReset = true;
  timer->Interval = static_cast<float>(std::chrono::floor<std::chrono::seconds>(requestTimeout).count());
  timer->Start();
  OnOpen.Fire();
}

void WebSocketTransport::Failed(const std::string& message) {
  Log(LogLevel::Error, "Error: \"{0}\". Stacktrace::\n{1}", {message, ""});
  OnError.Fire(message);
}

void WebSocketTransport::Closed(int status, const std::string& reason) {
  timer->Stop();
  timerTicks.End();
  Log(LogLevel::Debug, "Closed socket. Code: {0} Reason: {1}", {std::to_string(status), reason});
  state = WebSocketTransportState::Stopped;
  const auto pending = std::exchange(unverifiedPackages, {});
  const auto error = std::make_exception_ptr(ConnectionClosedException());
  for (const auto& [id, package] : pending) package.Failure(error);
  OnClose.Fire(status, reason);
}

void WebSocketTransport::Received(const std::string& frame, bool binary) {
  if (state == WebSocketTransportState::Stopping) return;
  Log(LogLevel::Trace, "Incoming message ({0}): {1}", {binary ? "binary" : "text", ForLog(frame)});
  if (binary) return Log(LogLevel::Error, "Binary data is not supported.");

  std::string kind;
  try {
    kind = ReadMessageBase(frame).Kind;
  } catch (const std::exception& problem) {
    return LogUnreadable("", problem);
  }
  if (kind == Kind::RPC_RESPONSE || kind == Kind::RPC_FAILURE) {
    WebSocketResponseMessageJson answer;
    try {
      answer = WebSocketResponseMessageJson::Read(frame);
    } catch (const std::exception& problem) {
      return LogUnreadable("RPC ", problem);
    }
    HandleAnswer(answer);
  } else if (kind == Kind::BUZZER_REQUEST) {
    WebSocketPackageMessageJson request;
    try {
      request = WebSocketPackageMessageJson::Read(frame);
    } catch (const std::exception& problem) {
      return LogUnreadable("RPC ", problem);
    }
    HandleBuzzer(request);
  } else if (kind == Kind::FAILURE) {
    try {
      const auto failure = WebSocketFailureMessage::Read(frame);
      Log(LogLevel::Warning, "Failure message received from the server:\nCause: \"{0}\"\nData: \"{1}\"",
          {failure.Cause, ForLog(failure.Data)});
    } catch (const std::exception& problem) {
      LogUnreadable("failure ", problem);
    }
  } else {
    Log(LogLevel::Error, "Not implemented: {0}", {kind});
  }
}

void WebSocketTransport::HandleAnswer(const WebSocketResponseMessageJson& answer) {
  const auto package = unverifiedPackages.extract(answer.Ref);
  if (!package) {
    return Log(LogLevel::Warning,
               "Can't handle RPC response, request with ID {0} was not found in the list of requests.", {answer.Ref});
  }
  if (answer.Kind == Kind::RPC_FAILURE) return package.mapped().Failure(Plain(answer.Data));
  package.mapped().Success(answer);
}

void WebSocketTransport::HandleBuzzer(const WebSocketPackageMessageJson& request) {
  ++unverifiedBuzzersCount;
  WebSocketResponseMessageJson answer;
  answer.Kind = Kind::BUZZER_RESPONSE;
  answer.Ref = request.Id.value_or("");
  try {
    static const ICallContext none;
    answer.Data = dispatcher.Dispatch(context ? *context : none, request.Service, request.Method, request.Data);
  } catch (const std::exception& problem) {
    answer.Kind = Kind::BUZZER_FAILURE;
    answer.Data = problem.what();
  }
  const std::string text = answer.Write();
  Log(LogLevel::Trace, "Outgoing buzzer confirmation: \n{0}", {text});
  ws->Send(text, [this](bool) { ToMainThread([this] { BuzzerSent(); }); });
}

void WebSocketTransport::BuzzerSent() {
  if (--unverifiedBuzzersCount > 0 || !closeAfterSentAllBuzzers) return;
  closeAfterSentAllBuzzers = false;
  Close();
}

}  // namespace lumora::backend
