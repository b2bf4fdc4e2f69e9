/*
 * Keeps a list of a client's open sockets through two callbacks that curl calls when it opens and
 * closes one. HttpExchange marks a socket by its local port once an answer begins, and asks before
 * each sending whether the server has left. On a marked socket any incoming data counts as
 * leaving, on others only a half-close or an error.
 */
#include "backend/rpc/http/http_sockets.h"

#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>

namespace lumora::backend {

void HttpSockets::Watch(CURL* handle) {
  const curl_sockopt_callback opened = [](void* self, curl_socket_t socket, curlsocktype) {
    // With a linger time of zero, close drops unsent data and resets the connection.
    constexpr linger forgetsUnsent{.l_onoff = 1, .l_linger = 0};  // also when the program is killed
    setsockopt(socket, SOL_SOCKET, SO_LINGER, &forgetsUnsent, sizeof forgetsUnsent);
    static_cast<HttpSockets*>(self)->open.push_back({socket});
    return CURL_SOCKOPT_OK;
  };
  const curl_closesocket_callback closing = [](void* self, curl_socket_t socket) {
    std::erase_if(static_cast<HttpSockets*>(self)->open, [&](const Socket& other) { return other.handle == socket; });
    return close(socket);
  };
  curl_easy_setopt(handle, CURLOPT_SOCKOPTFUNCTION, opened);
  curl_easy_setopt(handle, CURLOPT_SOCKOPTDATA, this);
  curl_easy_setopt(handle, CURLOPT_CLOSESOCKETFUNCTION, closing);
  curl_easy_setopt(handle, CURLOPT_CLOSESOCKETDATA, this);
}

void HttpSockets::ExpectSilence(int port) {
  if (Socket* socket = Find(port)) socket->isSilent = true;
}

bool HttpSockets::ShutIfLeft(int port) {
  const Socket* socket = Find(port);
  if (!socket) return false;
  pollfd watched{socket->handle, static_cast<short>(socket->isSilent ? POLLRDHUP | POLLIN : POLLRDHUP), 0};
  // A timeout of 0 only looks and does not wait.
  if (poll(&watched, 1, 0) <= 0) return false;
  // The library's next write then fails, which makes it try again on another connection.
  shutdown(socket->handle, SHUT_WR);
  return true;
}

HttpSockets::Socket* HttpSockets::Find(int port) {
  for (Socket& socket : open) {
    sockaddr_in6 address{};  // the port has the same place in both kinds of address
    socklen_t size = sizeof address;
    // Asked once per socket, then remembered.
    if (socket.port == 0 && getsockname(socket.handle, reinterpret_cast<sockaddr*>(&address), &size) == 0)
      socket.port = ntohs(address.sin6_port);
  }
  // Connections to different servers can share a port; then nobody knows which one is meant.
  return std::ranges::count(open, port, &Socket::port) == 1 ? &*std::ranges::find(open, port, &Socket::port) : nullptr;
}

}  // namespace lumora::backend
