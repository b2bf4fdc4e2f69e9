/*
 * Performs HTTP exchanges with libcurl's multi interface on one worker thread. A caller wraps its
 * request in a shared Exchange, leaves it in a list under the worker's mutex and wakes the thread,
 * which opens a curl handle for it and drives it together with the others. When a transfer ends,
 * its handle is closed and the response goes to the callback, through the main thread's dispatcher
 * if there is one. Cancelling takes the callback away first and then orders the worker to drop the
 * transfer.
 */
#include "backend/rpc/http_client.h"

#include <curl/curl.h>
#include <strings.h>

#include <algorithm>
#include <future>
#include <stdexcept>
#include <thread>

namespace lumora::backend {

// The sizes are compared first because a view has no terminator and the comparison would also
// accept a mere beginning. The result points into `headers` and is good only as long as they stay
// unchanged.
std::string_view HttpResponse::Header(std::string_view name) const {
  const auto found = std::ranges::find_if(headers, [&](const auto& header) {
    return header.first.size() == name.size() && strncasecmp(header.first.data(), name.data(), name.size()) == 0;
  });
  return found == headers.end() ? std::string_view() : found->second;
}

// One request until its end. Only the worker thread touches it, except for `done`.
class HttpClient::Exchange {
 public:
  Exchange(HttpRequest request, Done done, std::shared_ptr<IMainThreadDispatcher> mainThread)
      : mainThread(std::move(mainThread)), request(std::move(request)), done(std::move(done)) {}
  // An exchange that failed in Open is delivered without having been closed, so its handle goes
  // here. Closing twice does no harm, since the pointers are null after the first time.
  ~Exchange() { Close(); }

  void Open(const Options& options);
  void Finish(CURLcode result);
  void Close() {
    curl_easy_cleanup(std::exchange(easy, nullptr));
    curl_slist_free_all(std::exchange(lines, nullptr));
  }
  // Whoever takes the callback first decides: the delivery or the cancelling.
  Done TakeDone() {
    const std::lock_guard lock(mutex);
    return std::exchange(done, nullptr);
  }

  const std::shared_ptr<IMainThreadDispatcher> mainThread;  // none: the result is delivered on the worker thread
  CURL* easy = nullptr;
  HttpResponse response;

 private:
  template <class Value>
  void Set(CURLoption option, Value value) {
    // The curl function takes variable arguments and converts nothing, so the value must have the
    // exact type that the option expects: hence 1L and the casts to long and curl_off_t.
    curl_easy_setopt(easy, option, value);
  }
  void SetHeaders();
  void SetMethod();
  void ReadHead();
  size_t OnHeader(std::string_view line);
  size_t OnBody(std::string_view part);
  template <size_t (Exchange::*handler)(std::string_view)>
  static size_t Call(char* data, size_t size, size_t count, void* self) {
    return (static_cast<Exchange*>(self)->*handler)(std::string_view(data, size * count));
  }

  HttpRequest request;
  curl_slist* lines = nullptr;
  char error[CURL_ERROR_SIZE] = "";
  bool headRead = false;

  std::mutex mutex;
  Done done;
};

void HttpClient::Exchange::Open(const Options& options) {
  easy = curl_easy_init();
  if (!easy) throw std::runtime_error("No memory for an HTTP request");
  Set(CURLOPT_PRIVATE, this);
  Set(CURLOPT_ERRORBUFFER, error);
  Set(CURLOPT_NOSIGNAL, 1L);
  Set(CURLOPT_URL, request.url.c_str());
  Set(CURLOPT_PROTOCOLS_STR, "http,https");
  Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
  Set(CURLOPT_FOLLOWLOCATION, 1L);
  Set(CURLOPT_MAXREDIRS, 10L);
  if (!options.certificates.empty()) Set(CURLOPT_CAINFO, options.certificates.c_str());
  SetHeaders();
  SetMethod();

  Set(CURLOPT_TIMEOUT_MS, static_cast<long>(request.timeout.count()));
  if (request.stall.count() > 0) {
    // Counts as stalled below one byte per second: with a stall of 30, the transfer fails after 30
    // seconds at that rate.
    Set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    Set(CURLOPT_LOW_SPEED_TIME, static_cast<long>(request.stall.count()));
  }
  if (request.from) Set(CURLOPT_RANGE, (std::to_string(*request.from) + "-").c_str());
  // Lengths and ranges count the bytes as sent, so a download in parts comes uncompressed.
  if (!request.onData && !request.from) Set(CURLOPT_ACCEPT_ENCODING, "gzip");

  Set(CURLOPT_HEADERFUNCTION, &Call<&Exchange::OnHeader>);
  Set(CURLOPT_HEADERDATA, this);
  Set(CURLOPT_WRITEFUNCTION, &Call<&Exchange::OnBody>);
  Set(CURLOPT_WRITEDATA, this);
}

void HttpClient::Exchange::SetHeaders() {
  for (const auto& [name, value] : request.headers) {
    if ((name + value).find_first_of("\r\n") != std::string::npos) {
      throw std::invalid_argument("A header of the request has a line break in it");
    }
    // For curl, "Name:" without a value means to leave the header out; "Name;" is its way to send
    // one with an empty value.
    lines = curl_slist_append(lines, (value.empty() ? name + ";" : name + ": " + value).c_str());
  }
  lines = curl_slist_append(lines, "Expect:");  // large bodies go out at once, without asking first
  // Curl does not copy this list, so `lines` is kept until Close, which frees it after the handle.
  Set(CURLOPT_HTTPHEADER, lines);
}

void HttpClient::Exchange::SetMethod() {
  if (request.body) {
    Set(CURLOPT_POST, 1L);
    Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body->size()));
    // Curl keeps this pointer without copying, so the body must stay untouched until the handle is
    // closed. The size is given apart because the body may contain zero bytes.
    Set(CURLOPT_POSTFIELDS, request.body->data());
  }
  if (request.method == "HEAD") {
    Set(CURLOPT_NOBODY, 1L);
  } else if (request.method != (request.body ? "POST" : "GET")) {
    Set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
  }
}

size_t HttpClient::Exchange::OnHeader(std::string_view line) {
  const size_t colon = line.find(':');
  if (line.starts_with("HTTP/")) {
    response.headers.clear();  // what came before belongs to a redirect
  } else if (colon != line.npos) {
    // In "A: b\r\n" the value runs from 3 to 4. In "X-A: \r\n" `first` is 5, at the line break,
    // but `last` is 4, behind the colon; the maximum below turns that into length 0 instead of a
    // wrapped negative.
    const size_t first = std::min(line.find_first_not_of(" \t", colon + 1), line.size());
    const size_t last = line.find_last_not_of(" \t\r\n") + 1;
    response.headers.emplace_back(line.substr(0, colon), line.substr(first, std::max(first, last) - first));
  }
  return line.size();
}

size_t HttpClient::Exchange::OnBody(std::string_view part) {
  if (!headRead) ReadHead();
  // Taking fewer bytes than were offered makes curl break off the transfer, so a refusal by
  // `onData` reaches Finish as a failure and sets `response.error`.
  if (request.onData) return request.onData(response, part) ? part.size() : 0;
  response.body += part;
  return part.size();
}

// Runs once: at the first part of the body, so that `onData` sees status and length, or else in
// Finish, for answers without a body and for failures. If no answer came, the status stays 0.
void HttpClient::Exchange::ReadHead() {
  headRead = true;
  long status = 0;
  curl_off_t length = -1;
  curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
  curl_easy_getinfo(easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
  response.status = static_cast<int>(status);
  response.length = length;
}

void HttpClient::Exchange::Finish(CURLcode result) {
  if (!headRead) ReadHead();
  curl_easy_getinfo(easy, CURLINFO_TOTAL_TIME, &response.seconds);
  if (result != CURLE_OK) response.error = *error ? error : curl_easy_strerror(result);
}

// The thread that performs all exchanges of one client.
class HttpClient::Worker {
 public:
  explicit Worker(Options options) : options(std::move(options)) {
    // A static is set up once even when several threads create clients, and curl's global start
    // must not run twice at a time. If it fails, later workers fail too.
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
    multi = started == CURLE_OK ? curl_multi_init() : nullptr;
    if (!multi) throw std::runtime_error("The HTTP library does not start");
    curl_multi_setopt(multi, CURLMOPT_MAX_HOST_CONNECTIONS, static_cast<long>(this->options.connectionsPerHost));
    thread = std::thread([this] { Run(); });
  }
  // After the join no other thread uses the curl handles, so the open exchanges can be dropped
  // here, before the multi handle goes. A thread cannot join itself, so the client must not be
  // destroyed in a callback that runs on the worker.
  ~Worker() {
    Order([this] { stopping = true; });
    thread.join();
    while (!active.empty()) Drop(active.back());
    curl_multi_cleanup(multi);
  }

  void Start(std::shared_ptr<Exchange> exchange) {
    Order([&] { starting.push_back(std::move(exchange)); });
  }
  void Cancel(std::shared_ptr<Exchange> exchange) {
    Order([&] { cancelled.push_back(std::move(exchange)); });
  }

 private:
  template <class Change>
  void Order(Change change) {
    {
      const std::lock_guard lock(mutex);
      change();
    }
    // May be called from any thread. A wakeup that comes before the worker polls makes that poll
    // return at once, so no order waits for the 60 seconds to pass.
    curl_multi_wakeup(multi);
  }

  void Run() {
    while (TakeOrders()) {
      int count = 0;
      curl_multi_perform(multi, &count);
      while (const CURLMsg* message = curl_multi_info_read(multi, &count)) {
        if (message->msg == CURLMSG_DONE) Finish(message->easy_handle, message->data.result);
      }
      curl_multi_poll(multi, nullptr, 0, 60'000, nullptr);
    }
  }

  bool TakeOrders() {
    std::vector<std::shared_ptr<Exchange>> begin, end;
    {
      const std::lock_guard lock(mutex);
      if (stopping) return false;
      // The lists are emptied under the lock but worked through without it, because a callback run
      // by Begin may call Send and would otherwise lock the mutex twice.
      begin.swap(starting);
      end.swap(cancelled);
    }
    // Starts come before cancellations: an exchange sent and cancelled in the same round becomes
    // active and is then dropped. The other way round, Drop would not find it and it would run on.
    for (auto& exchange : begin) Begin(std::move(exchange));
    for (auto& exchange : end) Drop(exchange);
    return true;
  }

  void Begin(std::shared_ptr<Exchange> exchange) {
    try {
      exchange->Open(options);
    } catch (const std::exception& problem) {
      // An exception must not leave the thread, which would end the program, so the caller gets it
      // as a response with status 0 and an error.
      exchange->response.error = problem.what();
      return Deliver(std::move(exchange));
    }
    curl_multi_add_handle(multi, exchange->easy);
    active.push_back(std::move(exchange));
  }

  void Finish(CURL* easy, CURLcode result) {
    const auto found = std::ranges::find(active, easy, [](const auto& exchange) { return exchange->easy; });
    const std::shared_ptr<Exchange> exchange = *found;
    // Reads the time and the status from the handle, so it must come before Drop closes it.
    exchange->Finish(result);
    Drop(exchange);
    Deliver(exchange);
  }

  // Takes the pointer by value because the destructor passes `active.back()`: a reference into the
  // vector would be lost with the erase, and the handle is still needed after it.
  void Drop(std::shared_ptr<Exchange> exchange) {
    if (std::erase(active, exchange) == 0) return;  // it has ended already
    curl_multi_remove_handle(multi, exchange->easy);
    exchange->Close();
  }

  void Deliver(std::shared_ptr<Exchange> exchange) {
    const auto mainThread = exchange->mainThread;
    // The action may wait in the main thread's queue for a while. It therefore takes the callback
    // only when it runs, so that a Cancel in between still wins, and looks at `alive`, which
    // expires with the worker, to drop results of a client that has gone.
    auto deliver = [exchange = std::move(exchange), owner = std::weak_ptr<void>(alive)] {
      const Done done = exchange->TakeDone();
      if (done && !owner.expired()) done(std::move(exchange->response));
    };
    mainThread ? mainThread->Dispatch(std::move(deliver)) : deliver();
  }

  const Options options;
  const std::shared_ptr<void> alive = std::make_shared<char>();
  CURLM* multi = nullptr;
  std::vector<std::shared_ptr<Exchange>> active;

  std::mutex mutex;
  std::vector<std::shared_ptr<Exchange>> starting, cancelled;
  bool stopping = false;
  std::thread thread;
};

HttpClient::HttpClient(std::shared_ptr<IMainThreadDispatcher> mainThread) : HttpClient(std::move(mainThread), {}) {}
HttpClient::HttpClient(std::shared_ptr<IMainThreadDispatcher> mainThread, Options options)
    : mainThread(std::move(mainThread)), worker(std::make_unique<Worker>(std::move(options))) {}
HttpClient::~HttpClient() = default;

std::shared_ptr<HttpClient::Exchange> HttpClient::Send(HttpRequest request, Done done) {
  auto exchange = std::make_shared<Exchange>(std::move(request), std::move(done), mainThread);
  worker->Start(exchange);
  return exchange;
}

HttpResponse HttpClient::Perform(HttpRequest request) {
  std::promise<HttpResponse> result;
  auto done = [&](HttpResponse response) { result.set_value(std::move(response)); };
  // Without a dispatcher the callback runs on the worker while the caller blocks; through the main
  // thread's queue, a caller on that thread would wait for itself. For the same reason Perform
  // must not be called on the worker thread.
  worker->Start(std::make_shared<Exchange>(std::move(request), done, nullptr));
  return result.get_future().get();
}

void HttpClient::Cancel(const std::shared_ptr<Exchange>& exchange) {
  // The callback goes at once, the transfer in the worker's next round. If the exchange has ended
  // by then, Drop finds nothing to do.
  exchange->TakeDone();
  worker->Cancel(exchange);
}

}  // namespace lumora::backend
