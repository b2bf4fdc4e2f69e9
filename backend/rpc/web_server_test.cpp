/*
 * Sends the same POST three times through one HttpClient to a server in the same process that
 * echoes what it got, and prints each answer.
 */
#include "backend/rpc/web_server.h"

#include <gtest/gtest.h>

namespace lumora::backend {
namespace {

TEST(HttpClient, Basic) {
  WebServer server({}, {.onRequest = [](const WebRequest& r) {
                      // Method and path run together without a space; each header follows on a
                      // line of its own as name=value.
                      std::string s = r.method + r.path + "?" + r.query + " " + r.body;
                      for (auto& [n, v] : r.headers) s += "\n" + n + "=" + v;
                      return WebAnswer{.body = s};
                    }});
  auto queue = std::make_shared<MainThreadQueue>();
  HttpClient client(queue);
  for (int i = 0; i < 3; ++i) {
  HttpResponse got;
  // Set whatever the response holds, so a failed request that reports back ends the wait too, and
  // its error is printed.
  bool done = false;
  client.Send({.url = "http://127.0.0.1:" + std::to_string(server.Port()) + "/v2/Svc/met?x=1&y=2", .method = "POST", .body = "hello", .headers = {{"X-Sig", "abc"}, {"Authorization", "Bearer x"}}},
              [&](HttpResponse r) { got = r; done = true; });
  EXPECT_TRUE(queue->RunUntil([&] { return done; }));
  std::cout << got.status << " " << got.error << " " << got.seconds << "\n" << got.body << "\n";
  for (auto& [n, v] : got.headers) std::cout << n << "|" << v << "|\n";
  }
}

}  // namespace
}  // namespace lumora::backend
