/*
 * Shows the player's inventory and changes it through the SDK. The plain listing reads what the
 * device holds, the fetching one answers when the server has replied, and both use the same text.
 * Granting, spending, trading and dropping say nothing themselves, so their effect is seen by
 * listing again.
 */
#include "sdk/economy/inventory/qv_inventory.h"
#include "tools/sdk_driver/verb.h"

namespace lumora::driver {
namespace {

// Goods of the main bucket come first and without a name; each other bucket follows after "; "
// with its id in front.
std::string InventoryText(const QVUserInventory& inventory) {
  std::string text = GoodsText(inventory.PrimaryBucket.Goods);
  // The list holds pointers so that neither collection is copied. Its order puts the additional
  // buckets before the detached ones.
  for (const auto* buckets : {&inventory.AdditionalBuckets, &inventory.DetachedBuckets})
    for (const QVBucket& bucket : *buckets) text += "; " + bucket.Id + ' ' + GoodsText(bucket.Goods);
  return text;
}

}  // namespace

Verbs InventoryVerbs() {
  return {
      {"inventory", "as the device shows it: the main bucket, then the others",
       [](Order& order) { order.Say(InventoryText(QVInventory::Inventory())); }},
      {"fetch-inventory", "asks the server first",
       [](Order& order) { QVInventory::RetrieveServerInventory(order.Telling(InventoryText), order.Failed()); }},
      {"grant ITEMS [BUCKET]", "adds them", [](Order& order) { QVInventory::GrantItems(order.Items(0), order[1]); }},
      {"spend ITEMS [BUCKET]", "takes them away, if they are there",
       [](Order& order) { QVInventory::DisposeItems(order.Items(0), order[1]); }},
      {"trade ITEMS PRICE [TO] [FROM]", "both in one step, with the buckets of each",
       [](Order& order) { QVInventory::TradeItems(order.Items(0), order.Items(1), order[2], order[3]); }},
      {"drop BUCKET", "with all that is in it",
       [](Order& order) { QVInventory::DropBucketFromAdditionalList(order[0]); }},
  };
}

}  // namespace lumora::driver
