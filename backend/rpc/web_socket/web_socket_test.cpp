/*
 * Runs the client against a server that the test plays by hand on a loopback port. The handlers
 * made by Connect only post their events to the queue; NextEvent runs that queue in the thread of
 * the test and returns the events one by one. A test usually connects, accepts from the listener,
 * gives its consent and then exchanges raw frames. The name lookup of the whole program is
 * replaced, so that one host name hangs until a test releases it.
 */
#include "backend/rpc/web_socket/web_socket.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>
#include <sys/resource.h>

#include <atomic>
#include <deque>
#include <semaphore>

#include "backend/rpc/main_thread.h"
#include "backend/rpc/raw_socket.h"

// Each permit lets one slow lookup end; the counter below tells the test how many have.
static std::counting_semaphore<> slowNameMayEnd(0);
static std::atomic<int> slowNamesEnded = 0;

// Stands before the name service of the system, which takes its time with one name.
extern "C" int getaddrinfo(const char* host, const char* port, const addrinfo* wanted, addrinfo** found) {
  if (!host || host != std::string_view("slow.invalid")) {
    // This definition hides the one in the system library, which RTLD_NEXT still finds, so other
    // names are resolved as usual.
    return reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"))(host, port, wanted, found);
  }
  // The limit keeps a lookup from hanging forever when no permit comes.
  slowNameMayEnd.try_acquire_for(std::chrono::seconds(15));
  ++slowNamesEnded;
  return EAI_AGAIN;
}

namespace lumora::backend {
namespace {

// The client, with the test for its server.
struct WebSocketTest : testing::Test {
  void Connect(const std::string& scheme = "ws://") {
    // The event is captured by value, because it is used only when the queue runs, after the
    // handler has returned.
    const auto tell = [this](std::string event) { queue.Dispatch([this, event] { events.push_back(event); }); };
    socket = std::make_unique<WebSocket>(
        scheme + "127.0.0.1:" + std::to_string(listener.Port()), std::chrono::seconds(20),
        WebSocketHandlers{.onOpen = [tell] { tell("open"); },
                          .onMessage = [tell](const std::string& text, bool) { tell(text); },
                          .onClose = [tell](int status, const std::string&) { tell(std::to_string(status)); }});
    socket->Connect();
  }
  std::string NextEvent() {
    // A missing event becomes the text "nothing" after 20 seconds, so the comparison fails instead
    // of the test hanging.
    if (!queue.RunUntil([&] { return !events.empty(); }, std::chrono::seconds(20))) return "nothing";
    const std::string event = events.front();
    events.pop_front();
    return event;
  }

  const RawSocket listener = RawSocket::Listening();
  MainThreadQueue queue;
  std::deque<std::string> events;
  // Declared last and so destroyed first, while the queue and the events that its handlers use
  // still exist.
  std::unique_ptr<WebSocket> socket;
};

TEST_F(WebSocketTest, SpeaksTlsOrNotAtAllUnlessTheAddressSaysOtherwise) {
  for (const char* scheme : {"wss://", "WSS://", "https://", "HttpS://", "WS://", "http://"}) {
    Connect(scheme);
    const bool isPlain = scheme == std::string("WS://") || scheme == std::string("http://");
    // "GE" begins a plain GET request, while 0x16 0x03 begins a TLS handshake. The accepted socket
    // lasts only for this check, so the connection breaks off unanswered, hence 1006.
    EXPECT_EQ(listener.Accept().Read(2), isPlain ? "GE" : "\x16\x03") << scheme;
    EXPECT_EQ(NextEvent(), "1006");
  }
  for (const char* scheme : {"", "tls://", " wss://", "wss:/"}) {
    Connect(scheme);
    ASSERT_EQ(NextEvent(), "1006") << scheme;
  }
  // The listener hands out connections in order. If one of the bad addresses had led to a
  // connection, that one would be accepted here instead.
  RawSocket::To(listener.Port()).Write("first");
  EXPECT_EQ(listener.Accept().Read(5), "first");
}

TEST_F(WebSocketTest, OpensOnlyWithTheConsentOfTheServerThatItAsked) {
  // The redirection points back to this listener, so a client that followed it would be noticed
  // below. The second answer has the right form but a wrong digest.
  for (const std::string& answer :
       {"HTTP/1.1 302 \r\nLocation: ws://127.0.0.1:" + std::to_string(listener.Port()) + "/else\r\n\r\n",
        std::string("HTTP/1.1 101 \r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: a\r\n\r\n")}) {
    Connect();
    const RawSocket server = listener.Accept();
    server.ReadHead();
    server.Write(answer);
    EXPECT_EQ(NextEvent(), "1006");
  }
  RawSocket::To(listener.Port()).Write("first");
  EXPECT_EQ(listener.Accept().Read(5), "first");
}

TEST_F(WebSocketTest, CarriesLargeMessagesWhole) {
  Connect();
  const RawSocket server = listener.Accept();
  server.Consent();
  ASSERT_EQ(NextEvent(), "open");
  const std::string text = Noise(3 << 20);
  socket->Send(text);
  // Compared outside EXPECT_EQ, which would print both texts of 3 MiB on a failure.
  EXPECT_TRUE(server.ReadFrame() == text);
  server.Write(RawSocket::Frame(RawSocket::Packed(text), RawSocket::last | RawSocket::packed | RawSocket::text, false));
  EXPECT_TRUE(NextEvent() == text);
  // 0xc3 opens a UTF-8 sequence of two bytes whose second is missing; U+FFFD takes its place.
  socket->Send("caf\xc3");
  EXPECT_EQ(server.ReadFrame(), "caf\ufffd");
}

TEST_F(WebSocketTest, TellsWhyItClosed) {
  const auto closing = [](const char* text) {
    return RawSocket::Frame(text, RawSocket::last | RawSocket::closing, false);
  };
  const struct {
    // The status is the first two bytes of a closing frame, high byte first: 0x0f 0xa1 is 15 * 256
    // + 161 = 4001. A closing frame without a status is answered without one, and the handler is
    // told 1005.
    std::string frames, answer, status;
  } cases[] = {{FloodOfFrames(false), "close 1009", "1009"},
               {closing("\x0f\xa1why"), "close 4001", "4001"},
               {closing(""), "close 0", "1005"}};
  for (const auto& [frames, answer, status] : cases) {
    Connect();
    const RawSocket server = listener.Accept();
    server.Consent();
    ASSERT_EQ(NextEvent(), "open");
    server.Write(frames);
    ASSERT_EQ(server.ReadFrame(), answer);
    server.EndWriting();
    EXPECT_EQ(NextEvent(), status);
  }
}

TEST_F(WebSocketTest, NothingWaitsForASlowNameService) {
  // The counter outlives a single test, so only the difference to this value means anything.
  const int endedBefore = slowNamesEnded;
  socket = std::make_unique<WebSocket>("ws://slow.invalid", std::chrono::milliseconds(1),
                                       WebSocketHandlers{.onError = [this](const std::string& problem) {
                                         queue.Dispatch([this, problem] { events.push_back(problem); });
                                       }});
  socket->Connect();
  EXPECT_EQ(NextEvent(), "The connection timed out");
  // The second attempt is dropped at once, with its lookup still to come to an end.
  socket->Connect();
  socket = nullptr;
  // Neither the timeout nor the destructor has waited: both lookups are still held. They are
  // released and awaited below, so that none runs on into another test.
  EXPECT_EQ(slowNamesEnded, endedBefore);
  slowNameMayEnd.release(2);
  while (slowNamesEnded < endedBefore + 2) std::this_thread::yield();
}

TEST_F(WebSocketTest, ThrowsWhenTheProgramHasTooManyFilesOpen) {
  // New descriptors take the lowest free numbers, so these are the next three to be given out. If
  // they are 7, 8 and 9, the limit becomes 10 and exactly three more files can be opened.
  const int left[] = {dup(STDERR_FILENO), dup(STDERR_FILENO), dup(STDERR_FILENO)};
  for (const int file : left) close(file);
  rlimit usual{};
  getrlimit(RLIMIT_NOFILE, &usual);
  const rlimit tight{static_cast<rlim_t>(left[2] + 1), usual.rlim_max};
  setrlimit(RLIMIT_NOFILE, &tight);
  // EXPECT_THROW goes on after a failure, so the usual limit is restored for the other tests
  // either way.
  EXPECT_THROW(Connect(), std::runtime_error);
  setrlimit(RLIMIT_NOFILE, &usual);
}

TEST_F(WebSocketTest, MayBeDroppedByItsOwnHandler) {
  socket = std::make_unique<WebSocket>("ws://127.0.0.1:" + std::to_string(listener.Port()), std::chrono::seconds(20),
                                       WebSocketHandlers{.onOpen = [this] {
                                         // The handler destroys the socket that is calling it and
                                         // then still uses its captured `this`, so the socket has
                                         // to keep the handler alive until it returns.
                                         socket = nullptr;
                                         queue.Dispatch([this] { events.push_back("dropped"); });
                                       }});
  socket->Connect();
  const RawSocket server = listener.Accept();
  server.Consent();
  EXPECT_EQ(NextEvent(), "dropped");
  // Even a dropped socket says goodbye: the server still receives the closing frame.
  EXPECT_EQ(server.ReadFrame(), "close 1001");
}

}  // namespace
}  // namespace lumora::backend
