/*
 * Drives a client's WebSocket from the name lookup to the close on a thread of its own. The public
 * calls post to the loop's mailbox, and Connection does the work there. Connect starts a lookup,
 * TryNextPlace goes through the addresses found, and ReadAnswer checks the HTTP handshake; from
 * then on a channel exchanges messages over the stream. End clears all this, so that Connect can
 * begin anew.
 */
#include "backend/rpc/web_socket/web_socket.h"

#include <unistd.h>

#include <system_error>
#include <utility>

#include "backend/rpc/network/tls.h"
#include "backend/rpc/web_socket/web_socket_channel.h"
#include "backend/rpc/web_socket/web_socket_handshake.h"
#include "base/log.h"

namespace lumora::backend {

// Everything but the constructor and the destructor runs on the loop's thread.
class WebSocket::Connection final : SocketStream::Listener {
 public:
  Connection(std::string address, std::chrono::milliseconds timeout, WebSocketHandlers handlers,
             std::string certificates)
      : address(std::move(address)),
        timeout(timeout),
        handlers(std::move(handlers)),
        certificates(std::move(certificates)) {}

  void Connect() {
    // A second call while a connection is begun changes nothing.
    if (isBegun || isDropped) return;
    isBegun = true;
    // One limit for everything up to the open connection: lookup, all addresses and handshake.
    connecting.Start(timeout);
    try {
      server = WebAddress::Parse(address);
      if (server.isSecure && !tls) tls = Tls::OfClient(certificates);
      LookUpServer();
    } catch (const std::exception& problem) {
      End(problem.what());
    }
  }

  void Send(std::string_view text, std::function<void(bool)> done) {
    // Before the connection is open, or once it is closing, the text is not kept for later: `done`
    // hears false at once.
    if (!channel || !channel->Send(text)) return Tell(done, false);
    if (done) unsent.push_back(std::move(done));
  }

  // Without an open connection nobody can be sent the status: an attempt just ends, and onClose
  // hears 1006 instead.
  void Close(int status) { channel ? channel->Close(status) : End(); }

  void Drop() {
    // Set first, so that the closing below calls no handler any more.
    isDropped = true;
    Close(CloseStatus::goingAway);
    if (!channel || stream->Unsent() == 0) return loop.Quit();
    // OnSent ends the loop earlier if the rest goes out in time.
    leaving.Start(std::chrono::milliseconds(500));
  }

  SocketLoop loop;

 private:
  template <class Handler, class... Args>
  void Tell(const Handler& handler, Args&&... args) {
    if (handler && !isDropped) log::Guarded([&] { handler(std::forward<Args>(args)...); });
  }

  // The name service may take long and cannot be interrupted, so it is asked on a thread that nobody waits for.
  void LookUpServer() {
    // Works on copies and a share of the mailbox, since the connection may be gone when the name
    // service answers; `this` is used in the posted action alone.
    std::thread([this, mailbox = loop.mailbox, wanted = server, attempt = ++attempts] {
      std::vector<SocketAddress> found;
      std::string problem = "The connection does not start";
      try {
        found = SocketAddress::LookUp(wanted.host, wanted.port);
      } catch (const std::exception& failure) {
        problem = failure.what();
      }
      mailbox->Post([this, attempt, found, problem] {
        // After Connect, Close and Connect, `attempts` is 2, so the answer to the first lookup,
        // which carries 1, is ignored.
        if (!isBegun || attempt != attempts) return;
        places = found;
        TryNextPlace(problem);
      });
    }).detach();
  }

  // A name may stand for several machines, or for one that listens to only one of its numbers.
  void TryNextPlace(const std::string& lastProblem) {
    stream = nullptr;
    // Each failure hands its message on, so with two addresses that both fail onError hears that
    // of the second.
    if (places.empty()) return End(lastProblem);
    const SocketAddress place = places.front();
    places.erase(places.begin());
    const int handle = socket(place.place.ss_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    ssl_st* session = nullptr;
    try {
      // The socket does not block, so EINPROGRESS is the usual result: connecting goes on in the
      // background.
      if (handle < 0 || (connect(handle, place.Get(), place.size) != 0 && errno != EINPROGRESS)) {
        throw std::system_error(errno, std::generic_category());
      }
      if (server.isSecure) session = tls->Connect(server.host);
    } catch (const std::exception& problem) {
      // No stream has taken over the handle yet, so it is closed here.
      close(handle);
      return TryNextPlace(problem.what());
    }
    // The base class is private, so the conversion has to happen here; make_unique could not do
    // it.
    SocketStream::Listener& listener = *this;
    stream = std::make_unique<SocketStream>(loop, handle, session, listener);
    stream->SetPatient(true);
    // Each address starts with a fresh reader and handshake, without leftovers of the one before.
    answer.emplace(HttpReader::Kind::Answers);
    handshake = {};
    stream->Write(handshake.Request(server));
  }

  void OnInput() override {
    if (!channel) ReadAnswer();
    // No "else": the server's first frames may have come in together with its answer.
    if (channel) channel->Read();
  }

  void ReadAnswer() {
    std::string_view input = stream->Input();
    const size_t size = input.size();
    if (size == 0) return;
    const HttpReader::Result result = answer->Read(input);
    // The reader shortens the view by what it used. Of 200 bytes with an answer of 170, 30 stay in
    // the stream for the channel.
    stream->Take(size - input.size());
    if (result == HttpReader::Result::Refused) return End("The server speaks no HTTP");
    if (result != HttpReader::Result::Complete) return;
    try {
      channel = std::make_unique<WebSocketChannel>(
          *stream, WebSocketChannel::Side::Client, handshake.Check(answer->Take()),
          WebSocketChannel::Handlers{
              .onMessage = [this](std::string text, bool binary) { Tell(handlers.onMessage, std::move(text), binary); },
              .onPing = [this] { Tell(handlers.onPing); }});
    } catch (const std::exception& problem) {
      return End(problem.what());
    }
    connecting.Stop();
    Tell(handlers.onOpen);
  }

  void OnSent() override {
    // Emptied before the calls, because a handler may send again at once and thereby add to the
    // list.
    for (const auto& done : std::exchange(unsent, {})) Tell(done, true);
    if (isDropped && stream->Unsent() == 0) loop.Quit();
  }

  // Before the connection is open, a failure concerns one address and the next gets its turn;
  // afterwards it is the end.
  void OnEnd(const std::string& problem) override { channel ? End() : TryNextPlace(problem); }

  // A problem is why it never opened. The handlers find everything ready for the next connection.
  void End(const std::string& problem = {}) {
    // Makes a repeated call do nothing and lets a handler below call Connect again.
    if (!std::exchange(isBegun, false)) return;
    // Read before the channel goes, which alone knows them.
    const int status = channel ? channel->Status() : CloseStatus::brokenOff;
    const std::string reason = channel ? channel->Reason() : problem;
    // Goes before the stream that it refers to.
    channel = nullptr;
    stream = nullptr;
    connecting.Stop();
    for (const auto& done : std::exchange(unsent, {})) Tell(done, false);
    if (!problem.empty()) Tell(handlers.onError, problem);
    Tell(handlers.onClose, status, reason);
    if (isDropped) loop.Quit();
  }

  const std::string address;
  const std::chrono::milliseconds timeout;
  const WebSocketHandlers handlers;
  const std::string certificates;
  std::optional<Tls> tls;
  bool isBegun = false, isDropped = false;
  int attempts = 0;
  SocketTimer connecting{loop, [this] { End("The connection timed out"); }};
  SocketTimer leaving{loop, [this] { loop.Quit(); }};

  WebAddress server;
  std::vector<SocketAddress> places;  // that were not tried yet
  ClientHandshake handshake;
  std::optional<HttpReader> answer;
  std::unique_ptr<SocketStream> stream;
  std::unique_ptr<WebSocketChannel> channel;  // once the connection is open
  std::vector<std::function<void(bool)>> unsent;
};

// The thread holds a share of the connection, so that it lasts until the loop has ended, even if
// the WebSocket is gone by then.
WebSocket::WebSocket(std::string address, std::chrono::milliseconds connectionTimeout, WebSocketHandlers handlers,
                     std::string certificates)
    : connection(std::make_shared<Connection>(std::move(address), connectionTimeout, std::move(handlers),
                                              std::move(certificates))),
      thread([kept = connection] { kept->loop.Run(); }) {}

WebSocket::~WebSocket() {
  connection->loop.mailbox->Post([to = connection.get()] { to->Drop(); });
  // A handler may destroy the WebSocket on the loop's thread, which cannot join itself and is let
  // go instead.
  thread.get_id() == std::this_thread::get_id() ? thread.detach() : thread.join();
}

void WebSocket::Connect() {
  connection->loop.mailbox->Post([to = connection.get()] { to->Connect(); });
}

void WebSocket::Send(std::string text, std::function<void(bool sent)> done) {
  connection->loop.mailbox->Post(
      [to = connection.get(), text = std::move(text), done = std::move(done)] { to->Send(text, done); });
}

void WebSocket::Close(int status) {
  connection->loop.mailbox->Post([to = connection.get(), status] { to->Close(status); });
}

}  // namespace lumora::backend
