#pragma once
#include <functional>
#include <string>
#include <vector>

#include "sdk/core/runtime/deferred_call.h"
#include "sdk/economy/payments/purchase_requests.h"
#include "sdk/economy/payments/unprocessed_purchase_storage.h"
#include "sdk/economy/store/store_controller.h"

namespace lumora {

class TallyholdQueue;

// Takes what the player has paid for from the store into the economy's queue, so that it arrives once, whenever the
// program dies and however full the disk is:
//
//   1. what the game asks for is written down, and the store is asked;
//   2. the receipt is checked, and the payment queued;
//   3. only when the queue is on the disk, or the server has the payment, the record goes and the store may forget.
//
// Until then the store reports the purchase at each start. It is known again by its transaction id, as the server
// knows it too.
class PurchaseController : public BaseController {
 public:
  using OnBought = std::function<void(const StorePurchaseEvent&)>;

  PurchaseController(SdkRuntime& sdk, TallyholdQueue& queue, StoreController& store,
                     UnprocessedPurchaseStorage& storage);

  void Purchase(const UnprocessedPurchase& order, OnBought onSuccess, OnFail onFail);

  // A purchase has arrived that no callback waits for. The bucket's name may be empty.
  Event<const PackageContainer&, const std::string&> OnUnprocessedPaymentComplete;
  void ProcessUnhandledPurchase(const Guid& packageId, const std::string& bucket);

 private:
  using Payment = backend::tallyhold::Payment;

  PurchaseProcessingResult OnUnprocessedPurchaseFound(const StorePurchaseEvent& purchase);
  std::optional<UnprocessedPurchase> RecordOf(const StoreProductInfo& product) const;
  PurchaseProcessingResult Restore(const StorePurchaseEvent& purchase, const UnprocessedPurchase& order);
  PurchaseProcessingResult FallbackToPurchaseBasedOnlyOnPurchaseEventArgs(const StorePurchaseEvent& purchase);

  void CreatePurchaseRequest(const Payment& payment, const UnprocessedPurchase& order, SessionOfRequestCreation session,
                             std::function<void()> onSuccess = {}, OnFail onFail = {});
  bool IsKnown(const std::string& transactionId) const;
  bool HasFreeRecord() const;
  PurchaseProcessingResult Secure(const std::string& transactionId);

  TallyholdQueue& queue;
  StoreController& store;
  UnprocessedPurchaseStorage& storage;
  std::string recordsTransaction;  // the one that the record has led to, while it is not yet safe
  DeferredCall diskWaiter;
};

}  // namespace lumora
