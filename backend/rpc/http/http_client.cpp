/*
 * Runs many HTTP transfers on one worker thread with the multi interface of libcurl. Send and
 * Cancel merely leave an order under a lock and wake the thread, which begins or ends transfers,
 * lets libcurl move them and hands results to the main thread, if there is one. Transfers and
 * their handles are touched by the worker thread alone until it has ended. A stop flag, shared
 * with results still on their way, keeps `done` from running after the client's end. A second
 * client performs single requests on the calling thread.
 */
#include "backend/rpc/http/http_client.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <stdexcept>
#include <thread>

#include "backend/rpc/http/http_exchange.h"
#include "base/text.h"

namespace lumora::backend {
namespace {

void StartLibrary() {
  // Initialised once, even when several threads get here together. The result is kept, so after a
  // failure every further call throws as well.
  static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
  if (started != CURLE_OK) throw std::runtime_error("The HTTP library does not start");
}

}  // namespace

std::string_view FindHeader(const HttpHeaders& headers, std::string_view name) {
  const auto found = std::ranges::find_if(headers, [&](auto& header) { return EqualsIgnoreCase(header.first, name); });
  // The view points into `headers` and is valid only as long as they stay unchanged.
  return found == headers.end() ? std::string_view() : found->second;
}

// A request on its way. Everything but `done` belongs to the worker thread.
class HttpClient::Exchange {
 public:
  Exchange(HttpRequest request, Done done, std::function<void(HttpResponse&)> prepare)
      : request(std::move(request)), prepare(std::move(prepare)), done(std::move(done)) {}

  // Whoever takes the callback first decides: the delivery or the cancelling.
  Done TakeDone() {
    const std::lock_guard lock(mutex);
    // Leaves null behind, so the second taker gets nothing to call.
    return std::exchange(done, nullptr);
  }

  const HttpRequest request;
  const std::function<void(HttpResponse&)> prepare;
  // Borrowed from the worker's idle handles; End gives it back.
  CURL* handle = nullptr;
  std::unique_ptr<HttpExchange> running;
  HttpResponse response;

 private:
  std::mutex mutex;
  Done done;
};

class HttpClient::Worker : public std::enable_shared_from_this<Worker> {
 public:
  Worker(std::shared_ptr<IMainThreadDispatcher> mainThread, HttpOptions options)
      : mainThread(std::move(mainThread)), options(std::move(options)) {
    StartLibrary();
    multi = curl_multi_init();
    if (!multi) throw std::bad_alloc();
    curl_multi_setopt(multi, CURLMOPT_MAX_HOST_CONNECTIONS, static_cast<long>(this->options.connectionsPerHost));
  }
  // Stop may have closed everything already. Then the lists are empty and `multi` is null, which
  // curl_multi_cleanup merely rejects.
  ~Worker() { Close(); }

  void Launch() {
    // The thread shares ownership of the worker, which therefore outlives the client until Run
    // returns. This cannot move into the constructor, where shared_from_this does not work yet.
    thread = std::thread([self = shared_from_this()] { self->Run(); });
  }
  // From here on nobody is called. Within a callback the thread cannot be waited for: it ends by itself after it.
  void Stop() {
    Order([this] { *stopped = true; });
    // A thread cannot join itself, so a stop from within a callback lets it go instead.
    if (thread.get_id() == std::this_thread::get_id())
      thread.detach();
    else
      thread.join();
    // After a join, or in a callback outside curl_multi_perform, everything can be closed now.
    // Inside it, libcurl still uses the handles: the transfers are only abandoned, and the
    // destructor closes them when Run has ended.
    if (!performing) return Close();
    for (const auto& exchange : active) exchange->running->Abandon();
  }

  void Start(std::shared_ptr<Exchange> exchange) {
    Order([&] { started.push_back(std::move(exchange)); });
  }
  void Cancel(std::shared_ptr<Exchange> exchange) {
    Order([&] { cancelled.push_back(std::move(exchange)); });
  }

 private:
  template <class Change>
  void Order(Change change) {
    // Woken under the lock: as soon as the order is taken, its callback may end the client.
    const std::lock_guard lock(mutex);
    change();
    curl_multi_wakeup(multi);
  }

  void Run() {
    while (TakeOrders()) {
      int count = 0;
      performing = true;
      curl_multi_perform(multi, &count);
      performing = false;
      // Asks for the flag before each message, because Finish may call something that stops the
      // client and leaves `multi` null.
      while (const CURLMsg* message = *stopped ? nullptr : curl_multi_info_read(multi, &count)) {
        if (message->msg == CURLMSG_DONE) Finish(message->easy_handle, message->data.result);
      }
      // Sleeps until a socket is ready, a libcurl timer is due, an order wakes it or a minute is
      // over. A wake-up that comes before the poll is not lost: the poll then returns at once.
      if (!*stopped) curl_multi_poll(multi, nullptr, 0, 60'000, nullptr);
    }
  }

  void Close() {
    while (!active.empty()) End(std::shared_ptr(active.back()));
    // By now the ended transfers have returned their handles to `idle`. libcurl wants the easy
    // handles gone before the multi handle.
    for (CURL* handle : std::exchange(idle, {})) curl_easy_cleanup(handle);
    curl_multi_cleanup(std::exchange(multi, nullptr));
  }

  bool TakeOrders() {
    std::vector<std::shared_ptr<Exchange>> toBegin, toEnd;
    {
      const std::lock_guard lock(mutex);
      if (*stopped) return false;
      // Takes the orders out and works on them without the lock, since callbacks may call Send or
      // Cancel, which lock the same mutex.
      toBegin.swap(started);
      toEnd.swap(cancelled);
    }
    // Begins before it ends: an exchange sent and cancelled in the same round must be active for
    // End to find it, or it would run on.
    for (auto& exchange : toBegin) Begin(std::move(exchange));
    for (auto& exchange : toEnd) {
      End(exchange);
      Deliver(std::move(exchange));  // nobody hears of it, but what it holds must end on the main thread
    }
    return !*stopped;
  }

  void Begin(std::shared_ptr<Exchange> exchange) {
    // A callback earlier in this round may have stopped the client.
    if (*stopped) return Deliver(std::move(exchange));
    if (options.beforeEach) options.beforeEach();
    if (idle.empty()) idle.push_back(curl_easy_init());
    // The handle stays in `idle` until the exchange is set up. If that throws, for instance over a
    // bad header, nothing has to be given back.
    exchange->handle = idle.back();
    try {
      exchange->running = std::make_unique<HttpExchange>(exchange->handle, exchange->request, options, sockets);
    } catch (const std::exception& problem) {
      exchange->response.error = problem.what();
      if (exchange->prepare) exchange->prepare(exchange->response);
      return Deliver(std::move(exchange));
    }
    idle.pop_back();
    curl_multi_add_handle(multi, exchange->handle);
    active.push_back(std::move(exchange));
  }

  void Finish(CURL* handle, CURLcode result) {
    const auto found = std::ranges::find(active, handle, [](const auto& exchange) { return exchange->handle; });
    // A copy, because End erases the entry that `found` points to.
    std::shared_ptr<Exchange> exchange = *found;
    exchange->response = exchange->running->Finish(result);
    // Reads the result first, as End destroys `running`, and ends the exchange before `prepare`,
    // which may stop the client.
    End(exchange);
    if (exchange->prepare) exchange->prepare(exchange->response);
    Deliver(std::move(exchange));
  }

  void End(const std::shared_ptr<Exchange>& exchange) {
    const auto found = std::ranges::find(active, exchange);
    if (found == active.end()) return;  // it was over already
    // The order counts: libcurl must let go of the handle before the state it works with is
    // destroyed, and only then may another exchange take it.
    curl_multi_remove_handle(multi, exchange->handle);
    exchange->running = nullptr;
    idle.push_back(exchange->handle);
    active.erase(found);
  }

  void Deliver(std::shared_ptr<Exchange> exchange) {
    // Captures the flag and not the worker, which may be gone when the main thread gets here.
    auto deliver = [exchange = std::move(exchange), stopped = stopped] {
      const Done done = exchange->TakeDone();
      if (done && !*stopped) done(std::move(exchange->response));
    };
    // Without a dispatcher, the callback runs right here on the worker thread.
    mainThread ? mainThread->Dispatch(std::move(deliver)) : deliver();
  }

  const std::shared_ptr<IMainThreadDispatcher> mainThread;
  const HttpOptions options;
  const std::shared_ptr<std::atomic<bool>> stopped = std::make_shared<std::atomic<bool>>(false);
  HttpSockets sockets;
  CURLM* multi = nullptr;
  bool performing = false;  // the library is at work, and cannot be closed from what it calls
  std::vector<std::shared_ptr<Exchange>> active;
  std::vector<CURL*> idle;

  std::mutex mutex;
  std::vector<std::shared_ptr<Exchange>> started, cancelled;
  std::thread thread;
};

HttpClient::HttpClient(std::shared_ptr<IMainThreadDispatcher> mainThread, HttpOptions options)
    : worker(std::make_shared<Worker>(std::move(mainThread), std::move(options))) {
  worker->Launch();
}
HttpClient::~HttpClient() { worker->Stop(); }

std::shared_ptr<HttpClient::Exchange> HttpClient::Send(HttpRequest request, Done done,
                                                       std::function<void(HttpResponse&)> prepare) {
  auto exchange = std::make_shared<Exchange>(std::move(request), std::move(done), std::move(prepare));
  worker->Start(exchange);
  return exchange;
}

void HttpClient::Cancel(const std::shared_ptr<Exchange>& exchange) {
  // Takes effect at once, even on a result already waiting in the queue; the transfer itself ends
  // when the worker takes the order.
  exchange->TakeDone();
  worker->Cancel(exchange);
}

BlockingHttpClient::BlockingHttpClient(HttpOptions options)
    : options(std::move(options)), sockets(std::make_unique<HttpSockets>()) {
  StartLibrary();
  handle = curl_easy_init();
  if (!handle) throw std::bad_alloc();
}
BlockingHttpClient::~BlockingHttpClient() { curl_easy_cleanup(handle); }

HttpResponse BlockingHttpClient::Perform(const HttpRequest& request) {
  HttpExchange exchange(handle, request, options, *sockets);
  return exchange.Finish(curl_easy_perform(handle));
}

}  // namespace lumora::backend
