#pragma once
#include <openssl/evp.h>
#include <openssl/pkcs7.h>
#include <openssl/x509.h>

#include <memory>
#include <string_view>

// What the reader and the writer of receipts share. For .cpp files only.
namespace lumora::receipts {

// An App Store receipt is a signed PKCS #7 container. It holds a DER set of attributes, each a sequence of type,
// version and an octet string with the value's DER. The value of InApp is such a set again.
enum Attribute {
  BundleId = 2,
  InApp = 17,
  Quantity = 1701,
  ProductId = 1702,
  TransactionId = 1703,
  PurchaseDate = 1704,
  OriginalTransactionId = 1705,
  OriginalPurchaseDate = 1706,
  SubscriptionExpirationDate = 1708,
  CancellationDate = 1712,
};
inline constexpr std::string_view DatePattern = "yyyy-MM-ddTHH:mm:ssZ";
// Of all certificates below the root, only those with this extension sign receipts.
inline constexpr const char* ReceiptSigningOid = "1.2.840.113635.100.6.11.1";

struct Free {
  void operator()(ASN1_OBJECT* object) const { ASN1_OBJECT_free(object); }
  void operator()(ASN1_STRING* text) const { ASN1_STRING_free(text); }
  void operator()(BIO* buffer) const { BIO_free(buffer); }
  void operator()(EVP_MD_CTX* context) const { EVP_MD_CTX_free(context); }
  void operator()(EVP_PKEY* key) const { EVP_PKEY_free(key); }
  void operator()(PKCS7* container) const { PKCS7_free(container); }
  void operator()(X509* certificate) const { X509_free(certificate); }
  void operator()(X509_EXTENSION* extension) const { X509_EXTENSION_free(extension); }
  void operator()(X509_STORE* store) const { X509_STORE_free(store); }
  void operator()(STACK_OF(X509) * list) const { sk_X509_free(list); }
};
template <class T>
using Owned = std::unique_ptr<T, Free>;

inline const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

}  // namespace lumora::receipts
