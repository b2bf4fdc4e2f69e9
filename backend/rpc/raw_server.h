#pragma once
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <optional>
#include <string>
#include <thread>
#include <vector>

namespace lumora::backend {

// For tests: answers every request with the same bytes, however wrong they are, and hangs up. Without bytes it keeps
// the caller waiting until the server goes. It refuses connections until it listens.
class RawServer {
 public:
  RawServer() {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    bind(listener, reinterpret_cast<sockaddr*>(&address), sizeof(address));
    socklen_t size = sizeof(address);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    port = ntohs(address.sin_port);
  }
  explicit RawServer(std::optional<std::string> answer) : RawServer() {
    listen(listener, 16);
    thread = std::thread([this, answer] { Serve(answer); });
  }
  ~RawServer() {
    shutdown(listener, SHUT_RDWR);
    if (thread.joinable()) thread.join();
    for (const int connection : waiting) close(connection);
    close(listener);
  }

  std::string Address(const std::string& scheme = "http") const {
    return scheme + "://127.0.0.1:" + std::to_string(port) + "/";
  }

 private:
  void Serve(const std::optional<std::string>& answer) {
    while (true) {
      const int connection = accept(listener, nullptr, nullptr);
      if (connection < 0) return;
      if (!answer) {
        waiting.push_back(connection);
        continue;
      }
      ReadRequest(connection);
      send(connection, answer->data(), answer->size(), MSG_NOSIGNAL);
      close(connection);
    }
  }

  // To the end: closing before would take back the answer.
  static void ReadRequest(int connection) {
    std::string request;
    size_t body = request.npos;
    char part[4096];
    while (body == request.npos || request.size() < body) {
      const ssize_t size = recv(connection, part, sizeof(part), 0);
      if (size <= 0) return;
      request.append(part, size);
      const size_t head = request.find("\r\n\r\n"), length = request.find("Content-Length: ");
      if (head != request.npos) body = head + 4 + (length < head ? std::stoul(request.substr(length + 16)) : 0);
    }
  }

  const int listener = socket(AF_INET, SOCK_STREAM, 0);
  int port = 0;
  std::vector<int> waiting;
  std::thread thread;
};

}  // namespace lumora::backend
