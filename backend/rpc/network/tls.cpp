/*
 * Prepares OpenSSL contexts for servers and clients and makes a session from them for each
 * connection. OfServer and OfClient start from the shared constructor and add a certificate with
 * its key, or the authorities to trust. Accept and Connect then give out sessions that the caller
 * owns. RequireOfTls turns a failed step into an exception.
 */
#include "backend/rpc/network/tls.h"

#include <openssl/err.h>
#include <openssl/ssl.h>

#include <stdexcept>

namespace lumora::backend {
namespace {

void RequireOfTls(bool done, const std::string& problem) {
  if (done) return;
  ERR_clear_error();  // or the next connection on this thread is blamed
  throw std::runtime_error(problem);
}

}  // namespace

Tls::Tls() : context(SSL_CTX_new(TLS_method()), SSL_CTX_free) {
  RequireOfTls(context != nullptr, "TLS does not start");
  SSL_CTX_set_min_proto_version(context.get(), TLS1_2_VERSION);
}

Tls Tls::OfServer(const std::string& certificateFile, const std::string& keyFile) {
  Tls tls;
  RequireOfTls(SSL_CTX_use_certificate_chain_file(tls.context.get(), certificateFile.c_str()) == 1,
               "A server with TLS needs a certificate, and \"" + certificateFile + "\" is none");
  // The certificate has to be loaded by now, because the key is checked against it.
  RequireOfTls(SSL_CTX_use_PrivateKey_file(tls.context.get(), keyFile.c_str(), SSL_FILETYPE_PEM) == 1 &&
                   SSL_CTX_check_private_key(tls.context.get()) == 1,
               '"' + keyFile + "\" is not the key of the certificate");
  return tls;
}

Tls Tls::OfClient(const std::string& authoritiesFile) {
  Tls tls;
  // By default a client would carry on with a certificate that does not verify.
  SSL_CTX_set_verify(tls.context.get(), SSL_VERIFY_PEER, nullptr);
  RequireOfTls(authoritiesFile.empty() ? SSL_CTX_set_default_verify_paths(tls.context.get())
                                       : SSL_CTX_load_verify_file(tls.context.get(), authoritiesFile.c_str()),
               "The trusted authorities cannot be read");
  return tls;
}

ssl_st* Tls::Accept() const {
  SSL* session = SSL_new(context.get());
  RequireOfTls(session != nullptr, "TLS does not start");
  SSL_set_accept_state(session);
  return session;
}

ssl_st* Tls::Connect(const std::string& host) const {
  // Frees the session if a step below throws; release hands it to the caller at the end.
  std::unique_ptr<SSL, void (*)(SSL*)> session(SSL_new(context.get()), SSL_free);
  RequireOfTls(session != nullptr, "TLS does not start");
  SSL_set_connect_state(session.get());
  const bool isNumber = X509_VERIFY_PARAM_set1_ip_asc(SSL_get0_param(session.get()), host.c_str());
  RequireOfTls(
      isNumber || (SSL_set1_host(session.get(), host.c_str()) && SSL_set_tlsext_host_name(session.get(), host.c_str())),
      "No name of a host: " + host);
  return session.release();
}

}  // namespace lumora::backend
