#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/event.h"
#include "sdk/core/base_controller.h"
#include "sdk/core/runtime/safe_callback.h"
#include "sdk/economy/payments/qv_payment.h"
#include "sdk/economy/store/app_store.h"
#include "sdk/economy/store/package_container.h"

namespace lumora {

// The SDK's only contact with the device's store: it initialises it once, and buys one product at a time.
class EngineIAPStoreController : public BaseController, private IStoreListener {
 public:
  enum class StoreInitializationFailureReason {
    PurchasingUnavailable,
    NoProductsAvailable,
    AppNotKnown,
    StoreNotKnown
  };
  using Products = std::vector<StoreProductInfo>;
  // Who is handed a paid purchase tells whether the store may forget it. Without a taker it stays pending.
  using Taker = std::function<PurchaseProcessingResult(const StorePurchaseEvent&)>;

  EngineIAPStoreController(SdkRuntime& sdk, std::string appBundleId);

  // A call while another waits for the store is dropped. The products stay those of the first success.
  void InitializeStore(StoreKind store, const PackageMap& packages, std::function<void(const Products&)> onSuccess,
                       std::function<void(StoreInitializationFailureReason)> onFail);
  bool IsInitialized() const { return products.has_value(); }

  void Purchase(const std::string& packageStoreSpecificId, Taker onSuccess, OnFail onFail);
  // Why Purchase would fail without asking the store.
  std::optional<QVPaymentFailException::ReasonEnum> Refusal(const std::string& packageStoreSpecificId) const;
  bool IsPurchasingNow() const { return inFlight.has_value(); }
  void ConfirmPendingPurchase(const std::string& transactionId);

  Taker UnprocessedPurchaseFound;  // every purchase but the one in flight
  // Knows a transaction that has come before, and so is not the answer to the purchase in flight.
  std::function<bool(const std::string& transactionId)> IsRepeated;

 private:
  struct InFlight {
    std::string productId;
    Taker onSuccess;
    OnFail onFail;
  };

  void OnInitialized(const Products& listed) override;
  void OnInitializeFailed(InitializationFailureReason reason) override;
  PurchaseProcessingResult ProcessPurchase(const StorePurchaseEvent& purchase) override;
  void OnPurchaseFailed(const std::string& productId, PurchaseFailureReason reason) override;

  const std::string appBundleId;
  std::optional<Products> products;
  bool IsPendingInitialization = false;
  std::function<void(const Products&)> onStoreInitialized;
  std::function<void(StoreInitializationFailureReason)> onStoreInitializeFailed;
  std::optional<InFlight> inFlight;
  std::optional<Subscription> updating;
};

}  // namespace lumora
