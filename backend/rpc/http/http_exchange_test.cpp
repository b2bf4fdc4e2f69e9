// What reaches a server, and how often, when connections are kept, break or lead elsewhere.
#include <gtest/gtest.h>
#include <linux/sockios.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <openssl/ssl.h>
#include <sys/ioctl.h>
#include <sys/socket.h>

#include <atomic>
#include <csignal>
#include <cstdlib>
#include <list>
#include <mutex>
#include <semaphore>
#include <thread>

#include "backend/rpc/http/http_client.h"
#include "backend/rpc/raw_socket.h"
#include "backend/rpc/server/request_processor.h"
#include "backend/rpc/test_certificate.h"
#include "backend/rpc/transport_exception.h"
#include "base/text.h"

namespace lumora::backend {
namespace {

// HangUp ends the sending side of the TCP connection. TlsGoodbye sends only the closing alert of
// TLS and leaves TCP open. Timeout sends a 408 nobody asked for, then ends the sending side as
// well.
enum class Farewell { HangUp, TlsGoodbye, Timeout };

// Keeps its connections and notes every request. The path tells what it does: "hang-up" without an answer, answer a
// "last" time and wait for Leave, redirect as in "307/http://...", or else just answer. With TLS it also plays a
// proxy in front of itself.
class KeepingServer {
 public:
  explicit KeepingServer(const Certificate* certificate = nullptr) {
    if (certificate) {
      tls = SSL_CTX_new(TLS_server_method());
      SSL_CTX_use_certificate_file(tls, certificate->File().c_str(), SSL_FILETYPE_PEM);
      SSL_CTX_use_PrivateKey_file(tls, certificate->Key().c_str(), SSL_FILETYPE_PEM);
      SSL_CTX_set_alpn_select_cb(tls, PreferHttp2, nullptr);
    }
    listen(listener, 16);
    sockaddr_in address{};
    socklen_t size = sizeof address;
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    Address = (tls ? "https://127.0.0.1:" : "http://127.0.0.1:") + std::to_string(ntohs(address.sin_port)) + '/';
    // Starts last, since the threads it leads to read tls, which must be set by then.
    acceptor = std::thread([this] {
      sigset_t all;
      sigfillset(&all);
      // Threads inherit this mask, so it covers those that run Serve too. A write to a closed
      // connection then returns an error instead of ending the test program with SIGPIPE.
      pthread_sigmask(SIG_BLOCK, &all, nullptr);  // OpenSSL also writes to those who have left
      // Ends when the destructor shuts the listener down and accept fails. The number is taken
      // before the entry is added, so the first connection is #1.
      for (int socket; (socket = accept(listener, nullptr, nullptr)) >= 0;)
        connections.emplace_back(socket, std::thread(&KeepingServer::Serve, this, socket, connections.size() + 1));
    });
  }
  // The acceptor is joined first, so that the list no longer grows while it is walked. Each socket
  // is shut to wake a thread that is reading, and closed only after the join, so that its number
  // cannot be reused under that thread. A thread still waiting for Leave would not wake: every
  // "last" that was served needs its Leave.
  ~KeepingServer() {
    shutdown(listener, SHUT_RDWR);
    acceptor.join();
    for (auto& [socket, thread] : connections) {
      shutdown(socket, SHUT_RDWR);
      thread.join();
      close(socket);
    }
    close(listener);
    SSL_CTX_free(tls);
  }

  // Ends the connection that had its last answer; the client's side has it when this returns.
  void Leave(Farewell how) {
    // Stored before the release, so that the serving thread finds it once it has acquired
    // mayLeave. Without a "last" request nobody releases hasLeft, and this waits forever.
    farewell = how;
    mayLeave.release();
    hasLeft.acquire();
  }
  // As "POST buy 2 #1": the method, the first word of the path, the length of the body and the connection.
  std::string Requests() {
    const std::lock_guard lock(mutex);
    return Join(requests, ", ");
  }

  std::string Address;

 private:
  void Serve(int socket, size_t number) {
    BIO* stream = BIO_new_socket(socket, BIO_NOCLOSE);
    // Only looks at the first byte and leaves it in the socket. A TLS handshake does not start
    // with a letter, so a C means the CONNECT of a client that takes this for its proxy.
    if (char letter; tls && recv(socket, &letter, 1, MSG_PEEK) == 1 && letter == 'C') {
      // Read byte by byte up to the blank line, so that nothing of the handshake that follows is
      // swallowed.
      for (std::string head; !head.ends_with("\r\n\r\n") && BIO_read(stream, &letter, 1) == 1;) head += letter;
      BIO_puts(stream, "HTTP/1.1 200 Connection established\r\n\r\n");
    }
    if (tls) stream = BIO_push(BIO_new_ssl(tls, 0), stream);
    const auto answer = [&](const std::string& head) {
      BIO_puts(stream, ("HTTP/1.1 " + head + "\r\nContent-Length: 2\r\n\r\n{}").c_str());
    };
    std::string request;
    for (char letter; BIO_read(stream, &letter, 1) == 1;) {
      request += letter;
      // For "Content-Length: 2" the number starts 16 characters on, and the request is complete at
      // head + 4 + 2 bytes. A missing length is npos, never below head, and so counts as no body.
      const size_t head = request.find("\r\n\r\n"), length = request.find("Content-Length: ");
      const size_t body = length < head && head != request.npos ? std::stoul(request.substr(length + 16)) : 0;
      if (head == request.npos || request.size() < head + 4 + body) continue;

      // Leaves request empty for the next one on this connection.
      const std::vector<std::string> words = Split(std::exchange(request, ""), ' ');
      const std::string path = words[1].substr(1), order = Split(path, '/')[0];
      {
        const std::lock_guard lock(mutex);
        requests.push_back(words[0] + ' ' + order + ' ' + std::to_string(body) + " #" + std::to_string(number));
      }
      // The request is noted by now, so the tests see that it arrived although it gets no answer.
      if (order == "hang-up") break;
      answer(order.starts_with('3') ? order + " \r\nLocation: " + path.substr(4) : "200 ");
      if (order != "last") continue;

      mayLeave.acquire();
      if (farewell == Farewell::Timeout) answer("408 ");
      if (farewell == Farewell::TlsGoodbye) BIO_ssl_shutdown(stream);
      // After a TLS goodbye the TCP connection stays open on purpose: the client has only the
      // unexpected bytes to go by, not a half-close.
      if (farewell != Farewell::TlsGoodbye) shutdown(socket, SHUT_WR);
      // Linux counts here what the other side has not acknowledged yet. At zero the farewell is in
      // the client's system, so the next request cannot overtake it.
      for (int unheard; ioctl(socket, SIOCOUTQ, &unheard) == 0 && unheard > 0;) usleep(1000);
      hasLeft.release();
      while (BIO_read(stream, &letter, 1) == 1) continue;
      break;
    }
    // Only shut, not closed: the descriptor stays with the destructor, which is also why the BIO
    // was made with BIO_NOCLOSE.
    shutdown(socket, SHUT_RDWR);
    BIO_free_all(stream);
  }

  // As most servers do; but it speaks only HTTP/1.
  static int PreferHttp2(SSL*, const unsigned char** chosen, unsigned char* size, const unsigned char* offered,
                         unsigned offeredSize, void*) {
    // Each name follows its length, and \10 is octal for the 8 characters of http/1.1. The
    // terminating zero is not part of the list, hence the - 1 below.
    static constexpr unsigned char preferred[] = "\2h2\10http/1.1";
    // The first of the server's names that the client offers wins. A client that offered h2 would
    // get it, and its requests would then fail here.
    return SSL_select_next_proto(const_cast<unsigned char**>(chosen), size, preferred, sizeof preferred - 1, offered,
                                 offeredSize) == OPENSSL_NPN_NEGOTIATED
               ? SSL_TLSEXT_ERR_OK
               : SSL_TLSEXT_ERR_NOACK;
  }

  // The port stays 0 in bind, so the system picks a free one, which the constructor reads back
  // with getsockname.
  static int OnLoopback() {
    const int made = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    bind(made, reinterpret_cast<sockaddr*>(&address), sizeof address);
    constexpr int on = 1;
    setsockopt(made, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);  // also of what it accepts
    return made;
  }

  const int listener = OnLoopback();
  SSL_CTX* tls = nullptr;
  std::thread acceptor;
  std::list<std::pair<int, std::thread>> connections;
  std::atomic<Farewell> farewell;
  std::binary_semaphore mayLeave{0}, hasLeft{0};
  std::mutex mutex;
  std::vector<std::string> requests;
};

struct HttpExchangeTest : testing::Test {
  static HttpRequest Post(const std::string& url) {
    return {.url = url, .method = "POST", .body = "{}", .timeout = std::chrono::seconds(30)};
  }

  const Certificate certificate{"IP:127.0.0.1"};
  BlockingHttpClient client{{.certificates = certificate.File()}};
};

TEST_F(HttpExchangeTest, ACallThatTheServerMayHaveRunIsNeverSentAgain) {
  for (const std::optional<std::string>& body : {std::optional<std::string>("{}"), {}}) {
    KeepingServer server;
    const auto queue = std::make_shared<MainThreadQueue>();
    EngineWebRequestProcessor processor(std::make_shared<HttpClient>(queue));
    const auto call = [&](const std::string& path) {
      std::optional<RequestProcessorOutput> output;
      processor.ProcessRequest(
          {.Url = server.Address + path, .Method = body ? "POST" : "GET", .Body = body, .Timeout = 30},
          [&](const RequestProcessorOutput& got) { output = got; });
      queue->RunUntil([&] { return output.has_value(); }, std::chrono::seconds(60));
      if (output.value().NetworkError) std::rethrow_exception(output->NetworkError);
    };
    // Opens the connection that "hang-up" then reuses. The library tries again by itself only when
    // a kept connection breaks, so without this call the test would prove nothing.
    call("a");
    EXPECT_THROW(call("hang-up"), BadConnectionException);
    call("b");
    call("c");
    // The third connection: the second was opened for the try that must not be.
    EXPECT_EQ(server.Requests(), body ? "POST a 2 #1, POST hang-up 2 #1, POST b 2 #3, POST c 2 #3"
                                      : "GET a 0 #1, GET hang-up 0 #1, GET b 0 #3, GET c 0 #3");
  }
}

// Its caller has tried again by then.
TEST_F(HttpExchangeTest, ACallThatIsGivenUpDoesNotArriveLater) {
  const RawSocket server = RawSocket::Listening(4096);
  const std::string body(100'000, ' ');
  const HttpResponse response = client.Perform({.url = "http://127.0.0.1:" + std::to_string(server.Port()),
                                                .method = "POST",
                                                .body = body,
                                                .timeout = std::chrono::milliseconds(200)});
  // The system completes the connection before anyone accepts it, so the request counts as sent.
  EXPECT_TRUE(response.sent);
  // Accepted only after the client gave up. What its system had not yet sent must have been
  // discarded with the socket, or the whole body would arrive here.
  EXPECT_LT(server.Accept().Read(body.size()).size(), body.size());
}

TEST_F(HttpExchangeTest, WhatAProxySaysIsNotTakenForTheAnswer) {
  const Certificate named("DNS:backend.test");
  BlockingHttpClient tunnelled({.certificates = named.File()});
  KeepingServer server(&named);
  const char* const found = getenv("https_proxy");
  const std::string before = found ? found : "";
  // The library reads the proxy from the environment. The proxy itself is addressed without TLS;
  // TLS with the same server begins inside the tunnel.
  setenv("https_proxy", Replace(server.Address, "https", "http").c_str(), 1);
  EXPECT_EQ(tunnelled.Perform(Post("https://backend.test/buy")).error, "");
  // The second try needs a new tunnel. If the proxy's 200 for it reached OnHeader, the request
  // would no longer count as unanswered and would go out again as #2.
  EXPECT_NE(tunnelled.Perform({.url = "https://backend.test/hang-up"}).error, "");
  found ? setenv("https_proxy", before.c_str(), 1) : unsetenv("https_proxy");
  EXPECT_EQ(server.Requests(), "POST buy 2 #1, GET hang-up 0 #1");
}

TEST_F(HttpExchangeTest, ADownloadMayBeAskedForAgain) {
  KeepingServer server;
  client.Perform({.url = server.Address + "a"});
  // Goes out again because it is repeatable, and ends there: the second connection is new, and the
  // library does not retry on a new one.
  client.Perform({.url = server.Address + "hang-up", .repeatable = true});
  EXPECT_EQ(server.Requests(), "GET a 0 #1, GET hang-up 0 #1, GET hang-up 0 #2");
}

TEST_F(HttpExchangeTest, AnIdleConnectionThatTheServerHasLeftCostsNoFailure) {
  const std::pair<bool, Farewell> cases[] = {{false, Farewell::HangUp},
                                             {false, Farewell::Timeout},
                                             {true, Farewell::HangUp},
                                             {true, Farewell::TlsGoodbye},
                                             {true, Farewell::Timeout}};
  for (const auto& [hasTls, farewell] : cases) {
    SCOPED_TRACE(std::to_string(hasTls) + ' ' + std::to_string(int(farewell)));
    KeepingServer server(hasTls ? &certificate : nullptr);
    // Must stop the test on failure, since Leave would wait forever for a "last" that was never
    // served.
    ASSERT_EQ(client.Perform(Post(server.Address + "last")).status, 200);
    server.Leave(farewell);
    const HttpResponse response = client.Perform(Post(server.Address + "buy"));
    EXPECT_EQ(response.status, 200) << response.error;
    // The request shows up only on the second connection: the first was found to be left before
    // anything was sent over it.
    EXPECT_EQ(server.Requests(), "POST last 2 #1, POST buy 2 #2");
  }
}

TEST_F(HttpExchangeTest, ARedirectIsFollowedUnlessItLosesTheBodyOrTls) {
  const struct {
    const char *method, *way;  // P and S stand for the plain and the secure server
    const char* arrived;       // at the end of the way; null when the exchange fails
  } cases[] = {
      {"POST", "P301/Pend", nullptr},
      {"POST", "P302/Pend", nullptr},
      {"PUT", "P303/Pend", nullptr},
      {"POST", "S307/Pend", nullptr},
      {"GET", "S302/Pend", nullptr},
      {"POST", "P307/S308/Pend", nullptr},
      {"POST", "P307/S308/Send", "POST end 2"},
      {"GET", "P302/S301/Send", "GET end 0"},
  };
  for (const auto& [method, way, arrived] : cases) {
    SCOPED_TRACE(method + (' ' + std::string(way)));
    KeepingServer plain, secure(&certificate);
    // "P307/Pend" becomes the plain address, "307/", the plain address again and "end". Each
    // server strips its own part and redirects to the rest.
    HttpRequest request = Post(Replace(Replace(way, "P", plain.Address), "S", secure.Address));
    request.method = method;
    if (request.method == "GET") request.body.reset();
    const HttpResponse response = client.Perform(request);
    const std::string requests = plain.Requests() + secure.Requests();
    EXPECT_EQ(response.error.empty(), arrived != nullptr) << response.error;
    // When the exchange must fail, no request for "end" may have reached either server, not even
    // one without its body.
    EXPECT_EQ(requests.find(arrived ? arrived : "end") != requests.npos, arrived != nullptr) << requests;
  }
}

}  // namespace
}  // namespace lumora::backend
