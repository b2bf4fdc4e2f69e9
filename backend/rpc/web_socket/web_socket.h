#pragma once
#include <chrono>
#include <functional>
#include <memory>
#include <string>

namespace lumora::backend {

// What a WebSocket tells its owner, on its own thread.
struct WebSocketHandlers {
  std::function<void()> onOpen{};
  std::function<void(std::string data, bool binary)> onMessage{};
  std::function<void(std::string message)> onError{};
  // The end of every connection that was begun, also of one that never opened.
  std::function<void(int status, std::string reason)> onClose{};
};

// The client's side of a WebSocket connection; it can be opened again after each close. Messages are compressed when
// the server agrees, server certificates are checked. No call blocks.
class WebSocket {
 public:
  // The address begins with "ws://" or "wss://". Trusted authorities come from the file, or from the system if empty.
  WebSocket(std::string address, std::chrono::milliseconds connectionTimeout, WebSocketHandlers handlers,
            std::string certificates = {});
  // No handler is called after it. It waits for the socket's thread, which may be looking up a host's name.
  ~WebSocket();
  WebSocket(const WebSocket&) = delete;
  WebSocket& operator=(const WebSocket&) = delete;

  void Connect();
  // Sends a text message. `done` hears on the socket's thread whether it went out.
  void Send(std::string text, std::function<void(bool sent)> done = {});
  // Closes the connection once everything is sent.
  void Close(int status);

 private:
  class Loop;
  std::unique_ptr<Loop> loop;
};

}  // namespace lumora::backend
