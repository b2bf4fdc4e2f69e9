#pragma once
#include <cstdint>
#include <string>
#include <vector>

// The seam towards the store of the device, which takes the player's money. All of it is for the main thread.
namespace lumora {

enum class StoreKind;

// What the store tells about one product; all are consumables.
struct StoreProductInfo {
  std::string Id, StoreSpecificId;
  bool AvailableToPurchase = false;
  std::string LocalizedTitle, LocalizedDescription, LocalizedPriceString;
  int64_t PriceMicros = 0;  // millionths of the currency
  std::string IsoCurrencyCode;
  // Once it is bought. The receipt is a JSON object: "Store", "TransactionID", and the store's own text as "Payload".
  std::string Receipt, TransactionId;
};

// The player has paid.
struct StorePurchaseEvent {
  StoreProductInfo PurchasedProduct;
};

struct StoreConfiguration {
  struct Product {
    std::string Id;
    // For a store that has no list of its own.
    std::string SuggestedTitle;
    int SuggestedCents = 0;
  };
  StoreKind Store{};
  std::string AppBundleId;
  std::vector<Product> Products;
};

enum class InitializationFailureReason { PurchasingUnavailable, NoProductsAvailable, AppNotKnown };
// clang-format off
enum class PurchaseFailureReason { PurchasingUnavailable, ExistingPurchasePending, ProductUnavailable, SignatureInvalid,
                                   UserCancelled, PaymentDeclined, DuplicateTransaction, Unknown };
// clang-format on
// Complete ends the transaction for good. A pending one is reported again at each start, until it is confirmed.
enum class PurchaseProcessingResult { Complete, Pending };

class IStoreListener {
 public:
  virtual void OnInitialized(const std::vector<StoreProductInfo>& products) = 0;  // in the configuration's order
  virtual void OnInitializeFailed(InitializationFailureReason reason) = 0;
  // Also for purchases that nobody has asked for in this run.
  virtual PurchaseProcessingResult ProcessPurchase(const StorePurchaseEvent& purchase) = 0;
  virtual void OnPurchaseFailed(const std::string& productId, PurchaseFailureReason reason) = 0;  // the id may be empty

 protected:
  ~IStoreListener() = default;
};

class IAppStore {
 public:
  virtual ~IAppStore() = default;

  virtual void Initialize(const StoreConfiguration& configuration) = 0;
  // Fails as a DuplicateTransaction while an earlier purchase of the product is pending.
  virtual void InitiatePurchase(const std::string& productId) = 0;
  virtual void ConfirmPendingPurchase(const std::string& transactionId) = 0;  // also before Initialize
  // Called in every frame from Initialize on. The store answers from here and nowhere else.
  virtual void Update(float seconds, IStoreListener& listener) = 0;

  // What checks this store's receipts, if the game has named nothing: the public key for Google Play, the root
  // certificate for the App Store. Only a stand-in has one; a real store must not vouch for itself.
  virtual std::string ReceiptKey(StoreKind) { return ""; }
};

}  // namespace lumora
