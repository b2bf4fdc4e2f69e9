#pragma once
#include <functional>

#include "sdk/economy/payments/payments_controller.h"
#include "sdk/economy/payments/payments_validator.h"
#include "sdk/economy/store/engine_iap_store_controller.h"
#include "sdk/economy/store/pelagon_store_controller.h"
#include "sdk/economy/store/subscriptions_controller.h"

namespace lumora {

struct AnalyticsCustomVariables;

// Joins the packages with the device's store: it sells a package as its product, and makes a payment of the receipt.
class StoreController : public BaseController {
 public:
  using Payment = backend::tallyhold::Payment;
  using OnPaid = std::function<PurchaseProcessingResult(const StorePurchaseEvent&, const Payment&)>;

  StoreController(SdkRuntime& sdk, PelagonStoreController& packages, SubscriptionsController& subscriptions,
                  EngineIAPStoreController& appStore, PaymentsController& payments, const PaymentsValidator& validator);

  PelagonStoreController& packages;
  SubscriptionsController& subscriptions;
  EngineIAPStoreController& appStore;
  PaymentsController& payments;

  void InitStore(std::function<void(QVStore)> onSuccess, OnFail onFail);
  bool CanPurchase(const Guid& packageId) const;  // Purchase would ask the device's store
  void Purchase(const Guid& packageId, const AnalyticsCustomVariables& analyticsData, OnPaid onSuccess, OnFail onFail);
  Event<const Payment&, const PackageContainer&, const AnalyticsCustomVariables&> OnPurchase;
  PaymentValidationResult TryToConvertToPayment(const StorePurchaseEvent& purchase,
                                                const backend::tallyhold::MultiStorePackage& package) const;

 private:
  const PaymentsValidator& validator;
};

}  // namespace lumora
