#include "sdk/core/transport/transport_factory.h"

#include "backend/rpc/client_transport.h"
#include "backend/rpc/transport_exception.h"
#include "backend/rpc/web_socket/web_socket_transport.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/core/transport/authorized_socket_connection.h"

namespace lumora {
namespace {

using CallAuth = backend::ClientTransportContext::AuthMethod;

// Only errors: requests and answers hold tokens and the player's data.
class TransportLogger : public backend::DummyLogger {
  void Logf(backend::LogLevel level, std::string_view format, std::span<const std::string> arguments) override {
    if (level == backend::LogLevel::Error) QVDebug::Transport.Write(Logging::Channel::Error, format, arguments);
  }
};

// Counts frame time. Its handler may drop it.
class BehaviourTimer : public backend::ITimer {
 public:
  explicit BehaviourTimer(BehaviourCallbacks& behaviour) : behaviour(behaviour) {}
  void Start() override {
    currentTime = 0;
    ticking = behaviour.ApplicationUpdate([this](float deltaTime, DateTime) {
      if (Interval > (currentTime += deltaTime)) return;
      currentTime -= Interval;
      if (!AutoReset) Stop();
      Elapsed.Fire();
    });
  }
  void Stop() override { ticking.End(); }

 private:
  BehaviourCallbacks& behaviour;
  float currentTime = 0;
  Subscription ticking;
};

}  // namespace

void InternetConnectionChecker::SetOnline(bool value) {
  if (std::exchange(isOnline, value) == value) return;
  isLost = !value;
  ConnectionStateChanged.Fire(value);
}

void InternetConnectionChecker::HearDownload() {
  if (std::exchange(isLost, false)) ConnectionStateChanged.Fire(true);
}

// What all HTTP transports of one SDK share. The network's thread starts with the first call.
class TransportFactory::RequestProcessorWrapper : public backend::IRequestProcessor,
                                                  public backend::IConnectionChecker {
 public:
  explicit RequestProcessorWrapper(SdkRuntime& sdk) : sdk(sdk) {}

  void ProcessRequest(backend::RequestProcessorInput input, Callback callback) override {
    if (sdk.IsEnding()) return;
    if (!inner && sdk.setup.backend == "") {
      const auto error = std::make_exception_ptr(backend::BadConnectionException("There is no server."));
      return sdk.dispatcher.Dispatch([callback, error] { callback({.NetworkError = error}); });
    }
    if (!inner && !network) {
      // After a power cut the backend must not know more of this device than the device itself.
      const backend::HttpOptions options{.beforeEach = [&files = sdk.files] { files.Sync(); }};
      network = std::make_shared<backend::EngineWebRequestProcessor>(
          std::make_shared<backend::HttpClient>(Unowned(sdk.dispatcher), options));
    }
    const auto processor = inner ? inner : network;
    const bool counts = !processor->WaitsForFrames();
    active += counts;
    processor->ProcessRequest(std::move(input), [this, counts, callback = std::move(callback)](const auto& output) {
      active -= counts;
      callback(output);
    });
  }
  void SetOnline(bool value) override { sdk.connection.SetOnline(value); }

  SdkRuntime& sdk;
  std::shared_ptr<backend::IRequestProcessor> network;  // stays when another takes its place: its calls end as they do
  std::shared_ptr<backend::IRequestProcessor> inner;
  int active = 0;
};

const backend::ClientTransportContext TransportFactory::JwtTransportContext{CallAuth::Jwt, false, false},
    TransportFactory::TransportContextJwtFailOnAuth{CallAuth::Jwt, true, false},
    TransportFactory::SignedTransportContext{CallAuth::Signature, false, false},
    TransportFactory::NoAuthTransportContext{CallAuth::NoAuth, false, false};

TransportFactory::TransportFactory(SdkRuntime& sdk)
    : sdk(sdk), requestProcessorWrapper(std::make_shared<RequestProcessorWrapper>(sdk)) {}

std::shared_ptr<backend::IClientTransport> TransportFactory::CreateClientTransport(
    const std::string& url, backend::IAuthenticator& authenticator, int timeout) {
  return std::make_shared<backend::ClientTransport>(url, std::make_shared<TransportLogger>(), Unowned(sdk.dispatcher),
                                                    Unowned(authenticator), requestProcessorWrapper,
                                                    requestProcessorWrapper, "v2", timeout);
}

std::shared_ptr<backend::WebSocketTransport> TransportFactory::CreateSocketTransport(const std::string& url,
                                                                                     int timeout,
                                                                                     int connectionTimeout) {
  return std::make_shared<backend::WebSocketTransport>(
      url, std::make_shared<TransportLogger>(), std::make_shared<BehaviourTimer>(sdk.behaviour),
      Unowned(sdk.dispatcher), std::chrono::seconds(timeout), std::chrono::seconds(connectionTimeout));
}

std::unique_ptr<AuthorizedSocketConnection> TransportFactory::CreateAuthorizedSocketConnection(
    const std::string& url, backend::IAuthenticator& authenticator, int timeout, int connectionTimeout) {
  return std::make_unique<AuthorizedSocketConnection>(CreateSocketTransport(url, timeout, connectionTimeout),
                                                      authenticator);
}

void TransportFactory::SetRequestProcessor(std::shared_ptr<backend::IRequestProcessor> processor) {
  requestProcessorWrapper->inner = std::move(processor);
}

void TransportFactory::DropRequests() { requestProcessorWrapper->inner = requestProcessorWrapper->network = nullptr; }

int TransportFactory::ActiveRequests() const { return requestProcessorWrapper->active; }

}  // namespace lumora
