#pragma once
#include <sys/socket.h>

#include <string>
#include <vector>

namespace lumora::backend {

// The parts of an address such as "wss://host:8443/v2/ws?a=b".
struct WebAddress {
  bool isSecure = false;  // it asks for TLS
  std::string host;
  int port = 0;
  std::string authority;  // host and port as the address spells them
  std::string target;     // path and query; begins with "/"

  // Knows "http", "https", "ws" and "wss" in any case, and throws std::invalid_argument for everything else.
  static WebAddress Parse(const std::string& address);
};

// One of the numbers that a host's name stands for, with a port.
struct SocketAddress {
  sockaddr_storage place{};
  socklen_t size = 0;

  const sockaddr* Get() const { return reinterpret_cast<const sockaddr*>(&place); }
  int Port() const;

  // The best comes first. Waits for the name service; throws when that knows none.
  static std::vector<SocketAddress> LookUp(const std::string& host, int port);
};

}  // namespace lumora::backend
