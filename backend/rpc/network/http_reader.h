#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "backend/rpc/http/http_client.h"

namespace lumora::backend {

// Servers take no larger body, and WebSockets no larger message, counted when unpacked. All that a server has of
// unfinished ones is no larger, either.
constexpr size_t maxMessageSize = 64 << 20;

// A request or an answer as it came.
struct HttpMessage {
  std::string method, path, query;  // of a request. The path is decoded, and holds no "//", "." or ".."
  int status = 0;                   // of an answer
  HttpHeaders headers;
  std::string body;
  bool keepsConnection = false;
  bool wantsWebSocket = false;
};

// Finds the messages in the bytes of a connection, one after the other. Of an answer it reads the head only.
class HttpReader {
 public:
  enum class Kind { Requests, Answers };
  enum class Result {
    Incomplete,
    Waiting,  // incomplete, and the peer wants "100 Continue" before it sends the body
    Complete,
    Refused  // nothing behind it can be trusted
  };

  explicit HttpReader(Kind kind);
  ~HttpReader();

  // Removes what it reads from the front of the bytes, which must not be empty. It stops at a message's end.
  Result Read(std::string_view& bytes);
  HttpMessage Take();         // the complete message; the next one begins
  int Refusal() const;        // the status that tells why
  size_t Unfinished() const;  // bytes of the body so far

 private:
  struct Parser;
  std::unique_ptr<Parser> parser;
};

}  // namespace lumora::backend
