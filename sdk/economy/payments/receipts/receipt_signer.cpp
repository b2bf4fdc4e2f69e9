#include "sdk/economy/payments/receipts/receipt_signer.h"

#include <openssl/ec.h>
#include <openssl/rsa.h>

#include <cmath>
#include <stdexcept>

#include "base/json.h"
#include "base/text.h"
#include "sdk/core/settings/settings.h"
#include "sdk/economy/payments/receipts/receipt_format.h"

namespace lumora::receipts {
namespace {

void Signed(bool worked) {
  if (!worked) throw std::runtime_error("The receipt cannot be signed");
}

template <class T>
std::string ToDer(int (*write)(const T*, unsigned char**), const Owned<T>& object) {
  std::string der(std::max(write(object.get(), nullptr), 0), '\0');
  auto* out = reinterpret_cast<unsigned char*>(der.data());
  Signed(!der.empty() && write(object.get(), &out) > 0);
  return der;
}

std::string Tagged(int tag, std::string_view content) {
  unsigned char head[8], *end = head;
  ASN1_put_object(&end, tag == V_ASN1_SET || tag == V_ASN1_SEQUENCE, static_cast<int>(content.size()), tag,
                  V_ASN1_UNIVERSAL);
  return std::string(head, end).append(content);
}

std::string SmallInteger(int number) {
  const char bytes[] = {static_cast<char>(number >> 8), static_cast<char>(number)};
  return Tagged(V_ASN1_INTEGER, std::string_view(bytes, 2).substr(number < 0x80));
}

std::string Entry(Attribute type, std::string_view der) {
  return Tagged(V_ASN1_SEQUENCE, SmallInteger(type) + SmallInteger(1) + Tagged(V_ASN1_OCTET_STRING, der));
}

Owned<X509> SelfSigned(EVP_PKEY* key, bool signsReceipts) {
  Owned<X509> owned(X509_new());
  X509* certificate = owned.get();
  X509_set_version(certificate, X509_VERSION_3);
  ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
  ASN1_TIME_set_string(X509_getm_notBefore(certificate), "200101000000Z");
  ASN1_TIME_set_string(X509_getm_notAfter(certificate), "99991231235959Z");
  X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate), "CN", MBSTRING_ASC, Bytes("Local store"), -1, -1, 0);
  X509_set_issuer_name(certificate, X509_get_subject_name(certificate));
  X509_set_pubkey(certificate, key);
  if (signsReceipts) {
    const Owned<ASN1_OBJECT> mark(OBJ_txt2obj(ReceiptSigningOid, 1));
    const Owned<ASN1_STRING> null(ASN1_OCTET_STRING_new());
    ASN1_STRING_set(null.get(), "\5\0", 2);
    const Owned<X509_EXTENSION> extension(X509_EXTENSION_create_by_OBJ(nullptr, mark.get(), 0, null.get()));
    X509_add_ext(certificate, extension.get(), -1);
  }
  Signed(X509_sign(certificate, key, EVP_sha256()) > 0);
  return owned;
}

}  // namespace
}  // namespace lumora::receipts

namespace lumora {

struct ReceiptSigner::Secrets {
  receipts::Owned<EVP_PKEY> key;
  receipts::Owned<X509> certificate;
};

ReceiptSigner::ReceiptSigner(Cipher cipher, bool isStore) : secrets(std::make_unique<Secrets>()) {
  secrets->key.reset(cipher == Cipher::Rsa ? EVP_RSA_gen(2048) : EVP_EC_gen("P-256"));
  receipts::Signed(secrets->key != nullptr);
  secrets->certificate = receipts::SelfSigned(secrets->key.get(), isStore);
}

ReceiptSigner::~ReceiptSigner() = default;

std::string ReceiptSigner::Key(StoreKind store) const {
  return store == StoreKind::GooglePlay ? receipts::ToDer(i2d_PUBKEY, secrets->key)
                                        : receipts::ToDer(i2d_X509, secrets->certificate);
}

std::string ReceiptSigner::Receipt(const Order& order) const {
  const auto envelope = [&](const char* store, std::string payload) {
    return Json::Object({{"Store", store}, {"TransactionID", order.TransactionId}, {"Payload", payload}}).Write();
  };
  if (order.Store == StoreKind::GooglePlay) return envelope("GooglePlay", GooglePlayPayload(order));
  if (order.Store == StoreKind::AppStore) return envelope("AppleAppStore", AppStorePayload(order));
  return envelope("AmazonApps",
                  Json::Object({{"receiptId", order.TransactionId}, {"userId", "local"}, {"isSandbox", true}}).Write());
}

std::string ReceiptSigner::GooglePlayPayload(const Order& order) const {
  using namespace receipts;
  const std::string text = Json::Object({{"orderId", order.TransactionId},
                                         {"packageName", order.AppBundleId},
                                         {"productId", order.ProductId},
                                         {"purchaseTime", std::llround(order.At.UnixSeconds() * 1000)},
                                         {"purchaseState", 0},
                                         {"purchaseToken", "token." + order.TransactionId}})
                               .Write();
  std::string signature(EVP_PKEY_get_size(secrets->key.get()), '\0');
  size_t size = signature.size();
  const Owned<EVP_MD_CTX> digest(EVP_MD_CTX_new());
  Signed(EVP_DigestSignInit(digest.get(), nullptr, EVP_sha1(), nullptr, secrets->key.get()) == 1 &&
         EVP_DigestSign(digest.get(), reinterpret_cast<unsigned char*>(signature.data()), &size, Bytes(text),
                        text.size()) == 1);
  return Json::Object({{"json", text}, {"signature", ToBase64(signature.substr(0, size))}}).Write();
}

std::string ReceiptSigner::AppStorePayload(const Order& order) const {
  using namespace receipts;
  const std::string id = Tagged(V_ASN1_UTF8STRING, order.TransactionId), never = Tagged(V_ASN1_IA5STRING, "");
  const std::string date = Tagged(V_ASN1_IA5STRING, order.At.ToUtc().Text(DatePattern));
  const std::string purchase =
      Entry(Quantity, SmallInteger(1)) + Entry(ProductId, Tagged(V_ASN1_UTF8STRING, order.ProductId)) +
      Entry(TransactionId, id) + Entry(PurchaseDate, date) + Entry(OriginalTransactionId, id) +
      Entry(OriginalPurchaseDate, date) + Entry(SubscriptionExpirationDate, never) + Entry(CancellationDate, never);
  const std::string content = Tagged(V_ASN1_SET, Entry(BundleId, Tagged(V_ASN1_UTF8STRING, order.AppBundleId)) +
                                                     Entry(InApp, Tagged(V_ASN1_SET, purchase)));
  const Owned<BIO> input(BIO_new_mem_buf(content.data(), static_cast<int>(content.size())));
  const Owned<PKCS7> container(
      PKCS7_sign(secrets->certificate.get(), secrets->key.get(), nullptr, input.get(), PKCS7_BINARY | PKCS7_NOATTR));
  Signed(container != nullptr);
  return ToBase64(ToDer(i2d_PKCS7, container));
}

}  // namespace lumora
