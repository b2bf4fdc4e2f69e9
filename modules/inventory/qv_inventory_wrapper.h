/*
 * Places virtual methods in front of the SDK's static inventory functions, so that the manager
 * works on an object that the container binds. The wrapper holds no state and passes each call on
 * unchanged. Update notices do not come this way: InventoryManager subscribes to QVInventory
 * directly, so another implementation of the interface does not replace them.
 */
#pragma once
#include "base/interface.h"
#include "sdk/economy/inventory/qv_inventory.h"

namespace lumora {

// The SDK's inventory, as far as the game uses it; QVInventory tells what the operations do.
struct IQVInventory : Interface {
  using Pairs = QVInventory::Items;
  using Name = const std::string&;

  virtual int GetItemAmount(const std::shared_ptr<const QVInventoryItem>& goodType, Name bucket) = 0;
  // Returned by value, so a caller can walk the buckets while the SDK's own inventory changes.
  virtual QVUserInventory Inventory() = 0;
  virtual void RetrieveServerInventory(std::function<void(QVUserInventory)> onSuccess, OnFail onFail) = 0;
  virtual void GrantItems(const Pairs& items, Name bucket) = 0;
  virtual void DisposeItems(const Pairs& items, Name bucket) = 0;
  // Each bucket name belongs to the list in the same position; both are plain strings, so swapping
  // them would still compile.
  virtual void TradeItems(const Pairs& grant, const Pairs& dispose, Name grantTo, Name disposeFrom) = 0;
  // The caller must know which list holds the bucket; InventoryManager::DropBucket looks that up
  // first.
  virtual void DropBucketFromAdditionalList(Name bucket) = 0;
  virtual void DropBucketFromDetachedList(Name bucket) = 0;
};

struct QVInventoryWrapper : IQVInventory {
  int GetItemAmount(const std::shared_ptr<const QVInventoryItem>& goodType, Name bucket) override {
    return QVInventory::GetItemAmount(goodType, bucket);
  }
  QVUserInventory Inventory() override { return QVInventory::Inventory(); }
  void RetrieveServerInventory(std::function<void(QVUserInventory)> onSuccess, OnFail onFail) override {
    QVInventory::RetrieveServerInventory(std::move(onSuccess), std::move(onFail));
  }
  void GrantItems(const Pairs& items, Name bucket) override { QVInventory::GrantItems(items, bucket); }
  void DisposeItems(const Pairs& items, Name bucket) override { QVInventory::DisposeItems(items, bucket); }
  void TradeItems(const Pairs& grant, const Pairs& dispose, Name grantTo, Name disposeFrom) override {
    QVInventory::TradeItems(grant, dispose, grantTo, disposeFrom);
  }
  void DropBucketFromAdditionalList(Name bucket) override { QVInventory::DropBucketFromAdditionalList(bucket); }
  void DropBucketFromDetachedList(Name bucket) override { QVInventory::DropBucketFromDetachedList(bucket); }
};

}  // namespace lumora
