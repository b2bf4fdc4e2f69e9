#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "backend/api/tallyhold.h"
#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/economy/payments/qv_payment.h"
#include "sdk/economy/queue/tallyhold_request.h"

namespace lumora {

class TraitsController;

using PaymentMap = OrderedMap<std::string, backend::tallyhold::NakedPayment>;  // by the store's transaction id

struct PaymentsState : BaseControllerState {
  PaymentMap VerifiedPayments;
  void Describe(Fields& fields);
};

// Does not look into the payments. Unused in this game.
struct PaymentsStateComparer {
  bool operator()(const PaymentsState& a, const PaymentsState& b) const {
    return a.Version == b.Version && a.VerifiedPayments.Size() == b.VerifiedPayments.Size();
  }
};

// Hands payments to the server, and keeps their history: those that it has verified, and those that are still queued.
// The traits "$Payments" follow that history.
class PaymentsController : public ControllerWithSaveRoutine<PaymentsState> {
 public:
  using Payment = backend::tallyhold::Payment;
  using Bucket = std::optional<backend::tallyhold::BucketID>;
  using OnPurchased = std::function<void(const backend::tallyhold::PurchaseResponse&)>;

  PaymentsController(SdkRuntime& sdk, backend::tallyhold::PaymentServiceClient paymentService,
                     TraitsController& traitsController, const ITallyholdQueue& queue);

  const PaymentMap& VerifiedServerPayments() const { return State.VerifiedPayments; }
  const PaymentMap& LocalPayments() const { return localPayments; }
  std::vector<QVPayment> GetUserPayments() const;

  void AddPaymentToLocalList(const Payment& payment);
  void SetVerifiedServerPayments(const std::vector<Payment>& payments);
  void AddVerifiedServerPayments(const std::vector<Payment>& payments);
  bool AllVerifiedServerPaymentsPaymentsAreNotExisted(const std::vector<Payment>& payments) const;

  void RetrieveAllPurchases(std::function<void()> onSuccess, OnFail onFail);
  void ProcessPurchaseRequest(const Payment& payment, const Bucket& bucket, OnPurchased onSuccess, OnFail onFail);
  void ProcessPurchaseAndDisposeRequest(const Payment& payment, const Bucket& bucket, bool disposeAll,
                                        const std::vector<backend::tallyhold::ItemUnit>& disposeItems,
                                        OnPurchased onSuccess, OnFail onFail);

 private:
  template <class Answer>
  std::function<void(const Answer&)> Answered(const Payment& payment, OnPurchased onSuccess, OnFail onFail);
  std::exception_ptr Refused(const Payment& payment, const backend::tallyhold::PurchaseFailure& failure);
  void UpdateLocalPaymentsList();
  void UpdatePaymentTraits();

  const backend::tallyhold::PaymentServiceClient paymentService;
  TraitsController& traitsController;
  const ITallyholdQueue& queue;
  PaymentMap localPayments;
  Subscription firstServerTime;
};

}  // namespace lumora
