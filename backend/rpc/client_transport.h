#pragma once
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "backend/rpc/authorization.h"
#include "backend/rpc/main_thread.h"
#include "backend/rpc/server/request_processor.h"
#include "backend/rpc/transport_address.h"
#include "backend/rpc/transport_logger.h"
#include "backend/wire/call.h"

namespace lumora::backend {

// How one call is sent.
struct ClientTransportContext : IClientTransportContext {
  enum class AuthMethod { NoAuth, Signature, Jwt };

  ClientTransportContext(AuthMethod auth, bool failOnAuthError, bool serializeInSeparateThread,
                         std::optional<int> customTimeout = {})
      : SerializeInSeparateThread(serializeInSeparateThread),
        Auth(auth),
        FailOnAuthError(failOnAuthError),
        CustomTimeout(customTimeout) {}

  bool SerializeInSeparateThread;  // for large requests
  AuthMethod Auth;
  bool FailOnAuthError;              // without a login, fail at once instead of waiting for one
  std::optional<int> CustomTimeout;  // seconds
};

// Gives out the player's token.
class IAuthenticator {
 public:
  virtual ~IAuthenticator() = default;
  // Calls exactly one of the two, at once or when a login has ended. The reason is for the log.
  virtual void GetOrActualizeCredentials(bool failAsSoonAsPossible, std::function<void(const AuthMethod&)> onSuccess,
                                         std::function<void(std::exception_ptr)> onFail, const std::string& reason) = 0;
  virtual void InvalidateToken() = 0;
};

class IConnectionChecker {
 public:
  virtual ~IConnectionChecker() = default;
  virtual void SetOnline(bool value) = 0;  // told after every call
};

// The way of the game's calls to one backend host: JSON over HTTP, with the player's token or a signature. Large texts
// are written and read on other threads; everything else, the callbacks too, happens on the main thread. It never
// retries. Make it with std::make_shared.
class ClientTransport : public IClientTransport, public std::enable_shared_from_this<ClientTransport> {
 public:
  static constexpr const char* REQUEST_JSON_WEB_TOKEN_HEADER = "Authorization";
  static constexpr const char* REQUEST_HEADER_X_SIG = "X-Sig";

  // The path is appended to the endpoint as it is; the endpoint should end in "/". The time-out is in seconds. Without
  // a dispatcher everything happens on the thread that the request processor calls back on.
  ClientTransport(const std::string& endpoint, std::shared_ptr<ITransportLogger> logger,
                  std::shared_ptr<IMainThreadDispatcher> mainThreadDispatcher,
                  std::shared_ptr<IAuthenticator> authenticator, std::shared_ptr<IRequestProcessor> requestProcessor,
                  std::shared_ptr<IConnectionChecker> internetConnectionChecker, const std::string& path, int timeout);

  // Without a ClientTransportContext the call waits for a token.
  void Send(std::string_view service, std::string_view method, wire::Box request, ClientTransportCallback callback,
            const IClientTransportContext* context) override;

  // Headers that go out with every call.
  void SetHeaders(HeaderMap headers) { httpHeaders = std::move(headers); }
  HeaderMap& GetHeaders() { return httpHeaders; }

  std::string FormatUrl(std::string_view service, std::string_view method) const;

 private:
  struct Call;
  void Start(std::shared_ptr<Call> call);
  void Build(Call& call) const;
  void Process(std::shared_ptr<Call> call);
  void Finish(Call& call, const RequestProcessorOutput& output);

  const std::shared_ptr<IConnectionChecker> internetConnectionChecker;
  const std::shared_ptr<ITransportLogger> logger;
  const std::shared_ptr<IAuthenticator> authenticator;
  const std::shared_ptr<IRequestProcessor> requestProcessor;
  const std::shared_ptr<IMainThreadDispatcher> mainThreadDispatcher;
  const std::string endpoint;
  const int timeout;
  HeaderMap httpHeaders;
};

}  // namespace lumora::backend
