#pragma once
#include <gtest/gtest.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <unistd.h>

#include <filesystem>
#include <memory>
#include <string>

namespace lumora::backend {

// For tests: a certificate that nobody but its owner has signed, in two files that go with it.
class Certificate {
 public:
  explicit Certificate(const char* subject) {
    std::filesystem::create_directories(folder);
    const std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> secret(EVP_EC_gen("P-256"), EVP_PKEY_free);
    const std::unique_ptr<X509, void (*)(X509*)> signedOne(X509_new(), X509_free);
    X509* x509 = signedOne.get();
    X509_set_version(x509, X509_VERSION_3);
    ASN1_INTEGER_set(X509_get_serialNumber(x509), 1);
    // Valid from an hour ago to an hour ahead, counted in seconds.
    X509_gmtime_adj(X509_getm_notBefore(x509), -3600);
    X509_gmtime_adj(X509_getm_notAfter(x509), 3600);
    X509_set_pubkey(x509, secret.get());
    X509_NAME_add_entry_by_txt(X509_get_subject_name(x509), "CN", MBSTRING_ASC,
                               reinterpret_cast<const unsigned char*>("test"), -1, -1, 0);
    // Copies the subject's name, so it has to follow the entry above.
    X509_set_issuer_name(x509, X509_get_subject_name(x509));
    X509_EXTENSION* names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, subject);
    X509_add_ext(x509, names, -1);
    X509_EXTENSION_free(names);
    // The signature covers all fields set before, so it comes last.
    X509_sign(x509, secret.get(), EVP_sha256());

    FILE* out = std::fopen(File().c_str(), "w");
    PEM_write_X509(out, x509);
    std::fclose(out);
    out = std::fopen(Key().c_str(), "w");
    PEM_write_PrivateKey(out, secret.get(), nullptr, nullptr, 0, nullptr, nullptr);
    std::fclose(out);
  }
  ~Certificate() { std::filesystem::remove_all(folder); }

  std::string File() const { return folder / "certificate.pem"; }
  std::string Key() const { return folder / "key.pem"; }

 private:
  // Named after the process alone: two objects alive at once would share it, and the first to go
  // would remove the other's files.
  const std::filesystem::path folder =
      std::filesystem::path(testing::TempDir()) / ("lumora_tls_" + std::to_string(getpid()));
};

}  // namespace lumora::backend
