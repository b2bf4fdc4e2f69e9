#pragma once
#include <optional>
#include <string>
#include <vector>

#include "backend/api/tallyhold.h"
#include "sdk/core/base_controller.h"
#include "sdk/economy/payments/qv_payment.h"
#include "sdk/economy/payments/receipts/receipt_validator.h"

namespace lumora {

struct PaymentValidationResult {
  std::optional<QVPaymentFailException> Exception;
  backend::tallyhold::Payment Payment;
  bool IsUnchecked = false;  // not valid only for want of a key: the player may well have paid
  bool IsValid() const { return !Exception; }
  PurchaseProcessingResult AnswerWhenInvalid() const {
    return IsUnchecked ? PurchaseProcessingResult::Pending : PurchaseProcessingResult::Complete;
  }
};

// Makes the backend's payment of what a store has sold. Each throws for a receipt that does not fit.
struct PaymentsConverter {
  const StoreProductInfo& product;
  Guid appId;
  int priceInCents;
  Guid packageId;

  backend::tallyhold::AmazonPayment ToAmazonPayment(DateTime now) const;
  backend::tallyhold::GooglePayment ToGooglePayment(const std::vector<PurchaseReceipt>& receipts) const;
  backend::tallyhold::ApplePayment ToApplePayment(const std::vector<PurchaseReceipt>& receipts) const;
};

// Checks receipts on the device, but for those of Amazon. It looks at no key before the first.
class PaymentsValidator : public BaseController {
 public:
  PaymentsValidator(SdkRuntime& sdk, StoreKind currentStore, std::string googlePublicKey, std::string appleRootCert,
                    std::string appBundleId);

  PaymentValidationResult VerifyPurchase(const StorePurchaseEvent& purchase, const Guid& packageId,
                                         int priceInCents) const;

 private:
  std::vector<PurchaseReceipt> Validate(const StoreProductInfo& product) const;

  const StoreKind currentStore;
  const std::string key, appBundleId;
};

}  // namespace lumora
