/*
 * Turns service calls into HTTP requests and HTTP responses into callbacks. Both transports build
 * the request with CreateRequest and pass the response to Finish, which calls either Success or
 * Failure. They differ in who waits: one hands the request to a shared client and returns, the
 * other performs it in place under a lock. An exception while the request is made is reported
 * through the callback too, not thrown at the caller.
 */
#include "backend/rpc/http/http_transport.h"

#include <stdexcept>

#include "backend/rpc/transport_exception.h"

namespace lumora::backend {
namespace {

template <class E = TransportException>
std::exception_ptr Failure(const std::string& message, std::exception_ptr inner) {
  return std::make_exception_ptr(E(message, std::move(inner)));
}

// Reads the answer for the callback. Whatever is wrong with the exchange itself fails with the given message.
void Finish(const ClientTransportCallback& callback, const HttpResponse& response, const std::string& message) {
  std::string problem = response.error;
  // The exchange's own error comes first, then the status, then an empty body, so the callback
  // hears the earliest cause.
  if (problem.empty() && response.status >= 400) problem = "The server answered " + std::to_string(response.status);
  if (problem.empty() && response.body.empty()) problem = "Empty Response";
  if (!problem.empty()) {
    std::exception_ptr inner = std::make_exception_ptr(std::runtime_error(problem));
    return callback.Failure(Failure(message, std::move(inner)));
  }
  wire::Box result;
  std::exception_ptr unreadable;
  try {
    result = callback.Unmarshal(response.body);
  } catch (...) {
    unreadable = std::current_exception();
  }
  // Success is called outside the try block, so that an exception thrown by the callback is not
  // reported as an unreadable answer.
  if (!unreadable) return callback.Success(result);
  callback.Failure(Failure<TransportMarshallingException>("Unexpected exception occuted while unmarshalling response.",
                                                          std::move(unreadable)));
}

constexpr const char* whileSending = "Unexpected exception occured during async request.";

}  // namespace

void HttpTransport::SetEndpoint(const std::string& endpoint) {
  _endpoint = endpoint.ends_with('/') || endpoint.ends_with('\\') ? endpoint : endpoint + '/';
}

HttpRequest HttpTransport::CreateRequest(std::string_view service, std::string_view method,
                                         const wire::Box& payload) const {
  HttpRequest request{.url = _endpoint + '/' + std::string(service) + '/' + std::string(method),
                      .headers = {_headers.begin(), _headers.end()},
                      .timeout = std::chrono::seconds(_timeout)};
  if (_auth) request.headers.emplace_back("Authorization", _auth->ToValue());
  // Without a payload the request keeps its default method and has no body.
  if (payload) {
    request.method = "POST";
    request.body = payload.ToJson();
    request.headers.emplace_back("Content-Type", "application/json");
  }
  return request;
}

void AsyncHttpTransport::Send(std::string_view service, std::string_view method, wire::Box payload,
                              ClientTransportCallback callback, const IClientTransportContext*) {
  HttpRequest request;
  try {
    request = CreateRequest(service, method, payload);
  } catch (...) {
    return callback.Failure(Failure(whileSending, std::current_exception()));
  }
  // Captures copies and not the transport, which may be gone when the answer comes.
  Client()->Send(std::move(request), [callback, hasBody = static_cast<bool>(payload)](const HttpResponse& response) {
    Finish(callback, response,
           hasBody && !response.sent ? "Unexpected exception while streaming request."
                                     : "Unexpected exception occurred while parsing response.");
  });
}

void SyncHttpTransport::Send(std::string_view service, std::string_view method, wire::Box payload,
                             ClientTransportCallback callback, const IClientTransportContext*) {
  HttpResponse response;
  try {
    const HttpRequest request = CreateRequest(service, method, payload);
    // Held only while the request runs. Finish comes after it, so a callback can call Send on this
    // transport again without a deadlock.
    const std::lock_guard lock(mutex);
    response = blocking.Perform(request);
  } catch (...) {
    return callback.Failure(Failure(whileSending, std::current_exception()));
  }
  Finish(callback, response, whileSending);
}

void ServiceClient::SetHTTPTransport(const std::string& endpoint, bool blocking, int timeout) {
  // Null when there is no transport yet or it is of another kind; the asynchronous transport then
  // makes a client of its own.
  const auto former = std::dynamic_pointer_cast<HttpTransport>(Transport);
  const std::shared_ptr<HttpClient> client = former ? former->Client() : nullptr;
  if (blocking) {
    // Sends nothing through this client, but holds it so that open asynchronous calls go on and a
    // later switch back finds it.
    Transport = std::make_shared<SyncHttpTransport>(endpoint, timeout, client);
  } else {
    Transport = std::make_shared<AsyncHttpTransport>(endpoint, timeout, client);
  }
}

}  // namespace lumora::backend
