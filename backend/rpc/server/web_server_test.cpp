/*
 * Drives a WebServer through raw sockets, so that the tests decide which bytes are sent and when.
 * Mirror sends back the method, path, body and one header of a request and counts what it has
 * served. NextAnswer cuts an answer down to status and body, so an expectation is one string such
 * as "200 POST /a 1", and an empty one means that no further answer came. A request to "/next"
 * behind a case shows whether the server still reads on.
 */
#include "backend/rpc/server/web_server.h"

#include <gtest/gtest.h>

#include <atomic>
#include <latch>
#include <thread>

#include "backend/rpc/raw_socket.h"
#include "backend/rpc/server/simple_http_server.h"
#include "backend/rpc/server/web_socket_server.h"

namespace lumora::backend {
namespace {

// Tells each caller what it has asked for.
struct Mirror {
  explicit Mirror(int threads = 0)
      : server({.threads = threads}, {.onRequest = [this](const WebRequest& request) {
                 ++served;
                 // Not a std::exception, so it has no message to give and comes out as "Unknown
                 // error".
                 if (request.path == "/throw") throw 7;
                 return WebAnswer{.body = request.method + ' ' + request.path + ' ' + request.body +
                                          std::string(FindHeader(request.headers, "X-Any"))};
               }}) {}

  std::atomic<int> served = 0;
  WebServer server;
};

// The status and body of the next answer; empty when none comes.
std::string NextAnswer(const RawSocket& socket) {
  const std::string head = socket.ReadHead();
  if (head.empty()) return "";
  const size_t length = head.find("Content-Length: ");
  // "HTTP/1.1 " has 9 characters, so the next 4 are the status and a space; "Content-Length: " has
  // 16. Without that header the body counts as empty, as after "100 Continue".
  return head.substr(9, 4) + socket.Read(length == head.npos ? 0 : std::stoul(head.substr(length + 16)));
}

std::string Posted(const std::string& path, const std::string& body, const std::string& headers = {}) {
  return "POST " + path + " HTTP/1.1\r\n" + headers + "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
         body;
}

TEST(WebServer, RunsEachRequestOnceAndAnswersInOrder) {
  // The case that uses this sends chunks of 1 and 2 bytes, which give "123". The X-Any behind the
  // last chunk must not count as a header, or the answer would end in "late".
  const std::string chunked = "POST /a HTTP/1.1\r\nTransfer-Encoding: chunked\r\n\r\n";
  const std::string http2 = "Connection: Upgrade, HTTP2-Settings\r\nUpgrade: h2c\r\nHTTP2-Settings: AAMAAABk\r\n";
  // In the case with the long path, ".." at the root has no effect, "//" and "/./" shrink to "/",
  // "%2e%2e" takes "b c" away and "%41" is "A", which leaves "/a/dA/".
  const struct {
    std::string requests;
    std::vector<std::string> answers;
  } cases[] = {
      {Posted("/a", "1") + Posted("/b", "2"), {"200 POST /a 1", "200 POST /b 2"}},
      {Posted("/a", "1") + "\r\n", {"200 POST /a 1"}},
      {"GET /a HTTP/1.1\r\nContent-Length: 2\r\n\r\n{}", {"200 GET /a {}"}},
      {"DELETE /a HTTP/1.1\r\nX-Any:  1 \r\n\r\n", {"200 DELETE /a 1"}},
      {"POST /a HTTP/1.1\r\n\r\n", {"200 POST /a "}},
      {chunked + "1\r\n1\r\n2;x=y\r\n23\r\n0\r\nX-Any: late\r\n\r\n", {"200 POST /a 123"}},
      {Posted("/a", "1", http2) + "GET /b HTTP/1.1\r\n" + http2 + "\r\n", {"200 POST /a 1", "200 GET /b "}},
      {Posted("/../a//b%20c/%2e%2e/./d%41/", ""), {"200 POST /a/dA/ "}},
      {Posted("/throw", ""), {"500 Unknown error"}},
  };
  for (const int threads : {0, 2}) {
    for (const auto& [requests, answers] : cases) {
      // Once in one piece and once byte by byte, to try every place where the input can break.
      for (const size_t step : {requests.size(), size_t(1)}) {
        SCOPED_TRACE(requests);
        Mirror mirror(threads);
        const auto socket = RawSocket::To(mirror.server.Port());
        for (size_t sent = 0; sent < requests.size(); sent += step) socket.Write(requests.substr(sent, step));
        socket.Write(Posted("/next", ""));
        socket.EndWriting();
        for (const std::string& answer : answers) ASSERT_EQ(NextAnswer(socket), answer);
        ASSERT_EQ(NextAnswer(socket), "200 POST /next ");
        ASSERT_EQ(NextAnswer(socket), "");
        // One more for "/next"; a request that ran twice would show here.
        ASSERT_EQ(mirror.served, answers.size() + 1);
      }
    }
  }
}

TEST(WebServer, RefusesWhatItCannotTrustAndRunsNothingBehindIt) {
  // 64 << 20 is 67,108,864, in hex 4000000, so the chunk announced below as 4000001 is one byte
  // over the limit.
  const std::string post = "POST /a HTTP/1.1\r\n", tooMuch((64 << 20) + 1, 'x');
  const std::pair<std::string, int> cases[] = {
      {post + "Content-Length: 300000000\r\n\r\n", 413},
      {post + "Transfer-Encoding: chunked\r\n\r\n4000001\r\n" + tooMuch + "\r\n0\r\n\r\n", 413},
      {post + "Content-Length: 1\r\nContent-Length: 2\r\n\r\n12", 400},
      {post + "Content-Length: 5\r\nTransfer-Encoding: chunked\r\n\r\n0\r\n\r\n", 400},
      {post + "Content-Length : 1\r\n\r\n1", 400},
      {post + "Content-Length: -1\r\n\r\n", 400},
      {post + "Transfer-Encoding: gzip, chunked\r\n\r\n0\r\n\r\n", 501},
      {post + "X-Any: " + std::string(100'000, 'x') + "\r\n\r\n", 431},
      {Posted("/a%00", ""), 400},
      {Posted("/a%4", ""), 400},
      {"PRI * HTTP/2.0\r\n\r\nSM\r\n\r\n", 400},
      {RawSocket::Upgrade(), 404},
  };
  Mirror mirror;
  for (const auto& [request, status] : cases) {
    SCOPED_TRACE(request.substr(0, 100));
    const auto socket = RawSocket::To(mirror.server.Port());
    socket.Write(request + Posted("/next", ""));
    ASSERT_EQ(NextAnswer(socket), std::to_string(status) + ' ');
    ASSERT_EQ(NextAnswer(socket), "");
  }
  EXPECT_EQ(mirror.served, 0);
}

TEST(WebServer, KeepsNoMoreOfAllUnfinishedMessagesThanOfOneAndRefusesTheLargest) {
  const WebServer server({}, {.onRequest = [](const WebRequest&) { return WebAnswer(); },
                              .onConnect = [](const std::shared_ptr<WebServerSocket>&, const WebRequest&) {}});
  // Large sends 48 MB and small 24 MB, both unfinished: a request here announces 48 MB and one
  // byte. Together they make 72 MB, over the limit of 64, so large has to go.
  const std::string part(24 << 20, ' ');
  const std::string post = "POST /a HTTP/1.1\r\nContent-Length: " + std::to_string(2 * part.size() + 1) + "\r\n\r\n";
  for (const bool isSocket : {false, true}) {
    const auto large = RawSocket::To(server.Port()), small = RawSocket::To(server.Port());
    if (isSocket) {
      large.Write(RawSocket::Upgrade());
      large.ReadHead();
    }
    large.Write(isSocket ? RawSocket::Frame(part + part, RawSocket::text) : post + part + part);
    small.Write(post + part);
    EXPECT_EQ(isSocket ? large.ReadFrame() : NextAnswer(large), isSocket ? "close 1009" : "413 ");
    // Now small is complete with 48 MB and one byte, which fits because nothing of large is kept
    // any more.
    small.Write(part + ' ');
    EXPECT_EQ(NextAnswer(small), "200 ");
  }
}

TEST(WebServer, FollowsTheWishesOfTheCaller) {
  Mirror mirror;
  const auto socket = RawSocket::To(mirror.server.Port());
  socket.Write("POST /a HTTP/1.1\r\nExpect: 100-continue\r\nContent-Length: 1\r\n\r\n");
  ASSERT_EQ(NextAnswer(socket), "100 ");
  // The "1" is the body that was held back. "/d" comes behind a request that asks to close, so it
  // gets no answer.
  socket.Write("1HEAD /b HTTP/1.1\r\n\r\n" + Posted("/c", "", "Connection: close\r\n") + Posted("/d", ""));
  EXPECT_EQ(NextAnswer(socket), "200 POST /a 1");
  // The head counts the 8 bytes of "HEAD /b ", but no body follows; NextAnswer would take 8 bytes
  // of the next answer for it.
  EXPECT_TRUE(socket.ReadHead().ends_with("Content-Length: 8\r\n\r\n"));
  EXPECT_EQ(NextAnswer(socket), "200 POST /c ");
  EXPECT_EQ(NextAnswer(socket), "");
}

TEST(WebServer, ACallerThatTakesNoAnswerHoldsUpNobodyElse) {
  Mirror mirror;
  const std::string large(32 << 20, 'x');
  const auto slow = RawSocket::To(mirror.server.Port()), quick = RawSocket::To(mirror.server.Port());
  slow.Write(Posted("/a", large) + Posted("/b", ""));
  slow.ReadHead();
  quick.Write(Posted("/c", ""));
  EXPECT_EQ(NextAnswer(quick), "200 POST /c ");
  // Only "/a" and "/c": the answer to "/a" has not gone out yet, so "/b" has not been read.
  EXPECT_EQ(mirror.served, 2);
  // Compared inside EXPECT_TRUE, so that a failure does not print 32 MB.
  EXPECT_TRUE(slow.Read(8 + large.size()) == "POST /a " + large);
  EXPECT_EQ(NextAnswer(slow), "200 POST /b ");
}

TEST(WebServer, MessagesGoOutInTheOrderInWhichTheyWereSentWhateverTheThread) {
  const WebServer server({}, {.onConnect = [](std::shared_ptr<WebServerSocket> peer, const WebRequest&) {
                           // Joined at once, which fixes the order of the calls. The handler runs
                           // on the thread of the server, so a "2" written directly would overtake
                           // the "1" posted from outside.
                           std::thread([&] { peer->Send("1"); }).join();
                           peer->Send("2");
                           std::thread([&] { peer->Send("3"); }).join();
                           peer->Close();
                         }});
  const auto socket = RawSocket::To(server.Port());
  socket.Write(RawSocket::Upgrade());
  socket.ReadHead();
  for (const char* frame : {"1", "2", "3", "close 1000"}) ASSERT_EQ(socket.ReadFrame(), frame);
}

TEST(WebServer, BeginsNoRequestOnceItStops) {
  std::latch begun(1), stopped(1);
  int served = 0;
  const auto serve = [&](const WebRequest&) {
    // A latch must not be counted below zero, so only the first request does it.
    if (++served == 1) begun.count_down();
    stopped.wait();
    return WebAnswer{};
  };
  std::unique_ptr<WebServer> server(
      new WebServer({.threads = 1}, {.onRequest = serve, .onConnect = [](auto, const WebRequest&) {}}));
  const auto first = RawSocket::To(server->Port()), second = RawSocket::To(server->Port());
  first.Write(Posted("/a", ""));
  begun.wait();
  // The first request holds the only thread, so this one has to wait in the pool.
  second.Write(Posted("/b", ""));
  const auto witness = RawSocket::To(server->Port());  // by its answer the server has read the second request
  witness.Write(RawSocket::Upgrade());
  witness.ReadHead();

  std::thread stopping([&] { server = nullptr; });
  EXPECT_EQ(witness.ReadFrame(), "close 1001");
  // The close frame has shown that the stop is under way. Now the thread gets free for the second
  // request, which has to be dropped.
  stopped.count_down();
  stopping.join();
  EXPECT_EQ(served, 1);
}

TEST(WebServer, NeverListensInPlainTextWhereTlsIsAskedFor) {
  for (const char* address : {"https://127.0.0.1:0/", "HTTPS://127.0.0.1:0", "Wss://localhost:0/", "tls://127.0.0.1:0/",
                              " https://127.0.0.1:0/", "127.0.0.1:0"}) {
    // Either step may throw: At for what it cannot read as an address, or the constructor for want
    // of a certificate.
    EXPECT_THROW(WebServer(WebServer::Options::At(address), {}), std::exception) << address;
  }
  EXPECT_THROW(WebServer({.key = "key.pem"}, {}), std::exception);
  EXPECT_THROW(SimpleHttpServer("https://127.0.0.1:0/v2").Start(), std::exception);
  EXPECT_THROW(WebSocketServer("wss://127.0.0.1:0/", std::make_shared<DummyLogger>()).Start(), std::exception);
  EXPECT_EQ(WebServer::Options::At("https://localhost/v2").port, 443);

  const WebServer plain(WebServer::Options::At("HTTP://localhost:0"), {});
  EXPECT_THROW(WebServer({.port = plain.Port()}, {}), std::exception);
}

}  // namespace
}  // namespace lumora::backend
