/*
 * Runs the backend's state behind one gate: what a test or tool asks for and what arrives over
 * HTTP both become steps within it, on the same HostState. For a request, the web server calls a
 * method that makes the name of a call out of its path and hands it to the gate. The port is taken
 * first and held as long as the object lives, so the web server can end and start again at the
 * same address. Callers know players by ids and the journal by names, so the methods on players'
 * data translate between the two.
 */
#include "backend/local/local_backend.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <system_error>

#include "backend/local/controls.h"
#include "backend/local/gate.h"
#include "backend/local/hosts/account.h"
#include "backend/local/hosts/social_people.h"
#include "backend/local/names.h"
#include "backend/local/sockets.h"
#include "backend/local/tokens.h"
#include "base/text.h"

namespace lumora {
namespace {

using backend::HostState;

// A socket that is bound but does not listen: while the server is down, the system gives its port to nobody else.
class ReservedPort {
 public:
  explicit ReservedPort(int wanted) : file(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    const int on = 1;
    setsockopt(file, SOL_SOCKET, SO_REUSEADDR, &on, sizeof(on));
    sockaddr_in place{.sin_family = AF_INET, .sin_port = htons(wanted), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof(place);
    auto* any = reinterpret_cast<sockaddr*>(&place);
    // For 0 the system chooses a number at bind, so getsockname has to come after it: it
    // overwrites the 0 in `place` with the real port, from which `number` is read.
    if (bind(file, any, size) != 0 || getsockname(file, any, &size) != 0) {
      // close may change errno, so the error is kept before it. A destructor does not run when its
      // constructor throws, so the socket has to be closed here.
      const int error = errno;
      close(file);
      throw std::system_error(error, std::generic_category(), "Cannot listen at port " + std::to_string(wanted));
    }
    number = ntohs(place.sin_port);
  }
  ~ReservedPort() { close(file); }

  int number = 0;

 private:
  const int file;
};

}  // namespace

// The order of the members matters: sockets is built on gate, so it follows it, and web comes
// last, so that it is destroyed first, while what its handlers use is still there.
class LocalBackend::Server {
 public:
  Server(LocalBackend& owner, const Options& options)
      : gate(options), sockets(gate), port(options.port), owner(owner), offersControls(options.offersControls) {
    // Lets a host act later; the action enters the gate anew when its time comes. While the server
    // is down there is no web and the action is dropped. As web is read here without a lock,
    // `after` must be called within the gate.
    gate.Use([this](HostState& state) {
      state.after = [this](std::chrono::milliseconds delay, std::function<void()> action) {
        if (web) web->After(delay, [this, action] { gate.Use([&](HostState&) { action(); }); });
      };
    });
  }

  // Does nothing while a server runs. It asks for port.number and not for the option, which may be
  // 0, so the address stays the same after the server was down.
  void Listen() {
    const std::lock_guard lock(switching);
    backend::WebHandlers handlers = sockets.Handlers();
    handlers.onRequest = [this](const backend::WebRequest& request) { return Answer(request); };
    gate.Use([&](HostState&) {
      if (!web) web = std::make_unique<backend::WebServer>(backend::WebServer::Options{.port = port.number}, handlers);
    });
  }

  // The gate is held just to take the server out of web. Locals end in reverse order, so the
  // server is destroyed after the gate is free but before `switching` is: a Listen at the same
  // time waits until the old server is gone.
  void Stop() {
    const std::lock_guard lock(switching);
    std::unique_ptr<backend::WebServer> ending;  // its thread needs the gate to come to an end
    gate.Use([&](HostState&) { ending = std::move(web); });
  }

  backend::Gate gate;
  backend::Sockets sockets;
  const ReservedPort port;

 private:
  backend::WebAnswer Answer(const backend::WebRequest& request) {
    const std::vector<std::string> parts = Split(request.path, '/');  // the first is empty
    if (offersControls && parts.size() == 3 && parts[1] == "control") return Control(owner, parts[2], request);
    // Must come before the check for "v2": in "/datastorage/v2/a/b" the v2 is the app, not the
    // version of a call.
    if (parts.size() > 3 && parts[1] == "datastorage") {
      if (request.method != "GET" && request.method != "HEAD") return {.status = 405};
      // Leaves out the app. In "/datastorage/app/config/promoted.json" the search starts at 11 + 2
      // = 13, behind the second slash, and finds the one at 16, which gives
      // "datastorage/config/promoted.json". More than three parts mean that there is such a slash.
      return gate.Serve({.name = parts[1] + request.path.substr(request.path.find('/', parts[1].size() + 2)),
                         .body = std::string(backend::FindHeader(request.headers, "Range"))});
    }
    if (parts.size() > 2 && parts[1] == "social") {
      return gate.Serve({.name = request.path.substr(1),
                         .body = request.body,
                         .authorization = std::string(backend::FindHeader(request.headers, "Authorization")),
                         .method = request.method,
                         .query = request.query});
    }
    // "/tallyhold/v2/InventoryService/grant" has five parts with the empty first one, and becomes
    // "tallyhold/InventoryService/grant".
    if (parts.size() != 5 || parts[2] != "v2") return {.status = 404};
    return gate.Serve({.name = parts[1] + '/' + parts[3] + '/' + parts[4],
                       .body = request.body,
                       .authorization = std::string(backend::FindHeader(request.headers, "Authorization")),
                       .signature = std::string(backend::FindHeader(request.headers, "X-Sig"))});
  }

  LocalBackend& owner;
  const bool offersControls;
  std::mutex switching;
  std::unique_ptr<backend::WebServer> web;  // used within the gate only
};

LocalBackend::LocalBackend(Options options) : server(std::make_unique<Server>(*this, options)) {
  // Comes before ComeBack, as a request may arrive as soon as the port is open. The constructor of
  // Server could not do it: Address() goes through `server`, which is not set until that has
  // returned.
  server->gate.Use([this](HostState& state) {
    state.address = Address();
    state.roomHost = Endpoint("skirmo");
  });
  ComeBack();
}

LocalBackend::~LocalBackend() { GoDown(); }

int LocalBackend::Port() const { return server->port.number; }
const ContentStore& LocalBackend::Store() const { return server->gate.Store(); }
std::string LocalBackend::Address() const { return "http://127.0.0.1:" + std::to_string(Port()) + '/'; }
std::string LocalBackend::Endpoint(std::string_view host) const {
  return Replace(Address(), "http", host == "skirmo" ? "ws" : "http") + std::string(host) + '/';
}

void LocalBackend::FailNext(std::string method, Fault fault, int calls) {
  server->gate.FailNext(std::move(method), std::move(fault), calls);
}
void LocalBackend::SetSilent(bool isSilent) { server->gate.SetSilent(isSilent); }
void LocalBackend::SetHostAway(const std::string& host, bool isAway) { server->gate.SetHostAway(host, isAway); }
void LocalBackend::Heal() { server->gate.Heal(); }
void LocalBackend::SetHook(Hook hook) { server->gate.SetHook(std::move(hook)); }
void LocalBackend::GoDown() { server->Stop(); }
void LocalBackend::ComeBack() { server->Listen(); }
void LocalBackend::CloseSockets() { server->sockets.CloseAll(); }
void LocalBackend::ExpireTokens() { server->gate.Use(backend::RevokeTokens); }
std::vector<LocalBackend::Call> LocalBackend::Calls(std::string_view method) const {
  return server->gate.Calls(method);
}
void LocalBackend::ForgetCalls() { server->gate.ForgetCalls(); }

DateTime LocalBackend::Now() const {
  DateTime now;
  server->gate.Use([&](HostState& state) { now = state.Now(); });
  return now;
}

void LocalBackend::SetClock(DateTime now) {
  // Just the distance from the system's clock is kept, so the time runs on. At 12:00 UTC, setting
  // 15:00 keeps 3 hours, and moving by 25 hours then makes it 28. A time in the past gives a
  // negative distance.
  server->gate.Use([&](HostState& state) { state.clockAhead = now.ToUtc() - DateTime::UtcNow(); });
}

void LocalBackend::MoveClock(TimeSpan by) {
  server->gate.Use([&](HostState& state) { state.clockAhead += by; });
}

std::vector<Guid> LocalBackend::Players() const {
  std::vector<Guid> players;
  server->gate.Use([&](HostState& state) {
    const backend::Names names(state);
    // The list holds names. A player who has become part of another has that one as Current and is
    // passed over.
    for (const Guid& player : state.journal.Get<std::vector<Guid>>("players"))
      if (state.Current(player) == player) players.push_back(names.IdOf(player));
  });
  return players;
}

Json LocalBackend::Player(const Guid& player) const {
  Json all = Json::Object();
  server->gate.Use([&](HostState& state) {
    const backend::Names names(state);
    const Guid name = names.NameOf(player);
    // A key such as "player/NAME/identity" has three parts and sets a member;
    // "player/NAME/events/7" has four and adds to the list "events", in the order in which Keys
    // gives them. The player's own name becomes the id again before the text is parsed.
    for (const std::string& key : state.journal.Keys(backend::PlayerKey(name, ""))) {
      const std::vector<std::string> parts = Split(key, '/');  // a fourth part numbers the entries of a list
      Json value = Json::Parse(names.WithOwnId(*state.journal.Text(key), name));
      if (parts.size() > 3) {
        all[parts[2]].Add(std::move(value));
      } else {
        all[parts[2]] = std::move(value);
      }
    }
  });
  return all;
}

Guid LocalBackend::NameOf(const Guid& player) const {
  Guid name;
  server->gate.Use([&](HostState& state) { name = backend::Names(state).NameOf(player); });
  return name;
}

int LocalBackend::Amount(const Guid& player, std::string_view itemName, std::string_view bucket) const {
  using namespace backend::tallyhold;
  int amount = 0;
  server->gate.Use([&](HostState& state) {
    // Current leads from a player who has become part of another to the account that holds the
    // goods now. A missing bucket counts as empty, so the amount is 0 before the first grant.
    const Account account(state, state.Current(backend::Names(state).NameOf(player)), {});
    for (const ItemUnit& stack : account.Find(BucketID{.Bucket = bucket}).value_or(Bucket()).Goods) {
      const std::string* name = state.catalogue.itemNames.Find(stack.Item.Id);
      if (name && *name == itemName) amount = stack.Amount;
    }
  });
  return amount;
}

void LocalBackend::Befriend(const std::string& person, const std::string& other) {
  server->gate.Use([&](HostState& state) { backend::social::People(state).Befriend(person, other); });
}

void LocalBackend::WithdrawSocialTokens() {
  server->gate.Use([](HostState& state) { backend::social::People(state).WithdrawTokens(); });
}

std::vector<Json> LocalBackend::AppEvents() const {
  std::vector<Json> events;
  server->gate.Use([&](HostState& state) { events = backend::social::People(state).AppEvents(); });
  return events;
}

Json LocalBackend::Perform(const Guid& player, std::string_view name, std::string_view body) {
  return Json::Parse(server->gate.Perform(player, std::string(name), body));
}

}  // namespace lumora
