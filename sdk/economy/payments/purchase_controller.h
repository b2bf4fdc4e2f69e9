#pragma once
#include <functional>
#include <string>

#include "sdk/economy/payments/purchase_requests.h"
#include "sdk/economy/payments/unprocessed_purchase_storage.h"
#include "sdk/economy/store/store_controller.h"

namespace lumora {

class TallyholdQueue;

// Takes what the player has paid for from the store to the server, so that it arrives once, whatever happens to the
// program, its files and the connection:
//
//   1. what the game asks for is written down, and the store is asked;
//   2. the receipt is checked, and the payment queued: from here on the player has the goods;
//   3. only when the server has accepted or refused the payment, the store may forget the order.
//
// Until then the store reports it at each start, also to a new install, and does not sell the product again. Queue and
// server know it by its transaction id, so sending it is idempotent.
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
  std::optional<PurchaseProcessingResult> AnswerWhenKnown(const std::string& transactionId) const;

  TallyholdQueue& queue;
  StoreController& store;
  UnprocessedPurchaseStorage& storage;
};

}  // namespace lumora
