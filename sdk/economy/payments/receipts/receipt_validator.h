#pragma once
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "base/date_time.h"

namespace lumora {

enum class StoreKind;

// One purchase that a store has put its signature to. Times are in UTC; one that is not told is the earliest.
struct PurchaseReceipt {
  StoreKind Store{};
  std::string TransactionID, ProductID;
  DateTime PurchaseDate;

  // Google Play
  std::string PackageName, PurchaseToken, PurchaseState;  // "Purchased", "Cancelled" or "Refunded"

  // App Store
  int Quantity = 0;
  std::string OriginalTransactionIdentifier;
  DateTime OriginalPurchaseDate, SubscriptionExpirationDate, CancellationDate;
};

// The receipt is forged, damaged, or that of another app or store.
struct ReceiptSecurityException : std::runtime_error {
  using runtime_error::runtime_error;
};
// The key is missing or unreadable, so nothing is known about the receipt.
struct MissingStoreKeyException : ReceiptSecurityException {
  MissingStoreKeyException() : ReceiptSecurityException("There is no key to check the receipt with") {}
};

// The purchases in a product's receipt of Google Play or the App Store. The key is the former's public key, or the
// latter's root certificate, in DER. Throws nothing but the two above.
std::vector<PurchaseReceipt> ValidateReceipt(std::string_view receipt, StoreKind store, std::string_view key,
                                             std::string_view appBundleId);

}  // namespace lumora
