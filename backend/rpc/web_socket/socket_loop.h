#pragma once
#include <libwebsockets.h>
#include <openssl/ssl.h>

#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

namespace lumora::backend {

// Takes actions from any thread to the thread of a socket loop; on that thread they run at once. When the loop has
// ended, they are dropped.
class SocketMailbox {
 public:
  void Post(std::function<void()> action);

 private:
  friend class SocketLoop;
  void Open(lws_context* context);
  void Enter();  // called by the loop's thread
  void Close();
  void RunActions();

  std::mutex mutex;
  lws_context* context = nullptr;
  std::thread::id thread;
  std::vector<std::function<void()>> actions;
};

// A thread that serves sockets. The classes that derive from it hear every event of the socket library there, in one
// place. Include this header in .cpp files only.
class SocketLoop {
 public:
  SocketLoop(const SocketLoop&) = delete;
  SocketLoop& operator=(const SocketLoop&) = delete;

 protected:
  SocketLoop() = default;
  virtual ~SocketLoop() = default;

  // Throws when the loop cannot start, as with a port that is taken.
  void Start(lws_context_creation_info info);
  // Closes all sockets and waits for the thread. Deriving classes call it at the start of their destructor.
  void Stop();

  // Answering other than 0 closes the socket.
  virtual int OnEvent(lws* socket, lws_callback_reasons event, char* data, size_t length) = 0;

  const std::shared_ptr<SocketMailbox> mailbox = std::make_shared<SocketMailbox>();
  lws_context* context = nullptr;
  // For connections to servers, if the loop speaks TLS. The library's own gets lost when there are several loops.
  std::unique_ptr<SSL_CTX, void (*)(SSL_CTX*)> clientTls{nullptr, SSL_CTX_free};

 private:
  static int Call(lws* socket, lws_callback_reasons event, void* user, void* data, size_t length);

  bool stopping = false;
  std::thread thread;
};

// A text with the free space in front that the socket library writes its frame into.
class SocketBuffer {
 public:
  explicit SocketBuffer(std::string_view text) : bytes(LWS_PRE, '\0') { bytes += text; }
  SocketBuffer& operator+=(std::string_view text) {
    bytes += text;
    return *this;
  }
  bool Write(lws* socket, lws_write_protocol kind) {
    auto* start = reinterpret_cast<unsigned char*>(bytes.data()) + LWS_PRE;
    return lws_write(socket, start, bytes.size() - LWS_PRE, kind) >= 0;
  }

 private:
  std::string bytes;
};

}  // namespace lumora::backend
