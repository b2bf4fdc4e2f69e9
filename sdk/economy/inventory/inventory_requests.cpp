#include "sdk/economy/inventory/inventory_requests.h"

#include "sdk/economy/inventory/inventory_controller.h"
#include "sdk/economy/inventory/qv_inventory.h"

namespace lumora {
namespace {

struct LeftOutWhenEmpty : FieldTraits<std::string> {
  static bool IsNull(const std::string& text) { return text.empty(); }
};

}  // namespace

void InventoryChangeRequest::Describe(Fields& fields) {
  fields.Converted<LeftOutWhenEmpty>("Claim", Claim);
  TallyholdQueueRequestBase::Describe(fields);
}

bool InventoryChangeRequest::OnAddedToQueue(SdkRuntime& sdk) {
  if (Claim.empty()) Claim = QVInventory::Claim::Current();
  return ApplyTo(sdk.Get<InventoryController>().localInventory);
}

void GrantItemsRequest::Describe(Fields& fields) {
  fields("Items", Items);
  fields("Bucket", Bucket);
  InventoryChangeRequest::Describe(fields);
}
bool GrantItemsRequest::ApplyTo(LocalInventoryController& local) const {
  return local.GrantAddedToQueue(Items, Bucket);
}
void GrantItemsRequest::Process(SdkRuntime& sdk, RequestOutcome outcome) {
  sdk.Get<InventoryController>().ProcessGrant(Items, Bucket, std::move(outcome));
}

void DisposeItemsRequest::Describe(Fields& fields) {
  fields("Items", Items);
  fields("Bucket", Bucket);
  InventoryChangeRequest::Describe(fields);
}
bool DisposeItemsRequest::ApplyTo(LocalInventoryController& local) const {
  return local.DisposeAddedToQueue(Items, Bucket);
}
void DisposeItemsRequest::Process(SdkRuntime& sdk, RequestOutcome outcome) {
  sdk.Get<InventoryController>().ProcessDispose(Items, Bucket, std::move(outcome));
}

void DropBucketRequest::Describe(Fields& fields) {
  fields("BucketId", BucketId);
  fields("FromDetached", FromDetached);
  InventoryChangeRequest::Describe(fields);
}
bool DropBucketRequest::ApplyTo(LocalInventoryController& local) const {
  return local.DropBucketAddedToQueue(BucketId, FromDetached);
}
void DropBucketRequest::Process(SdkRuntime& sdk, RequestOutcome outcome) {
  sdk.Get<InventoryController>().ProcessDropBucket(BucketId, FromDetached, std::move(outcome));
}

bool DropsBucket(const TallyholdQueueRequestBase& request, std::string_view bucket) {
  const auto* const drop = dynamic_cast<const DropBucketRequest*>(&request);
  return drop && drop->BucketId.Bucket == bucket;
}

void TradeRequest::Describe(Fields& fields) {
  fields("GrantItems", GrantItems);
  fields("DisposeItems", DisposeItems);
  fields("ToBucket", ToBucket);
  fields("FromBucket", FromBucket);
  InventoryChangeRequest::Describe(fields);
}
bool TradeRequest::ApplyTo(LocalInventoryController& local) const {
  return local.TradeAddedToQueue(GrantItems, DisposeItems, ToBucket, FromBucket);
}
void TradeRequest::Process(SdkRuntime& sdk, RequestOutcome outcome) {
  sdk.Get<InventoryController>().ProcessTrade(GrantItems, DisposeItems, ToBucket, FromBucket, std::move(outcome));
}

void RetrieveInventoryRequest::Process(SdkRuntime& sdk, RequestOutcome outcome) {
  auto& inventory = sdk.Get<InventoryController>();
  const auto succeed = [this, outcome, &inventory] {
    outcome.Succeed();
    if (OnSuccess) OnSuccess(inventory.GetUserInventory());
  };
  inventory.ProcessRetrieveInventory(succeed, Failing(outcome));
}

}  // namespace lumora
