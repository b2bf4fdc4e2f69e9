#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "backend/rpc/transport_address.h"

namespace lumora::backend {

// What a frame on the socket is about.
struct WebSocketMessageKind {
  static constexpr std::string_view RPC_REQUEST = "rpc:request";        // client to server: a call or new headers
  static constexpr std::string_view RPC_RESPONSE = "rpc:response";      // its answer
  static constexpr std::string_view RPC_FAILURE = "rpc:failure";        // or why there is none
  static constexpr std::string_view BUZZER_REQUEST = "buzzer:request";  // the same from server to client
  static constexpr std::string_view BUZZER_RESPONSE = "buzzer:response";
  static constexpr std::string_view BUZZER_FAILURE = "buzzer:failure";
  static constexpr std::string_view FAILURE = "?:failure";       // from the server, about no request
  static constexpr std::string_view STREAM_S2_C = "stream:s2c";  // never used
  static constexpr std::string_view STREAM_C2_S = "stream:c2s";  // never used
};

// Each message is one JSON object in one text frame. Reading throws for anything else.
struct WebSocketMessageBase {
  std::string Kind;
};
WebSocketMessageBase ReadMessageBase(std::string_view frame);

// The frame as it may stand in a log: without the credentials that a header update carries.
std::string ForLog(std::string_view frame);

// A call, or new headers when it names no service.
struct WebSocketPackageMessageJson : WebSocketMessageBase {
  std::string Service, Method;
  std::optional<std::string> Id;
  std::string Data;  // JSON; empty when there is none
  HeaderMap Headers;

  std::string Write() const;
  static WebSocketPackageMessageJson Read(std::string_view frame);
};

// The answer to a call.
struct WebSocketResponseMessageJson : WebSocketMessageBase {
  std::string Ref;   // the id of the call
  std::string Data;  // JSON, or the plain text of a failure; empty when there is none

  std::string Write() const;
  static WebSocketResponseMessageJson Read(std::string_view frame);
};

struct WebSocketFailureMessage : WebSocketMessageBase {
  std::string Cause, Data;

  std::string Write() const;
  // Servers put cause and data either beside the kind or into an object under "data".
  static WebSocketFailureMessage Read(std::string_view frame);
};

}  // namespace lumora::backend
