/*
 * Runs the blocking and the asynchronous transport, the request processor and a plain HTTP client
 * against servers inside the test process. A call takes boxed arguments and ends in an Outcome
 * with the result or the error. A blocking call has filled it when Send returns; for an
 * asynchronous one the callbacks queue the change, and the test's thread makes it while it waits
 * on the queue. Where timing matters it is forced, as by a service that holds its answer back.
 */
#include "backend/rpc/http/http_transport.h"

#include <atomic>

#include "backend/rpc/raw_server.h"
#include "backend/rpc/server/request_processor.h"
#include "backend/rpc/server/simple_http_server.h"
#include "backend/rpc/test_calls.h"

namespace lumora::backend {
namespace {

struct HttpTransportTest : testing::Test {
  HttpTransportTest() {
    server.AddServiceDispatcher(std::make_shared<CounterService>());
    server.Start();
  }
  // The server is set up with port 0, which lets the system choose a free one, so the real port
  // must be asked of the started server.
  std::string Address() const { return "http://127.0.0.1:" + std::to_string(server.Port()) + "/v2"; }

  SimpleHttpServer server{"http://127.0.0.1:0/v2"};
  MainThreadQueue queue;
};

// Callbacks of the asynchronous transport come on a thread of its own.
template <class T>
struct Awaited : Outcome<T> {
  explicit Awaited(MainThreadQueue& queue) : queue(queue) {}
  // The callbacks keep `this`, so the object must stay in place until the call has ended. They
  // write nothing themselves: the fields change on the thread that runs the queue, and need no
  // lock.
  operator ClientTransportCallback() {
    return ClientTransportCallback(
        OnSuccess<T>([this](T value) { queue.Dispatch([this, value] { this->result = value; }); }),
        [this](std::exception_ptr problem) { queue.Dispatch([this, problem] { this->error = problem; }); },
        [this] { queue.Dispatch([this] { ++this->ended; }); });
  }
  MainThreadQueue& queue;
};

TEST_F(HttpTransportTest, BothKindsCallServices) {
  ServiceClient client;
  client.SetHTTPTransport(Address(), true);
  Outcome<int32_t> waited;
  client.Transport->Send("CounterService", "add", Boxed({20, 22}), waited, nullptr);
  EXPECT_EQ(waited.result, 42);

  client.SetHTTPTransport(Address());
  dynamic_cast<HttpTransport&>(*client.Transport).SetAuthorization(std::make_shared<AuthApiKey>("k"));
  Awaited<std::vector<std::string>> caller(queue);
  client.Transport->Send("CounterService", "caller", {}, caller, nullptr);
  ASSERT_TRUE(caller.Wait(queue));
  EXPECT_EQ(caller.result->front(), "Api-Key k");
}

TEST_F(HttpTransportTest, ACallbackMayDropTheTransport) {
  const auto mainThread = std::make_shared<MainThreadQueue>();  // the callback's thread outlives the test
  auto transport = std::make_shared<AsyncHttpTransport>(Address(), 10);
  int32_t sum = 0;
  const OnSuccess<int32_t> onSuccess = [&, mainThread](int32_t value) {
    // The transport is given up before the sum is queued, so 42 arrives only if the callback can
    // carry on afterwards.
    transport = nullptr;
    mainThread->Dispatch([&sum, value] { sum = value; });
  };
  transport->Send("CounterService", "add", Boxed({20, 22}), ClientTransportCallback(onSuccess, nullptr, nullptr),
                  nullptr);
  EXPECT_TRUE(mainThread->RunUntil([&] { return sum == 42; }));
}

TEST_F(HttpTransportTest, AnOpenCallEndsAlsoWhenTheTransportIsReplaced) {
  struct PatientService : CounterService {
    std::string Dispatch(const ICallContext& context, std::string_view method, std::string_view data) override {
      // Keeps the call unanswered until the test allows it, so both replacements of the transport
      // happen while it is open. If the flag is set already, this does not block.
      mayAnswer.wait(false);
      return CounterService::Dispatch(context, method, data);
    }
    std::atomic<bool> mayAnswer = false;
  };
  const auto service = std::make_shared<PatientService>();
  SimpleHttpServer patient("http://127.0.0.1:0/v2");
  patient.AddServiceDispatcher(service);
  patient.Start();

  Awaited<int32_t> open(queue);
  ServiceClient client;
  client.SetHTTPTransport("http://127.0.0.1:" + std::to_string(patient.Port()) + "/v2");
  client.Transport->Send("CounterService", "add", Boxed({20, 22}), open, nullptr);
  client.SetHTTPTransport(Address(), true);
  client.SetHTTPTransport(Address());
  // The flag must change before the notice: a woken wait looks at the value again and would sleep
  // on if it were still false.
  service->mayAnswer = true;
  service->mayAnswer.notify_all();
  ASSERT_TRUE(open.Wait(queue));
  EXPECT_EQ(open.result, 42);
}

TEST_F(HttpTransportTest, FailuresTellWhereTheyHappened) {
  const RawServer refusing, empty("HTTP/1.1 200 \r\nContent-Length: 0\r\n\r\n"),
      odd("HTTP/1.1 200 \r\nContent-Length: 2\r\n\r\n{]");
  // `waiting` is the message from the blocking transport, `later` the one from the asynchronous;
  // both are compared to the letter. With an empty `inner` the wrapped exception is not looked at.
  const struct {
    std::string endpoint, waiting, later, inner;
  } cases[] = {
      {Address(), "Unexpected exception occured during async request.",
       "Unexpected exception occurred while parsing response.", "The server answered 500"},
      {empty.Address(), "Unexpected exception occured during async request.",
       "Unexpected exception occurred while parsing response.", "Empty Response"},
      {refusing.Address(), "Unexpected exception occured during async request.",
       "Unexpected exception while streaming request.", ""},
      {odd.Address(), "Unexpected exception occuted while unmarshalling response.",
       "Unexpected exception occuted while unmarshalling response.", ""},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.endpoint + expected.inner);
    Outcome<int32_t> now;
    SyncHttpTransport(expected.endpoint, 10).Send("CounterService", "burn", Boxed({1}), now, nullptr);
    EXPECT_EQ(MessageOf(now.error), expected.waiting);

    AsyncHttpTransport transport(expected.endpoint, 10);
    Awaited<int32_t> then(queue);
    transport.Send("CounterService", "burn", Boxed({1}), then, nullptr);
    ASSERT_TRUE(then.Wait(queue));
    EXPECT_EQ(MessageOf(then.error), expected.later);
    if (expected.inner.empty()) continue;
    EXPECT_EQ(MessageOf(then.Error<TransportException>()->Inner), expected.inner);
  }
}

TEST_F(HttpTransportTest, TheBlockingProcessorReportsErrorsByStatusOnly) {
  // Work runs at once on the calling thread here, so the output is queued when ProcessRequest
  // returns and a single Run delivers it.
  HttpWebRequestProcessor processor([this](std::function<void()> action) { queue.Dispatch(std::move(action)); },
                                    [](const std::function<void()>& work) { work(); });
  const auto ask = [&](const std::string& url, const std::string& body) {
    std::optional<RequestProcessorOutput> output;
    processor.ProcessRequest({.Url = url, .Method = "POST", .Body = body, .Timeout = 10},
                             [&](const RequestProcessorOutput& got) { output = got; });
    queue.Run();
    return output.value();
  };
  const auto good = ask(Address() + "/CounterService/add", "[1,2]"), bad = ask(Address() + "/CounterService/add", "");
  EXPECT_EQ(good.Text, "3");
  EXPECT_EQ(good.Code, 200);
  EXPECT_EQ(bad.Text, std::nullopt);
  EXPECT_EQ(bad.Code, 500);
  EXPECT_FALSE(bad.IsTransportError());
  // The temporary server lives until the whole expression is done, and so through the request.
  EXPECT_TRUE(ask(RawServer().Address(), "").IsTransportError());
}

TEST_F(HttpTransportTest, TheServerExplainsWhatItCannotServe) {
  BlockingHttpClient client;
  // The path is appended as it is: "/A/b" gives "/v2/A/b", which splits into service A and method
  // b, while "x" gives "/v2x", which lies outside "/v2" and gets 404.
  const auto get = [&](const std::string& path) { return client.Perform({.url = Address() + path}); };
  EXPECT_EQ(get("/A/b/c").status, 500);
  EXPECT_EQ(get("/A/b/c").body, "protocol://endpoint/service/method is expected, got A/b/c");
  EXPECT_EQ(get("/A/b").body, "Service A is not registered with the dispatcher.");
  EXPECT_EQ(get("x").status, 404);
}

}  // namespace
}  // namespace lumora::backend
