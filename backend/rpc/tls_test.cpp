/*
 * Starts a TLS server on the loopback address with a certificate for its own or for a foreign
 * name. An HTTP client and a WebSocket then each try to reach it, once trusting that certificate
 * and once not. Of the four cases, one may succeed.
 */
#include <gtest/gtest.h>

#include "backend/rpc/http/http_client.h"
#include "backend/rpc/server/web_server.h"
#include "backend/rpc/test_certificate.h"
#include "backend/rpc/web_socket/web_socket.h"

namespace lumora::backend {
namespace {

TEST(Tls, OnlyServersWithATrustedCertificateOfTheirOwnNameAreSpokenTo) {
  for (const bool isOwnName : {true, false}) {
    const Certificate certificate(isOwnName ? "IP:127.0.0.1" : "DNS:elsewhere.example");
    const WebServer server({.certificate = certificate.File(), .key = certificate.Key()},
                           {.onRequest = [](const WebRequest&) { return WebAnswer{.body = "secret"}; },
                            .onConnect = [](const std::shared_ptr<WebServerSocket>&, const WebRequest&) {}});
    const std::string place = "://127.0.0.1:" + std::to_string(server.Port()) + "/";
    for (const bool isTrusted : {true, false}) {
      SCOPED_TRACE(std::to_string(isOwnName) + std::to_string(isTrusted));
      const std::string trusted = isTrusted ? certificate.File() : "";
      // With the right name but no trust this is false: the body must be empty and the error must
      // say something.
      const bool expected = isOwnName && isTrusted;

      const HttpResponse response = BlockingHttpClient({.certificates = trusted}).Perform({.url = "https" + place});
      EXPECT_EQ(response.body, expected ? "secret" : "");
      EXPECT_EQ(response.error.empty(), expected) << response.error;

      MainThreadQueue queue;
      // Empty until a handler has spoken, which tells "no answer yet" from "refused".
      std::optional<bool> opened;
      // The handlers run on the socket's thread, so the outcome goes through the queue instead of
      // straight into a variable that the test's thread reads.
      const auto tell = [&](bool value) { queue.Dispatch([&opened, value] { opened = value; }); };
      // Declared after the queue and `opened`, so it is destroyed before them, while its handlers
      // can still refer to both.
      WebSocket socket("wss" + place, std::chrono::seconds(10),
                       {.onOpen = [&] { tell(true); }, .onError = [&](const std::string&) { tell(false); }}, trusted);
      socket.Connect();
      ASSERT_TRUE(queue.RunUntil([&] { return opened.has_value(); }));
      EXPECT_EQ(opened, expected);
    }
  }
}

}  // namespace
}  // namespace lumora::backend
