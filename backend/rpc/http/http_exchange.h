#pragma once
#include <curl/curl.h>

#include <string>
#include <string_view>

#include "backend/rpc/http/http_client.h"
#include "backend/rpc/http/http_sockets.h"

namespace lumora::backend {

// One request on a handle of the HTTP library, from its set-up to its response. Include this header in .cpp files only.
class HttpExchange {
 public:
  // Prepares the handle, which may have served others before. Throws for a request that cannot be sent.
  HttpExchange(CURL* handle, const HttpRequest& request, const HttpOptions& options, HttpSockets& sockets);
  ~HttpExchange();
  HttpExchange(const HttpExchange&) = delete;
  HttpExchange& operator=(const HttpExchange&) = delete;

  void Abandon() { isAbandoned = true; }  // no more of the body is handed on
  HttpResponse Finish(CURLcode result);

 private:
  template <class Value>
  void Set(CURLoption option, Value value) {
    curl_easy_setopt(handle, option, value);
  }
  void SetHeaders();
  void SetMethod();
  void ReadHead();
  bool BeginSending(int localPort);
  bool Refuse(std::string reason);
  size_t OnHeader(std::string_view line);
  size_t OnBody(std::string_view part);
  template <size_t (HttpExchange::*handler)(std::string_view)>
  static size_t Call(char* data, size_t size, size_t count, void* self) {
    return (static_cast<HttpExchange*>(self)->*handler)(std::string_view(data, size * count));
  }

  CURL* const handle;
  const HttpRequest& request;
  HttpSockets& sockets;
  HttpResponse response;
  curl_slist* lines = nullptr;
  char error[CURL_ERROR_SIZE] = "";
  int port = 0;  // of the connection in use, on this side
  bool headRead = false;
  bool isAbandoned = false;
  bool isSecure = false;       // a connection of this exchange had TLS
  bool isUnanswered = false;   // the request went out, and nothing has come back since
  bool isBodyDropped = false;  // going on from the last answer would be without the body
};

}  // namespace lumora::backend
