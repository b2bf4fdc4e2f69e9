#pragma once
#include <memory>
#include <string>

#include "base/event.h"

namespace lumora::backend {
struct ClientTransportContext;
class IAuthenticator;
class IClientTransport;
class IRequestProcessor;
class WebSocketTransport;
}  // namespace lumora::backend

namespace lumora {

class AuthorizedSocketConnection;
class SdkRuntime;

// Whether the last call to the backend got an answer. For the main thread.
class InternetConnectionChecker {
 public:
  bool IsOnline() const { return isOnline; }
  void SetOnline(bool value);
  void HearDownload();                 // one got through
  Event<bool> ConnectionStateChanged;  // true also at the first download after a loss: a call may get through, too

 private:
  bool isOnline = false;
  bool isLost = true;  // and no download has got through since
};

// Makes the roads to the backend's hosts. They share the SDK's log, main thread, connections and online flag.
class TransportFactory {
 public:
  // How a call shows who makes it; without one it waits for a token.
  static const backend::ClientTransportContext JwtTransportContext, TransportContextJwtFailOnAuth,
      SignedTransportContext, NoAuthTransportContext;

  explicit TransportFactory(SdkRuntime& sdk);

  // Times are in seconds. The authenticator must live as long as calls are made.
  std::shared_ptr<backend::IClientTransport> CreateClientTransport(const std::string& url,
                                                                   backend::IAuthenticator& authenticator, int timeout);
  std::shared_ptr<backend::WebSocketTransport> CreateSocketTransport(const std::string& url, int timeout,
                                                                     int connectionTimeout);
  std::unique_ptr<AuthorizedSocketConnection> CreateAuthorizedSocketConnection(const std::string& url,
                                                                               backend::IAuthenticator& authenticator,
                                                                               int timeout, int connectionTimeout);

  // Redirects the HTTP calls of all transports, also of those made before; null: to the network again. Calls that are
  // under way end where they are.
  void SetRequestProcessor(std::shared_ptr<backend::IRequestProcessor> processor);
  void DropRequests();  // at the end of the SDK: nobody is called back
  int ActiveRequests() const;

 private:
  class RequestProcessorWrapper;
  SdkRuntime& sdk;
  const std::shared_ptr<RequestProcessorWrapper> requestProcessorWrapper;
};

}  // namespace lumora
