#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/services/container.h"
#include "framework/contracts/inventory.h"

namespace lumora {

// An amount with the name that the catalogue gives its item.
struct InventoryItemEntity : BaseInventoryItemEntity {
  std::string Name;
  std::shared_ptr<Sprite> Icon;
};

// What the player owns, the largest amounts first. Buckets that are detached do not count.
class InventoryItems {
 public:
  void Inject(Injector& needs);
  std::vector<InventoryItemEntity> GetInventoryItems();

 private:
  std::shared_ptr<IInventoryManager> inventoryManager;
  std::shared_ptr<IInventoryItemsInfoManager> catalogue;
};

}  // namespace lumora
