/*
 * Settles how WebSocket messages are compressed and does it with raw deflate streams of zlib. Read
 * turns an offer or answer into the terms for our own packing. Pack takes a message whole, while
 * Unpack takes the peer's part by part until EndUnpacking adds the end that was not sent. Each
 * direction has one stream for the whole connection, and a message may refer to earlier ones, so
 * they must pass in the order in which they travel.
 */
#include "backend/rpc/web_socket/message_packer.h"

#define ZLIB_CONST
#include <zlib.h>

#include <charconv>

#include "base/text.h"

namespace lumora::backend {
namespace {

constexpr std::string_view packedEnd("\0\0\xff\xff", 4);  // of every message, and therefore not sent
// In bytes: a message of 127 goes as it is, one of 128 is packed.
constexpr size_t smallestPacked = 128;
constexpr int smallestWindow = 8, largestWindow = 15;

// The deleter also runs when the stream's init call failed; on a zeroed stream `end` finds no
// state and merely returns an error.
std::shared_ptr<z_stream> NewZipStream(int (*end)(z_stream*)) {
  return {new z_stream{}, [end](z_stream* stream) {
            end(stream);
            delete stream;
          }};
}

// Appends the next few kilobytes that the stream gives. There may be more if it has no room left afterwards.
int ZipOn(z_stream& stream, int (*work)(z_stream*, int), std::string& output) {
  char part[16 * 1024];
  stream.next_out = reinterpret_cast<Bytef*>(part);
  stream.avail_out = sizeof(part);
  // For deflate, this flush brings out all input so far and ends it on a byte border with the
  // bytes of packedEnd.
  const int result = work(&stream, Z_SYNC_FLUSH);
  output.append(part, sizeof(part) - stream.avail_out);
  return result;
}

void SetZipInput(z_stream& stream, std::string_view input) {
  stream.next_in = reinterpret_cast<const Bytef*>(input.data());
  stream.avail_in = input.size();
}

}  // namespace

// "permessage-deflate; server_max_window_bits=10" gives 10 bits to a "server"; a "client" skips
// that term and keeps 15.
std::optional<CompressionTerms> CompressionTerms::Read(std::string_view text, const std::string& side) {
  const std::vector<std::string> parts = Split(Replace(text, "\"", ""), ';');
  if (Trim(parts[0]) != compressionName) return {};
  CompressionTerms terms;
  for (size_t i = 1; i < parts.size(); ++i) {
    const std::vector<std::string> term = Split(parts[i], '=');
    const std::string_view name = Trim(term[0]), value = term.size() > 1 ? Trim(term[1]) : "";
    if (name == "client_no_context_takeover" || name == "server_no_context_takeover") {
      if (name.starts_with(side)) terms.keepsContext = false;
    } else if (name == "client_max_window_bits" || name == "server_max_window_bits") {
      if (!name.starts_with(side)) continue;
      int bits = 0;
      // What is no number leaves 0, which the range below refuses just as it does 7 or 16.
      std::from_chars(value.data(), value.data() + value.size(), bits);
      if (bits < smallestWindow || bits > largestWindow) return {};
      terms.windowBits = bits;
    } else {
      return {};
    }
  }
  return terms;
}

std::optional<std::string> MessagePacker::Pack(std::string_view message) {
  if (message.size() < smallestPacked) return {};
  if (!packing) {
    auto stream = NewZipStream(deflateEnd);  // the library refuses the smallest window
    // Negative bits mean deflate without zlib's header. The stream is kept only on success, so
    // after a failure this message goes unpacked and the next one tries again.
    if (deflateInit2(stream.get(), Z_BEST_SPEED, Z_DEFLATED, -terms.windowBits, 8, Z_DEFAULT_STRATEGY) != Z_OK)
      return {};
    packing = std::move(stream);
  }
  std::string packed;
  SetZipInput(*packing, message);
  do {
    ZipOn(*packing, deflate, packed);
  } while (packing->avail_out == 0);
  packed.resize(packed.size() - packedEnd.size());
  // The peer forgets its window after each message, so ours must start empty as well.
  if (!terms.keepsContext) deflateReset(packing.get());
  return packed;
}

MessagePacker::Result MessagePacker::Unpack(std::string_view part, std::string& message, size_t limit) {
  if (!unpacking) {
    unpacking = NewZipStream(inflateEnd);
    // The largest window also reads what was packed with a smaller one.
    if (inflateInit2(unpacking.get(), -largestWindow) != Z_OK) return Result::Broken;
  }
  SetZipInput(*unpacking, part);
  do {
    const int result = ZipOn(*unpacking, inflate, message);
    // Z_BUF_ERROR says that nothing could be done without more input or room, which is no damage.
    if (result != Z_OK && result != Z_BUF_ERROR && result != Z_STREAM_END) return Result::Broken;
    // Checked after every piece, so the message exceeds the limit by 16 KB at most, however far a
    // small part unfolds.
    if (message.size() > limit) return Result::TooLarge;
    if (result == Z_STREAM_END) inflateResetKeep(unpacking.get());  // a peer may mark a block as its last and go on
  } while (unpacking->avail_in > 0 || unpacking->avail_out == 0);
  return Result::Fine;
}

MessagePacker::Result MessagePacker::EndUnpacking(std::string& message, size_t limit) {
  return Unpack(packedEnd, message, limit);
}

}  // namespace lumora::backend
