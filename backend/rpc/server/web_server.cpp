#include "backend/rpc/server/web_server.h"

#include <algorithm>
#include <deque>
#include <optional>
#include <stdexcept>
#include <unordered_map>

#include "backend/rpc/transport_address.h"
#include "backend/rpc/web_socket/socket_loop.h"
#include "base/thread_pool.h"

namespace lumora::backend {
namespace {

std::string ReadToken(lws* socket, lws_token_indexes token) {
  std::string value(lws_hdr_total_length(socket, token) + 1, '\0');
  value.resize(std::max(lws_hdr_copy(socket, value.data(), static_cast<int>(value.size()), token), 0));
  return value;
}

// The library keeps headers under numbers if it knows them and finds any other by its name only.
HttpHeaders ReadHeaders(lws* socket) {
  HttpHeaders headers;
  for (int i = 0; i < WSI_TOKEN_COUNT; ++i) {
    const auto token = static_cast<lws_token_indexes>(i);
    const auto* text = reinterpret_cast<const char*>(lws_token_to_string(token));
    const std::string_view name = text ? text : "";
    if (name.size() < 2 || !name.ends_with(':') || name.starts_with(':')) continue;  // a part of the first line
    if (lws_hdr_total_length(socket, token) <= 0) continue;
    headers.emplace_back(name.substr(0, name.size() - 1), ReadToken(socket, token));
  }
  constexpr std::string_view signature = "x-sig:";
  if (const int length = lws_hdr_custom_length(socket, signature.data(), signature.size()); length > 0) {
    std::string value(length + 1, '\0');
    lws_hdr_custom_copy(socket, value.data(), length + 1, signature.data(), signature.size());
    value.pop_back();
    headers.emplace_back("x-sig", value);
  }
  return headers;
}

WebRequest ReadRequest(lws* socket) {
  const bool post = lws_hdr_total_length(socket, WSI_TOKEN_POST_URI) > 0;
  std::string query, part(32 * 1024, '\0');
  for (int i = 0, length;
       (length = lws_hdr_copy_fragment(socket, part.data(), part.size(), WSI_TOKEN_HTTP_URI_ARGS, i)) > 0; ++i) {
    query += (i > 0 ? "&" : "") + part.substr(0, length);
  }
  return {.method = post ? "POST" : "GET",
          .path = ReadToken(socket, post ? WSI_TOKEN_POST_URI : WSI_TOKEN_GET_URI),
          .query = query,
          .headers = ReadHeaders(socket),
          .body = {}};
}

SocketBuffer AnswerText(const WebAnswer& answer) {
  SocketBuffer text("HTTP/1.1 " + std::to_string(answer.status) + " \r\n");
  text += "Content-Type: " + answer.type + "\r\n";
  for (const auto& [name, value] : answer.headers) text += name + ": " + value + "\r\n";
  text += "Content-Length: " + std::to_string(answer.body.size()) + "\r\n\r\n";
  text += answer.body;
  return text;
}

// A connection from its first request to its end. Used on the thread of the server only, save for Send and Close.
struct Peer : WebServerSocket, std::enable_shared_from_this<Peer> {
  Peer(lws* socket, std::shared_ptr<SocketMailbox> mailbox) : socket(socket), mailbox(std::move(mailbox)) {}

  void Send(std::string text) override {
    mailbox->Post([self = shared_from_this(), text = std::move(text)] {
      if (self->socket) self->Queue(SocketBuffer(text));
    });
  }
  void Close(int status) override {
    mailbox->Post([self = shared_from_this(), status] {
      self->closing = status;
      if (self->socket) lws_callback_on_writable(self->socket);
    });
  }
  void Queue(SocketBuffer message) {
    outgoing.push_back(std::move(message));
    lws_callback_on_writable(socket);
  }

  lws* socket;  // null when the connection has ended
  const std::shared_ptr<SocketMailbox> mailbox;
  WebRequest request;
  std::deque<SocketBuffer> outgoing;
  std::string incoming;  // the message that has not come whole yet
  int closing = 0;       // the status to close with, once everything is sent
};

}  // namespace

class WebServer::Loop : public SocketLoop {
 public:
  Loop(const Options& options, WebHandlers handlers)
      : handlers(std::move(handlers)), pool(options.threads), hasPool(options.threads > 0) {
    lws_context_creation_info info{};
    info.iface = options.address.c_str();
    info.port = options.port;
    info.max_http_header_data = 32 * 1024;  // authorization values may be long
    info.keepalive_timeout = 60;
    info.alpn = "http/1.1";
    info.options = LWS_SERVER_OPTION_DISABLE_IPV6 | LWS_SERVER_OPTION_FAIL_UPON_UNABLE_TO_BIND;
    if (!options.certificate.empty()) {
      info.options |= LWS_SERVER_OPTION_DO_SSL_GLOBAL_INIT;
      info.ssl_cert_filepath = options.certificate.c_str();
      info.ssl_private_key_filepath = options.key.c_str();
    }
    Start(info);
    port = lws_get_vhost_listen_port(lws_get_vhost_by_name(context, "default"));
  }
  ~Loop() override { Stop(); }

  int port = 0;

 private:
  int OnEvent(lws* socket, lws_callback_reasons event, char* data, size_t length) override {
    switch (event) {
      case LWS_CALLBACK_HTTP: {
        Peer& peer = Welcome(socket);
        return peer.request.method == "GET" ? Answer(peer) : 0;
      }
      case LWS_CALLBACK_HTTP_BODY:
        peers.at(socket)->request.body.append(data, length);
        return 0;
      case LWS_CALLBACK_HTTP_BODY_COMPLETION:
        return Answer(*peers.at(socket));
      case LWS_CALLBACK_HTTP_WRITEABLE:
        return WriteAnswer(*peers.at(socket));

      case LWS_CALLBACK_FILTER_PROTOCOL_CONNECTION:
        return handlers.onConnect ? 0 : 1;
      case LWS_CALLBACK_ESTABLISHED: {
        Peer& peer = Welcome(socket);
        handlers.onConnect(peer.shared_from_this(), peer.request);
        return 0;
      }
      case LWS_CALLBACK_RECEIVE:
        return Receive(*peers.at(socket), {data, length});
      case LWS_CALLBACK_SERVER_WRITEABLE:
        return WriteMessage(*peers.at(socket));
      case LWS_CALLBACK_CLOSED:
        if (handlers.onDisconnect) handlers.onDisconnect(*peers.at(socket));
        return 0;

      case LWS_CALLBACK_WSI_DESTROY:
        if (auto ended = peers.extract(socket)) ended.mapped()->socket = nullptr;
        return 0;
      default:
        return 0;
    }
  }

  Peer& Welcome(lws* socket) {
    auto& peer = peers[socket];
    if (!peer) peer = std::make_shared<Peer>(socket, mailbox);
    peer->request = ReadRequest(socket);
    return *peer;
  }

  int Answer(Peer& peer) {
    if (!hasPool) {
      peer.outgoing.push_back(AnswerText(Handle(peer.request)));
      return WriteAnswer(peer);
    }
    lws_set_timeout(peer.socket, NO_PENDING_TIMEOUT, 0);  // a handler may take its time
    pool.Run([this, peer = peer.shared_from_this()] {
      mailbox->Post([peer, text = AnswerText(Handle(peer->request))] {
        if (peer->socket) peer->Queue(text);
      });
    });
    return 0;
  }

  WebAnswer Handle(const WebRequest& request) {
    if (!handlers.onRequest) return {.status = 404};
    try {
      return handlers.onRequest(request);
    } catch (const std::exception& problem) {
      return {.status = 500, .body = problem.what(), .type = "text/plain"};
    }
  }

  int WriteAnswer(Peer& peer) {
    if (peer.outgoing.empty()) return 0;
    const bool written = peer.outgoing.front().Write(peer.socket, LWS_WRITE_HTTP_FINAL);
    peer.outgoing.pop_front();
    return written && lws_http_transaction_completed(peer.socket) == 0 ? 0 : -1;
  }

  int Receive(Peer& peer, std::string_view part) {
    peer.incoming += part;
    if (!lws_is_final_fragment(peer.socket)) return 0;
    const std::string message = std::exchange(peer.incoming, {});
    if (handlers.onMessage) handlers.onMessage(peer, message, lws_frame_is_binary(peer.socket));
    return 0;
  }

  int WriteMessage(Peer& peer) {
    if (!peer.outgoing.empty()) {
      if (!peer.outgoing.front().Write(peer.socket, LWS_WRITE_TEXT)) return -1;
      peer.outgoing.pop_front();
      if (!peer.outgoing.empty() || peer.closing) lws_callback_on_writable(peer.socket);
    } else if (peer.closing) {
      lws_close_reason(peer.socket, static_cast<lws_close_status>(peer.closing), nullptr, 0);
      return -1;
    }
    return 0;
  }

  const WebHandlers handlers;
  std::unordered_map<lws*, std::shared_ptr<Peer>> peers;
  ThreadPool pool;
  const bool hasPool;
};

WebServer::Options WebServer::Options::At(const std::string& address) {
  const size_t start = address.find("://") + 3;
  const std::string place = address.substr(start, PathStart(address) - start);
  const size_t colon = place.find(':');
  const std::string host = place.substr(0, colon);
  return {.address = host == "localhost" ? "127.0.0.1" : host,
          .port = colon == place.npos ? 80 : std::stoi(place.substr(colon + 1))};
}

WebServer::WebServer(Options options, WebHandlers handlers)
    : loop(std::make_unique<Loop>(options, std::move(handlers))) {}
WebServer::~WebServer() = default;

int WebServer::Port() const { return loop->port; }

}  // namespace lumora::backend
