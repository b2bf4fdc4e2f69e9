#pragma once
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

#include "backend/rpc/authorization.h"
#include "backend/rpc/http/http_client.h"
#include "backend/rpc/transport_address.h"
#include "backend/wire/call.h"

namespace lumora::backend {

// What the two plain HTTP transports share: each call is one request, and all go out with the same headers.
// Unused in this game, which calls through ClientTransport.
class HttpTransport : public IClientTransport {
 public:
  const std::string& Endpoint() const { return _endpoint; }
  void SetEndpoint(const std::string& endpoint);  // gets a slash at its end if it has none

  void SetAuthorization(std::shared_ptr<AuthMethod> auth) { _auth = std::move(auth); }
  const std::shared_ptr<AuthMethod>& GetAuthorization() const { return _auth; }
  void SetHeaders(HeaderMap headers) { _headers = std::move(headers); }
  HeaderMap& GetHeaders() { return _headers; }

  // Where asynchronous calls are open. Who takes a transport's place keeps it, so that they go on.
  const std::shared_ptr<HttpClient>& Client() const { return client; }

 protected:
  HttpTransport(std::string endpoint, int timeout, std::shared_ptr<HttpClient> client)
      : client(std::move(client)), _endpoint(std::move(endpoint)), _timeout(timeout) {}
  HttpRequest CreateRequest(std::string_view service, std::string_view method, const wire::Box& request) const;

 private:
  const std::shared_ptr<HttpClient> client;
  std::string _endpoint;
  const int _timeout;  // seconds
  std::shared_ptr<AuthMethod> _auth;
  HeaderMap _headers;
};

// Calls back on a thread of its own. A callback may drop the transport; calls that are still open then hear nothing.
class AsyncHttpTransport : public HttpTransport {
 public:
  AsyncHttpTransport(const std::string& endpoint, int timeout, std::shared_ptr<HttpClient> client = nullptr)
      : HttpTransport("", timeout, client ? std::move(client) : std::make_shared<HttpClient>(nullptr)) {
    SetEndpoint(endpoint);
  }
  void Send(std::string_view service, std::string_view method, wire::Box request, ClientTransportCallback callback,
            const IClientTransportContext* context) override;
};

// Waits for the answer: the callback has run when Send returns.
class SyncHttpTransport : public HttpTransport {
 public:
  SyncHttpTransport(const std::string& endpoint, int timeout, std::shared_ptr<HttpClient> client = nullptr)
      : HttpTransport(endpoint, timeout, std::move(client)) {}
  void Send(std::string_view service, std::string_view method, wire::Box request, ClientTransportCallback callback,
            const IClientTransportContext* context) override;

 private:
  std::mutex mutex;  // the client serves one caller at a time
  BlockingHttpClient blocking;
};

}  // namespace lumora::backend
