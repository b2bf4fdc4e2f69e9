#include "modules/debug_options/item_options.h"

#include <array>

#include "base/log.h"

namespace lumora {
namespace {

struct ItemsCategory {
  std::string Category;
  std::vector<std::string> ItemNames;
};

const std::array Categories{
    ItemsCategory{"Currency", {"Coin", "Star", "Crystal"}},
    ItemsCategory{"Region", {"PricklyPlum", "ScarabBeetle", "Gear", "BombQuest"}},
    ItemsCategory{"MiniGame", {"ShellGame"}},
    ItemsCategory{
        "Boosters",
        {"PlusXMovesPreGameBooster", "LightbulbPreGameBooster", "BombPreGameBooster", "RocketPreGameBooster"}},
};
const std::string Other = "Other";  // what stands in none of them

const std::string& CategoryOf(const ItemInformation& item) {
  for (const ItemsCategory& category : Categories)
    if (std::ranges::count(category.ItemNames, item.Name)) return category.Category;
  return Other;
}

struct Step {
  const char* name;
  int change, order, orderForAll;  // no change: to 0
};
constexpr Step Steps[] = {{"0", 0, 6, 4},      {"+1", 1, 7, 5},   {"+5", 5, 8, 6},   {"+50", 50, 9, 7},
                          {"+1000", 1000, 10}, {"-1", -1, 11, 8}, {"-5", -5, 12, 9}, {"-50", -50, 13, 10}};

}  // namespace

void ItemOptions::Initialize() {
  Panel().Add(category.AsOption("Items", "Category", 0, [this] { ReadCatalogue(); }));
  Panel().Add(inventoryItem.AsOption("Items", "Item", 1, [this] { OfferItems(); }));
  Panel().Add({.category = "Items", .name = "Amount", .order = 2, .kind = DebugOption::Kind::Text, .read = [this] {
                 const ItemInformation* const item = Chosen();
                 return std::to_string(item ? AmountOf(*item) : 0);
               }});
  for (const Step& step : Steps) {
    const auto change = [this, step](const ItemInformation* item) {
      if (item) SetAmount(item, step.change == 0 ? 0 : AmountOf(*item) + step.change);
    };
    Panel().Add("Items", step.name, step.order, [=, this] { change(Chosen()); });
    if (step.orderForAll != 0)
      Panel().Add("All items", step.name, step.orderForAll, [=, this] {
        for (const ItemInformation& item : availableItems) change(&item);
      });
  }
}

void ItemOptions::ReadCatalogue() {
  if (!category.Options.empty()) return;
  const auto catalogue = Find<IInventoryItemsInfoManager>();
  if (!catalogue) return log::Warning("Could not resolve IInventoryItemsInfoManager");
  availableItems = catalogue->GetAllAvailableItems();
  for (const ItemsCategory& known : Categories) category.Options.push_back(known.Category);
  if (std::ranges::count(availableItems, Other, CategoryOf)) category.Options.push_back(Other);
}

void ItemOptions::OfferItems() {
  const std::string* const chosen = category.GetSelection();
  inventoryItems.clear();
  for (const ItemInformation& item : availableItems)
    if (chosen && CategoryOf(item) == *chosen) inventoryItems.push_back(item);
  std::ranges::sort(inventoryItems, {}, &ItemInformation::Name);
  inventoryItem.Options.clear();
  for (const ItemInformation& item : inventoryItems) inventoryItem.Options.push_back(item.Name);
  if (!inventoryItem.GetSelection()) inventoryItem.Index = 0;
}

const ItemInformation* ItemOptions::Chosen() const {
  return inventoryItem.GetSelection() ? &inventoryItems[static_cast<size_t>(inventoryItem.Index)] : nullptr;
}

int ItemOptions::AmountOf(const ItemInformation& item) const {
  const auto inventory = Find<IInventoryManager>();
  return inventory ? inventory->AmountOf(item.Id) : 0;
}

void ItemOptions::SetAmount(const ItemInformation* item, int amount) const {
  const auto manager = Find<IItemsManager>();
  if (!item || !manager) return;
  if (const int current = AmountOf(*item); current > 0) manager->DisposeItems({{item->Id, current}}, "");
  if (amount > 0) manager->GrantItems({{item->Id, amount}}, "", false);
}

}  // namespace lumora
