/*
 * Times one Connect call in four ways: over a bare socket, blocking HTTP, HTTP with a main thread
 * queue, and a WebSocket. Room supplies the answer for all of them. Call starts a call and records
 * how it went, and CallAndWait runs the queue for the two ways whose results arrive later. Servers
 * and clients are set up before the timed loop, and a failed call stops the benchmark with an
 * error.
 */
#include <benchmark/benchmark.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "backend/api/skirmo_server.h"
#include "backend/rpc/client_transport.h"
#include "backend/rpc/http/http_transport.h"
#include "backend/rpc/server/simple_http_server.h"
#include "backend/rpc/server/web_socket_server.h"
#include "backend/rpc/web_socket/web_socket_transport.h"

// What a call costs from a generated client over the loopback to a generated server and back, beside the same texts
// over a bare socket. Waking threads is most of it: the ways that keep the main thread free wake two more than a
// blocking call.
namespace lumora::backend {
namespace {

using skirmo::RoomService;

constexpr int history = 10;  // makes an answer of 1.3 kB

struct Room : skirmo::RoomServiceServer {
  std::optional<RoomService::OutConnect> Connect(const ICallContext&, wire::Text,
                                                 std::optional<int32_t> size) override {
    skirmo::Joined joined{.Users = std::vector<Guid>(4)};
    // A fixed time keeps the answer the same from run to run.
    const DateTime now(2024, 3, 5, 14, 7, 9, 123, DateTime::Kind::Utc);
    // A missing size compares as less than any number, so the loop does not run and no messages
    // are added.
    for (int i = 0; i < size; ++i) {
      joined.Messages.push_back({.Author = "somebody", .Timestamp = now, .Payload = {1, 2, 3, 4}});
    }
    return RoomService::OutConnect::Joined{std::move(joined)};
  }
};

// A connection whose other end gives one fixed answer to each request.
class BareConnection {
 public:
  BareConnection(size_t requestSize, const std::string& answer) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof(address);
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    // The port is 0, so the system picks a free one, and getsockname tells which.
    bind(listener, reinterpret_cast<sockaddr*>(&address), size);
    listen(listener, 1);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    // This succeeds before accept is called, since the listener's queue takes the connection. So
    // one thread can set up both ends.
    connect(near, reinterpret_cast<sockaddr*>(&address), size);
    far = accept(listener, nullptr, nullptr);
    close(listener);
    const int on = 1;
    // Small messages leave at once and do not wait for earlier ones to be acknowledged.
    for (const int end : {near, far}) setsockopt(end, IPPROTO_TCP, TCP_NODELAY, &on, sizeof(on));
    // Started last, when both ends are connected. Each recv waits for a whole request, so every
    // request has to be exactly requestSize bytes long.
    thread = std::thread([this, requestSize, answer] {
      std::string request(requestSize, '\0');
      while (recv(far, request.data(), requestSize, MSG_WAITALL) > 0) send(far, answer.data(), answer.size(), 0);
    });
  }
  ~BareConnection() {
    // Makes the recv of the other end return 0, which ends the thread; without it join would wait
    // forever.
    shutdown(near, SHUT_RDWR);
    thread.join();
    close(near);
    close(far);
  }
  bool Exchange(const std::string& request, std::string& answer) {
    send(near, request.data(), request.size(), 0);
    // The caller sizes the string beforehand: its length says how many bytes to wait for, and its
    // content is overwritten.
    return recv(near, answer.data(), answer.size(), MSG_WAITALL) == static_cast<ssize_t>(answer.size());
  }

 private:
  const int near = socket(AF_INET, SOCK_STREAM, 0);
  int far = -1;
  std::thread thread;
};

void BareSocket(benchmark::State& state) {
  const std::string request = ToJson(RoomService::InConnect{.Token = "token", .HistorySize = history});
  // Serves twice: the connection's thread keeps a copy to send, and Exchange receives into this
  // one.
  std::string answer = ToJson(*Room().Connect({}, "token", history));
  BareConnection connection(request.size(), answer);
  for (auto _ : state) {
    if (!connection.Exchange(request, answer)) return state.SkipWithError("The socket broke");
  }
}
// By the clock on the wall, because the CPU time of this thread leaves out what it spends asleep
// and what the other threads do.
BENCHMARK(BareSocket)->Name("rpc/bare_socket")->UseRealTime();

struct Call {
  explicit Call(const skirmo::RoomServiceClient& room) {
    // The callbacks hold this object and the call gets the address of its context, so it must stay
    // in place until the call has ended.
    room.Connect(
        "token", history,
        [this](const RoomService::OutConnect& answer) {
          // Only an answer with all 10 messages counts; if this callback never runs, isGood stays
          // false.
          isGood = answer.As<RoomService::OutConnect::Joined>()->Value.Messages.size() == history;
        },
        {}, [this] { hasEnded = true; }, &context);
  }
  const ClientTransportContext context{ClientTransportContext::AuthMethod::NoAuth, false, false};
  bool isGood = false, hasEnded = false;
};

// The order of the members matters. The server's callback uses the services, and the address needs
// the server's port; at the end the server goes before the services that it calls.
struct HttpServer {
  HttpServer() { services.AddServiceDispatcher(std::make_shared<Room>()); }
  SimpleHttpServer services{"http://127.0.0.1/v2/"};
  WebServer server{{}, {.onRequest = [this](const WebRequest& request) { return services.Answer(request); }}};
  std::string address = "http://127.0.0.1:" + std::to_string(server.Port()) + "/";
};

void BlockingHttp(benchmark::State& state) {
  const HttpServer server;
  const skirmo::RoomServiceClient room(std::make_shared<SyncHttpTransport>(server.address + "v2", 10));
  for (auto _ : state) {
    // The result is read right after the call, so the transport must have called back before
    // Connect returns.
    if (!Call(room).isGood) return state.SkipWithError("The call failed");
  }
}
BENCHMARK(BlockingHttp)->Name("rpc/http_blocking")->UseRealTime();

// Calls the way the game does. The main thread sleeps until the result comes, so its CPU time is all that it pays.
void CallAndWait(benchmark::State& state, const skirmo::RoomServiceClient& room, MainThreadQueue& queue) {
  for (auto _ : state) {
    const Call call(room);
    // Also keeps the call alive until its last callback has run.
    queue.RunUntil([&] { return call.hasEnded; });
    if (!call.isGood) return state.SkipWithError("The call failed");
  }
}

void Http(benchmark::State& state) {
  struct Checker : IConnectionChecker {
    void SetOnline(bool) override {}
  };
  const HttpServer server;
  // The HTTP client, the transport and CallAndWait share this one queue, so running it here serves
  // them all.
  const auto queue = std::make_shared<MainThreadQueue>();
  const auto processor = std::make_shared<EngineWebRequestProcessor>(std::make_shared<HttpClient>(queue));
  const skirmo::RoomServiceClient room(
      std::make_shared<ClientTransport>(server.address, std::make_shared<DummyLogger>(), queue, nullptr, processor,
                                        std::make_shared<Checker>(), "v2", 10));
  CallAndWait(state, room, *queue);
}
BENCHMARK(Http)->Name("rpc/http")->UseRealTime();

void Socket(benchmark::State& state) {
  // It never fires, so nothing that hangs on the timer mixes with the calls.
  struct Timer : ITimer {
    void Start() override {}
    void Stop() override {}
  };
  const auto logger = std::make_shared<DummyLogger>();
  const auto queue = std::make_shared<MainThreadQueue>();
  WebSocketServer server("ws://127.0.0.1:0/v2/ws", logger);
  server.AddServiceDispatcher(std::make_shared<Room>());
  server.Start();
  // Port 0 above lets the system choose, so the real port is asked for after Start.
  const auto transport = std::make_shared<WebSocketTransport>("ws://127.0.0.1:" + std::to_string(server.Port()), logger,
                                                              std::make_shared<Timer>(), queue,
                                                              std::chrono::seconds(10), std::chrono::seconds(10));
  transport->Open();
  // Opening the connection is over before the timing begins.
  queue->RunUntil([&] { return transport->Ready(); });
  CallAndWait(state, skirmo::RoomServiceClient(transport), *queue);
}
BENCHMARK(Socket)->Name("rpc/websocket")->UseRealTime();

}  // namespace
}  // namespace lumora::backend
