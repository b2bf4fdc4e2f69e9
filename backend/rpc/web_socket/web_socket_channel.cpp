/*
 * Speaks the WebSocket protocol over a SocketStream, with wslay reading and making the frames.
 * Read lets the library fetch bytes and call back: OnFrame notes the kind of a frame, OnPart
 * passes its content to Append, and OnMessage has Deliver hand over the finished message. Send and
 * Close queue frames, which Flush writes out. All of them heed `status`: once it is set, no more
 * input is taken, no message is delivered and no text accepted.
 */
#include "backend/rpc/web_socket/web_socket_channel.h"

#include <openssl/rand.h>
#include <simdjson.h>
#include <wslay/wslay.h>

#include <utility>

#include "backend/rpc/network/http_reader.h"
#include "base/text.h"

namespace lumora::backend {
namespace {

// A peer must hang up on a text that is no UTF-8, and every other call on the connection would fail with it.
std::string WithWholeLetters(std::string_view text) {
  std::string whole;
  for (size_t position = 0; position < text.size();) AppendLetter(whole, NextLetter(text, position));
  return whole;
}

}  // namespace

// The library takes plain functions and gives the channel back as their last argument.
struct WebSocketChannel::Library {
  static WebSocketChannel& Of(void* channel) { return *static_cast<WebSocketChannel*>(channel); }

  static ssize_t Receive(wslay_event_context* frames, uint8_t* bytes, size_t room, int, void* channel) {
    SocketStream& stream = Of(channel).stream;
    const size_t size = Of(channel).status ? 0 : stream.Input().copy(reinterpret_cast<char*>(bytes), room);
    stream.Take(size);
    if (size > 0) return size;
    // Tells the library that there is nothing more for now; without it, -1 would count as a
    // failure.
    wslay_event_set_error(frames, WSLAY_ERR_WOULDBLOCK);
    return -1;
  }
  static ssize_t Send(wslay_event_context*, const uint8_t* bytes, size_t size, int, void* channel) {
    Of(channel).stream.Write({reinterpret_cast<const char*>(bytes), size});
    return size;
  }
  static int MakeMask(wslay_event_context*, uint8_t* bytes, size_t size, void*) {
    return RAND_bytes(bytes, size) == 1 ? 0 : -1;
  }

  static void OnFrame(wslay_event_context*, const wslay_event_on_frame_recv_start_arg* frame, void* channel) {
    Of(channel).frameKind = frame->opcode;
    // Later parts of a message come as continuation frames without the mark, and control frames
    // may come in between, so the mark of the first frame has to last.
    if (frame->opcode == WSLAY_TEXT_FRAME || frame->opcode == WSLAY_BINARY_FRAME) {
      Of(channel).isPacked = frame->rsv & WSLAY_RSV1_BIT;
    }
  }
  static void OnPart(wslay_event_context*, const wslay_event_on_frame_recv_chunk_arg* part, void* channel) {
    Of(channel).Append({reinterpret_cast<const char*>(part->data), part->data_length});
  }
  static void OnMessage(wslay_event_context*, const wslay_event_on_msg_recv_arg* message, void* channel) {
    WebSocketChannel& self = Of(channel);
    // One of the parts may have closed the channel, as when the message grew too large.
    if (self.status) return;
    if (message->opcode == WSLAY_PING) self.handlers.onPing();
    if (!wslay_is_ctrl_frame(message->opcode)) self.Deliver(message->opcode == WSLAY_BINARY_FRAME);
  }
};

WebSocketChannel::WebSocketChannel(SocketStream& stream, Side side, std::optional<CompressionTerms> compression,
                                   Handlers handlers)
    : stream(stream), handlers(std::move(handlers)) {
  const wslay_event_callbacks calls{.recv_callback = Library::Receive,
                                    .send_callback = Library::Send,
                                    .genmask_callback = Library::MakeMask,
                                    .on_frame_recv_start_callback = Library::OnFrame,
                                    .on_frame_recv_chunk_callback = Library::OnPart,
                                    .on_msg_recv_callback = Library::OnMessage};
  const auto start = side == Side::Client ? wslay_event_context_client_init : wslay_event_context_server_init;
  if (start(&frames, &calls, this) != 0) throw std::bad_alloc();
  wslay_event_config_set_no_buffering(frames, true);  // parts are unpacked and counted as they come
  // Counts the bytes as they arrive, so packed ones too; Append applies the same limit to what
  // they unpack to.
  wslay_event_config_set_max_recv_msg_length(frames, maxMessageSize);
  if (compression) {
    packer.emplace(*compression);
    // The library would otherwise take the mark of a packed message for a breach of the protocol.
    wslay_event_config_set_allowed_rsv_bits(frames, WSLAY_RSV1_BIT);
  }
  stream.SetPatient(true);
}

WebSocketChannel::~WebSocketChannel() { wslay_event_context_free(frames); }

void WebSocketChannel::Read() {
  if (wslay_event_recv(frames) != 0) Close(CloseStatus::internalError);
  // Also sends what the library queued while reading, such as the answers to pings.
  Flush();
}

bool WebSocketChannel::Send(std::string_view text) {
  // Checked before packing: a packed message changes the context for later ones, so one that is
  // not sent would leave the peer behind.
  if (status) return false;
  if (!simdjson::validate_utf8(text.data(), text.size())) return Send(WithWholeLetters(text));
  const std::optional<std::string> packed = packer ? packer->Pack(text) : std::nullopt;
  if (packed) text = *packed;
  const wslay_event_msg message{WSLAY_TEXT_FRAME, reinterpret_cast<const uint8_t*>(text.data()), text.size()};
  // The mark tells the peer to unpack; short messages go without it even when compression was
  // agreed.
  const bool isQueued = wslay_event_queue_msg_ex(frames, &message, packed ? WSLAY_RSV1_BIT : WSLAY_RSV_NONE) == 0;
  Flush();
  return isQueued;
}

void WebSocketChannel::Close(int with) {
  // The first reason stands; later calls change nothing.
  if (status) return;
  // Set before Flush, which would otherwise take the close frame sent there for an answer to the
  // peer's.
  status = with;
  incoming = {};
  wslay_event_queue_close(frames, with, nullptr, 0);
  Flush();
}

void WebSocketChannel::Append(std::string_view part) {
  if (status) return;
  // The library keeps no content here, so the peer's status and reason are gathered by hand.
  if (frameKind == WSLAY_CONNECTION_CLOSE) closingFrame += part;
  // Control frames may come between the parts of a message and must not get into it.
  if (wslay_is_ctrl_frame(frameKind)) return;
  if (isPacked) return Check(packer->Unpack(part, incoming, maxMessageSize));
  if (incoming.size() + part.size() > maxMessageSize) return Close(CloseStatus::tooLarge);
  incoming += part;
}

void WebSocketChannel::Deliver(bool binary) {
  if (isPacked) {  // the library has checked the texts that are not
    Check(packer->EndUnpacking(incoming, maxMessageSize));
    // Checked on the whole message, since a letter may be split between two parts.
    if (!status && !binary && !simdjson::validate_utf8(incoming)) Close(CloseStatus::brokenText);
  }
  // Leaves `incoming` empty for the next message.
  if (!status) handlers.onMessage(std::exchange(incoming, {}), binary);
}

void WebSocketChannel::Check(MessagePacker::Result result) {
  if (result == MessagePacker::Result::TooLarge) Close(CloseStatus::tooLarge);
  if (result == MessagePacker::Result::Broken) Close(CloseStatus::brokenText);
}

// The stream takes everything at once, so frames go out in the order in which they were queued.
void WebSocketChannel::Flush() {
  if (wslay_event_send(frames) != 0 && !status) status = CloseStatus::brokenOff;
  if (!status && wslay_event_get_close_sent(frames)) {  // the peer began, or broke the protocol
    status = wslay_event_get_status_code_sent(frames);
    // A close frame may come without a status; then the one that the library sent stands.
    if (closingFrame.size() >= 2) {
      // High byte first: 0x03 0xE8 gives 3 * 256 + 232 = 1000. Without the casts, a signed char
      // would turn 0xE8 negative and spoil the result.
      status = static_cast<uint8_t>(closingFrame[0]) << 8 | static_cast<uint8_t>(closingFrame[1]);
      reason = WithWholeLetters(closingFrame.substr(2));
    }
  }
  if (status) stream.Finish();
}

}  // namespace lumora::backend
