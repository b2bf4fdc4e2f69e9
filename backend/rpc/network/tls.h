#pragma once
#include <memory>
#include <string>

struct ssl_ctx_st;
struct ssl_st;

namespace lumora::backend {

// One side's part in TLS, for all of its connections. Everything here throws when it cannot be had.
class Tls {
 public:
  static Tls OfServer(const std::string& certificateFile, const std::string& keyFile);
  // Trusts the authorities in the file, or those of the system if it is empty.
  static Tls OfClient(const std::string& authoritiesFile);

  // Sessions to hand to a SocketStream.
  ssl_st* Accept() const;
  ssl_st* Connect(const std::string& host) const;  // only to a server with a trusted certificate of this name

 private:
  Tls();

  std::shared_ptr<ssl_ctx_st> context;
};

}  // namespace lumora::backend
