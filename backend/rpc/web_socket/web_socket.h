#pragma once
#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <thread>

namespace lumora::backend {

// What a WebSocket tells its owner, on its own thread. A handler may drop the socket.
struct WebSocketHandlers {
  std::function<void()> onOpen{};
  std::function<void(std::string data, bool binary)> onMessage{};
  std::function<void()> onPing{};  // it needs no answer
  std::function<void(std::string message)> onError{};
  // The end of every connection that was begun, also of one that never opened.
  std::function<void(int status, std::string reason)> onClose{};
};

// The client's side of a WebSocket connection; it can be opened again after each close. Messages are compressed when
// the server agrees, server certificates are checked. A message of more than 64 MB closes it with 1009. No call blocks.
class WebSocket {
 public:
  // "wss://" and "https://" speak TLS, "ws://" and "http://" don't; connecting to anything else fails. Trusted
  // authorities come from the file, or from the system if empty.
  WebSocket(std::string address, std::chrono::milliseconds connectionTimeout, WebSocketHandlers handlers,
            std::string certificates = {});
  // Closes with 1001; no handler is called after it. It waits for half a second at most until everything is sent.
  ~WebSocket();
  WebSocket(const WebSocket&) = delete;
  WebSocket& operator=(const WebSocket&) = delete;

  void Connect();
  // Sends a text message. `done` hears on the socket's thread whether it went out.
  void Send(std::string text, std::function<void(bool sent)> done = {});
  // Closes the connection once everything is sent.
  void Close(int status);

 private:
  class Connection;
  const std::shared_ptr<Connection> connection;  // shared with the thread
  std::thread thread;
};

}  // namespace lumora::backend
