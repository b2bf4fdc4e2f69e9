#include "sdk/economy/inventory/local_inventory_controller.h"

#include "backend/wire/codec.h"
#include "sdk/core/logging/qv_debug.h"

namespace lumora {

int LocalInventoryController::GetItemAmount(Guid item, std::string_view bucket) const {
  const auto* found = InventoryExtensions::FindBucket(inventory, bucket);
  return found ? InventoryExtensions::AmountOf(*found, item) : 0;
}

bool LocalInventoryController::GrantAddedToQueue(const Goods& goods, const BucketID& bucket) {
  InventoryExtensions::ApplyGrant(inventory, goods, bucket);
  return true;
}

bool LocalInventoryController::DisposeAddedToQueue(const Goods& goods, const BucketID& bucket) {
  return InventoryExtensions::ApplyDispose(inventory, goods, bucket, false);
}

bool LocalInventoryController::TradeAddedToQueue(const Goods& grant, const Goods& dispose, const BucketID& to,
                                                 const BucketID& from) {
  return InventoryExtensions::ApplyTrade(inventory, grant, dispose, to, from);
}

bool LocalInventoryController::DropBucketAddedToQueue(const BucketID& bucket, bool fromDetachedList) {
  return InventoryExtensions::ApplyDropBucket(inventory, bucket, fromDetachedList);
}

bool LocalInventoryController::ApplyPurchaseToLocal(const std::optional<BucketID>& bucket, const PackageID& package) {
  if (const auto goods = goodsOfPackage(package.Id)) return GrantAddedToQueue(*goods, bucket.value_or(BucketID()));
  QVDebug::Tallyhold.LogError(
      "InventoryController:: Can't apply local purchase because store package with id \"{0}\" does not exists.",
      {package.ToString()});
  return false;
}

bool LocalInventoryController::ApplyPurchaseAndDisposeToLocal(const std::optional<BucketID>& bucket,
                                                              const PackageID& package, const Goods& dispose) {
  return ApplyPurchaseToLocal(bucket, package) && DisposeAddedToQueue(dispose, bucket.value_or(BucketID()));
}

void LocalInventoryController::UpdateBucketVersion(const BucketID& bucket, Guid version) {
  if (auto* found = InventoryExtensions::FindBucket(inventory, bucket.Bucket)) found->Version = version;
}

void LocalInventoryController::ActualizeLocalInventory(const UserInventory& server, InventoryUpdateEventMode mode) {
  const UserInventory previous = std::exchange(inventory, server);
  for (const auto& request : queue.GetQueue()) request->Replay(*this);

  using enum InventoryUpdateEventMode;
  if (mode == RaiseAnyway || (mode == RaiseIfChanged && !InventoryExtensions::IsInventoryEquals(inventory, previous)) ||
      (mode == RaiseIfDifferent && backend::ToJson(inventory) != backend::ToJson(previous)))
    InventoryUpdated.Fire();
}

}  // namespace lumora
