/*
 * Runs one thread with an event loop that accepts connections and keeps a WebPeer for each. Other
 * threads reach it through the mailbox of the loop, so the peers and timers need no lock. The
 * constructor listens before it starts the thread; the destructor posts the goodbye to all peers
 * and waits until the thread has ended those that remain.
 */
#include "backend/rpc/server/web_server.h"

#include <event2/listener.h>

#include <algorithm>
#include <list>
#include <optional>
#include <system_error>
#include <unordered_map>

#include "backend/rpc/network/tls.h"
#include "backend/rpc/network/web_address.h"
#include "backend/rpc/server/web_peer.h"
#include "base/log.h"
#include "base/thread_pool.h"

namespace lumora::backend {

// Listens, and keeps the connections.
class WebServer::Loop {
 public:
  Loop(const Options& options, WebHandlers handlers) : handlers(std::move(handlers)) {
    // Any one of these asks for TLS, so a key without a certificate fails here instead of giving a
    // plain server.
    if (options.isSecure || !options.certificate.empty() || !options.key.empty()) {
      tls = Tls::OfServer(options.certificate, options.key);
    }
    // Done on the caller's thread, so a port that is taken throws from the constructor, and the
    // port is known before anyone can ask for it.
    Listen(options);
    if (options.threads > 0) shared.pool = &pool.emplace(options.threads);
    thread = std::thread([this] {
      loop.Run();
      // No new peers from here on. End makes a peer erase itself from the map through forget, so
      // the first one is taken until none is left.
      listener = nullptr;
      while (!peers.empty()) peers.begin()->second->End();
    });
  }

  ~Loop() {
    loop.mailbox->Post([this] {
      for (const auto& [key, peer] : peers) peer->Close(CloseStatus::goingAway);
      loop.Quit();
    });
    thread.join();
  }

  void After(std::chrono::milliseconds delay, std::function<void()> action) {
    loop.mailbox->Post([this, delay, action = std::move(action)] {
      // The place in the list comes first, because the timer's own action needs the iterator to
      // remove it. Iterators of a list stay valid while other timers come and go.
      const auto timer = timers.emplace(timers.end());
      const auto run = [this, timer, action] {
        timers.erase(timer);
        log::Guarded(action);
      };
      timer->emplace(loop, run).Start(delay);
    });
  }

  int port = 0;

 private:
  void Listen(const Options& options) {
    // Of a name with numbers of both kinds, such as "localhost", the older kind: every client can reach that.
    const std::vector<SocketAddress> places = SocketAddress::LookUp(options.address, options.port);
    const auto older = std::ranges::find_if(places, [](auto& one) { return one.place.ss_family == AF_INET; });
    SocketAddress place = older == places.end() ? places.front() : *older;

    const auto accept = [](evconnlistener*, int socket, sockaddr*, int, void* self) {
      // An exception must not pass through the C code of libevent.
      log::Guarded([&] { static_cast<Loop*>(self)->Welcome(socket); });
    };
    constexpr unsigned flags = LEV_OPT_CLOSE_ON_FREE | LEV_OPT_CLOSE_ON_EXEC | LEV_OPT_REUSEABLE;
    listener.reset(evconnlistener_new_bind(loop.Base(), accept, this, flags, SOMAXCONN, place.Get(), place.size));
    if (!listener) {
      // Kept first, since building the message may change errno.
      const int error = errno;
      throw std::system_error(error, std::generic_category(),
                              "Cannot listen at " + options.address + ':' + std::to_string(options.port));
    }
    // As when the process has too many files open: trying again at once would take all the time of the thread.
    evconnlistener_set_error_cb(listener.get(), [](evconnlistener* failed, void* self) {
      evconnlistener_disable(failed);
      static_cast<Loop*>(self)->rest.Start(std::chrono::milliseconds(100));
    });
    // With port 0 this reads back the one the system chose.
    getsockname(evconnlistener_get_fd(listener.get()), reinterpret_cast<sockaddr*>(&place.place), &place.size);
    port = place.Port();
  }

  void Welcome(int socket) {
    auto peer = std::make_shared<WebPeer>(shared, socket, tls ? tls->Accept() : nullptr);
    peers.emplace(peer.get(), peer);
  }

  // The largest goes, and room is left for all small ones.
  void Limit() {
    size_t all = 0;
    WebPeer* largest = nullptr;
    for (const auto& [key, peer] : peers) {
      all += peer->Unfinished();
      if (!largest || peer->Unfinished() > largest->Unfinished()) largest = key;
    }
    // Peers that keep 48 and 24 MB make 72, which is more than 64, so the one with 48 is refused
    // and the other goes on.
    if (all > maxMessageSize) largest->RefuseUnfinished();
  }

  const WebHandlers handlers;
  std::optional<Tls> tls;
  // Stands above what is built on it: members are destroyed from last to first, so the listener
  // and the timers go before the loop.
  SocketLoop loop;
  std::unique_ptr<evconnlistener, void (*)(evconnlistener*)> listener{nullptr, evconnlistener_free};
  SocketTimer rest{loop, [this] {
                     if (listener) evconnlistener_enable(listener.get());
                   }};
  std::list<std::optional<SocketTimer>> timers;
  WebPeer::Server shared{.loop = loop,
                         .handlers = handlers,
                         .forget = [this](WebPeer& peer) { peers.erase(&peer); },
                         .limit = [this] { Limit(); }};
  std::unordered_map<WebPeer*, std::shared_ptr<WebPeer>> peers;
  std::optional<ThreadPool> pool;  // behind what its threads use
  std::thread thread;
};

WebServer::Options WebServer::Options::At(const std::string& address) {
  // The path of the address is not kept. With isSecure and no certificate the constructor of the
  // server throws.
  const WebAddress parts = WebAddress::Parse(address);
  return {.address = parts.host, .port = parts.port, .isSecure = parts.isSecure};
}

WebServer::WebServer(Options options, WebHandlers handlers)
    : loop(std::make_unique<Loop>(options, std::move(handlers))) {}
WebServer::~WebServer() = default;

int WebServer::Port() const { return loop->port; }

void WebServer::After(std::chrono::milliseconds delay, std::function<void()> action) {
  loop->After(delay, std::move(action));
}

}  // namespace lumora::backend
