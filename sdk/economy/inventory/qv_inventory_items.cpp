#include "sdk/economy/inventory/qv_inventory_items.h"

#include "sdk/core/sdk_state_checker.h"
#include "sdk/economy/inventory/inventory_item_list_controller.h"

namespace lumora {

std::vector<QVInventoryItems::Item> QVInventoryItems::GetAllAvailableItems() {
  const auto* catalogue = AfterInit<InventoryItemListController>("get all available items");
  return catalogue ? catalogue->GetAllItems() : std::vector<Item>();
}

QVInventoryItems::Item QVInventoryItems::GetItemById(Guid id) {
  const auto* catalogue = AfterInit<InventoryItemListController>("get item by id");
  return catalogue ? catalogue->GetItemById(id) : nullptr;
}

QVInventoryItems::Item QVInventoryItems::GetItemByName(std::string_view name) {
  const auto* catalogue = AfterInit<InventoryItemListController>("get item by name");
  return catalogue ? catalogue->GetItemByName(name) : nullptr;
}

QVInventoryItems::Item QVInventoryItems::TryGetItemById(Guid id) {
  const auto* catalogue = AfterInit<InventoryItemListController>("try get item by id");
  return catalogue ? catalogue->TryGetItemById(id) : nullptr;
}

QVInventoryItems::Item QVInventoryItems::TryGetItemByName(std::string_view name) {
  const auto* catalogue = AfterInit<InventoryItemListController>("try get item by name");
  return catalogue ? catalogue->TryGetItemByName(name) : nullptr;
}

const Guid QVInventoryItemsGenerated::RocketPreGameBooster_Id = *Guid::Parse("43e55988-f7a4-46df-8f32-bda8c77338a3");
const Guid QVInventoryItemsGenerated::BombPreGameBooster_Id = *Guid::Parse("4e32a929-caf7-4c68-be30-f83fbfad36e4");
const Guid QVInventoryItemsGenerated::LightbulbPreGameBooster_Id = *Guid::Parse("5781b7f9-b1a4-4156-9799-2a660bdb6720");
const Guid QVInventoryItemsGenerated::PlusXMovesPreGameBooster_Id =
    *Guid::Parse("1e4c2e38-d791-46de-b22f-2e36e36982ec");
const Guid QVInventoryItemsGenerated::Gear_Id = *Guid::Parse("6a7029b8-4bde-41c4-be26-50509b2af0f3");
const Guid QVInventoryItemsGenerated::Crystal_Id = *Guid::Parse("bb36a225-dda1-420b-95a5-533d607ac43b");
const Guid QVInventoryItemsGenerated::Coin_Id = *Guid::Parse("8450d31c-e705-4132-933d-75f025584ded");
const Guid QVInventoryItemsGenerated::Star_Id = *Guid::Parse("4da25549-96a5-48f8-b650-f478bfb8c620");
const Guid QVInventoryItemsGenerated::ShellGame_Id = *Guid::Parse("2e12e6ae-8bab-4863-b275-4004b521e9cc");
const Guid QVInventoryItemsGenerated::BombQuest_Id = *Guid::Parse("bf731370-8862-4604-bf8d-f5728b2020e1");
const Guid QVInventoryItemsGenerated::ScarabBeetle_Id = *Guid::Parse("b45ae0dd-1075-4edb-bc35-37f482a2bd2a");
const Guid QVInventoryItemsGenerated::PricklyPlum_Id = *Guid::Parse("067ca282-c67a-4a9b-8d5c-6ba55101f05c");
const Guid QVInventoryItemsGenerated::Glasses_Id = *Guid::Parse("110d1df3-1598-4dce-9421-5bda50bf7654");
const Guid QVInventoryItemsGenerated::ZuzuFruit_Id = *Guid::Parse("d6fa25ba-dfae-41f0-8685-1260473b77c3");
const Guid QVInventoryItemsGenerated::BoarBristle_Id = *Guid::Parse("bf9c2322-a93f-4b58-841d-a7834e674733");
const Guid QVInventoryItemsGenerated::Blueblossom_Id = *Guid::Parse("e9bcf6b9-d2f3-49ca-9237-ee79864e88a9");
const Guid QVInventoryItemsGenerated::RedClay_Id = *Guid::Parse("eb4782cb-759b-4767-959e-e24a9d573483");
const Guid QVInventoryItemsGenerated::Truffle_Id = *Guid::Parse("95610dea-0f16-4505-ac14-23d92d2ddedd");
const Guid QVInventoryItemsGenerated::RainDrop_Id = *Guid::Parse("38419884-479d-427e-a548-837ef9524c35");
const Guid QVInventoryItemsGenerated::Veggiemite_Id = *Guid::Parse("387847df-ef45-4b24-9209-2fc0a084e2a2");

}  // namespace lumora
