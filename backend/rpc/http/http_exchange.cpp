#include "backend/rpc/http/http_exchange.h"

#include <algorithm>
#include <stdexcept>

#include "base/text.h"

namespace lumora::backend {

HttpExchange::HttpExchange(CURL* handle, const HttpRequest& request, const HttpOptions& options, HttpSockets& sockets)
    : handle(handle), request(request), sockets(sockets) {
  curl_easy_reset(handle);
  sockets.Watch(handle);
  SetHeaders();
  SetMethod();
  Set(CURLOPT_URL, request.url.c_str());
  Set(CURLOPT_PROTOCOLS_STR, "http,https");
  Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
  // Over HTTP/2 a request that is given up leaves its connection to the next one, which is lost with it when the
  // network has changed.
  Set(CURLOPT_HTTP_VERSION, static_cast<long>(CURL_HTTP_VERSION_1_1));
  Set(CURLOPT_FOLLOWLOCATION, 1L);
  Set(CURLOPT_MAXREDIRS, 10L);
  Set(CURLOPT_NOSIGNAL, 1L);
  Set(CURLOPT_QUICK_EXIT, 1L);  // who gives up on a name that takes long to look up does not wait for it
  Set(CURLOPT_ERRORBUFFER, error);
  if (!options.certificates.empty()) Set(CURLOPT_CAINFO, options.certificates.c_str());

  Set(CURLOPT_TIMEOUT_MS, static_cast<long>(request.timeout.count()));
  if (request.stall.count() > 0) {
    Set(CURLOPT_CONNECTTIMEOUT, static_cast<long>(request.stall.count()));
    Set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    Set(CURLOPT_LOW_SPEED_TIME, static_cast<long>(request.stall.count()));
  }
  if (request.from) Set(CURLOPT_RANGE, (std::to_string(*request.from) + "-").c_str());
  // Lengths and ranges count the bytes as sent, so a download in parts comes uncompressed.
  if (!request.onData && !request.from) Set(CURLOPT_ACCEPT_ENCODING, "gzip");

  const curl_prereq_callback beforeSending = [](void* self, char*, char*, int, int localPort) {
    return static_cast<HttpExchange*>(self)->BeginSending(localPort) ? CURL_PREREQFUNC_OK : CURL_PREREQFUNC_ABORT;
  };
  Set(CURLOPT_PREREQFUNCTION, beforeSending);
  Set(CURLOPT_PREREQDATA, this);
  Set(CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L);  // a proxy's answer is not the server's
  Set(CURLOPT_HEADERFUNCTION, &Call<&HttpExchange::OnHeader>);
  Set(CURLOPT_HEADERDATA, this);
  Set(CURLOPT_WRITEFUNCTION, &Call<&HttpExchange::OnBody>);
  Set(CURLOPT_WRITEDATA, this);
}

HttpExchange::~HttpExchange() { curl_slist_free_all(lines); }

void HttpExchange::SetHeaders() {
  for (const auto& [name, value] : request.headers) {
    if ((name + value).find_first_of("\r\n") != std::string::npos) {
      throw std::invalid_argument("A header of the request has a line break in it");
    }
  }
  for (const auto& [name, value] : request.headers) {
    lines = curl_slist_append(lines, (value.empty() ? name + ";" : name + ": " + value).c_str());
  }
  lines = curl_slist_append(lines, "Expect:");  // large bodies go out at once, without asking first
  Set(CURLOPT_HTTPHEADER, lines);
}

void HttpExchange::SetMethod() {
  if (request.body) {
    Set(CURLOPT_POST, 1L);
    Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body->size()));
    Set(CURLOPT_POSTFIELDS, request.body->data());
  }
  if (request.method == "HEAD") {
    Set(CURLOPT_NOBODY, 1L);
  } else if (request.method != (request.body ? "POST" : "GET")) {
    Set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
  }
}

// The library asks each time it has a connection and is about to send: at first, after a redirect, and when it tries
// again of its own accord because a kept connection broke.
bool HttpExchange::BeginSending(int localPort) {
  const char* scheme = nullptr;
  curl_easy_getinfo(handle, CURLINFO_SCHEME, &scheme);
  const bool hasTls = scheme && EqualsIgnoreCase(scheme, "https");
  if (isSecure && !hasTls) return Refuse("A redirect leads away from TLS");
  if (isBodyDropped) return Refuse("A redirect would drop the body of the request");
  if (isUnanswered && !request.repeatable) return Refuse("The connection was closed before an answer came");
  isSecure = hasTls;

  port = localPort;
  if (sockets.ShutIfLeft(port)) {
    // Nothing goes out, and so the next try is still the first. The other kept connections are likely no better.
    Set(CURLOPT_FRESH_CONNECT, 1L);
  } else {
    response.sent = isUnanswered = true;
  }
  return true;
}

bool HttpExchange::Refuse(std::string reason) {
  response.error = std::move(reason);
  return false;
}

size_t HttpExchange::OnHeader(std::string_view line) {
  const size_t colon = line.find(':');
  if (line.starts_with("HTTP/")) {
    response.headers.clear();  // what came before belongs to a redirect
    long status = 0;
    curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
    sockets.ExpectSilence(port);
    isUnanswered = false;
    isBodyDropped = request.body && status != 307 && status != 308;
  } else if (colon != line.npos) {
    const size_t first = std::min(line.find_first_not_of(" \t", colon + 1), line.size());
    const size_t end = std::max(line.find_last_not_of(" \t\r\n") + 1, first);
    response.headers.emplace_back(line.substr(0, colon), line.substr(first, end - first));
  }
  return line.size();
}

size_t HttpExchange::OnBody(std::string_view part) {
  if (isAbandoned) return 0;
  if (!headRead) ReadHead();
  if (request.onData) return request.onData(response, part) ? part.size() : 0;
  if (part.size() > request.maxBodySize - response.body.size()) {
    response.body = std::string();
    return Refuse("The answer is larger than " + std::to_string(request.maxBodySize) + " bytes");
  }
  response.body += part;
  return part.size();
}

void HttpExchange::ReadHead() {
  headRead = true;
  long status = 0;
  curl_off_t length = -1;
  curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
  curl_easy_getinfo(handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
  response.status = static_cast<int>(status);
  response.length = length;
}

HttpResponse HttpExchange::Finish(CURLcode result) {
  if (!headRead) ReadHead();
  curl_easy_getinfo(handle, CURLINFO_TOTAL_TIME, &response.seconds);
  if (result != CURLE_OK && response.error.empty()) response.error = *error ? error : curl_easy_strerror(result);
  return std::move(response);
}

}  // namespace lumora::backend
