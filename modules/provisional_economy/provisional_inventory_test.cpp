/*
 * Checks both limits of an item's amount through the inventory contracts: a grant past the largest
 * int and a disposal below zero must each stop at the limit.
 */
#include <gtest/gtest.h>

#include <limits>

#include "framework/contracts/inventory.h"
#include "framework/testing.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {

ModuleLibrary ProvisionalEconomyModule();

namespace {

constexpr int Most = std::numeric_limits<int>::max();

TEST(ProvisionalInventory, AmountsStayWithinTheirRange) {
  TestProject game({PlayerProfileModule(), ProvisionalEconomyModule()});
  InitSdk();
  const auto items = game.project.Get<IItemsManager>();
  const auto inventory = game.project.Get<IInventoryManager>();
  const Guid& crystal = QVInventoryItemsGenerated::Crystal_Id;
  EXPECT_EQ(inventory->AmountOf(crystal), 20);
  // The player has 20 already, so a plain sum would overflow an int.
  items->GrantItem({crystal, Most}, "");
  EXPECT_EQ(inventory->AmountOf(crystal), Most);
  items->DisposeItem({crystal, Most}, "");
  // Nothing is left by now, so this would lead to -5.
  items->DisposeItem({crystal, 5}, "");
  EXPECT_EQ(inventory->AmountOf(crystal), 0);
}

}  // namespace
}  // namespace lumora
