/*
 * Builds the list of owned items for display: it adds up the stacks of the primary and additional
 * buckets, joins names and icons from the catalogue, and sorts by amount.
 */
#include "modules/inventory_views/inventory_items.h"

#include <algorithm>
#include <climits>

#include "sdk/economy/inventory/qv_user_inventory.h"

namespace lumora {

void InventoryItems::Inject(Injector& needs) {
  needs(inventoryManager);
  needs(catalogue);
}

std::vector<InventoryItemEntity> InventoryItems::GetInventoryItems() {
  const auto snapshot = inventoryManager->GetInventory();
  // A snapshot of another type has no buckets to read and gives an empty list.
  const auto* const inventory = dynamic_cast<const QVUserInventory*>(snapshot.get());
  if (!inventory) return {};
  // Summed in 64 bits and capped at INT_MAX only when the entry is made.
  OrderedMap<Guid, int64_t> amounts;
  for (const auto& stack : inventory->PrimaryBucket.Goods) amounts[stack.ItemId] += stack.Amount;
  for (const QVBucket& bucket : inventory->AdditionalBuckets)
    for (const auto& stack : bucket.Goods) amounts[stack.ItemId] += stack.Amount;

  std::vector<InventoryItemEntity> items;
  for (const auto& [id, amount] : amounts)
    if (const auto item = catalogue->GetItemById(id); item && amount > 0)
      items.push_back({{id, static_cast<int>(std::min<int64_t>(amount, INT_MAX))},
                       item->NameForDisplay.empty() ? item->Name : item->NameForDisplay,
                       item->Icon});
  // Stable, so items with equal amounts keep the map's order.
  std::ranges::stable_sort(items, std::greater(), &InventoryItemEntity::Amount);
  return items;
}

}  // namespace lumora
