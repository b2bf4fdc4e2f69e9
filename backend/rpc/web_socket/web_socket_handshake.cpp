/*
 * Makes and judges the two HTTP heads that turn a connection into a WebSocket, for either side.
 * The client sends its key in Request and has Check compare the answer with a digest of the same
 * key, so one ClientHandshake must serve both steps of a connection. The server needs a single
 * step: For judges the request and returns the finished answer together with the compression terms
 * that it announces.
 */
#include "backend/rpc/web_socket/web_socket_handshake.h"

#include <openssl/rand.h>
#include <openssl/sha.h>

#include <stdexcept>

#include "base/text.h"

namespace lumora::backend {
namespace {

constexpr size_t handshakeKeySize = 16;
constexpr const char* upgradeHeaders = "Upgrade: websocket\r\nConnection: Upgrade\r\n";

// Shows that the server has understood the request with this key (RFC 6455).
std::string ConsentTo(std::string_view key) {
  // The digest covers the key as the text that stood in the header, not the 16 bytes that it
  // encodes.
  const std::string text = std::string(key) + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
  std::string digest(SHA_DIGEST_LENGTH, '\0');
  SHA1(reinterpret_cast<const unsigned char*>(text.data()), text.size(),
       reinterpret_cast<unsigned char*>(digest.data()));
  return ToBase64(digest);
}

// The list may be spread over several headers of this name: "a,b" in one and "c" in the next give
// three entries in that order.
std::vector<std::string> ExtensionsIn(const HttpMessage& message) {
  std::vector<std::string> extensions;
  for (const auto& [name, value] : message.headers) {
    if (!EqualsIgnoreCase(name, "Sec-WebSocket-Extensions") || value.empty()) continue;
    for (std::string& extension : Split(value, ',')) extensions.push_back(std::move(extension));
  }
  return extensions;
}

}  // namespace

ClientHandshake::ClientHandshake() : key(handshakeKeySize, '\0') {
  RAND_bytes(reinterpret_cast<unsigned char*>(key.data()), handshakeKeySize);
  // From here on the key is the Base64 text of 24 characters that Request sends and ConsentTo
  // hashes.
  key = ToBase64(key);
}

std::string ClientHandshake::Request(const WebAddress& address) const {
  return "GET " + address.target + " HTTP/1.1\r\nHost: " + address.authority + "\r\n" + upgradeHeaders +
         "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: " + key +
         "\r\nSec-WebSocket-Extensions: " + std::string(compressionName) + "; client_max_window_bits\r\n\r\n";
}

std::optional<CompressionTerms> ClientHandshake::Check(const HttpMessage& answer) const {
  if (answer.status != 101) throw std::runtime_error("The server answered " + std::to_string(answer.status));
  if (!answer.wantsWebSocket || FindHeader(answer.headers, "Sec-WebSocket-Accept") != ConsentTo(key)) {
    throw std::runtime_error("The server speaks no WebSocket");
  }
  const std::vector<std::string> extensions = ExtensionsIn(answer);
  // A server may leave the offer unanswered; the messages then travel uncompressed.
  if (extensions.empty()) return {};
  const auto terms = CompressionTerms::Read(extensions[0], "client");
  // Request makes one offer, so a second entry cannot be an answer to it.
  if (!terms || extensions.size() > 1) throw std::runtime_error("The server chose an extension that was not offered");
  return terms;
}

std::optional<ServerHandshake> ServerHandshake::For(const HttpMessage& request) {
  const std::string_view key = FindHeader(request.headers, "Sec-WebSocket-Key");
  std::string bytes;
  // FromBase64 fills `bytes` before their number is compared, so these two conditions must keep
  // their order.
  if (request.method != "GET" || FindHeader(request.headers, "Sec-WebSocket-Version") != "13" ||
      !FromBase64(key, bytes) || bytes.size() != handshakeKeySize) {
    return {};
  }
  ServerHandshake handshake;
  std::string& answer = handshake.answer;
  answer = std::string("HTTP/1.1 101 Switching Protocols\r\n") + upgradeHeaders;
  answer += "Sec-WebSocket-Accept: " + ConsentTo(key) + "\r\n";
  // The first offer with acceptable terms wins. A refused one leaves `compression` empty, so when
  // none will do, the answer names no extension and the terms agree with it.
  for (const std::string& offer : ExtensionsIn(request)) {
    const auto& terms = handshake.compression = CompressionTerms::Read(offer, "server");
    if (!terms) continue;
    answer += "Sec-WebSocket-Extensions: " + std::string(compressionName);
    if (!terms->keepsContext) answer += "; server_no_context_takeover";
    if (offer.find("server_max_window_bits") != offer.npos) {
      answer += "; server_max_window_bits=" + std::to_string(terms->windowBits);
    }
    answer += "\r\n";
    break;
  }
  answer += "\r\n";
  return handshake;
}

}  // namespace lumora::backend
