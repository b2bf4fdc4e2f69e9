#include "sdk/economy/payments/purchase_requests.h"

#include "engine/objects/world.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/economy/inventory/inventory_controller.h"
#include "sdk/economy/payments/payment_exceptions.h"
#include "sdk/economy/payments/payments_controller.h"
#include "sdk/economy/payments/purchase_controller.h"
#include "sdk/economy/queue/tallyhold_controller.h"
#include "sdk/economy/store/subscriptions_controller.h"
#include "sdk/session/profile/player_profile_data_controller.h"

namespace lumora {
namespace {

// A flag that is left out of the file while it is clear.
struct SavedWhenSet : FieldTraits<bool> {
  static bool IsNull(bool isSet) { return !isSet; }
};

struct SavedAsPlainList : FieldTraits<InventoryExtensions::Goods> {
  static void Write(const InventoryExtensions::Goods& items, JsonWriter& out) { out.Raw(backend::ToJson(items)); }
};

// The server may have paid out the package all the same, but its answer holds no inventory.
bool RefusesOnlyItems(const std::exception_ptr& failure) {
  return FailureAs<Payments::NotEnoughItemsException>(failure) || FailureAs<Payments::UnknownItemsException>(failure);
}

}  // namespace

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
  fields.Converted<SavedWhenSet>("unprocessed", unprocessed);
}

// The player has paid, so nothing but a plain refusal ends it.
bool BasePurchaseRequest::IsWorthRetrying(const std::exception_ptr& failure) const {
  return !FailureAs<PaymentException>(failure) || FailureAs<UnknownPaymentException>(failure);
}

bool BasePurchaseRequest::OnAddedToQueue(SdkRuntime& sdk) {
  if (!Payment) return false;
  SetValue(sdk.Get<PaymentsController>());
  payments->AddPaymentToLocalList(Payment);
  // If the server comes back from an older backup, its copy of the profile tells that it has forgotten this.
  sdk.Get<PlayerProfileDataController>().Stamp();
  return true;
}

bool BasePurchaseRequest::OnMustWait(SdkRuntime& sdk) {
  SucceedLocally(sdk);
  return true;
}

void BasePurchaseRequest::Process(SdkRuntime& sdk, RequestOutcome outcome) {
  if (!Payment) return (void)outcome.Fail(std::make_exception_ptr(InvalidPaymentException()));
  lastTry = 1 + static_cast<int>(sdk.world.clock.real);
  const bool isUntold = IsNeverProcessed();
  const auto endOrder = [this, &sdk] { sdk.Get<StoreController>().appStore.ConfirmPendingPurchase(Payment.Id().Id); };
  const auto succeed = [=, this, &sdk](const backend::tallyhold::PurchaseResponse& response) {
    using enum InventoryUpdateEventMode;
    endOrder();
    sdk.Get<InventoryController>().SetServerInventory(response.Inventory, isUntold ? NonRaise : RaiseIfDifferent);
    sdk.Get<SubscriptionsController>().AddSubsAndDeliveries(response.SubsAndDeliveries);
    if (isUntold) ReportSuccess(sdk);
    outcome.Succeed();
  };
  const auto fail = [=, this, &sdk](std::exception_ptr failure) {
    if (!IsWorthRetrying(failure)) endOrder();  // or the store would report it for ever
    if (RefusesOnlyItems(failure)) sdk.Get<TallyholdController>().SafeRetrieveFullUserProfile({});
    const bool isRetried = outcome.Fail(failure);
    if (isUntold) isRetried ? SucceedLocally(sdk) : SafeCallback::Call(std::exchange(OnFail, {}), failure);
  };
  SetValue(sdk.Get<PaymentsController>());
  if (IsVerified()) {
    endOrder();
    if (isUntold) ReportSuccess(sdk);
    return outcome.Succeed();
  }
  Bucket bucket = BucketId;
  if (bucket) bucket->User = sdk.LocalUserId();  // the player may have signed up, or become another, since
  Send(bucket, succeed, fail);
}

// The server's inventory holds the goods of a verified payment, also when the answer to this request got lost.
void BasePurchaseRequest::Replay(LocalInventoryController& local) const {
  if (Payment && !IsVerified()) ApplyTo(local);
}

bool BasePurchaseRequest::IsVerified() const {
  return payments && payments->VerifiedServerPayments().Contains(Payment.Id().Id);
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
  fields.Converted<SavedAsPlainList>("DisposeItems", DisposeItems);
}

void PurchaseAndDisposeRequest::Send(const Bucket& bucket, OnPurchased onSuccess, lumora::OnFail onFail) {
  payments->ProcessPurchaseAndDisposeRequest(Payment, bucket, DisposeAll, DisposeItems, onSuccess, onFail);
}

void PurchaseAndDisposeRequest::ApplyTo(LocalInventoryController& local) const {
  if (!DisposeAll) local.ApplyPurchaseAndDisposeToLocal(BucketId, Payment.Package(), DisposeItems);
}

}  // namespace lumora
