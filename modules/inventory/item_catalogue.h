#pragma once
#include "engine/services/container.h"
#include "framework/contracts/inventory.h"

namespace lumora {

class World;

// The SDK's items with their texts and icons, read when they are first asked for.
class ItemCatalogue : public IInventoryItemsInfoManager, public IItemsIconsManager {
 public:
  static constexpr char DESCRIPTION_META_KEY[] = "Description", REWARD_NAME_META_KEY[] = "PrettyName",
                        ICON__META_KEY[] = "Icon";

  void Inject(Injector& needs);

  std::vector<ItemInformation> GetAllAvailableItems() override { return GetItems(); }
  std::optional<ItemInformation> GetItemById(const Guid& id) override;
  std::optional<ItemInformation> GetItemByName(const std::string& name) override;  // of two with one name the later
  std::shared_ptr<Sprite> GetIconSprite(const Guid& id) override;

 protected:
  const std::vector<ItemInformation>& GetItems();

 private:
  std::shared_ptr<World> world;
  std::vector<ItemInformation> items;
};

}  // namespace lumora
