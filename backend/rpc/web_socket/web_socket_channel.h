#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "backend/rpc/network/socket_stream.h"
#include "backend/rpc/web_socket/close_status.h"
#include "backend/rpc/web_socket/message_packer.h"

struct wslay_event_context;

namespace lumora::backend {

// The messages on an open WebSocket connection, for either side. It answers pings and the peer's close, and closes by
// itself when the peer breaks the protocol or a message grows beyond maxMessageSize. Once it closes, whoever began,
// nothing more is delivered or sent, and the stream comes to its end.
class WebSocketChannel {
 public:
  enum class Side { Client, Server };
  // They may send and close, but must neither throw nor destroy the channel.
  struct Handlers {
    std::function<void(std::string message, bool binary)> onMessage;
    std::function<void()> onPing;
  };

  WebSocketChannel(SocketStream& stream, Side side, std::optional<CompressionTerms> compression, Handlers handlers);
  ~WebSocketChannel();
  WebSocketChannel(const WebSocketChannel&) = delete;
  WebSocketChannel& operator=(const WebSocketChannel&) = delete;

  void Read();                       // all the input of the stream
  bool Send(std::string_view text);  // false when it closes
  void Close(int with);              // what was sent before still goes out

  size_t Unfinished() const { return incoming.size(); }  // bytes of the message that is coming in

  // Of the first close.
  int Status() const { return status.value_or(CloseStatus::brokenOff); }
  const std::string& Reason() const { return reason; }

 private:
  struct Library;  // the calls that come from it
  void Append(std::string_view part);
  void Deliver(bool binary);
  void Check(MessagePacker::Result result);
  void Flush();

  SocketStream& stream;
  const Handlers handlers;
  wslay_event_context* frames = nullptr;
  std::optional<MessagePacker> packer;

  int frameKind = 0;      // of the frame that is coming in
  bool isPacked = false;  // the message that it belongs to
  std::string incoming, closingFrame;
  std::optional<int> status;
  std::string reason;
};

}  // namespace lumora::backend
