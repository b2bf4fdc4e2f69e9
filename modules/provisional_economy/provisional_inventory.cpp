#include "modules/provisional_economy/provisional_inventory.h"

#include <algorithm>
#include <limits>

#include "engine/assets/assets.h"
#include "engine/draw/texture.h"
#include "engine/objects/world.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {
namespace {

struct Item {
  const Guid& id;
  const char* name;
  const char* shownName;
  int initialAmount;
  const char* icon;
};
using Ids = QVInventoryItemsGenerated;
const Item Catalogue[] = {
    {Ids::Crystal_Id, "Crystal", "Crystals", 20, "art/crystal"},
    {Ids::Coin_Id, "Coin", "Coins", 0, "art/coin"},
    {Ids::RocketPreGameBooster_Id, "RocketPreGameBooster", "Rocket", 3, "art/goals/rocket"},
    {Ids::BombPreGameBooster_Id, "BombPreGameBooster", "Bomb", 3, "art/goals/bomb"},
    {Ids::LightbulbPreGameBooster_Id, "LightbulbPreGameBooster", "Light bulb", 3, "art/goals/bulb"},
    {Ids::PlusXMovesPreGameBooster_Id, "PlusXMovesPreGameBooster", "3 more moves", 3, "art/fx/plus3"},
};

}  // namespace

void ProvisionalInventory::Inject(Injector& needs) {
  needs(world);
  needs(signalBus);
  needs(profileManager);
}

// --- amounts

std::optional<BaseInventoryItemEntity> ProvisionalInventory::GetItem(const Guid& id) {
  const auto profile = profileManager->GetOrEmpty<ProvisionalInventoryProfile>();
  if (const int* changed = profile->Amounts.Find(id.Text())) return {{id, std::max(0, *changed)}};
  const auto item = GetItemById(id);
  return {{id, item ? item->InitialAmount : 0}};
}

TransactionEntity::Amounts ProvisionalInventory::GetCurrencyBalance() {
  TransactionEntity::Amounts balance;
  for (const Item& item : Catalogue) balance[item.id] = AmountOf(item.id);
  return balance;
}

Transaction ProvisionalInventory::Change(const Items& grant, const Items& spend) {
  const auto before = GetCurrencyBalance();
  const auto add = [this](const BaseInventoryItemEntity& item, int sign) {
    const int64_t amount = int64_t(AmountOf(item.Id)) + sign * int64_t(item.Amount);
    profileManager->GetOrEmpty<ProvisionalInventoryProfile>()->Amounts[item.Id.Text()] =
        static_cast<int>(std::clamp<int64_t>(amount, 0, std::numeric_limits<int>::max()));
  };
  for (const auto& item : grant) add(item, 1);
  for (const auto& item : spend) add(item, -1);
  profileManager->Save();
  const auto after = GetCurrencyBalance();
  transactions.push_back(std::make_shared<TransactionEntity>(before, after,
                                                             TransactionEntity::GetCurrencySource(before, after),
                                                             TransactionEntity::GetCurrencySink(before, after)));
  signalBus->Fire(InventoryUpdatedSignal{});
  return transactions.back();
}

// --- the catalogue

std::vector<ItemInformation> ProvisionalInventory::GetAllAvailableItems() {
  std::vector<ItemInformation> items;
  for (const Item& item : Catalogue)
    items.push_back({.Id = item.id,
                     .Name = item.name,
                     .NameForDisplay = item.shownName,
                     .InitialAmount = item.initialAmount,
                     .IconName = item.icon});
  return items;
}

std::optional<ItemInformation> ProvisionalInventory::GetItemById(const Guid& id) {
  for (ItemInformation& item : GetAllAvailableItems())
    if (item.Id == id) return item;
  return {};
}
std::optional<ItemInformation> ProvisionalInventory::GetItemByName(const std::string& name) {
  for (ItemInformation& item : GetAllAvailableItems())
    if (item.Name == name) return item;
  return {};
}
std::shared_ptr<Sprite> ProvisionalInventory::GetIconSprite(const Guid& id) {
  const auto item = GetItemById(id);
  return item ? world->Use<Assets>().Load<Sprite>(item->IconName) : nullptr;
}

}  // namespace lumora
