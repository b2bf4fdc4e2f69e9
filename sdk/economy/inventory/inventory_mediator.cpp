// TallyholdController as the inventory's facade sees it.
#include "sdk/economy/inventory/inventory_controller.h"
#include "sdk/economy/inventory/inventory_requests.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "sdk/economy/queue/tallyhold_controller.h"

namespace lumora {

int TallyholdController::GetItemAmount(const QVInventoryItem& item, const std::string& bucket) const {
  return inventoryController->localInventory.GetItemAmount(item.Id, bucket);
}

QVUserInventory TallyholdController::GetLocalApiInventory() const { return inventoryController->GetUserInventory(); }

bool TallyholdController::IsInventoryOutdated() const { return inventoryController->IsOutdated(); }

void TallyholdController::RetrieveInventory(std::function<void(QVUserInventory)> onSuccess, OnFail onFail) {
  const auto request = std::make_shared<RetrieveInventoryRequest>();
  request->OnSuccess = std::move(onSuccess);
  request->OnFail = std::move(onFail);
  AddQueueRequest(request);
}

void TallyholdController::GrantItems(const Items& items, const std::string& bucket) {
  const auto request = std::make_shared<GrantItemsRequest>();
  request->Items = inventoryController->ConvertToInternalItems(items);
  request->Bucket = inventoryController->GenerateBucketIdForRequest(bucket);
  AddQueueRequest(request);
}

void TallyholdController::ExchangeItems(const Items& grantItems, const Items& disposeItems,
                                        const std::string& grantToBucket, const std::string& disposeFromBucket) {
  const auto request = std::make_shared<TradeRequest>();
  request->GrantItems = inventoryController->ConvertToInternalItems(grantItems);
  request->DisposeItems = inventoryController->ConvertToInternalItems(disposeItems);
  request->ToBucket = inventoryController->GenerateBucketIdForRequest(grantToBucket);
  request->FromBucket = inventoryController->GenerateBucketIdForRequest(disposeFromBucket);
  AddQueueRequest(request);
}

void TallyholdController::DisposeItems(const Items& items, const std::string& bucket) {
  const auto request = std::make_shared<DisposeItemsRequest>();
  request->Items = inventoryController->ConvertToInternalItems(items);
  request->Bucket = inventoryController->GenerateBucketIdForRequest(bucket);
  request->ForgivesLack = QVInventory::Claim::ForgivesLack();
  AddQueueRequest(request);
}

void TallyholdController::DropBucket(const std::string& bucket, bool fromDetached) {
  const auto request = std::make_shared<DropBucketRequest>();
  request->BucketId = inventoryController->GenerateBucketIdForRequest(bucket);
  request->FromDetached = fromDetached;
  AddQueueRequest(request);
}

}  // namespace lumora
