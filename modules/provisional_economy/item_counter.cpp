#include "modules/provisional_economy/item_counter.h"

namespace lumora {

void ItemCounter::Describe(Fields& fields) {
  fields("label", label);
  fields("itemName", itemName);
}

void ItemCounter::Inject(Injector& needs) {
  needs(inventoryManager);
  needs(catalogue);
  needs(signalBus);
}

void ItemCounter::Created() {
  Keep(signalBus->On<InventoryUpdatedSignal>([this](const InventoryUpdatedSignal&) { Show(); }));
  Show();
}

void ItemCounter::Show() {
  const auto info = catalogue->GetItemByName(itemName);
  if (label) label->text = std::to_string(info ? inventoryManager->AmountOf(info->Id) : 0);
}

void RewardAmount::Describe(Fields& fields) {
  fields("label", label);
  fields("pool", pool);
  fields("itemName", itemName);
}

void RewardAmount::Created() {
  int amount = 0;
  for (const auto& reward : rewardManager->GetRewards(pool, 0))
    if (reward->Value == itemName) amount += reward->Amount;
  label->text = "+" + std::to_string(amount);
}

}  // namespace lumora
