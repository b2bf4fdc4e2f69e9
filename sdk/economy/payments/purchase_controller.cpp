#include "sdk/economy/payments/purchase_controller.h"

#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/settings/settings.h"
#include "sdk/economy/queue/tallyhold_queue.h"

namespace lumora {

PurchaseController::PurchaseController(SdkRuntime& sdk, TallyholdQueue& queue, StoreController& store,
                                       UnprocessedPurchaseStorage& storage)
    : BaseController(sdk), queue(queue), store(store), storage(storage) {
  store.appStore.UnprocessedPurchaseFound = [this](auto& purchase) { return OnUnprocessedPurchaseFound(purchase); };
  store.appStore.IsRepeated = [this](auto& transactionId) { return AnswerWhenKnown(transactionId).has_value(); };
}

void PurchaseController::Purchase(const UnprocessedPurchase& order, OnBought onSuccess, OnFail onFail) {
  // A call that never reaches the store must leave the record to the purchase that may still arrive.
  if (store.CanPurchase(order.PackageId)) storage.SetUnprocessedPurchase(order);
  const auto onPaid = [=, this](const StorePurchaseEvent& purchase, const Payment& payment) {
    CreatePurchaseRequest(
        payment, order, SessionOfRequestCreation::CurrentSession, [=] { SafeCallback::Call(onSuccess, purchase); },
        onFail);
    return PurchaseProcessingResult::Pending;
  };
  store.Purchase(order.PackageId, order.AnalyticsData.value_or(AnalyticsCustomVariables()), onPaid, onFail);
}

void PurchaseController::CreatePurchaseRequest(const Payment& payment, const UnprocessedPurchase& order,
                                               SessionOfRequestCreation session, std::function<void()> onSuccess,
                                               OnFail onFail) {
  std::shared_ptr<BasePurchaseRequest> request = std::make_shared<PurchaseRequest>();
  if (order.AndDispose) {
    const auto disposing = std::make_shared<PurchaseAndDisposeRequest>();
    disposing->DisposeAll = order.AndDispose->DisposeAll;
    disposing->DisposeItems = order.AndDispose->DisposeItems;
    request = disposing;
  }
  request->Payment = payment;
  if (!order.BucketId.empty()) request->BucketId = {sdk.Settings().AppId(), sdk.LocalUserId(), order.BucketId};
  request->OnSuccess = std::move(onSuccess);
  request->OnFail = std::move(onFail);
  request->Session = session;
  queue.AddQueueRequest(request);
  if (!store.appStore.IsPurchasingNow()) storage.MarkAsProcessed();  // else the record is for that one
}

std::optional<PurchaseProcessingResult> PurchaseController::AnswerWhenKnown(const std::string& transactionId) const {
  if (store.payments.VerifiedServerPayments().Contains(transactionId)) return PurchaseProcessingResult::Complete;
  for (const BasePurchaseRequest* queued : PurchasesIn(queue))
    if (queued->Payment.Id().Id == transactionId) return PurchaseProcessingResult::Pending;
  return std::nullopt;
}

PurchaseProcessingResult PurchaseController::OnUnprocessedPurchaseFound(const StorePurchaseEvent& purchase) {
  const StoreProductInfo& product = purchase.PurchasedProduct;
  if (const auto answer = AnswerWhenKnown(product.TransactionId)) return *answer;
  const auto order = RecordOf(product);
  return order ? Restore(purchase, *order) : FallbackToPurchaseBasedOnlyOnPurchaseEventArgs(purchase);
}

std::optional<UnprocessedPurchase> PurchaseController::RecordOf(const StoreProductInfo& product) const {
  if (!storage.GetUnprocessedPurchaseInfo() || store.appStore.IsPurchasingNow()) return std::nullopt;
  const UnprocessedPurchase& order = *storage.GetUnprocessedPurchaseInfo();
  const PackageContainer* package = store.packages.GetPackageById(order.PackageId);
  if (package && package->StoreSpecificId == product.StoreSpecificId) return order;
  if (package) {
    QVDebug::Tallyhold.LogError(
        "TallyholdController:: OnUnprocessedPurchaseFound. Stored unprocessed purchase package id (\"{0}\") is not "
        "equals to id from args.purchasedProduct.definition.storeSpecificId (\"{1}\").",
        {package->StoreSpecificId, product.StoreSpecificId});
  } else {
    QVDebug::Tallyhold.LogError(
        "TallyholdController:: OnUnprocessedPurchaseFound. Can't find package with id \"{0}\" to restore purchase for "
        "product \"{1}\".",
        {order.PackageId.Text(), product.StoreSpecificId});
  }
  return std::nullopt;
}

PurchaseProcessingResult PurchaseController::Restore(const StorePurchaseEvent& purchase,
                                                     const UnprocessedPurchase& order) {
  const PackageContainer package = *store.packages.GetPackageById(order.PackageId);
  const PaymentValidationResult checked = store.TryToConvertToPayment(purchase, package.Package);
  if (!checked.IsValid()) {
    if (!checked.IsUnchecked) storage.MarkAsProcessed();
    return checked.AnswerWhenInvalid();
  }
  QVDebug::Tallyhold.LogToFirebase(
      "TallyholdController:: OnUnprocessedPurchaseFound. Unprocessed purchase of package \"{0}\" was successfully "
      "restored with \"UnprocessedPurchase\" and added to tallyhold queue.",
      {package.StoreSpecificId});
  SafeCallback::Fire(store.OnPurchase, checked.Payment, package,
                     order.AnalyticsData.value_or(AnalyticsCustomVariables()));
  CreatePurchaseRequest(checked.Payment, order, SessionOfRequestCreation::RestoredFromPreviousSession);
  return PurchaseProcessingResult::Pending;
}

PurchaseProcessingResult PurchaseController::FallbackToPurchaseBasedOnlyOnPurchaseEventArgs(
    const StorePurchaseEvent& purchase) {
  const std::string& productId = purchase.PurchasedProduct.StoreSpecificId;
  const PackageContainer* package = store.packages.GetPackageByStoreSpecificId(productId);
  if (!package) {
    QVDebug::Tallyhold.LogError(
        "TallyholdController:: OnUnprocessedPurchaseFound. Can't find package with store specific id \"{0}\".",
        {productId});
    return PurchaseProcessingResult::Pending;  // a later list of packages may know it
  }
  const PaymentValidationResult checked = store.TryToConvertToPayment(purchase, package->Package);
  if (!checked.IsValid()) return checked.AnswerWhenInvalid();
  QVDebug::Tallyhold.LogToFirebase(
      "TallyholdController:: OnUnprocessedPurchaseFound. Unprocessed purchase of item with store specific id \"{0}\" "
      "was successfully restored without \"UnprocessedPurchase\" and added to tallyhold queue.",
      {productId});
  CreatePurchaseRequest(checked.Payment, {}, SessionOfRequestCreation::RestoredFromPreviousSession);
  return PurchaseProcessingResult::Pending;
}

void PurchaseController::ProcessUnhandledPurchase(const Guid& packageId, const std::string& bucket) {
  if (const PackageContainer* package = store.packages.GetPackageById(packageId))
    OnUnprocessedPaymentComplete.Fire(*package, bucket);
}

}  // namespace lumora
