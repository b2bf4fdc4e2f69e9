/*
 * Plays either end of a TCP or WebSocket connection with blocking sockets. To connects, while
 * Listening and Accept take a connection in; Write and Read then move plain bytes. For WebSocket,
 * Upgrade is the client's opening request and Consent the server's reply, after which Frame builds
 * frames and ReadFrame takes them apart. Packed and Unpacked share Pump to run zlib. Noise and
 * FloodOfFrames make payloads for tests, one hard to compress and one that swells when unpacked.
 */
#pragma once
#include <netinet/in.h>
#include <openssl/sha.h>
#include <sys/socket.h>
#include <unistd.h>
#include <zlib.h>

#include <string>
#include <string_view>

#include "base/text.h"

// For tests: peers that share no code with ours and say exactly what the test tells them to.
namespace lumora::backend {

// One end of a connection on the loopback. It waits for the other for two minutes at most: 64 MB take long under a
// sanitizer.
class RawSocket {
 public:
  explicit RawSocket(int handle) : handle(handle) {
    // When the time is up, recv gives back what it has or fails, so a silent peer ends in a short
    // Read and not in a test that hangs.
    const timeval patience{120, 0};
    for (const int way : {SO_RCVTIMEO, SO_SNDTIMEO}) setsockopt(handle, SOL_SOCKET, way, &patience, sizeof(patience));
  }
  static RawSocket To(int port) {
    const sockaddr_in address = Loopback(port);
    const int handle = socket(AF_INET, SOCK_STREAM, 0);
    connect(handle, reinterpret_cast<const sockaddr*>(&address), sizeof(address));
    return RawSocket(handle);
  }
  // The rest of what is sent waits on the sender's side until this reads.
  static RawSocket Listening(int bytesAhead = 1 << 17) {
    const sockaddr_in address = Loopback(0);
    const int handle = socket(AF_INET, SOCK_STREAM, 0);
    // Set before listen, because accepted connections inherit the size.
    setsockopt(handle, SOL_SOCKET, SO_RCVBUF, &bytesAhead, sizeof(bytesAhead));
    bind(handle, reinterpret_cast<const sockaddr*>(&address), sizeof(address));
    listen(handle, 4);
    return RawSocket(handle);
  }
  // A copy would close the same handle twice. The functions above can still return a RawSocket, as
  // it is built in place.
  RawSocket(const RawSocket&) = delete;
  ~RawSocket() { close(handle); }

  RawSocket Accept() const { return RawSocket(accept(handle, nullptr, nullptr)); }
  int Port() const {
    sockaddr_in address{};
    socklen_t size = sizeof(address);
    getsockname(handle, reinterpret_cast<sockaddr*>(&address), &size);
    return ntohs(address.sin_port);
  }

  // Without the flag, sending to a peer that has hung up would raise a signal that ends the
  // process.
  void Write(std::string_view bytes) const { send(handle, bytes.data(), bytes.size(), MSG_NOSIGNAL); }
  void EndWriting() const { shutdown(handle, SHUT_WR); }
  // Fewer when the peer hangs up or keeps silent.
  std::string Read(size_t size) const {
    std::string bytes(size, '\0');
    // A failed recv returns -1, which becomes an empty string.
    if (size > 0) bytes.resize(std::max<ssize_t>(recv(handle, bytes.data(), size, MSG_WAITALL), 0));
    return bytes;
  }
  std::string ReadHead() const {
    std::string head;
    // Goes byte by byte so that frames right behind the head stay in the socket for ReadFrame.
    for (std::string next; !head.ends_with("\r\n\r\n") && !(next = Read(1)).empty();) head += next;
    return head;
  }

  // ---- WebSocket

  enum Kind { more = 0x00, last = 0x80, packed = 0x40, text = 0x01, closing = 0x08, ping = 0x09 };

  static std::string Upgrade(const std::string& extensions = {}) {
    return "GET /v2/ws HTTP/1.1\r\nHost: here\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
           "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n" +
           (extensions.empty() ? "" : "Sec-WebSocket-Extensions: " + extensions + "\r\n") + "\r\n";
  }
  // Reads a client's request, and agrees to it and to compression.
  void Consent() const {
    const std::string head = ReadHead();
    // The WebSocket standard wants the SHA-1 of the key and this fixed text, in Base64. The key
    // itself is 24 letters, the Base64 of 16 bytes.
    const std::string key = head.substr(head.find("-Key: ") + 6, 24) + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    unsigned char digest[SHA_DIGEST_LENGTH];
    SHA1(reinterpret_cast<const unsigned char*>(key.data()), key.size(), digest);
    Write("HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: " +
          ToBase64({reinterpret_cast<char*>(digest), sizeof(digest)}) +
          "\r\nSec-WebSocket-Extensions: permessage-deflate\r\n\r\n");
  }

  // A client's frames are masked; here with zeros.
  static std::string Frame(std::string_view payload, int kind = last | text, bool masked = true) {
    const size_t size = payload.size();
    // Up to 125 the size fits into the second byte. A size of 300 is written as 126 and the two
    // bytes 0x01 0x2C; from 65536 on it is 127 and eight bytes.
    const int sizeBytes = size < 126 ? 0 : size < 65536 ? 2 : 8;
    std::string frame{static_cast<char>(kind), static_cast<char>((masked ? 0x80 : 0) | (sizeBytes == 0   ? size
                                                                                        : sizeBytes == 2 ? 126
                                                                                                         : 127))};
    for (int i = sizeBytes - 1; i >= 0; --i) frame += static_cast<char>(size >> 8 * i);
    // A mask of zeros leaves the payload as it is, so nothing has to be XORed.
    return frame.append(masked ? 4 : 0, '\0').append(payload);
  }
  // The next frame, unpacked, or "close 1000", "pong ..." or "nothing". It must not refer to earlier ones.
  std::string ReadFrame() const {
    const std::string head = Read(2);
    if (head.size() < 2) return "nothing";
    size_t size = head[1] & 0x7f;
    if (size >= 126) size = Number(Read(size == 126 ? 2 : 8));
    const std::string mask = Read(head[1] & 0x80 ? 4 : 0);
    std::string payload = Read(size);
    for (size_t i = 0; !mask.empty() && i < payload.size(); ++i) payload[i] ^= mask[i % 4];
    // The payload of a close frame begins with its code: 0x03 0xE8 gives "close 1000", and an
    // empty payload gives "close 0".
    if ((head[0] & 0x0f) == closing) return "close " + std::to_string(Number(payload.substr(0, 2)));
    if ((head[0] & 0x0f) != text) return "pong " + payload;
    return head[0] & packed ? Unpacked(payload) : payload;
  }

  static std::string Packed(std::string plain) {
    z_stream stream{};
    // A negative window size means raw deflate without the zlib header, as permessage-deflate has
    // it.
    deflateInit2(&stream, 1, Z_DEFLATED, -15, 8, Z_DEFAULT_STRATEGY);
    std::string bytes = Pump(stream, deflate, plain);
    deflateEnd(&stream);
    // A sync flush ends with 00 00 FF FF. The extension leaves these four bytes out, and Unpacked
    // puts them back.
    return bytes.erase(bytes.size() - 4);
  }

 private:
  static sockaddr_in Loopback(int port) {
    return {.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}};
  }
  static size_t Number(const std::string& bytes) {
    size_t number = 0;
    // The highest byte comes first, as in the network.
    for (const unsigned char byte : bytes) number = number << 8 | byte;
    return number;
  }
  static std::string Unpacked(std::string bytes) {
    z_stream stream{};
    inflateInit2(&stream, -15);
    std::string plain = Pump(stream, inflate, bytes.append("\0\0\xff\xff", 4));
    inflateEnd(&stream);
    return plain;
  }
  static std::string Pump(z_stream& stream, int (*work)(z_stream*, int), std::string& input) {
    stream.next_in = reinterpret_cast<Bytef*>(input.data());
    stream.avail_in = input.size();
    std::string output;
    char part[65536];
    // A part that was filled to the brim may have more behind it; room left over means that all is
    // out.
    do {
      stream.next_out = reinterpret_cast<Bytef*>(part);
      stream.avail_out = sizeof(part);
      work(&stream, Z_SYNC_FLUSH);
      output.append(part, sizeof(part) - stream.avail_out);
    } while (stream.avail_out == 0);
    return output;
  }

  const int handle;
};

// A text that compression cannot make much shorter.
inline std::string Noise(size_t size) {
  std::string noise(size, '\0');
  uint32_t state = 1;
  // The top four bits pick one of 16 letters, "a" to "p"; the first is "d". The state starts at 1
  // each time, so a size always gives the same text.
  for (char& letter : noise) letter = 'a' + ((state = state * 1664525 + 1013904223) >> 28);
  return noise;
}

// Frames that unpack to more than anybody takes.
inline std::string FloodOfFrames(bool masked) {
  // With the four bytes put back, each piece ends on a whole byte, so the pieces join into one
  // deflate stream.
  const std::string megabyte = RawSocket::Packed(std::string(1 << 20, ' ')) + std::string("\0\0\xff\xff", 4);
  std::string frames = RawSocket::Frame(megabyte, RawSocket::packed | RawSocket::text, masked);
  // With the first frame this makes 65 MB of spaces in a single message.
  for (int i = 0; i < 64; ++i) frames += RawSocket::Frame(megabyte, RawSocket::more, masked);
  // This zero byte opens an empty stored block, which the four bytes that the receiver adds
  // complete.
  return frames + RawSocket::Frame(std::string(1, '\0'), RawSocket::last, masked);
}

}  // namespace lumora::backend
