#pragma once
#include <optional>
#include <string>

#include "backend/rpc/network/http_reader.h"
#include "backend/rpc/network/web_address.h"
#include "backend/rpc/web_socket/message_packer.h"

// The request and the answer with which an HTTP connection becomes a WebSocket.
namespace lumora::backend {

class ClientHandshake {
 public:
  ClientHandshake();

  std::string Request(const WebAddress& address) const;
  // The terms, if the server compresses. Throws for any answer but consent: a redirection is not followed.
  std::optional<CompressionTerms> Check(const HttpMessage& answer) const;

 private:
  std::string key;
};

struct ServerHandshake {
  std::string answer;
  std::optional<CompressionTerms> compression;

  static std::optional<ServerHandshake> For(const HttpMessage& request);  // none: it is no proper request
};

}  // namespace lumora::backend
