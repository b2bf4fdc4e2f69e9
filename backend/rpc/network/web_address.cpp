/*
 * Takes web addresses apart with http_parser and turns host names into socket addresses with
 * getaddrinfo. The two halves are independent: the host and port that Parse finds are in the form
 * that LookUp accepts.
 */
#include "backend/rpc/network/web_address.h"

#include <http_parser.h>
#include <netdb.h>

#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "base/text.h"

namespace lumora::backend {

WebAddress WebAddress::Parse(const std::string& address) {
  http_parser_url parts{};
  // The parser keeps offsets and lengths in 16 bits, hence the limit. If a check fails, no part
  // counts as present, so the scheme stays empty and the address is refused below.
  const bool isRead = address.size() <= UINT16_MAX &&
                      std::ranges::none_of(address, [](unsigned char letter) { return letter <= ' '; }) &&
                      http_parser_parse_url(address.data(), address.size(), false, &parts) == 0;
  const auto has = [&](int part) { return isRead && (parts.field_set & 1 << part); };
  const auto text = [&](int part) {
    return has(part) ? address.substr(parts.field_data[part].off, parts.field_data[part].len) : "";
  };
  const std::string scheme = ToLower(text(UF_SCHEMA));
  WebAddress read;
  read.isSecure = scheme == "https" || scheme == "wss";
  if (!read.isSecure && scheme != "http" && scheme != "ws") throw std::invalid_argument("No address: " + address);
  read.host = text(UF_HOST);
  read.port = has(UF_PORT) ? parts.port : read.isSecure ? 443 : 80;
  // The parser drops the brackets of an IPv6 host: "[::1]:8443" gives the host "::1", and the
  // authority needs them back.
  read.authority = read.host.find(':') == std::string::npos ? read.host : '[' + read.host + ']';
  if (has(UF_PORT)) read.authority += ':' + text(UF_PORT);
  read.target = has(UF_PATH) ? text(UF_PATH) : "/";
  if (has(UF_QUERY)) read.target += '?' + text(UF_QUERY);
  return read;
}

int SocketAddress::Port() const {
  return ntohs(place.ss_family == AF_INET ? reinterpret_cast<const sockaddr_in*>(&place)->sin_port
                                          : reinterpret_cast<const sockaddr_in6*>(&place)->sin6_port);
}

std::vector<SocketAddress> SocketAddress::LookUp(const std::string& host, int port) {
  addrinfo wanted{}, *found = nullptr;
  // Otherwise each address could come back once for every type of socket.
  wanted.ai_socktype = SOCK_STREAM;
  if (const int error = getaddrinfo(host.c_str(), std::to_string(port).c_str(), &wanted, &found)) {
    throw std::runtime_error("The host " + host + " is not found: " + gai_strerror(error));
  }
  std::vector<SocketAddress> addresses;
  for (const addrinfo* next = found; next; next = next->ai_next) {
    SocketAddress& address = addresses.emplace_back();
    address.size = next->ai_addrlen;
    std::memcpy(&address.place, next->ai_addr, address.size);
  }
  freeaddrinfo(found);
  return addresses;
}

}  // namespace lumora::backend
