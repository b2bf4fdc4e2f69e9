#pragma once
#include <curl/curl.h>

#include <vector>

namespace lumora::backend {

// The open sockets of one client, each known by its local port. It notices what the HTTP library does not: that takes a
// server's last words on an idle connection, such as the goodbye of TLS, for a sign of life. And a request that is
// given up goes no further: otherwise the system would still send it when the network comes back, behind the next
// attempt. Include this header in .cpp files only.
class HttpSockets {
 public:
  void Watch(CURL* handle);  // which must end before this does

  // A server that has answered says nothing more, unless it is leaving.
  void ExpectSilence(int port);
  // Whether the server has left. If so, nothing more goes out over this socket.
  bool ShutIfLeft(int port);

 private:
  struct Socket {
    curl_socket_t handle;
    int port = 0;  // 0 until it was needed
    bool isSilent = false;
  };
  Socket* Find(int port);

  std::vector<Socket> open;
};

}  // namespace lumora::backend
