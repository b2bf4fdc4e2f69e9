#pragma once
#include <functional>

#include "base/event.h"
#include "sdk/economy/inventory/inventory_extensions.h"
#include "sdk/economy/queue/tallyhold_request.h"

namespace lumora {

// RaiseIfChanged goes by the server's versions. RaiseIfDifferent also sees the amounts, which change under the same
// version when a queued request stops counting.
enum class InventoryUpdateEventMode { NonRaise, RaiseIfChanged, RaiseAnyway, RaiseIfDifferent };

// The goods of a store package, if the store knows it.
using PackageLookUp = std::function<std::optional<InventoryExtensions::Goods>(Guid package)>;

// What the game reads: the server's inventory with all that waits in the queue done to it (optimistic updates). It is
// never saved.
class LocalInventoryController {
 public:
  using BucketID = backend::tallyhold::BucketID;
  using PackageID = backend::tallyhold::PackageID;
  using UserInventory = backend::tallyhold::UserInventory;
  using Goods = InventoryExtensions::Goods;

  LocalInventoryController(const ITallyholdQueue& queue, PackageLookUp goodsOfPackage)
      : queue(queue), goodsOfPackage(std::move(goodsOfPackage)) {}

  const UserInventory& GetUserInventory() const { return inventory; }
  int GetItemAmount(Guid item, std::string_view bucket) const;

  // --- changes in place, which raise nothing; false when they are refused
  bool GrantAddedToQueue(const Goods& goods, const BucketID& bucket);
  bool DisposeAddedToQueue(const Goods& goods, const BucketID& bucket);
  bool TradeAddedToQueue(const Goods& grant, const Goods& dispose, const BucketID& to, const BucketID& from);
  bool DropBucketAddedToQueue(const BucketID& bucket, bool fromDetachedList);
  bool ApplyPurchaseToLocal(const std::optional<BucketID>& bucket, const PackageID& package);
  // The package's goods stay when the disposal is refused.
  bool ApplyPurchaseAndDisposeToLocal(const std::optional<BucketID>& bucket, const PackageID& package,
                                      const Goods& dispose);
  void UpdateBucketVersion(const BucketID& bucket, Guid version);

  void ActualizeLocalInventory(const UserInventory& server, InventoryUpdateEventMode mode);  // starts again from that
  Event<> InventoryUpdated;

 private:
  const ITallyholdQueue& queue;
  const PackageLookUp goodsOfPackage;
  UserInventory inventory;
};

}  // namespace lumora
