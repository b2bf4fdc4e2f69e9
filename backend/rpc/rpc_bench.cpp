#include <benchmark/benchmark.h>

#include "backend/rpc/web_server.h"

namespace lumora::backend {
namespace {

void Http(benchmark::State& state) {
  WebServer server({}, {.onRequest = [](const WebRequest& r) { return WebAnswer{.body = r.body}; }});
  auto queue = std::make_shared<MainThreadQueue>();
  HttpClient client(queue);
  const std::string url = "http://127.0.0.1:" + std::to_string(server.Port()) + "/v2/Svc/met";
  for (auto _ : state) {
    bool done = false;
    client.Send({.url = url, .method = "POST", .body = "{\"hello\":1}"}, [&](HttpResponse) { done = true; });
    while (!done) queue->Run();
  }
}
BENCHMARK(Http)->Name("rpc/http")->UseRealTime();

void Blocking(benchmark::State& state) {
  WebServer server({}, {.onRequest = [](const WebRequest& r) { return WebAnswer{.body = r.body}; }});
  BlockingHttpClient client;
  const std::string url = "http://127.0.0.1:" + std::to_string(server.Port()) + "/v2/Svc/met";
  for (auto _ : state) {
    client.Perform({.url = url, .method = "POST", .body = "{\"hello\":1}"});
  }
}
BENCHMARK(Blocking)->Name("rpc/blocking")->UseRealTime();

}  // namespace
}  // namespace lumora::backend
