#include "backend/rpc/web_socket/web_socket_transport.h"

#include <stdexcept>
#include <utility>
#include <vector>

#include "backend/rpc/transport_address.h"
#include "backend/rpc/transport_exception.h"
#include "backend/rpc/web_socket/close_status.h"
#include "base/guid.h"
#include "base/log.h"

namespace lumora::backend {
namespace {

using Kind = WebSocketMessageKind;

std::exception_ptr Plain(const std::string& message) { return std::make_exception_ptr(std::runtime_error(message)); }

}  // namespace

// Makes a handler for the thread of the socket, which runs the action on the main thread if the transport is still
// there.
template <class Action>
auto WebSocketTransport::OnMainThread(Action action) {
  return [this, action, alive = alive, mainThread = mainThreadDispatcher](auto... arguments) {
    mainThread->Dispatch([this, action, alive, ... arguments = std::move(arguments)] {
      if (*alive) std::invoke(action, this, arguments...);
    });
  };
}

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
  ws = std::make_shared<WebSocket>(this->endpoint, connectionTimeout,
                                   WebSocketHandlers{.onOpen = OnMainThread(&WebSocketTransport::Opened),
                                                     .onMessage = OnMainThread(&WebSocketTransport::Received),
                                                     .onPing = OnMainThread(&WebSocketTransport::Pinged),
                                                     .onError = OnMainThread(&WebSocketTransport::Failed),
                                                     .onClose = OnMainThread(&WebSocketTransport::Closed)});
}

WebSocketTransport::~WebSocketTransport() {
  *alive = false;
  if (state == WebSocketTransportState::Connecting || state == WebSocketTransportState::Connected) {
    Log(LogLevel::Debug, "Stopping socket...");  // the socket does it when it goes
  }
  Stop();
}

void WebSocketTransport::Log(LogLevel level, std::string_view format, std::initializer_list<std::string> arguments) {
  logger->Logf(level, "WebSocketTransport:: " + std::string(format), arguments);
}

void WebSocketTransport::LogUnreadable(std::string_view what, const std::exception& problem) {
  Log(LogLevel::Error, "Exception during " + std::string(what) + "message unmarshalling: \"{0}\".\nStacktrace:\n{1}",
      {problem.what(), log::StackTrace()});
}

bool WebSocketTransport::Open() {
  if (state != WebSocketTransportState::Stopped || !*alive) return false;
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
  ws->Close(CloseStatus::goingAway);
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
  const auto fail = [this, alive = alive, onFail](std::exception_ptr error) {
    if (*alive) {
      Log(LogLevel::Warning, "Headers update failed {0}", {MessageOf(error)});
      headersUpdated = true;
    }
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
  ws->Send(text, [id = *message.Id, fail = OnMainThread(&WebSocketTransport::FailRequest)](bool sent) {
    if (!sent) fail(id, Plain("Sending request failed."));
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
  const auto stillThere = alive;
  for (const std::string& id : expired) {
    if (*stillThere) FailRequest(id, error);
  }
}

// ---- What the socket reports

void WebSocketTransport::Opened() {
  if (state != WebSocketTransportState::Connecting) return;  // it was closed while this report was on its way
  Log(LogLevel::Debug, "Socket connection with \"{0}\" was opened.", {endpoint});
  state = WebSocketTransportState::Connected;
  timerTicks = timer->Elapsed.On([this] { OnTimerElapsed(); });
  timer->AutoReset = true;
  timer->Interval = static_cast<float>(std::chrono::floor<std::chrono::seconds>(requestTimeout).count());
  timer->Start();
  isTimerRunning = true;
  OnOpen.Fire();
}

void WebSocketTransport::Failed(const std::string& message) {
  const bool isUnreachable = state == WebSocketTransportState::Connecting;  // as it is offline
  Log(isUnreachable ? LogLevel::Warning : LogLevel::Error, "Error: \"{0}\". Stacktrace::\n{1}", {message, ""});
  OnError.Fire(message);
}

void WebSocketTransport::Closed(int status, const std::string& reason) {
  Log(LogLevel::Debug, "Closed socket. Code: {0} Reason: {1}", {std::to_string(status), reason});
  const auto stillThere = alive;
  Stop();
  if (*stillThere) OnClose.Fire(status, reason);
}

// Every call that waits hears of it, even if the callback of another throws or drops the transport.
void WebSocketTransport::Stop() {
  if (std::exchange(isTimerRunning, false)) timer->Stop();
  timerTicks.End();
  state = WebSocketTransportState::Stopped;
  closeAfterSentAllBuzzers = false;
  const auto error = std::make_exception_ptr(ConnectionClosedException());
  for (const auto& call : std::exchange(unverifiedPackages, {})) log::Guarded([&] { call.second.Failure(error); });
}

void WebSocketTransport::Pinged() {
  if (state != WebSocketTransportState::Stopping) Log(LogLevel::Trace, "Ping received.");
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
  // The buzzer may drop the transport or its context. Its answer still goes out.
  const auto stillThere = alive;
  const auto socket = ws;
  const auto caller = context;
  const auto sent = OnMainThread(&WebSocketTransport::BuzzerSent);

  WebSocketResponseMessageJson answer;
  answer.Kind = Kind::BUZZER_RESPONSE;
  answer.Ref = request.Id.value_or("");
  try {
    static const ICallContext none;
    answer.Data = dispatcher.Dispatch(caller ? *caller : none, request.Service, request.Method, request.Data);
  } catch (...) {
    answer.Kind = Kind::BUZZER_FAILURE;
    answer.Data = MessageOf(std::current_exception());
  }
  const std::string text = answer.Write();
  if (*stillThere) Log(LogLevel::Trace, "Outgoing buzzer confirmation: \n{0}", {text});
  socket->Send(text, [sent](bool) { sent(); });
}

void WebSocketTransport::BuzzerSent() {
  if (--unverifiedBuzzersCount > 0 || !closeAfterSentAllBuzzers) return;
  closeAfterSentAllBuzzers = false;
  Close();
}

}  // namespace lumora::backend
