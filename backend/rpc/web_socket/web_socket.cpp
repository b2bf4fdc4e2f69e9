#include "backend/rpc/web_socket/web_socket.h"

#include <deque>
#include <utility>

#include "backend/rpc/web_socket/socket_loop.h"

namespace lumora::backend {
namespace {

constexpr int withoutStatus = 1005, withoutClosing = 1006;  // what to report when no closing frame said more

template <class Handler, class... Args>
void Tell(const Handler& handler, Args&&... args) {
  if (handler) handler(std::forward<Args>(args)...);
}

}  // namespace

// Everything but the constructor, the destructor and Post runs on the loop's thread.
class WebSocket::Loop : public SocketLoop {
 public:
  Loop(std::string address, std::chrono::milliseconds timeout, WebSocketHandlers handlers, std::string certificates)
      : address(std::move(address)),
        timeout(timeout),
        handlers(std::move(handlers)),
        certificates(std::move(certificates)) {
    lws_context_creation_info info{};
    info.port = CONTEXT_PORT_NO_LISTEN;
    if (this->address.starts_with("wss:")) info.options = LWS_SERVER_OPTION_DO_SSL_GLOBAL_INIT;
    Start(info);
  }
  ~Loop() override {
    Post([this] { handlers = {}; });
    Stop();
  }
  void Post(std::function<void()> action) { mailbox->Post(std::move(action)); }

  void Connect() {
    if (state != State::Idle) return;
    state = State::Connecting;
    closing = 0;
    status = withoutClosing;
    reason.clear();

    if (clientTls && !std::exchange(isTrustLoaded, true)) {
      certificates.empty() ? SSL_CTX_set_default_verify_paths(clientTls.get())
                           : SSL_CTX_load_verify_file(clientTls.get(), certificates.c_str());
    }
    std::string parts = address;  // gets cut up
    const char *scheme = "", *host = "", *path = "";
    lws_client_connect_info info{};
    if (lws_parse_uri(parts.data(), &scheme, &host, &info.port, &path) != 0) return Fail("No address: " + address);
    const std::string absolutePath = std::string("/") + path;
    info.context = context;
    info.address = info.host = host;
    info.path = absolutePath.c_str();
    info.ssl_connection = clientTls ? LCCSCF_USE_SSL : 0;
    info.pwsi = &socket;
    timer.self = this;
    lws_sul_schedule(context, 0, &timer.entry, &Loop::OnTimeout,
                     std::chrono::duration_cast<std::chrono::microseconds>(timeout).count());
    if (!lws_client_connect_via_info(&info)) Fail("The connection does not start");
  }

  void Send(std::string text, std::function<void(bool)> done) {
    if (state != State::Open || closing) return Tell(done, false);
    outgoing.emplace_back(SocketBuffer(text), std::move(done));
    lws_callback_on_writable(socket);
  }

  void Close(int with) {
    if (state == State::Idle || closing) return;
    closing = with;
    if (state == State::Open) {
      lws_callback_on_writable(socket);
    } else {
      Kill();
    }
  }

 private:
  enum class State { Idle, Connecting, Open };
  struct Timer {
    lws_sorted_usec_list_t entry{};  // must come first: the library hands back its address
    Loop* self = nullptr;
  };

  int OnEvent(lws* from, lws_callback_reasons event, char* data, size_t length) override {
    if (from != socket) return 0;
    const std::string_view text(data ? data : "", data ? length : 0);
    switch (event) {
      case LWS_CALLBACK_CLIENT_ESTABLISHED:
        state = State::Open;
        lws_sul_schedule(context, 0, &timer.entry, nullptr, LWS_SET_TIMER_USEC_CANCEL);
        Tell(handlers.onOpen);
        return 0;
      case LWS_CALLBACK_CLIENT_CONNECTION_ERROR:
        Fail(std::string(text.empty() ? "The connection was refused" : text));
        return 0;
      case LWS_CALLBACK_CLIENT_RECEIVE:
        incoming += text;
        if (lws_is_final_fragment(socket)) {
          Tell(handlers.onMessage, std::exchange(incoming, {}), lws_frame_is_binary(socket) != 0);
        }
        return 0;
      case LWS_CALLBACK_CLIENT_WRITEABLE:
        return Write();
      case LWS_CALLBACK_WS_PEER_INITIATED_CLOSE:
        status =
            length < 2 ? withoutStatus : static_cast<unsigned char>(data[0]) << 8 | static_cast<unsigned char>(data[1]);
        reason = length < 2 ? "" : text.substr(2);
        return 0;
      case LWS_CALLBACK_CLIENT_CLOSED:
        End();
        return 0;
      case LWS_CALLBACK_WSI_DESTROY:  // the only event of a connection that is given up before it opens
        Fail("The connection broke off");
        return 0;
      default:
        return 0;
    }
  }

  int Write() {
    if (!outgoing.empty()) {
      auto [text, done] = std::move(outgoing.front());
      outgoing.pop_front();
      const bool sent = text.Write(socket, LWS_WRITE_TEXT);
      Tell(done, sent);
      if (!sent) return -1;
      if (!outgoing.empty() || closing) lws_callback_on_writable(socket);
    } else if (closing) {
      status = closing;
      lws_close_reason(socket, static_cast<lws_close_status>(closing), nullptr, 0);
      return -1;
    }
    return 0;
  }

  static void OnTimeout(lws_sorted_usec_list_t* entry) {
    Loop* self = reinterpret_cast<Timer*>(entry)->self;
    self->reason = "The connection timed out";
    self->Kill();
  }
  void Kill() { lws_set_timeout(socket, PENDING_TIMEOUT_CLOSE_SEND, LWS_TO_KILL_ASYNC); }

  void Fail(const std::string& problem) {
    if (state == State::Idle) return;
    if (!closing) Tell(handlers.onError, reason.empty() ? problem : reason);
    End();
  }

  void End() {
    if (state == State::Idle) return;
    state = State::Idle;
    socket = nullptr;
    incoming.clear();
    lws_sul_schedule(context, 0, &timer.entry, nullptr, LWS_SET_TIMER_USEC_CANCEL);
    for (const auto& [text, done] : std::exchange(outgoing, {})) Tell(done, false);
    Tell(handlers.onClose, status, reason);
  }

  const std::string address;
  const std::chrono::milliseconds timeout;
  WebSocketHandlers handlers;
  const std::string certificates;
  bool isTrustLoaded = false;

  State state = State::Idle;
  lws* socket = nullptr;
  Timer timer;
  std::string incoming;  // the message that has not come whole yet
  std::deque<std::pair<SocketBuffer, std::function<void(bool)>>> outgoing;
  int closing = 0;  // the status to close with, once everything is sent
  int status = withoutClosing;
  std::string reason;
};

WebSocket::WebSocket(std::string address, std::chrono::milliseconds connectionTimeout, WebSocketHandlers handlers,
                     std::string certificates)
    : loop(std::make_unique<Loop>(std::move(address), connectionTimeout, std::move(handlers),
                                  std::move(certificates))) {}
WebSocket::~WebSocket() = default;

void WebSocket::Connect() {
  loop->Post([this] { loop->Connect(); });
}
void WebSocket::Send(std::string text, std::function<void(bool sent)> done) {
  loop->Post([this, text = std::move(text), done = std::move(done)] { loop->Send(text, done); });
}
void WebSocket::Close(int status) {
  loop->Post([this, status] { loop->Close(status); });
}

}  // namespace lumora::backend
