#include "sdk/economy/inventory/inventory_extensions.h"

#include <algorithm>

#include "sdk/core/logging/qv_debug.h"
#include "sdk/economy/inventory/qv_user_inventory.h"

namespace lumora::InventoryExtensions {
namespace {

using backend::tallyhold::ItemID;
using backend::tallyhold::ItemUnit;

auto Named(auto& buckets, std::string_view name) {
  return std::ranges::find_if(buckets, [&](const Bucket& bucket) { return bucket.Id.Bucket == name; });
}

auto StackOf(auto& goods, Guid item) {
  return std::ranges::find_if(goods, [&](const auto& stack) { return stack.Item.Id == item; });
}

int32_t Limited(int64_t amount) { return static_cast<int32_t>(std::clamp<int64_t>(amount, INT32_MIN, INT32_MAX)); }

struct Total {
  ItemID Item;
  int64_t Amount;
};

std::vector<Total> AddedUp(const Goods& goods) {
  std::vector<Total> totals;
  for (const ItemUnit& entry : goods) {
    if (const auto total = StackOf(totals, entry.Item.Id); total != totals.end()) {
      total->Amount += entry.Amount;
    } else {
      totals.push_back({entry.Item, entry.Amount});
    }
  }
  return totals;
}

// A primary bucket that does not exist yet is an empty one without a name.
void ForceCreatePrimaryBucket(UserInventory& inventory, const BucketID& id) {
  if (IsMainBucketId(id.Bucket) && inventory.Primary.Id.Bucket.empty())
    inventory.Primary.Id = {.App = id.App, .User = id.User, .Bucket = MainBucketName};
}

void AddItemsToBucket(Bucket& bucket, const Goods& goods) {
  for (const auto& [item, amount] : AddedUp(goods)) {
    if (const auto stack = StackOf(bucket.Goods, item.Id); stack != bucket.Goods.end()) {
      stack->Amount = Limited(stack->Amount + amount);
    } else {
      bucket.Goods.push_back({.Amount = Limited(amount), .Item = item});
    }
  }
}

bool Holds(const Bucket& bucket, const Total& wanted) {
  const Guid item = wanted.Item.Id;
  const auto stack = StackOf(bucket.Goods, item);
  if (stack == bucket.Goods.end()) {
    QVDebug::Tallyhold.LogError(
        "InventoryController:: Can't dispose item \"{0}\" because it does not exists in specified bucket.",
        {item.Text()});
    return false;
  }
  if (wanted.Amount == 0) {
    QVDebug::Tallyhold.LogError("InventoryController:: Can't dispose zero amount of item \"{0}\" from inventory.",
                                {item.Text()});
  } else if (stack->Amount < wanted.Amount) {
    QVDebug::Tallyhold.LogError(
        "InventoryController:: Can't dispose item \"{0}\" from inventory, because it have less amount ({1}) than "
        "needed ({2}).",
        {item.Text(), std::to_string(stack->Amount), std::to_string(wanted.Amount)});
    return false;
  }
  return true;
}

bool RemoveItemsFromBucket(Bucket& bucket, const Goods& goods, bool isPartOfTrade) {
  std::vector<Total> wanted = AddedUp(goods);
  if (!std::ranges::all_of(wanted, [&](const Total& total) { return Holds(bucket, total); })) return false;
  std::erase_if(wanted, [](const Total& total) { return total.Amount == 0; });
  for (const auto& [item, amount] : wanted) {
    const auto stack = StackOf(bucket.Goods, item.Id);
    stack->Amount = Limited(stack->Amount - amount);
    if (stack->Amount < 1) bucket.Goods.erase(stack);
  }
  return isPartOfTrade || !wanted.empty();
}

}  // namespace

const Bucket* FindBucket(const UserInventory& inventory, std::string_view name) {
  if (IsMainBucketId(name)) return &inventory.Primary;
  for (const auto* list : {&inventory.Additional, &inventory.Detached})
    if (const auto found = Named(*list, name); found != list->end()) return &*found;
  return nullptr;
}

Bucket* FindBucket(UserInventory& inventory, std::string_view name) {
  return const_cast<Bucket*>(FindBucket(std::as_const(inventory), name));
}

int AmountOf(const Bucket& bucket, Guid item) {
  const auto stack = StackOf(bucket.Goods, item);
  return stack == bucket.Goods.end() ? 0 : stack->Amount;
}

void ApplyGrant(UserInventory& inventory, const Goods& goods, const BucketID& id, Version version) {
  ForceCreatePrimaryBucket(inventory, id);
  Bucket* bucket = FindBucket(inventory, id.Bucket);
  if (!bucket) bucket = &inventory.Additional.emplace_back(Bucket{.Id = id});
  AddItemsToBucket(*bucket, goods);
  if (version) bucket->Version = *version;
}

bool ApplyDispose(UserInventory& inventory, const Goods& goods, const BucketID& id, bool isPartOfTrade,
                  Version version) {
  ForceCreatePrimaryBucket(inventory, id);
  Bucket* bucket = FindBucket(inventory, id.Bucket);
  if (!bucket) {
    QVDebug::Tallyhold.LogError("InventoryController:: Can't find bucket \"{0}\" for dispose goods.", {id.Bucket});
    return false;
  }
  if (!RemoveItemsFromBucket(*bucket, goods, isPartOfTrade)) return false;
  if (version) bucket->Version = *version;
  return true;
}

bool ApplyTrade(UserInventory& inventory, const Goods& grant, const Goods& dispose, const BucketID& to,
                const BucketID& from) {
  if (!ApplyDispose(inventory, dispose, from, true)) return false;
  ApplyGrant(inventory, grant, to);
  return true;
}

bool ApplyDropBucket(UserInventory& inventory, const BucketID& id, bool fromDetachedList) {
  auto& list = fromDetachedList ? inventory.Detached : inventory.Additional;
  const auto found = Named(list, id.Bucket);
  if (found == list.end()) {
    QVDebug::Tallyhold.LogError(
        "InventoryController:: Can't drop bucket \"{0}\" from inventory, becase it does not exists.", {id.Bucket});
    return false;
  }
  list.erase(found);
  return true;
}

bool IsInventoryEquals(const UserInventory& source, const UserInventory& target) {
  const auto same = [](const std::vector<QVBucket>& first, const std::vector<QVBucket>& second) {
    return first.size() == second.size() && QVBucketComparer::Equals(first, second);
  };
  const QVUserInventory one(source), other(target);
  return same({one.PrimaryBucket}, {other.PrimaryBucket}) && same(one.AdditionalBuckets, other.AdditionalBuckets) &&
         same(one.DetachedBuckets, other.DetachedBuckets);
}

}  // namespace lumora::InventoryExtensions
