/*
 * Checks the display list against a hand-made snapshot, while names still come from the real
 * catalogue of the inventory module.
 */
#include "modules/inventory_views/inventory_items.h"

#include <gmock/gmock.h>

#include "framework/placeholders/game_module_placeholders.h"
#include "framework/testing.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/economy/inventory/qv_user_inventory.h"

namespace lumora {

ModuleLibrary InventoryModule();

namespace {

class OwnedItems : public testing::Test {
 protected:
  // Derives from both types, because the code under test reaches the buckets by a dynamic_cast
  // from the base.
  struct Snapshot : BaseUserInventoryEntity, QVUserInventory {};
  struct Inventory : PlaceholderInventoryManager {
    std::shared_ptr<BaseUserInventoryEntity> GetInventory() override { return snapshot; }
    std::shared_ptr<Snapshot> snapshot = std::make_shared<Snapshot>();
  };
  OwnedItems() {
    InitSdk();
    // Rebound before Inject, so that the items object receives this inventory and not the
    // module's.
    game.project.Rebind<IInventoryManager>().Instance(inventory);
    game.project.Inject(items);
  }

  TestProject game{{InventoryModule()}};
  const std::shared_ptr<Inventory> inventory = std::make_shared<Inventory>();
  InventoryItems items;
};

TEST_F(OwnedItems, AreSummedOverTheirBucketsWithTheLargestAmountFirst) {
  using Item = QVInventoryItemsGenerated;
  const auto bucket = [](std::vector<QVGenericInventoryItemAmountPair> goods) {
    QVBucket made;
    made.Goods = std::move(goods);
    return made;
  };
  inventory->snapshot->PrimaryBucket = bucket({{Item::Star_Id, 4}, {Item::Crystal_Id, 3}, {Item::Gear_Id, 0}});
  // The unknown item has the largest amount and would come first if the catalogue did not have to
  // know it.
  inventory->snapshot->AdditionalBuckets = {bucket({}), bucket({{Item::Coin_Id, 4}, {Item::Crystal_Id, 2}}),
                                            bucket({{Guid::New(), 9}})};
  // Detached stars must not count, or the stars would show 54.
  inventory->snapshot->DetachedBuckets = {bucket({{Item::Star_Id, 50}})};
  std::vector<std::string> lines;
  for (const InventoryItemEntity& item : items.GetInventoryItems())
    lines.push_back(std::to_string(item.Amount) + ' ' + item.Name);
  // Crystals are 3 + 2 = 5 over two buckets, the gear with 0 is left out, and stars and coins tie
  // at 4.
  EXPECT_THAT(lines, testing::ElementsAre("5 Crystals", "4 Stars", "4 Season coins"));
}

}  // namespace
}  // namespace lumora
