#include "sdk/economy/inventory/qv_user_inventory.h"

#include <algorithm>

#include "backend/api/tallyhold.h"

namespace lumora {

QVGenericInventoryItemAmountPair::QVGenericInventoryItemAmountPair(const backend::tallyhold::ItemUnit& stack)
    : Amount(stack.Amount), ItemId(stack.Item.Id) {}

QVBucket::QVBucket(const backend::tallyhold::Bucket& bucket)
    : Version(bucket.Version), Id(bucket.Id.Bucket), Goods(bucket.Goods.begin(), bucket.Goods.end()) {}

QVUserInventory::QVUserInventory(const backend::tallyhold::UserInventory& inventory)
    : PrimaryBucket(inventory.Primary),
      AdditionalBuckets(inventory.Additional.begin(), inventory.Additional.end()),
      DetachedBuckets(inventory.Detached.begin(), inventory.Detached.end()) {
  std::erase_if(AdditionalBuckets, [](const QVBucket& bucket) { return IsPassageId(bucket.Id); });
}

QVNextItem::QVNextItem(const backend::tallyhold::NextItemUnit& next) : Item(next.Unit), When(next.When) {}

bool QVBucketComparer::Equals(const std::vector<QVBucket>& first, const std::vector<QVBucket>& second) {
  return std::ranges::all_of(first, [&](const QVBucket& bucket) {
    const auto other = std::ranges::find(second, bucket.Id, &QVBucket::Id);
    return other != second.end() && other->Version == bucket.Version && other->Goods.size() == bucket.Goods.size();
  });
}

}  // namespace lumora
