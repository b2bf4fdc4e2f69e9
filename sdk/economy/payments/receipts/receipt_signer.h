#pragma once
#include <memory>
#include <string>

#include "base/date_time.h"

namespace lumora {

enum class StoreKind;

// Writes receipts as the three stores do, for who stands in for them. Its key is made with it and ends with it.
class ReceiptSigner {
 public:
  struct Order {
    StoreKind Store{};
    std::string AppBundleId, ProductId, TransactionId;
    DateTime At;
  };
  // RSA is what the real stores use, but such a key takes a good part of a second to make.
  enum class Cipher { EllipticCurve, Rsa };

  explicit ReceiptSigner(Cipher cipher = Cipher::EllipticCurve, bool isStore = true);  // false: a mere developer
  ~ReceiptSigner();

  std::string Receipt(const Order& order) const;  // Amazon's form has no signature: only its server can vouch for it
  std::string Key(StoreKind store) const;         // as ValidateReceipt takes it

 private:
  std::string GooglePlayPayload(const Order& order) const;
  std::string AppStorePayload(const Order& order) const;

  struct Secrets;
  const std::unique_ptr<Secrets> secrets;
};

}  // namespace lumora
