#include "sdk/economy/inventory/qv_inventory.h"

#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/sdk_state_checker.h"
#include "sdk/economy/queue/tallyhold_controller.h"

namespace lumora {
namespace {

struct InventoryListeners {
  Event<> updated;
};

IInventoryMediator* InventoryMediator(std::string_view action) { return AfterInit<TallyholdController>(action); }

}  // namespace

// Only answers raise the event, and none comes before the SDK is initialised.
void QVInventory::Inject(SdkRuntime& sdk, Event<>& updated) {
  updated.On([&sdk] { SafeCallback::Fire(sdk.Use<InventoryListeners>().updated); }).Forever();
}

Event<>& QVInventory::OnInventoryUpdated() { return SdkRuntime::Required().Use<InventoryListeners>().updated; }

int QVInventory::GetItemAmount(const std::shared_ptr<const QVInventoryItem>& item, const std::string& bucket) {
  const auto* mediator = InventoryMediator("get item amount");
  return mediator && item ? mediator->GetItemAmount(*item, bucket) : 0;
}

QVUserInventory QVInventory::Inventory() {
  const auto* mediator = InventoryMediator("get inventory");
  return mediator ? mediator->GetLocalApiInventory() : throw SdkNotInitedException();
}

bool QVInventory::IsOutdated() {
  return SdkRuntime::IsInit() && InventoryMediator("look at the inventory")->IsInventoryOutdated();
}

void QVInventory::RetrieveServerInventory(std::function<void(QVUserInventory)> onSuccess, OnFail onFail) {
  if (IInventoryMediator* mediator = AfterLogin<TallyholdController>("retrieve server inventory", onFail))
    mediator->RetrieveInventory(SafeCallback::Wrap(std::move(onSuccess)), SafeCallback::Wrap(onFail));
}

void QVInventory::GrantItems(const Items& items, const std::string& bucket) {
  if (auto* mediator = InventoryMediator("grant items")) mediator->GrantItems(items, bucket);
}

void QVInventory::GrantItems(const QVInventoryItemAmountPair& item, const std::string& bucket) {
  GrantItems(Items{item}, bucket);
}

void QVInventory::DisposeItems(const Items& items, const std::string& bucket) {
  if (auto* mediator = InventoryMediator("dispose items")) mediator->DisposeItems(items, bucket);
}

void QVInventory::DisposeItems(const QVInventoryItemAmountPair& item, const std::string& bucket) {
  DisposeItems(Items{item}, bucket);
}

void QVInventory::TradeItems(const Items& grantItems, const Items& disposeItems, const std::string& grantToBucket,
                             const std::string& disposeFromBucket) {
  if (auto* mediator = InventoryMediator("trade items"))
    mediator->ExchangeItems(grantItems, disposeItems, grantToBucket, disposeFromBucket);
}

void QVInventory::DropBucketFromAdditionalList(const std::string& bucket) {
  if (auto* mediator = InventoryMediator("drop bucket")) mediator->DropBucket(bucket, false);
}

void QVInventory::DropBucketFromDetachedList(const std::string& bucket) {
  if (auto* mediator = InventoryMediator("drop bucket")) mediator->DropBucket(bucket, true);
}

}  // namespace lumora
