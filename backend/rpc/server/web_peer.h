#pragma once
#include <atomic>
#include <functional>
#include <memory>
#include <string>

#include "backend/rpc/network/http_reader.h"
#include "backend/rpc/network/socket_stream.h"
#include "backend/rpc/server/web_server.h"
#include "backend/rpc/web_socket/web_socket_channel.h"

namespace lumora {
class ThreadPool;
}

namespace lumora::backend {

// One connection of a WebServer from its first request to its end. It reads the next request only when the answer to
// the last has gone out, so answers keep their order and a peer that takes none gets no more. Used on the thread of the
// server only, save for Send and Close.
class WebPeer final : public WebServerSocket, SocketStream::Listener, public std::enable_shared_from_this<WebPeer> {
 public:
  // What the peers of one server share.
  struct Server {
    SocketLoop& loop;
    const WebHandlers& handlers;
    ThreadPool* pool;  // for `onRequest`, if it has threads of its own
    std::function<void(WebPeer&)> forget;
    std::function<void()> limit;  // what all of them keep of unfinished messages
  };

  WebPeer(const Server& server, int socket, ssl_st* tls);

  void Send(std::string text) override;
  void Close(int status) override;
  void End();  // at once, without a goodbye

  size_t Unfinished() const { return channel ? channel->Unfinished() : requests.Unfinished(); }  // bytes it keeps
  void RefuseUnfinished();

 private:
  void OnInput() override;
  void OnSent() override;
  void OnEnd(const std::string&) override { End(); }

  void ReadRequest();
  void Serve(HttpMessage message);
  void Deliver(const std::string& text, WebAnswer::Delivery delivery, bool keepsConnection);
  void Answer(const std::string& text, bool keepsConnection);
  void Refuse(int status, HttpHeaders headers = {});
  void Upgrade(HttpMessage message);
  void Guard(const std::function<void()>& handler);

  const Server& server;
  const std::shared_ptr<SocketMailbox> mailbox;
  std::unique_ptr<SocketStream> stream;  // null when the connection has ended
  std::unique_ptr<SocketTimer> late;     // of an answer that does not simply go out
  HttpReader requests{HttpReader::Kind::Requests};
  enum class Step { Reading, Serving, Answering, Leaving } step = Step::Reading;
  std::unique_ptr<WebSocketChannel> channel;  // once it is a WebSocket
  std::atomic<bool> isClosing = false;
};

}  // namespace lumora::backend
