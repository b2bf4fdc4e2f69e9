#include "sdk/economy/payments/receipts/receipt_validator.h"

#include <openssl/err.h>
#include <openssl/x509v3.h>

#include "base/json.h"
#include "base/text.h"
#include "sdk/core/settings/settings.h"
#include "sdk/economy/payments/receipts/receipt_format.h"

namespace lumora::receipts {
namespace {

void Demand(bool holds, const char* otherwise) {
  if (holds) return;
  ERR_clear_error();  // or the next user of OpenSSL on this thread would find it
  throw ReceiptSecurityException(otherwise);
}

template <class T>
Owned<T> FromDer(T* (*parse)(T**, const unsigned char**, long), std::string_view der) {
  const unsigned char* bytes = Bytes(der);
  Owned<T> parsed(der.empty() ? nullptr : parse(nullptr, &bytes, static_cast<long>(der.size())));
  ERR_clear_error();
  return parsed;
}

std::string Decoded(const Json& base64) {
  std::string bytes;
  Demand(FromBase64(base64.Text(), bytes), "The receipt is not Base64");
  return bytes;
}

std::string PayloadOf(std::string_view receipt, std::string_view storeName) {
  const Json envelope = Json::Parse(receipt);
  Demand(envelope.At("Store").Text() == storeName, "The receipt is of another store");
  return envelope.At("Payload").Text();
}

PurchaseReceipt ReadGooglePlay(std::string_view receipt, std::string_view keyDer, std::string_view appBundleId) {
  const Owned<EVP_PKEY> key = FromDer(d2i_PUBKEY, keyDer);
  if (!key) throw MissingStoreKeyException();
  const Json payload = Json::Parse(PayloadOf(receipt, "GooglePlay"));
  const std::string &text = payload.At("json").Text(), signature = Decoded(payload.At("signature"));
  const Owned<EVP_MD_CTX> digest(EVP_MD_CTX_new());
  Demand(EVP_DigestVerifyInit(digest.get(), nullptr, EVP_sha1(), nullptr, key.get()) == 1 &&
             EVP_DigestVerify(digest.get(), Bytes(signature), signature.size(), Bytes(text), text.size()) == 1,
         "The signature is wrong");

  const Json order = Json::Parse(text);
  Demand(order.At("packageName").Text() == appBundleId, "The receipt is of another app");
  const int state = order.At("purchaseState").Int();
  const Json* orderId = order.Find("orderId");  // what was had for a promotion code has none
  return {.Store = StoreKind::GooglePlay,
          .TransactionID = orderId ? orderId->Text() : "",
          .ProductID = order.At("productId").Text(),
          .PurchaseDate = DateTime::FromUnixMilliseconds(order.At("purchaseTime").Int64()),
          .PackageName = order.At("packageName").Text(),
          .PurchaseToken = order.At("purchaseToken").Text(),
          .PurchaseState = state == 0   ? "Purchased"
                           : state == 1 ? "Cancelled"
                           : state == 2 ? "Refunded"
                                        : std::to_string(state)};
}

// Takes the first value off a run of DER, and answers its content.
std::string_view TakeValue(std::string_view& der) {
  const unsigned char* content = Bytes(der);
  long length = 0;
  int tag = 0, tagClass = 0;
  constexpr int ErrorOrNoLength = 0x81;
  Demand(!der.empty() && !(ASN1_get_object(&content, &length, &tag, &tagClass, der.size()) & ErrorOrNoLength),
         "The receipt's content is damaged");
  const std::string_view value = der.substr(content - Bytes(der), length);
  der.remove_prefix(content - Bytes(der) + length);
  return value;
}

int NumberOf(std::string_view bigEndian) {
  uint32_t number = 0;
  for (const unsigned char byte : bigEndian) number = number << 8 | byte;
  return static_cast<int>(number);
}

std::vector<std::pair<int, std::string_view>> AttributesOf(std::string_view der) {
  std::vector<std::pair<int, std::string_view>> attributes;
  for (std::string_view set = TakeValue(der); !set.empty();) {
    std::string_view attribute = TakeValue(set);
    const int type = NumberOf(TakeValue(attribute));
    TakeValue(attribute);  // the version
    attributes.emplace_back(type, TakeValue(attribute));
  }
  return attributes;
}

PurchaseReceipt ReadInApp(std::string_view der) {
  PurchaseReceipt read{.Store = StoreKind::AppStore};
  const auto date = [](std::string_view value) {
    return DateTime::Parse(TakeValue(value), DatePattern).value_or(DateTime(0, DateTime::Kind::Utc));
  };
  for (auto [type, value] : AttributesOf(der)) {
    if (type == Quantity) read.Quantity = NumberOf(TakeValue(value));
    if (type == ProductId) read.ProductID = TakeValue(value);
    if (type == TransactionId) read.TransactionID = TakeValue(value);
    if (type == OriginalTransactionId) read.OriginalTransactionIdentifier = TakeValue(value);
    if (type == PurchaseDate) read.PurchaseDate = date(value);
    if (type == OriginalPurchaseDate) read.OriginalPurchaseDate = date(value);
    if (type == SubscriptionExpirationDate) read.SubscriptionExpirationDate = date(value);
    if (type == CancellationDate) read.CancellationDate = date(value);
  }
  return read;
}

std::string SignedContent(PKCS7& container, X509& root) {
  const Owned<X509_STORE> trusted(X509_STORE_new());
  X509_STORE_add_cert(trusted.get(), &root);
  X509_STORE_set_flags(trusted.get(),
                       X509_V_FLAG_NO_CHECK_TIME);  // receipts outlive certificates, and clocks are wrong
  X509_STORE_set_purpose(trusted.get(), X509_PURPOSE_ANY);
  const Owned<BIO> content(BIO_new(BIO_s_mem()));
  Demand(PKCS7_verify(&container, nullptr, trusted.get(), nullptr, content.get(), 0) == 1, "The signature is wrong");

  const Owned<STACK_OF(X509)> signers(PKCS7_get0_signers(&container, nullptr, 0));
  const Owned<ASN1_OBJECT> mark(OBJ_txt2obj(ReceiptSigningOid, 1));
  Demand(signers && X509_get_ext_by_OBJ(sk_X509_value(signers.get(), 0), mark.get(), -1) >= 0,
         "The signer is not the store");
  char* bytes = nullptr;
  const long size = BIO_get_mem_data(content.get(), &bytes);
  return size > 0 ? std::string(bytes, size) : "";
}

std::vector<PurchaseReceipt> ReadAppStore(std::string_view receipt, std::string_view rootDer,
                                          std::string_view appBundleId) {
  const Owned<X509> root = FromDer(d2i_X509, rootDer);
  if (!root) throw MissingStoreKeyException();
  const Owned<PKCS7> container = FromDer(d2i_PKCS7, Decoded(PayloadOf(receipt, "AppleAppStore")));
  Demand(container != nullptr, "The receipt is no signed container");
  const std::string content = SignedContent(*container, *root);

  std::vector<PurchaseReceipt> purchases;
  bool isOurs = false;
  for (auto [type, value] : AttributesOf(content)) {
    if (type == BundleId) isOurs = TakeValue(value) == appBundleId;
    if (type == InApp) purchases.push_back(ReadInApp(value));
  }
  Demand(isOurs, "The receipt is of another app");
  return purchases;
}

}  // namespace
}  // namespace lumora::receipts

namespace lumora {

std::vector<PurchaseReceipt> ValidateReceipt(std::string_view receipt, StoreKind store, std::string_view key,
                                             std::string_view appBundleId) {
  try {
    if (store == StoreKind::GooglePlay) return {receipts::ReadGooglePlay(receipt, key, appBundleId)};
    return receipts::ReadAppStore(receipt, key, appBundleId);
  } catch (const JsonError& error) {
    throw ReceiptSecurityException(error.what());
  }
}

}  // namespace lumora
