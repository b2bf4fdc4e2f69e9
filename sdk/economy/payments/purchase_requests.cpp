#include "sdk/economy/payments/purchase_requests.h"

#include "sdk/core/sdk_exceptions.h"
#include "sdk/economy/inventory/inventory_controller.h"
#include "sdk/economy/payments/payment_exceptions.h"
#include "sdk/economy/payments/payments_controller.h"
#include "sdk/economy/payments/purchase_controller.h"
#include "sdk/economy/store/subscriptions_controller.h"

namespace lumora {

// How a flag is described that is left out of the file while it is clear.
struct SavedWhenSet {
  bool isSet;
};

template <>
struct FieldTraits<SavedWhenSet> {
  static void Read(SavedWhenSet& flag, const Json& json, FieldReader&) { flag.isSet = !json.IsNull() && json.Bool(); }
  static void Write(const SavedWhenSet& flag, JsonWriter& out) { out.Bool(flag.isSet); }
  static bool IsNull(const SavedWhenSet& flag) { return !flag.isSet; }
};

template <>
struct FieldTraits<PurchaseAndDisposeRequest::Items> : FieldTraits<std::vector<backend::tallyhold::ItemUnit>> {
  static void Write(const std::vector<backend::tallyhold::ItemUnit>& items, JsonWriter& out) {
    out.Raw(backend::ToJson(items));
  }
};

std::vector<BasePurchaseRequest*> PurchasesIn(const ITallyholdQueue& queue) {
  std::vector<BasePurchaseRequest*> purchases;
  for (const auto& request : queue.GetQueue()) {
    auto* purchase = dynamic_cast<BasePurchaseRequest*>(request.get());
    if (purchase && purchase->Payment) purchases.push_back(purchase);
  }
  return purchases;
}

void BasePurchaseRequest::Describe(Fields& fields) {
  fields("Payment", Payment);
  fields("BucketId", BucketId);
  fields("unprocessed", reinterpret_cast<SavedWhenSet&>(unprocessed));
}

// The player has paid, so nothing but a plain refusal ends it.
bool BasePurchaseRequest::IsWorthRetrying(const std::exception_ptr& failure) const {
  return !FailureAs<PaymentException>(failure) || FailureAs<UnknownPaymentException>(failure);
}

bool BasePurchaseRequest::OnAddedToQueue(SdkRuntime& sdk) {
  if (!Payment) return false;
  SetValue(sdk.Get<PaymentsController>());
  payments->AddPaymentToLocalList(Payment);
  return true;
}

bool BasePurchaseRequest::OnQueueNotStarted(SdkRuntime& sdk) {
  SucceedLocally(sdk);
  return true;
}

void BasePurchaseRequest::Process(SdkRuntime& sdk, RequestOutcome outcome) {
  if (!Payment) return (void)outcome.Fail(std::make_exception_ptr(InvalidPaymentException()));
  const bool isUntold = IsNeverProcessed();
  const auto succeed = [=, this, &sdk](const backend::tallyhold::PurchaseResponse& response) {
    using enum InventoryUpdateEventMode;
    sdk.Get<InventoryController>().SetServerInventory(response.Inventory, isUntold ? NonRaise : RaiseIfChanged);
    sdk.Get<SubscriptionsController>().AddSubsAndDeliveries(response.SubsAndDeliveries);
    if (isUntold) ReportSuccess(sdk);
    outcome.Succeed();
  };
  const auto fail = [=, this, &sdk](std::exception_ptr failure) {
    const bool isRetried = outcome.Fail(failure);
    if (isUntold) isRetried ? SucceedLocally(sdk) : SafeCallback::Call(std::exchange(OnFail, {}), failure);
  };
  Bucket bucket = BucketId;
  if (bucket) bucket->User = sdk.LocalUserId();  // the player may have signed up, or become another, since
  SetValue(sdk.Get<PaymentsController>());
  Send(bucket, succeed, fail);
}

// The server's inventory holds the goods of a verified payment, also when the answer to this request got lost.
void BasePurchaseRequest::Replay(LocalInventoryController& local) const {
  if (Payment && !(payments && payments->VerifiedServerPayments().Contains(Payment.Id().Id))) ApplyTo(local);
}

void BasePurchaseRequest::SucceedLocally(SdkRuntime& sdk) {
  sdk.Get<InventoryController>().ActualizeLocalInventory(InventoryUpdateEventMode::NonRaise);
  ReportSuccess(sdk);
}

void BasePurchaseRequest::ReportSuccess(SdkRuntime& sdk) {
  SafeCallback::Call(std::exchange(OnSuccess, {}));
  if (Session != SessionOfRequestCreation::CurrentSession)
    sdk.Get<PurchaseController>().ProcessUnhandledPurchase(Payment.Package().Id, BucketId ? BucketId->Bucket : "");
}

void PurchaseRequest::Send(const Bucket& bucket, OnPurchased onSuccess, lumora::OnFail onFail) {
  payments->ProcessPurchaseRequest(Payment, bucket, onSuccess, onFail);
}

void PurchaseRequest::ApplyTo(LocalInventoryController& local) const {
  local.ApplyPurchaseToLocal(BucketId, Payment.Package());
}

void PurchaseAndDisposeRequest::Describe(Fields& fields) {
  BasePurchaseRequest::Describe(fields);
  fields("DisposeAll", DisposeAll);
  fields("DisposeItems", DisposeItems);
}

void PurchaseAndDisposeRequest::Send(const Bucket& bucket, OnPurchased onSuccess, lumora::OnFail onFail) {
  payments->ProcessPurchaseAndDisposeRequest(Payment, bucket, DisposeAll, DisposeItems, onSuccess, onFail);
}

void PurchaseAndDisposeRequest::ApplyTo(LocalInventoryController& local) const {
  if (!DisposeAll) local.ApplyPurchaseAndDisposeToLocal(BucketId, Payment.Package(), DisposeItems);
}

}  // namespace lumora
