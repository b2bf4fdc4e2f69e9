#pragma once
#include <memory>
#include <string_view>
#include <vector>

#include "sdk/core/base_controller.h"
#include "sdk/core/settings/qv_inventory_item.h"

namespace lumora {

// The catalogue of items, read once from the settings. Of two with one id the later stands in the place of the earlier.
class InventoryItemListController : public BaseController {
 public:
  using Item = std::shared_ptr<const QVInventoryItem>;

  explicit InventoryItemListController(SdkRuntime& sdk);

  std::vector<Item> GetAllItems() const;
  Item GetItemById(Guid id) const;  // these two throw QVNotFoundValueException
  Item GetItemByName(std::string_view name) const;
  Item TryGetItemById(Guid id) const;  // these two answer null
  Item TryGetItemByName(std::string_view name) const;

 private:
  OrderedMap<Guid, Item> items;
};

}  // namespace lumora
