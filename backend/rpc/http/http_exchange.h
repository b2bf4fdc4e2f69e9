#pragma once
#include <curl/curl.h>

#include <string>
#include <string_view>

#include "backend/rpc/http/http_client.h"

namespace lumora::backend {

// One request on a handle of the HTTP library, from its set-up to its response. Include this header in .cpp files only.
class HttpExchange {
 public:
  // Prepares the handle, which may have served others before. Throws for a request that cannot be sent.
  HttpExchange(CURL* handle, const HttpRequest& request, const HttpOptions& options);
  ~HttpExchange();
  HttpExchange(const HttpExchange&) = delete;
  HttpExchange& operator=(const HttpExchange&) = delete;

  HttpResponse Finish(CURLcode result);

 private:
  template <class Value>
  void Set(CURLoption option, Value value) {
    curl_easy_setopt(handle, option, value);
  }
  void SetHeaders();
  void SetMethod();
  void ReadHead();
  size_t OnHeader(std::string_view line);
  size_t OnBody(std::string_view part);
  template <size_t (HttpExchange::*handler)(std::string_view)>
  static size_t Call(char* data, size_t size, size_t count, void* self) {
    return (static_cast<HttpExchange*>(self)->*handler)(std::string_view(data, size * count));
  }

  CURL* const handle;
  const HttpRequest& request;
  HttpResponse response;
  curl_slist* lines = nullptr;
  char error[CURL_ERROR_SIZE] = "";
  bool headRead = false;
};

}  // namespace lumora::backend
