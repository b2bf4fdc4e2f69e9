#pragma once
#include "framework/contracts/inventory.h"
#include "modules/debug_options/options_group.h"

namespace lumora {

// How many of each item the player owns.
class ItemOptions final : public OptionsGroup {
 public:
  void Initialize() override;

 private:
  void ReadCatalogue();
  void OfferItems();
  const ItemInformation* Chosen() const;
  void SetAmount(const ItemInformation* item, int amount) const;
  int AmountOf(const ItemInformation& item) const;

  std::vector<ItemInformation> availableItems, inventoryItems;  // all, and those of the chosen category
  CategorySelection category, inventoryItem;
};

}  // namespace lumora
