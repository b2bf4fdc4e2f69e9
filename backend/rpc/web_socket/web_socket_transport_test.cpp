#include "backend/rpc/web_socket/web_socket_transport.h"

#include <gmock/gmock.h>

#include "backend/rpc/raw_server.h"
#include "backend/rpc/raw_socket.h"
#include "backend/rpc/server/web_server.h"
#include "backend/rpc/server/web_socket_server.h"
#include "backend/rpc/test_calls.h"
#include "backend/rpc/test_logger.h"

namespace lumora::backend {
namespace {

using namespace std::chrono_literals;
using State = WebSocketTransportState;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::MatchesRegex;

// Ticks when the test says so.
struct ManualTimer : ITimer {
  void Start() override { running = true; }
  void Stop() override { running = false; }
  bool running = false;
};

// The other side, played by the test: it sees every frame and says what it likes.
class Script {
 public:
  explicit Script(MainThreadQueue& queue)
      : server({},
               {.onConnect = [this, &queue](std::shared_ptr<WebServerSocket> opened,
                                            const WebRequest&) { queue.Dispatch([this, opened] { socket = opened; }); },
                .onMessage =
                    [this, &queue](WebServerSocket&, std::string_view frame, bool) {
                      queue.Dispatch([this, text = std::string(frame)] { frames.push_back(text); });
                    }}) {}

  std::shared_ptr<WebServerSocket> socket;
  std::vector<std::string> frames;
  WebServer server;  // last: its thread uses the rest
};

struct WebSocketTransportTest : testing::Test {
  std::unique_ptr<WebSocketTransport> To(const std::string& address, std::chrono::milliseconds connecting = 10s) {
    auto transport =
        std::make_unique<WebSocketTransport>(address, std::make_shared<DummyLogger>(), timer, queue, 0ms, connecting);
    transport->OnError.On([this](const std::string& problem) { events.push_back("error " + problem); }).Forever();
    transport->OnClose
        .On([this](int status, const std::string&) { events.push_back("closed " + std::to_string(status)); })
        .Forever();
    EXPECT_TRUE(transport->Open());
    EXPECT_FALSE(transport->Open());
    EXPECT_TRUE(queue->RunUntil([&] { return transport->State() != State::Connecting; }));
    return transport;
  }
  std::unique_ptr<WebSocketTransport> To(const Script& script) { return To(Address(script.server.Port())); }
  static std::string Address(int port) { return "ws://127.0.0.1:" + std::to_string(port); }

  std::string NextFrame(Script& script) {
    EXPECT_TRUE(queue->RunUntil([&] { return !script.frames.empty(); }));
    const std::string frame = script.frames.front();
    script.frames.erase(script.frames.begin());
    return frame;
  }

  const std::shared_ptr<MainThreadQueue> queue = std::make_shared<MainThreadQueue>();
  const std::shared_ptr<ManualTimer> timer = std::make_shared<ManualTimer>();
  std::vector<std::string> events;
};

// Lets in whoever shows the token "me".
struct Door : IWebSocketServerHandlers {
  bool OnConnect(ConnectionContext&, const WebRequest&) override { return true; }
  bool OnAuthorize(ConnectionContext& context) override { return context.System.Auth->ToValue() == "Bearer me"; }
  void OnDisconnect(ConnectionContext&) override {}
};

TEST_F(WebSocketTransportTest, CallsServicesOfAnAuthorizedConnection) {
  WebSocketServer server("ws://127.0.0.1:0/v2/ws", std::make_shared<DummyLogger>(), std::make_shared<Door>());
  server.AddServiceDispatcher(std::make_shared<CounterService>());
  server.Start();
  const auto transport = To(Address(server.Port()));
  transport->SetAuthorization(std::make_shared<AuthToken>("me"));
  bool updated = false;
  EXPECT_TRUE(transport->SendHeaders([&] { updated = true; }, {}));
  EXPECT_FALSE(transport->SendHeaders({}, {}));
  EXPECT_FALSE(transport->Ready());
  ASSERT_TRUE(queue->RunUntil([&] { return updated; }));

  Outcome<int32_t> sum, missing, unreadable;
  Outcome<std::vector<std::string>> caller;
  transport->Send("CounterService", "add", Boxed({20, 22}), sum, nullptr);
  transport->Send("CounterService", "caller", {}, caller, nullptr);
  transport->Send("RoomService", "join", {}, missing, nullptr);
  transport->Send("CounterService", "caller", {}, unreadable, nullptr);
  ASSERT_TRUE(sum.Wait(*queue) && caller.Wait(*queue) && missing.Wait(*queue) && unreadable.Wait(*queue));
  EXPECT_EQ(sum.result, 42);
  EXPECT_THAT(*caller.result, ElementsAre("Bearer me"));
  EXPECT_EQ(MessageOf(missing.error), "Request failed. ");
  EXPECT_EQ(MessageOf(missing.Error<TransportException>()->Inner),
            "Service RoomService is not registered with the dispatcher.");
  EXPECT_TRUE(unreadable.Error<TransportMarshallingException>());

  transport->SetAuthorization(std::make_shared<AuthToken>("somebody"));
  EXPECT_TRUE(transport->SendHeaders([] { FAIL(); }, {}));
  ASSERT_TRUE(queue->RunUntil([&] { return transport->State() == State::Stopped; }));
  EXPECT_THAT(events, ElementsAre("closed 1000"));
}

TEST_F(WebSocketTransportTest, SpeaksTheFramesOfTheProtocol) {
  Script script(*queue);
  const auto transport = To(script);
  transport->GetHeaders()["X-Game"] = "7";
  transport->SendHeaders({}, {});
  const std::string update = NextFrame(script);
  constexpr const char* guid = "[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}";
  EXPECT_THAT(update, MatchesRegex(std::string(R"(\{"kind":"rpc:request","id":"headersupdate-)") + guid +
                                   R"(","headers":\{"X-Game":"7"\}\})"));
  const std::string id = WebSocketPackageMessageJson::Read(update).Id.value();
  script.socket->Send(R"({"kind":"rpc:response","ref":")" + id + "\"}");
  ASSERT_TRUE(queue->RunUntil([&] { return transport->Ready(); }));

  Outcome<Numbers> join;
  transport->Send("RoomService", "join", Boxed({1}), join, nullptr);
  const std::string call = NextFrame(script);
  EXPECT_THAT(call, MatchesRegex(std::string(R"(\{"kind":"rpc:request","id":")") + guid +
                                 R"(","service":"RoomService","method":"join","data":\[1\]\})"));
  script.socket->Send(R"({"ref":")" + WebSocketPackageMessageJson::Read(call).Id.value() +
                      R"(","data":[ 4 ],"kind":"rpc:response"})");
  ASSERT_TRUE(join.Wait(*queue));
  EXPECT_THAT(*join.result, ElementsAre(4));
}

TEST_F(WebSocketTransportTest, AnswersTheCallsOfTheServer) {
  Script script(*queue);
  const auto transport = To(script);
  EXPECT_TRUE(transport->RegisterBuzzer(std::make_shared<CounterService>()));
  EXPECT_FALSE(transport->RegisterBuzzer(std::make_shared<CounterService>()));
  ASSERT_TRUE(queue->RunUntil([&] { return script.socket != nullptr; }));
  const std::string push =
      R"({"kind":"buzzer:request","id":"5","service":"CounterService","method":"add","data":[1,2]})";
  script.socket->Send(push);
  EXPECT_EQ(NextFrame(script), R"({"kind":"buzzer:response","ref":"5","data":3})");
  EXPECT_TRUE(transport->UnregisterBuzzer("CounterService"));
  script.socket->Send(push);
  EXPECT_EQ(NextFrame(script), R"({"kind":"buzzer:failure","ref":"5",)"
                               R"("data":"Service CounterService is not registered with the dispatcher."})");
}

TEST_F(WebSocketTransportTest, AnAnswerToTheServerGoesOutBeforeTheSocketCloses) {
  struct Closing : CounterService {
    std::string Dispatch(const ICallContext&, std::string_view, std::string_view) override {
      EXPECT_TRUE(transport->Close());
      EXPECT_EQ(transport->State(), State::Connected);
      return "{}";
    }
    WebSocketTransport* transport = nullptr;
  };
  Script script(*queue);
  const auto transport = To(script);
  const auto closing = std::make_shared<Closing>();
  closing->transport = transport.get();
  transport->RegisterBuzzer(closing);
  ASSERT_TRUE(queue->RunUntil([&] { return script.socket != nullptr; }));
  script.socket->Send(R"({"kind":"buzzer:request","id":"5","service":"CounterService"})");
  EXPECT_EQ(NextFrame(script), R"({"kind":"buzzer:response","ref":"5","data":{}})");
  ASSERT_TRUE(queue->RunUntil([&] { return transport->State() == State::Stopped; }));
  EXPECT_THAT(events, ElementsAre("closed 1001"));
}

TEST_F(WebSocketTransportTest, GivesUpOnLateAnswers) {
  Script script(*queue);
  const auto transport = To(script);
  Outcome<int32_t> late, next;
  transport->Send("RoomService", "join", {}, late, nullptr);
  const std::string id = WebSocketPackageMessageJson::Read(NextFrame(script)).Id.value();
  EXPECT_TRUE(timer->running && timer->AutoReset);
  timer->Elapsed.Fire();
  ASSERT_EQ(late.ended, 1);
  EXPECT_EQ(MessageOf(late.Error<TransportException>()->Inner), "Request timed out.");

  script.socket->Send(R"({"kind":"rpc:response","ref":")" + id + R"(","data":1})");
  transport->Send("RoomService", "join", {}, next, nullptr);
  script.socket->Send(R"({"kind":"rpc:response","ref":")" +
                      WebSocketPackageMessageJson::Read(NextFrame(script)).Id.value() + R"(","data":2})");
  ASSERT_TRUE(next.Wait(*queue));
  EXPECT_EQ(next.result, 2);
  EXPECT_EQ(late.ended, 1);
}

TEST_F(WebSocketTransportTest, FailsWhatIsPendingWhenTheSocketClosesAndOpensAgain) {
  Script script(*queue);
  const auto transport = To(script);
  for (const int status : {1000, 4321}) {
    Outcome<int32_t> pending, refused;
    transport->Send("RoomService", "join", {}, pending, nullptr);
    NextFrame(script);
    script.socket->Close(status);
    ASSERT_TRUE(pending.Wait(*queue));
    EXPECT_EQ(MessageOf(pending.Error<TransportException>()->Inner), "Connection was closed.");
    EXPECT_EQ(events.back(), "closed " + std::to_string(status));
    EXPECT_FALSE(timer->running);

    transport->Send("RoomService", "join", {}, refused, nullptr);
    EXPECT_EQ(MessageOf(refused.error), "WebSocketTransport is not ready.");
    EXPECT_FALSE(transport->Close() || transport->SendHeaders({}, {}));
    EXPECT_TRUE(transport->Open());
    ASSERT_TRUE(queue->RunUntil([&] { return transport->Ready(); }));
  }
}

TEST_F(WebSocketTransportTest, LivesOnAfterFramesThatMakeNoSense) {
  Script script(*queue);
  const auto transport = To(script);
  ASSERT_TRUE(queue->RunUntil([&] { return script.socket != nullptr; }));
  for (const char* frame : {"", "{", "[]", "{}", R"({"kind":"stream:s2c"})", R"({"kind":"rpc:response"})",
                            R"({"kind":"rpc:response","ref":"unknown"})", R"({"kind":"?:failure","data":7})"}) {
    script.socket->Send(frame);
  }
  Outcome<int32_t> sum;
  transport->Send("S", "m", {}, sum, nullptr);
  script.socket->Send(R"({"kind":"rpc:failure","ref":")" +
                      WebSocketPackageMessageJson::Read(NextFrame(script)).Id.value() + R"(","data":"full"})");
  ASSERT_TRUE(sum.Wait(*queue));
  EXPECT_EQ(MessageOf(sum.Error<TransportException>()->Inner), "full");
  EXPECT_TRUE(events.empty());
}

TEST_F(WebSocketTransportTest, ReportsConnectionsThatNeverOpen) {
  const RawServer refusing, silent(std::nullopt), odd("HTTP/1.1 403 \r\nContent-Length: 0\r\n\r\n");
  for (const RawServer* server : {&refusing, &silent, &odd}) {
    events.clear();
    SCOPED_TRACE(server == &refusing ? "refusing" : server == &silent ? "silent" : "odd");
    EXPECT_EQ(To(server->Address("ws"), server == &silent ? 50ms : 10s)->State(), State::Stopped);
    ASSERT_EQ(events.size(), 2);
    EXPECT_THAT(events[0], HasSubstr("error "));
    EXPECT_EQ(events[1], "closed 1006");
  }
}

// An open transport whose server is a bare socket.
struct OpenTransportTest : WebSocketTransportTest {
  void Open(bool waits = true) {
    transport = std::make_unique<WebSocketTransport>(Address(listener.Port()), logger, timer, queue, -1ms, 20s);
    transport->Open();
    server.reset(new RawSocket(listener.Accept()));
    server->Consent();
    ASSERT_TRUE(!waits || queue->RunUntil([&] { return transport->Ready(); }));
  }

  const RawSocket listener = RawSocket::Listening();
  const std::shared_ptr<KeepingLogger> logger = std::make_shared<KeepingLogger>();
  std::unique_ptr<RawSocket> server;
  std::unique_ptr<WebSocketTransport> transport;
};

TEST_F(OpenTransportTest, EveryCallEndsOnceThoughACallbackDropsTheTransport) {
  const std::function<void()> ends[] = {[&] { server = nullptr; }, [&] { timer->Elapsed.Fire(); },
                                        [&] { transport = nullptr; }};
  for (const auto& end : ends) {
    Open();
    int failed = 0;
    const auto drop = [&](std::exception_ptr) {
      ++failed;
      transport = nullptr;
    };
    transport->OnClose.On([](int, const std::string&) { ADD_FAILURE(); }).Forever();
    for (int i = 0; i < 3; ++i) transport->Send("S", "m", {}, {OnSuccess<int32_t>([](int32_t) {}), drop}, nullptr);
    transport->SendHeaders({}, drop);
    for (int i = 0; i < 4; ++i) server->ReadFrame();
    end();
    ASSERT_TRUE(queue->RunUntil([&] { return !transport; }));
    EXPECT_EQ(failed, 4);
    EXPECT_FALSE(timer->running);
  }
}

TEST_F(OpenTransportTest, SaysGoodbyeWhenItIsDropped) {
  Open();
  Outcome<int32_t> pending;
  transport->Send("S", "m", {}, pending, nullptr);
  transport = nullptr;
  ASSERT_EQ(pending.ended, 1);
  EXPECT_EQ(MessageOf(pending.Error<TransportException>()->Inner), "Connection was closed.");
  EXPECT_THAT(server->ReadFrame(), HasSubstr("rpc:request"));
  EXPECT_EQ(server->ReadFrame(), "close 1001");
}

TEST_F(OpenTransportTest, ABuzzerAndItsContextLastUntilItHasAnswered) {
  struct Leaving : CounterService {
    std::string Dispatch(const ICallContext&, std::string_view, std::string_view) override {
      const auto watched = parts;
      const auto action = leave;
      action();
      return ToJson(!watched[0].expired() && !watched[1].expired());
    }
    std::function<void()> leave;
    std::vector<std::weak_ptr<void>> parts;
  };
  const std::function<void()> ways[] = {[&] { transport->UnregisterBuzzer("CounterService"); },
                                        [&] { transport->SetBuzzerContext(nullptr); }, [&] { transport = nullptr; }};
  for (const auto& way : ways) {
    Open();
    bool hasLeft = false;
    auto buzzer = std::make_shared<Leaving>();
    transport->SetBuzzerContext(std::make_shared<ICallContext>());
    buzzer->parts = {buzzer, transport->GetBuzzerContext()};
    buzzer->leave = [&] {
      way();
      hasLeft = true;
    };
    transport->RegisterBuzzer(std::move(buzzer));
    server->Write(RawSocket::Frame(R"({"kind":"buzzer:request","id":"5","service":"CounterService"})",
                                   RawSocket::last | RawSocket::text, false));
    ASSERT_TRUE(queue->RunUntil([&] { return hasLeft; }));
    EXPECT_EQ(server->ReadFrame(), R"({"kind":"buzzer:response","ref":"5","data":true})");
  }
  EXPECT_EQ(server->ReadFrame(), "close 1001");
}

TEST_F(OpenTransportTest, AnOpenReportThatComesAfterCloseCountsForNothing) {
  Open(false);
  transport->OnOpen.On([] { ADD_FAILURE(); }).Forever();
  server->Write(RawSocket::Frame("", RawSocket::last | RawSocket::ping, false));
  ASSERT_EQ(server->ReadFrame(), "pong ");  // so the report is queued
  EXPECT_TRUE(transport->Close());
  queue->Run();
  EXPECT_EQ(transport->State(), State::Stopping);
  EXPECT_EQ(server->ReadFrame(), "close 1001");
  server = nullptr;
  EXPECT_TRUE(queue->RunUntil([&] { return transport->State() == State::Stopped; }));
}

TEST_F(OpenTransportTest, LogsPings) {
  Open();
  server->Write(RawSocket::Frame("hi", RawSocket::last | RawSocket::ping, false));
  EXPECT_EQ(server->ReadFrame(), "pong hi");
  EXPECT_TRUE(queue->RunUntil([&] { return logger->Has("WebSocketTransport:: Ping received.\n"); }));
}

}  // namespace
}  // namespace lumora::backend
