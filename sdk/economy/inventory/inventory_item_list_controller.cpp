#include "sdk/economy/inventory/inventory_item_list_controller.h"

#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/core/settings/settings.h"

namespace lumora {

InventoryItemListController::InventoryItemListController(SdkRuntime& sdk) : BaseController(sdk) {
  const Json& list = sdk.Settings().Items.InventoryItems;
  if (list.IsNull()) return;
  for (const Json& entry : list.Items()) {
    const auto item = std::make_shared<const QVInventoryItem>(QVInventoryItem::FromJson(entry));
    items[item->Id] = item;
  }
}

auto InventoryItemListController::GetAllItems() const -> std::vector<Item> {
  std::vector<Item> all;
  for (const auto& [id, item] : items) all.push_back(item);
  return all;
}

auto InventoryItemListController::GetItemById(Guid id) const -> Item {
  if (Item item = TryGetItemById(id)) return item;
  throw QVNotFoundValueException("Inventory item with id \"" + id.Text() + "\" doesn't exist!");
}

auto InventoryItemListController::GetItemByName(std::string_view name) const -> Item {
  if (Item item = TryGetItemByName(name)) return item;
  throw QVNotFoundValueException("Inventory tem with name \"" + std::string(name) + "\" doesn't exist!");
}

auto InventoryItemListController::TryGetItemById(Guid id) const -> Item {
  const Item* found = items.Find(id);
  return found ? *found : nullptr;
}

auto InventoryItemListController::TryGetItemByName(std::string_view name) const -> Item {
  for (const auto& [id, item] : items)
    if (item->Name == name) return item;
  return nullptr;
}

}  // namespace lumora
