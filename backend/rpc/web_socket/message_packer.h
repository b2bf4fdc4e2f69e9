#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

struct z_stream_s;

namespace lumora::backend {

// The name of the WebSocket extension that compresses messages (RFC 7692); as it stands, it is the client's offer.
constexpr std::string_view compressionName = "permessage-deflate";

// What the peer asks of the way we compress. We ask nothing of its own.
struct CompressionTerms {
  int windowBits = 15;
  bool keepsContext = true;  // a message may refer to earlier ones

  // Reads one offer or answer; none when it is about something else or makes no sense. We are "client" or "server".
  static std::optional<CompressionTerms> Read(std::string_view text, const std::string& side);
};

// Compresses the messages of one connection and unpacks those of its peer.
class MessagePacker {
 public:
  enum class Result { Fine, TooLarge, Broken };

  explicit MessagePacker(CompressionTerms terms) : terms(terms) {}

  std::optional<std::string> Pack(std::string_view message);  // none: it goes as it is
  // Appends to the message, part by part, and stops as soon as that would grow beyond the limit.
  Result Unpack(std::string_view part, std::string& message, size_t limit);
  Result EndUnpacking(std::string& message, size_t limit);

 private:
  const CompressionTerms terms;
  std::shared_ptr<z_stream_s> packing, unpacking;  // made when first needed
};

}  // namespace lumora::backend
