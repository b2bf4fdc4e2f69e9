#pragma once
#include <functional>
#include <string>
#include <vector>

#include "sdk/core/runtime/safe_callback.h"
#include "sdk/economy/inventory/qv_user_inventory.h"

// What the economy's facades ask of TallyholdController. An empty name of a bucket means the main one.
namespace lumora {

class IInventoryMediator {
 public:
  using Items = std::vector<QVInventoryItemAmountPair>;

  virtual int GetItemAmount(const QVInventoryItem& item, const std::string& bucket) const = 0;
  virtual QVUserInventory GetLocalApiInventory() const = 0;
  virtual void RetrieveInventory(std::function<void(QVUserInventory)> onSuccess, OnFail onFail) = 0;
  virtual void GrantItems(const Items& items, const std::string& bucket) = 0;
  virtual void ExchangeItems(const Items& grantItems, const Items& disposeItems, const std::string& grantToBucket,
                             const std::string& disposeFromBucket) = 0;
  virtual void DisposeItems(const Items& items, const std::string& bucket) = 0;
  virtual void DropBucket(const std::string& bucket, bool fromDetached) = 0;

 protected:
  ~IInventoryMediator() = default;
};

// payments: ICouponsMediator, IStoreMediator

}  // namespace lumora
