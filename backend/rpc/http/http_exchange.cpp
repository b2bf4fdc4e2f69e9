#include "backend/rpc/http/http_exchange.h"

#include <algorithm>
#include <stdexcept>

namespace lumora::backend {

HttpExchange::HttpExchange(CURL* handle, const HttpRequest& request, const HttpOptions& options)
    : handle(handle), request(request) {
  curl_easy_reset(handle);
  SetHeaders();
  SetMethod();
  Set(CURLOPT_URL, request.url.c_str());
  Set(CURLOPT_PROTOCOLS_STR, "http,https");
  Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
  Set(CURLOPT_FOLLOWLOCATION, 1L);
  Set(CURLOPT_MAXREDIRS, 10L);
  Set(CURLOPT_NOSIGNAL, 1L);
  Set(CURLOPT_QUICK_EXIT, 1L);  // who gives up on a name that takes long to look up does not wait for it
  Set(CURLOPT_ERRORBUFFER, error);
  if (!options.certificates.empty()) Set(CURLOPT_CAINFO, options.certificates.c_str());

  Set(CURLOPT_TIMEOUT_MS, static_cast<long>(request.timeout.count()));
  if (request.stall.count() > 0) {
    Set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    Set(CURLOPT_LOW_SPEED_TIME, static_cast<long>(request.stall.count()));
  }
  if (request.from) Set(CURLOPT_RANGE, (std::to_string(*request.from) + "-").c_str());
  // Lengths and ranges count the bytes as sent, so a download in parts comes uncompressed.
  if (!request.onData && !request.from) Set(CURLOPT_ACCEPT_ENCODING, "gzip");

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

size_t HttpExchange::OnHeader(std::string_view line) {
  const size_t colon = line.find(':');
  if (line.starts_with("HTTP/")) {
    response.headers.clear();  // what came before belongs to a redirect
  } else if (colon != line.npos) {
    const size_t first = std::min(line.find_first_not_of(" \t", colon + 1), line.size());
    const size_t end = std::max(line.find_last_not_of(" \t\r\n") + 1, first);
    response.headers.emplace_back(line.substr(0, colon), line.substr(first, end - first));
  }
  return line.size();
}

size_t HttpExchange::OnBody(std::string_view part) {
  if (!headRead) ReadHead();
  if (request.onData) return request.onData(response, part) ? part.size() : 0;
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
  curl_off_t sendingBegan = 0;
  curl_easy_getinfo(handle, CURLINFO_PRETRANSFER_TIME_T, &sendingBegan);
  response.sent = sendingBegan > 0;
  curl_easy_getinfo(handle, CURLINFO_TOTAL_TIME, &response.seconds);
  if (result != CURLE_OK) response.error = *error ? error : curl_easy_strerror(result);
  return std::move(response);
}

}  // namespace lumora::backend
