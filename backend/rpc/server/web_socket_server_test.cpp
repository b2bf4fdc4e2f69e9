#include "backend/rpc/server/web_socket_server.h"

#include <atomic>

#include "backend/rpc/raw_socket.h"
#include "backend/rpc/test_calls.h"
#include "backend/rpc/test_logger.h"

namespace lumora::backend {
namespace {

// A server with one service, which answers with the data of the call, and hooks that do as the test says.
struct WebSocketServerTest : testing::Test {
  struct Hooks : IWebSocketServerHandlers, CounterService {
    bool OnConnect(ConnectionContext& context, const WebRequest&) override {
      queue.Dispatch([this, opened = context.Buzzers] { buzzers = opened; });
      return Agrees("OnConnect");
    }
    bool OnAuthorize(ConnectionContext&) override { return Agrees("OnAuthorize"); }
    void OnDisconnect(ConnectionContext& context) override {
      queue.Dispatch([this, auth = context.System.Auth] { left = auth ? auth->ToValue() : "nobody"; });
      Agrees("OnDisconnect");
    }
    std::string Dispatch(const ICallContext&, std::string_view, std::string_view data) override {
      ++calls;
      return std::string(data);
    }
    bool Agrees(const std::string& hook) {
      if (hook == throwing) throw std::runtime_error(hook + " broke");
      return hook != refusing;
    }

    std::string refusing, throwing, left;
    std::atomic<int> calls = 0;
    std::shared_ptr<BuzzerTransport> buzzers;
    MainThreadQueue queue;
  };

  void Start(const std::string& refusing = {}, const std::string& throwing = {}) {
    server = nullptr;
    hooks = std::make_shared<Hooks>();
    hooks->refusing = refusing;
    hooks->throwing = throwing;
    server = std::make_unique<WebSocketServer>("ws://127.0.0.1:0/v2/ws", logger, hooks);
    server->AddServiceDispatcher(hooks);
    server->Start();
  }
  // The first answer to frames that come in one piece.
  std::string Say(const std::string& frames, const std::string& extensions = "permessage-deflate") {
    socket.reset(new RawSocket(RawSocket::To(server->Port())));
    socket->Write(RawSocket::Upgrade(extensions));
    head = socket->ReadHead();
    socket->Write(frames);
    return socket->ReadFrame();
  }
  bool Leave() {
    socket = nullptr;
    return hooks->queue.RunUntil([&] { return !hooks->left.empty(); });
  }
  static std::string Call(const std::string& data) {
    return R"({"kind":"rpc:request","id":"1","service":"CounterService","method":"echo","data":)" + data + "}";
  }
  static std::string Echo(const std::string& data) {
    return R"({"kind":"rpc:response","ref":"1","data":)" + data + "}";
  }

  const std::shared_ptr<KeepingLogger> logger = std::make_shared<KeepingLogger>();
  std::shared_ptr<Hooks> hooks;
  std::unique_ptr<WebSocketServer> server;
  std::unique_ptr<RawSocket> socket;
  std::string head;
  const std::string login =
      RawSocket::Frame(R"({"kind":"rpc:request","id":"0","headers":{"Authorization":"Bearer x"}})");
};

TEST_F(WebSocketServerTest, RefusesWhatIsNoCall) {
  EXPECT_THROW(WebSocketServer("http://127.0.0.1", logger), std::invalid_argument);
  Start();
  EXPECT_THROW(server->AddServiceDispatcher(std::make_shared<CounterService>()), std::logic_error);
  EXPECT_EQ(
      Say(RawSocket::Frame(R"({"kind":"buzzer:response","ref":"1"})") + RawSocket::Frame("what") + login, ""),
      R"({"kind":"?:failure","cause":"Unsupported request.","data":"{\"kind\":\"buzzer:response\",\"ref\":\"1\"}"})");
  EXPECT_TRUE(socket->ReadFrame().ends_with(R"("data":"what"})"));
  EXPECT_EQ(socket->ReadFrame(), R"({"kind":"rpc:response","ref":"0"})");
}

TEST_F(WebSocketServerTest, RunsNoCallBehindARefusal) {
  const struct {
    std::string refusing, throwing, answer;
  } cases[] = {{"OnAuthorize", "", "close 1000"},
               {"OnConnect", "", "close 1000"},
               {"", "OnAuthorize", "close 1011"},
               {"", "OnConnect", "close 1011"},
               {"OnAuthorize", "OnDisconnect", "close 1000"}};
  for (const auto& [refusing, throwing, answer] : cases) {
    SCOPED_TRACE(refusing + '/' + throwing);
    Start(refusing, throwing);
    for (int visit = 0; visit < 2; ++visit) {  // the server lives on
      hooks->left.clear();
      EXPECT_EQ(Say(login + RawSocket::Frame(Call("1"))), answer);
      ASSERT_TRUE(Leave());
      EXPECT_EQ(hooks->left, "nobody");
    }
    EXPECT_EQ(hooks->calls, 0);
    EXPECT_TRUE(throwing.empty() || logger->Has("WebSocketServer: Error: " + throwing + " broke. "));
  }
}

TEST_F(WebSocketServerTest, CarriesLargeMessagesWhole) {
  Start();
  const std::string data = '[' + ('"' + Noise(3 << 20)) + "\"]";
  const std::string packed = RawSocket::Packed(Call(data));
  EXPECT_TRUE(Say(RawSocket::Frame(Call(data)), "") == Echo(data));
  EXPECT_TRUE(Say(RawSocket::Frame(packed.substr(0, 1000), RawSocket::packed | RawSocket::text) +
                  RawSocket::Frame(packed.substr(1000), RawSocket::last)) == Echo(data));
}

TEST_F(WebSocketServerTest, CompressesOnTheTermsOfTheClient) {
  Start();
  const std::string data = "[\"" + Noise(500) + "\"]", call = RawSocket::Frame(Call(data));
  EXPECT_EQ(Say(call + call, "zip, permessage-deflate; what, permessage-deflate; server_no_context_takeover"),
            Echo(data));
  EXPECT_EQ(socket->ReadFrame(), Echo(data));
  EXPECT_TRUE(head.ends_with(": permessage-deflate; server_no_context_takeover\r\n\r\n")) << head;
  EXPECT_EQ(Say(call, "permessage-deflate; server_max_window_bits=8"), Echo(data));
}

TEST_F(WebSocketServerTest, ClosesOnMessagesThatItCannotTake) {
  Start();
  constexpr int packedText = RawSocket::last | RawSocket::packed | RawSocket::text;
  const std::string half((32 << 20) + 1, ' ');
  const std::pair<std::string, const char*> cases[] = {
      {FloodOfFrames(true), "close 1009"},
      {RawSocket::Frame(half, RawSocket::text) + RawSocket::Frame(half, RawSocket::last), "close 1009"},
      {std::string("\x81\xff\0\0\0\1\0\0\0\0mask ", 15), "close 1009"},
      {RawSocket::Frame("\xff"), "close 1007"},
      {RawSocket::Frame(RawSocket::Packed("\xff"), packedText), "close 1007"},
      {RawSocket::Frame("\xff\xff", packedText), "close 1007"},
      {RawSocket::Frame("1", RawSocket::last), "close 1002"},
  };
  for (const auto& [frames, answer] : cases) {
    ASSERT_EQ(Say(frames + RawSocket::Frame(Call("1"))).substr(0, 100), answer) << frames.size();
  }
  EXPECT_EQ(hooks->calls, 0);
}

TEST_F(WebSocketServerTest, AnswersAPingInTheMiddleOfAMessage) {
  Start();
  const std::string call = Call("1");
  EXPECT_EQ(Say(RawSocket::Frame(call.substr(0, 9), RawSocket::text) +
                RawSocket::Frame("hi", RawSocket::last | RawSocket::ping) +
                RawSocket::Frame(call.substr(9), RawSocket::last)),
            "pong hi");
  EXPECT_EQ(socket->ReadFrame(), Echo("1"));
  EXPECT_TRUE(logger->Has("WebSocketServer: Ping received.\n"));
  server->Stop();
  EXPECT_EQ(socket->ReadFrame(), "close 1001");
}

TEST_F(WebSocketServerTest, PushesFailWhenTheirConnectionHasClosed) {
  Start();
  Say(login);
  ASSERT_TRUE(hooks->queue.RunUntil([&] { return hooks->buzzers != nullptr; }));
  Outcome<int32_t> waiting, late;
  hooks->buzzers->Send("Room", "text", {}, waiting, nullptr);
  ASSERT_TRUE(Leave());
  EXPECT_EQ(hooks->left, "Bearer x");
  hooks->buzzers->Send("Room", "text", {}, late, nullptr);
  EXPECT_TRUE(waiting.ended == 1 && waiting.Error<ConnectionClosedException>());
  EXPECT_TRUE(late.ended == 1 && late.Error<ConnectionClosedException>());
}

}  // namespace
}  // namespace lumora::backend
