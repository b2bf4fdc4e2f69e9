/*
 * Performs HTTP exchanges in two ways and reports each as a RequestProcessorOutput.
 * EngineWebRequestProcessor hands the request to a shared client, fills the output in one function
 * and passes it on in another. HttpWebRequestProcessor blocks a thread started for the exchange
 * and sends the finished output to the main thread.
 */
#include "backend/rpc/server/request_processor.h"

#include "backend/rpc/transport_exception.h"
#include "base/text.h"

namespace lumora::backend {
namespace {

constexpr std::pair<const char*, const char*> jsonContent = {"Content-Type", "application/json"};

void SetHeader(HttpHeaders& headers, const std::string& name, const std::string& value) {
  // Headers of the same name go first, whatever their case, so a caller's "cache-control" gives
  // way instead of being sent alongside.
  std::erase_if(headers, [&](const auto& header) { return EqualsIgnoreCase(header.first, name); });
  headers.emplace_back(name, value);
}

std::exception_ptr ConnectionError(const HttpResponse& response) {
  BadConnectionException error("Request failed with system error: \"" + response.error +
                               "\". Code: " + std::to_string(response.status));
  error.WasSent = response.sent;
  return std::make_exception_ptr(error);
}

}  // namespace

HttpRequest BaseRequestProcessor::CreateEngineWebRequest(const RequestProcessorInput& input) const {
  HttpRequest request{.url = input.Url,
                      .method = input.Method,
                      .body = input.Body,
                      .headers = input.Headers,
                      .timeout = std::chrono::seconds(input.Timeout)};
  SetHeader(request.headers, CACHE_CONTROL_HEADER_KEY, CACHE_CONTROL_HEADER_VALUES);
  SetHeader(request.headers, PRAGMA_HEADER_KEY, PRAGMA_HEADER_VALUES);
  if (request.body) SetHeader(request.headers, jsonContent.first, jsonContent.second);
  return request;
}

void EngineWebRequestProcessor::ProcessRequest(RequestProcessorInput input, Callback callback) {
  // Shared by the two functions below: the first fills it, the second passes it on.
  const auto output = std::make_shared<RequestProcessorOutput>();
  auto prepare = [output, prepare = std::move(input.Prepare)](HttpResponse& response) {
    output->Code = response.status;
    output->Text = std::move(response.body);
    output->RequestTime = response.seconds;
    if (!response.error.empty()) output->NetworkError = ConnectionError(response);
    if (prepare) prepare(*output);
  };
  // Holds the counter itself, not the processor, which may be gone when the answer comes. Counting
  // down before the callback lets that see a number without this request.
  auto done = [output, callback = std::move(callback), active = active](const HttpResponse&) {
    --*active;
    callback(*output);
  };
  ++*active;
  client->Send(CreateEngineWebRequest(input), std::move(done), std::move(prepare));
}

void HttpWebRequestProcessor::ProcessRequest(RequestProcessorInput input, Callback callback) {
  startThread([input = std::move(input), callback = std::move(callback), run = mainThreadDispatcher] {
    HttpRequest request{.url = input.Url,
                        .method = input.Method,
                        .body = input.Body,
                        .headers = input.Headers,
                        .timeout = std::chrono::seconds(input.Timeout)};
    SetHeader(request.headers, jsonContent.first, jsonContent.second);
    RequestProcessorOutput output;
    try {
      HttpResponse response = BlockingHttpClient().Perform(request);
      output.RequestTime = response.seconds;
      // Without a status Code stays empty. A 404 sets Code and leaves Text empty; a 200 without an
      // error sets both.
      if (response.status > 0) output.Code = response.status;
      if (!response.error.empty()) {
        output.NetworkError = ConnectionError(response);
      } else if (response.status < 400) {
        output.Text = std::move(response.body);
      }
    } catch (...) {
      output.NetworkError = std::current_exception();
    }
    // Stands behind the catch, so it is called after a failed exchange, too.
    if (input.Prepare) input.Prepare(output);
    run([output = std::move(output), callback] { callback(output); });
  });
}

}  // namespace lumora::backend
