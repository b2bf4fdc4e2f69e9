#include "sdk/economy/payments/qv_payment.h"

#include <array>

namespace lumora {
namespace {

constexpr std::array PaymentFailTexts = {
    "Not purchasing product, either is not found or is not available for purchase",
    "User tryed make purchase before store init",
    "Game runned on unsupported platform",
    "Purchasing unavailable",
    "Existing purchase pending",
    "Product unavailable",
    "Signature invalid",
    "User cancelled",
    "Payment declined",
    "Duplicate transaction",
    "Invalid receipt",
    "Unknown error during purchasing",
};

}  // namespace

QVPaymentFailException::QVPaymentFailException(ReasonEnum reason, std::string id)
    : runtime_error(std::string("QVPaymentFailException: ") + PaymentFailTexts.at(static_cast<size_t>(reason)) +
                    ". Id " + id),
      Reason(reason),
      Id(std::move(id)) {}

bool QVPaymentFailException::IsHarmless() const {
  using enum ReasonEnum;
  return Reason == UserCancelled || Reason == ExistingPurchasePending || Reason == DuplicateTransaction ||
         Reason == StoreNotInited;
}

QVPaymentFailException::ReasonEnum PaymentFailReasonMapper::Map(PurchaseFailureReason reason) {
  using Reason = QVPaymentFailException::ReasonEnum;
  if (reason < PurchaseFailureReason::PurchasingUnavailable || reason >= PurchaseFailureReason::Unknown)
    return Reason::Unknown;
  return static_cast<Reason>(static_cast<int>(Reason::PurchasingUnavailable) + static_cast<int>(reason));
}

}  // namespace lumora
