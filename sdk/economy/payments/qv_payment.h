#pragma once
#include <stdexcept>
#include <string>

#include "base/date_time.h"
#include "base/guid.h"
#include "sdk/economy/store/app_store.h"

namespace lumora {

// One entry of the purchase history.
struct QVPayment {
  std::string Id;  // the store's transaction
  std::string Currency;
  Guid PackageId;
  int Amount = 0;  // cents
  DateTime At;
};

// Why the store has sold nothing.
struct QVPaymentFailException : std::runtime_error {
  // clang-format off
  enum class ReasonEnum { PurchaseIAPNotFound, StoreNotInited, UnsupportedPlatform, PurchasingUnavailable,
                          ExistingPurchasePending, ProductUnavailable, SignatureInvalid, UserCancelled, PaymentDeclined,
                          DuplicateTransaction, InvalidReceipt, Unknown };
  // clang-format on

  QVPaymentFailException(ReasonEnum reason, std::string id);
  QVPaymentFailException(ReasonEnum reason, const Guid& package) : QVPaymentFailException(reason, package.Text()) {}

  // Nothing has gone wrong: the player has changed his mind, an earlier order is still on its way, or the store has yet
  // to answer for the first time.
  bool IsHarmless() const;

  ReasonEnum Reason;
  std::string Id;  // of the product or the package
};

struct PaymentFailReasonMapper {
  static QVPaymentFailException::ReasonEnum Map(PurchaseFailureReason reason);
};

}  // namespace lumora
