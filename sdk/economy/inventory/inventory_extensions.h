#pragma once
#include <optional>
#include <string_view>
#include <vector>

#include "backend/api/tallyhold.h"

// One change to one inventory. A bucket is found by its name alone, a stack by its item's id. What is refused is
// logged, answers false and changes no amount. Entries that name one item count as their sum, and amounts stop at their
// limits.
namespace lumora::InventoryExtensions {

using backend::tallyhold::Bucket;
using backend::tallyhold::BucketID;
using backend::tallyhold::UserInventory;
using Goods = std::vector<backend::tallyhold::ItemUnit>;
using Version = std::optional<Guid>;  // the bucket's new one

const Bucket* FindBucket(const UserInventory& inventory, std::string_view name);  // the primary one is always found
Bucket* FindBucket(UserInventory& inventory, std::string_view name);
int AmountOf(const Bucket& bucket, Guid item);

// Makes the bucket if there is none.
void ApplyGrant(UserInventory& inventory, const Goods& goods, const BucketID& bucket, Version version = {});
// Spending nothing is refused, unless it is part of a trade.
bool ApplyDispose(UserInventory& inventory, const Goods& goods, const BucketID& bucket, bool isPartOfTrade,
                  Version version = {});
bool ApplyTrade(UserInventory& inventory, const Goods& grant, const Goods& dispose, const BucketID& to,
                const BucketID& from);
bool ApplyDropBucket(UserInventory& inventory, const BucketID& bucket, bool fromDetachedList);

// By the buckets' names, versions and numbers of stacks. Amounts do not count: the server changes the version with
// them.
bool IsInventoryEquals(const UserInventory& source, const UserInventory& target);

}  // namespace lumora::InventoryExtensions
