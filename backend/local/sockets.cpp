/*
 * Leads calls from WebSocket connections into the gate and sends the answers out again. On connect
 * the real socket gets two wrappers: one for what the hosts push to the player, the other for the
 * answers to his calls. Authorizing fills in the player of the first; each dispatched call leaves
 * the gate's verdict in the second, where the next Send uses it up. The answer wrappers of open
 * connections are also kept in a set behind a mutex, so that they can be closed from another
 * thread.
 */
#include "backend/local/sockets.h"

#include <mutex>
#include <set>
#include <utility>

#include "backend/local/names.h"
#include "backend/local/tokens.h"

namespace lumora::backend {
namespace {

// Stands in for the socket on which a connection's answers go out, and treats the next one as the gate says.
struct FaultySocket : WebServerSocket {
  FaultySocket(Gate& gate, std::shared_ptr<WebServerSocket> real) : gate(gate), real(std::move(real)) {}

  void Send(std::string text) override {
    // The verdict holds for one Send: taking it puts a default one in its place, so it can't spill
    // over to the next text.
    const WebAnswer how = std::exchange(next, {});
    // The lambda owns the text and a share of the real socket, because with a delay it runs after
    // this Send has returned and perhaps after the wrapper is gone.
    const auto deliver = [real = real, text, delivery = how.delivery] {
      if (delivery == WebAnswer::Delivery::Never) return;
      delivery == WebAnswer::Delivery::Whole ? real->Send(text) : real->Close(CloseStatus::internalError);
    };
    if (how.delay.count() == 0) return deliver();
    gate.Use([&](HostState& state) { state.after(how.delay, deliver); });
  }
  void Close(int status) override { real->Close(status); }

  Gate& gate;
  const std::shared_ptr<WebServerSocket> real;
  WebAnswer next;
};

// The hosts' way to a player, which they use while they have the state for themselves.
struct BuzzerSocket : WebServerSocket {
  BuzzerSocket(HostState& state, std::shared_ptr<WebServerSocket> real) : state(state), real(std::move(real)) {}

  void Send(std::string text) override { real->Send(Names(state).WithOwnId(std::move(text), player)); }
  void Close(int status) override { real->Close(status); }

  HostState& state;
  const std::shared_ptr<WebServerSocket> real;
  // The name under which the hosts know the player, not his id. It is a default Guid until
  // OnAuthorize sets it.
  Guid player;
};

std::string AuthorizationOf(const ConnectionContext& context) {
  return context.System.Auth ? context.System.Auth->ToValue() : "";
}

}  // namespace

class Sockets::Connections : public IWebSocketServerHandlers {
 public:
  explicit Connections(Gate& gate) : gate(gate) {}

  bool OnConnect(ConnectionContext& context, const WebRequest&) override {
    gate.Use([&](HostState& state) {
      const auto buzzers = std::make_shared<BuzzerSocket>(state, context.Socket);
      context.Buzzers = std::make_shared<BuzzerTransport>(buzzers);
      context.User = buzzers;
    });
    // Comes after the buzzers have taken the real socket. In the other order the hosts' pushes
    // would go through this wrapper and use up verdicts meant for answers.
    context.Socket = std::make_shared<FaultySocket>(gate, context.Socket);
    const std::lock_guard lock(mutex);
    open.insert(context.Socket);
    return true;
  }

  bool OnAuthorize(ConnectionContext& context) override {
    std::optional<Caller> caller;
    gate.Use([&](HostState& state) { caller = CallerOf(state, AuthorizationOf(context)); });
    // The cast holds because OnConnect put a BuzzerSocket into User.
    if (caller) static_cast<BuzzerSocket*>(context.User.get())->player = caller->player;
    return caller.has_value();
  }

  void OnDisconnect(ConnectionContext& context) override {
    // The context still owns the transport here, so the hosts get a live pointer to look up what
    // they have to forget.
    gate.Use([&](HostState& state) {
      for (const auto& forget : state.onSocketEnd) forget(context.Buzzers.get());
    });
    const std::lock_guard lock(mutex);
    open.erase(context.Socket);
  }

  // Gives out a copy, so CloseAll calls Close without holding the mutex; a Close that led straight
  // to OnDisconnect would otherwise lock it twice.
  std::set<std::shared_ptr<WebServerSocket>> Open() {
    const std::lock_guard lock(mutex);
    return open;
  }

 private:
  Gate& gate;
  std::mutex mutex;
  std::set<std::shared_ptr<WebServerSocket>> open;
};

class Sockets::Service : public IServiceDispatcher {
 public:
  Service(Gate& gate, std::string name) : gate(gate), name(std::move(name)) {}

  std::string Dispatch(const ICallContext& call, std::string_view method, std::string_view data) override {
    const auto& context = static_cast<const ConnectionContext&>(call);
    const WebAnswer answer = gate.Serve({.name = "skirmo/" + name + '/' + std::string(method),
                                         .body = std::string(data),
                                         .authorization = AuthorizationOf(context),
                                         .socket = context.Buzzers});
    // Set before the throw below, so the verdict is in place for a failure too. The cast relies on
    // OnConnect having replaced the socket.
    static_cast<FaultySocket&>(*context.Socket).next = answer;
    if (answer.status != 200) throw DispatcherException(std::to_string(answer.status) + ": " + answer.body);
    return answer.body;
  }
  std::string_view GetSupportedService() const override { return name; }
  std::vector<std::string_view> GetSupportedMethods() const override { return {}; }

 private:
  Gate& gate;
  const std::string name;
};

// The class declares connections before server, so they exist when the server takes them.
Sockets::Sockets(Gate& gate)
    : gate(gate),
      connections(std::make_shared<Connections>(gate)),
      server("ws://127.0.0.1/skirmo/v2/ws", std::make_shared<DummyLogger>(), connections) {
  for (const char* name : {"MatchmakingService", "RoomService"}) {
    server.AddServiceDispatcher(std::make_shared<Service>(gate, name));
  }
}

Sockets::~Sockets() = default;

WebHandlers Sockets::Handlers() {
  WebHandlers handlers = server.Handlers();
  // The old handler is copied into the new one before it is replaced. A silent gate drops the
  // message unanswered. The lambda holds this, so the handlers must not outlive the object.
  handlers.onMessage = [this, take = handlers.onMessage](WebServerSocket& socket, std::string_view text, bool binary) {
    if (!gate.IsSilent()) take(socket, text, binary);
  };
  return handlers;
}

void Sockets::CloseAll() {
  for (const auto& socket : connections->Open()) socket->Close(CloseStatus::goingAway);
}

}  // namespace lumora::backend
