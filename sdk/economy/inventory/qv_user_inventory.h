#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/date_time.h"
#include "base/guid.h"
#include "sdk/core/settings/qv_inventory_item.h"

// The inventory as the game sees it: snapshots, which change nothing.
namespace lumora {

namespace backend::tallyhold {
struct Bucket;
struct ItemUnit;
struct NextItemUnit;
struct UserInventory;
}  // namespace backend::tallyhold

inline constexpr char MainBucketName[] = "@";
inline bool IsMainBucketId(std::string_view name) { return name.empty() || name == MainBucketName; }
// Of a bucket that only one request knows: its goods pass through, and the game never sees them there.
inline bool IsPassageId(std::string_view name) { return name.starts_with("via-"); }
inline std::string NewPassageId() { return "via-" + Guid::New().Text(); }

// What the game grants and spends.
struct QVInventoryItemAmountPair {
  QVInventoryItemAmountPair(std::shared_ptr<const QVInventoryItem> item, int amount)
      : Amount(amount), Item(std::move(item)) {}
  int Amount;
  std::shared_ptr<const QVInventoryItem> Item;
};

struct QVGenericInventoryItemAmountPair {
  QVGenericInventoryItemAmountPair(Guid item, int amount) : Amount(amount), ItemId(item) {}
  explicit QVGenericInventoryItemAmountPair(const backend::tallyhold::ItemUnit& stack);
  int Amount;
  Guid ItemId;
  bool operator==(const QVGenericInventoryItemAmountPair&) const = default;
};

struct QVBucket {
  QVBucket() = default;
  explicit QVBucket(const backend::tallyhold::Bucket& bucket);
  Guid Version;    // empty until the server has seen it
  std::string Id;  // its name; empty for a primary bucket that does not exist yet
  std::vector<QVGenericInventoryItemAmountPair> Goods;
};

struct QVUserInventory {
  QVUserInventory() = default;
  explicit QVUserInventory(const backend::tallyhold::UserInventory& inventory);
  QVBucket PrimaryBucket;
  std::vector<QVBucket> AdditionalBuckets, DetachedBuckets;
};

// What a subscription will deliver next.
struct QVNextItem {
  explicit QVNextItem(const backend::tallyhold::NextItemUnit& next);
  QVGenericInventoryItemAmountPair Item;
  DateTime When;
};

struct QVBucketComparer {
  // Whether each of the first has one of its name in the second, with the same version and number of stacks.
  static bool Equals(const std::vector<QVBucket>& first, const std::vector<QVBucket>& second);
};

}  // namespace lumora
