#include "sdk/economy/qv_inventory_items.h"

namespace lumora {
namespace {
Guid Id(const char* text) { return Guid::Parse(text).value(); }
}  // namespace

using Items = QVInventoryItemsGenerated;
const Guid Items::RocketPreGameBooster_Id = Id("43e55988-f7a4-46df-8f32-bda8c77338a3");
const Guid Items::BombPreGameBooster_Id = Id("4e32a929-caf7-4c68-be30-f83fbfad36e4");
const Guid Items::LightbulbPreGameBooster_Id = Id("5781b7f9-b1a4-4156-9799-2a660bdb6720");
const Guid Items::PlusXMovesPreGameBooster_Id = Id("1e4c2e38-d791-46de-b22f-2e36e36982ec");
const Guid Items::Gear_Id = Id("6a7029b8-4bde-41c4-be26-50509b2af0f3");
const Guid Items::Crystal_Id = Id("bb36a225-dda1-420b-95a5-533d607ac43b");
const Guid Items::Coin_Id = Id("8450d31c-e705-4132-933d-75f025584ded");
const Guid Items::Star_Id = Id("4da25549-96a5-48f8-b650-f478bfb8c620");

}  // namespace lumora
