/*
 * Tries the HTTP clients against servers on this machine: RawServer sends fixed bytes, broken ones
 * included, and WebServer computes its answers from the request. Most tests go through Get, which
 * sends a request and runs the queue until the answer is there. The last two look at the end of a
 * client instead: who may still be called, and on which thread it may be dropped.
 */
#include "backend/rpc/http/http_client.h"

#include <gtest/gtest.h>

#include <atomic>

#include "backend/rpc/raw_server.h"
#include "backend/rpc/raw_socket.h"
#include "backend/rpc/server/web_server.h"

namespace lumora::backend {
namespace {

using namespace std::chrono_literals;

// The announced length always fits the body: "{}" gives "Content-Length: 2". Additional headers
// must bring their own line ends.
std::string Answer(int status, const std::string& body, const std::string& headers = "") {
  return "HTTP/1.1 " + std::to_string(status) + " \r\n" + headers + "Content-Length: " + std::to_string(body.size()) +
         "\r\n\r\n" + body;
}

struct HttpClientTest : testing::Test {
  HttpResponse Get(HttpRequest request) {
    std::optional<HttpResponse> response;
    client.Send(std::move(request), [&](HttpResponse got) { response = std::move(got); });
    EXPECT_TRUE(queue->RunUntil([&] { return response.has_value(); }));
    // When the wait was in vain, this gives an empty response with status 0, so the test goes on
    // to its own checks.
    return response.value_or(HttpResponse());
  }

  const std::shared_ptr<MainThreadQueue> queue = std::make_shared<MainThreadQueue>();
  // Declared after `queue` and therefore destroyed first, while the queue still exists.
  HttpClient client{queue};
};

TEST_F(HttpClientTest, TellsWholeAnswersFromBrokenOnes) {
  // The length is stated because the bytes contain zeros, at which a plain C string would end.
  const std::string packed(
      "\x1f\x8b\x08\x00\x00\x00\x00\x00\x02\x03\xab\x56\x2a\x49\xad\x28\x51\xb2\x52\x2a\x48\x4c\xce\x4e\x4d\x51\xaa\x05"
      "\x00\xe4\x72\xbe\xed\x11\x00\x00\x00",
      37);
  const struct {
    const char* name;
    std::string answer;
    int status;
    // Whether `error` must be empty. The status does not tell: "half" has status 200, but brings 5
    // of its 10 announced bytes, and "refusal" is a whole answer with status 500.
    bool whole;
    std::string body;
  } cases[] = {
      {"plain", Answer(200, "{}"), 200, true, "{}"},
      {"empty", Answer(200, ""), 200, true, ""},
      {"refusal", Answer(500, "broken"), 500, true, "broken"},
      {"gzip", Answer(200, packed, "Content-Encoding: gzip\r\n"), 200, true, R"({"text":"packed"})"},
      {"half", "HTTP/1.1 200 \r\nContent-Length: 10\r\n\r\n01234", 200, false, "01234"},
      {"not HTTP", "what?\r\n\r\n", 0, false, ""},
      {"nothing", "", 0, false, ""},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.name);
    const RawServer server(expected.answer);
    const HttpResponse response = Get({.url = server.Address()});
    EXPECT_EQ(response.status, expected.status);
    EXPECT_EQ(response.error.empty(), expected.whole) << response.error;
    EXPECT_EQ(response.body, expected.body);
  }
}

TEST_F(HttpClientTest, TheLimitOfAnAnswerCountsItsUnpackedSize) {
  const std::string packed(
      "\x1f\x8b\x08\x00\x00\x00\x00\x00\x02\x03\xed\xc1\x31\x01\x00\x00\x00\xc2\xa0\xac\xeb\x5f\xc2\x1a\x1e\x40\x01\x00"
      "\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\xf0\x60\x31\x87\xbd\xca\x20\x4e\x00\x00",
      55);
  // The packed body has 55 bytes, far below both limits, so only counting the unpacked bytes can
  // make the second request fail.
  const RawServer server(Answer(200, packed, "Content-Encoding: gzip\r\nConnection: close\r\n"));
  // The limit itself is still allowed: 20,000 bytes pass with 20,000, but not with 19,999. Then
  // the body is empty, not cut off.
  EXPECT_EQ(Get({.url = server.Address(), .maxBodySize = 20'000}).body, std::string(20'000, 'a'));
  const HttpResponse response = Get({.url = server.Address(), .maxBodySize = 19'999});
  EXPECT_EQ(response.error, "The answer is larger than 19999 bytes");
  EXPECT_EQ(response.body, "");
}

TEST_F(HttpClientTest, ReportsWhyNoAnswerCame) {
  const RawServer refusing, silent(std::nullopt);
  // A refused connection, a timeout, an unknown scheme, a scheme other than HTTP and a header with
  // a line break inside, which would put a second header into the request. The file URL must fail
  // although libcurl can be built to read such URLs.
  for (const HttpRequest& request :
       {HttpRequest{.url = refusing.Address()}, HttpRequest{.url = silent.Address(), .timeout = 20ms},
        HttpRequest{.url = "nonsense://"}, HttpRequest{.url = "file:///etc/hostname"},
        HttpRequest{.url = silent.Address(), .headers = {{"A", "b\r\nC: d"}}}}) {
    const HttpResponse response = Get(request);
    EXPECT_EQ(response.status, 0) << request.url;
    EXPECT_NE(response.error, "") << request.url;
  }
}

// As in a tunnel: its packets are lost without a word.
TEST_F(HttpClientTest, AConnectionThatDoesNotComeAboutStallsToo) {
  const RawSocket full = RawSocket::Listening();
  std::vector<std::unique_ptr<RawSocket>> waiting;
  // Nobody accepts these connections. They are there to fill the waiting line of the listening
  // socket, so that the next one gets no reply.
  for (int place = 0; place < 5; ++place) waiting.emplace_back(new RawSocket(RawSocket::To(full.Port())));
  // No timeout is set, so the stall limit has to cover the time of connecting as well.
  EXPECT_NE(Get({.url = "http://127.0.0.1:" + std::to_string(full.Port()) + "/", .stall = 1s}).error, "");
}

TEST_F(HttpClientTest, SendsTheWholeRequest) {
  // Puts every part of the request into the answer, so one comparison checks method, path, query,
  // authorization and body.
  const WebServer server({}, {.onRequest = [](const WebRequest& request) {
                           return WebAnswer{.status = 201,
                                            .body = request.method + ' ' + request.path + '?' + request.query + ' ' +
                                                    std::string(FindHeader(request.headers, "Authorization")) + ' ' +
                                                    request.body,
                                            .headers = {{"X-Back", "yes"}}};
                         }});
  const std::string url = "http://127.0.0.1:" + std::to_string(server.Port()) + "/a/b?c=d&e=f";
  // The header is sent in lower case and looked up as "Authorization", which must make no
  // difference.
  const HttpResponse post =
      Get({.url = url, .method = "POST", .body = "h\u00e9", .headers = {{"authorization", "Bearer me"}}});
  EXPECT_EQ(post.body, "POST /a/b?c=d&e=f Bearer me h\u00e9");
  EXPECT_EQ(post.status, 201);
  EXPECT_EQ(FindHeader(post.headers, "x-back"), "yes");
  // Ends in two spaces: the separators stay, though authorization and body are empty.
  EXPECT_EQ(Get({.url = url}).body, "GET /a/b?c=d&e=f  ");

  BlockingHttpClient blocking;
  EXPECT_EQ(blocking.Perform({.url = url}).body, "GET /a/b?c=d&e=f  ");
  // An empty body is still a body, unlike an absent one, and the POST must go through with it.
  EXPECT_EQ(blocking.Perform({.url = url, .method = "POST", .body = ""}).body, "POST /a/b?c=d&e=f  ");
}

TEST_F(HttpClientTest, CarriesHugeBodiesBothWaysAndManyAtOnce) {
  const WebServer server(
      {.threads = 3}, {.onRequest = [](const WebRequest& request) { return WebAnswer{.body = request.body + '!'}; }});
  int left = 40;
  for (int i = 0; i < 40; ++i) {
    // The first body has 5,000,000 bytes, the others 1001 to 1039. Letters repeat after 26
    // requests, but lengths do not, so an answer given to the wrong request would show: 1 and 27
    // both send "b", once 1001 and once 1027 times.
    std::string body(i == 0 ? 5'000'000 : 1000 + i, static_cast<char>('a' + i % 26));
    client.Send({.url = "http://127.0.0.1:" + std::to_string(server.Port()) + "/", .method = "POST", .body = body},
                [&, expected = body + '!'](const HttpResponse& response) {
                  // EXPECT_EQ would print both bodies on failure, up to millions of characters.
                  EXPECT_TRUE(response.body == expected) << response.error;
                  // Needs no lock, as the callbacks run on this thread, within RunUntil.
                  --left;
                });
  }
  EXPECT_TRUE(queue->RunUntil([&] { return left == 0; }, 60s));
}

TEST_F(HttpClientTest, ContinuesADownloadAndStopsItWhenTold) {
  const std::string file = "0123456789";
  const WebServer server({}, {.onRequest = [&](const WebRequest& request) {
                           const std::string range(FindHeader(request.headers, "range"));
                           // For "bytes=4-", substr(6) leaves "4-", and stoul stops at the dash:
                           // 4.
                           const size_t from = range.empty() ? 0 : std::stoul(range.substr(6));  // "bytes="
                           return WebAnswer{.status = from > 0 ? 206 : 200, .body = file.substr(from)};
                         }});
  const std::string url = "http://127.0.0.1:" + std::to_string(server.Port()) + "/file";
  std::string parts;
  int64_t length = 0;
  const auto take = [&](const HttpResponse& head, std::string_view part) {
    // The length of what is sent now, not of the file: from byte 4 on, 6 of its 10 bytes.
    length = head.length;
    parts += part;
    return true;
  };
  const HttpResponse rest = Get({.url = url, .onData = take, .from = 4});
  EXPECT_EQ(rest.status, 206);
  EXPECT_EQ(parts, "456789");
  EXPECT_EQ(length, 6);
  // What `onData` has taken does not appear in the body again.
  EXPECT_EQ(rest.body, "");

  // A download stopped by its receiver counts as failed, so that nobody takes it for complete.
  EXPECT_NE(Get({.url = url, .onData = [](auto&, auto) { return false; }}).error, "");
}

TEST_F(HttpClientTest, CallsNobodyAfterCancellingOrItsOwnEnd) {
  const RawServer silent(std::nullopt), quick(Answer(200, "late"));
  std::atomic<bool> answered = false;
  bool called = false;
  const auto call = [&](const HttpResponse&) { called = true; };
  {
    HttpClient ending(queue);
    // Covers three moments: cancelled right after sending, still waiting for an answer when the
    // client ends, and, with `quick`, answered but not yet delivered.
    ending.Cancel(ending.Send({.url = silent.Address()}, call));
    ending.Send({.url = silent.Address()}, call);
    ending.Send({.url = quick.Address()}, call, [&](HttpResponse&) {
      answered = true;
      answered.notify_one();
    });
    // Waits until the worker thread has reached `prepare`. The destructor then joins that thread,
    // so the result is in the queue before the block is left.
    answered.wait(false);
  }
  // Runs the delivery that is left over, which must find that its client has ended.
  queue->Run();
  EXPECT_FALSE(called);
}

TEST_F(HttpClientTest, WhateverItCallsOnItsThreadMayDropIt) {
  const RawServer silent(std::nullopt), quick(Answer(200, std::string(100'000, 'a')));
  // Each name is a place from which the client is destroyed on its own worker thread.
  for (const std::string dropper : {"done", "refused", "prepare", "onData", "what done holds"}) {
    SCOPED_TRACE(dropper);
    // Without a main thread, `done` is called on the worker thread too.
    auto owner = std::make_unique<HttpClient>(nullptr);
    std::atomic<int> calledAfterwards = 0;
    std::atomic<bool> isDropped = false;
    const auto call = [&](const std::string& name) {
      // Adds 1 for each call that comes after the drop.
      calledAfterwards += isDropped;
      // The flag is set before the reset, because destroying the client may destroy what `done`
      // holds and so lead back here.
      if (name == dropper && !isDropped.exchange(true)) owner.reset();
      return true;
    };
    // Set by the deleter of `held`, which runs although the pointer is null. Both exchanges hold
    // copies, so the last one goes when both are gone; the deleter owns the queue it needs.
    bool isOver = false;
    {
      // Ends when the client has let go of both exchanges.
      const std::shared_ptr<void> held(nullptr, [&, queue = queue](void*) { queue->Dispatch([&] { isOver = true; }); });
      // Gets no answer, so only the end of the client can release this exchange.
      owner->Send({.url = silent.Address()}, [&, held](const HttpResponse&) { call("other"); });
      HttpRequest request{.url = quick.Address(), .onData = [&, held](auto&, auto) { return call("onData"); }};
      // The line break makes the setup fail, so nothing is sent and `done` reports itself as
      // "refused".
      if (dropper == "refused") request.headers = {{"A", "\n"}};
      // Its deleter runs when `done` is destroyed, since `done` becomes the only owner below.
      std::shared_ptr<void> last(nullptr, [&](void*) { dropper == "what done holds" && call(dropper); });
      owner->Send(
          std::move(request),
          [&, last = std::move(last)](const HttpResponse& response) { call(response.sent ? "done" : "refused"); },
          [&](HttpResponse&) { call("prepare"); });
    }
    ASSERT_TRUE(queue->RunUntil([&] { return isOver; }));
    EXPECT_EQ(calledAfterwards, 0);
  }
}

}  // namespace
}  // namespace lumora::backend
