#include "modules/debug_options/puzzle_options.h"

#include "base/log.h"
#include "framework/contracts/inventory.h"
#include "puzzle/core/constants.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {
namespace {

std::vector<Guid> PregameBoosters() {
  using Goods = QVInventoryItemsGenerated;
  return {Goods::RocketPreGameBooster_Id, Goods::BombPreGameBooster_Id, Goods::LightbulbPreGameBooster_Id,
          Goods::PlusXMovesPreGameBooster_Id};
}

}  // namespace

void PuzzleOptions::Initialize() {
  AddGroupSizes();
  AddCheats();
}

void PuzzleOptions::AddGroupSizes() {
  const auto rules = Find<puzzle::ZudaDerConstants>();
  if (!rules) return;
  for (const auto& [name, size] : {std::pair("ChipsForRocket", &rules->RocketChipRequirement),
                                   std::pair("ChipsForBomb", &rules->BombChipRequirement),
                                   std::pair("ChipsForColorBomb", &rules->ColorBombChipRequirement)})
    Panel().Add("Tile tap chips requirements", name, 0, *size);
}

void PuzzleOptions::AddCheats() {
  const std::string category = "Zudader cheats";
  for (const auto& [name, told] :
       {std::pair("ClearField", "Cheat applied:  Clear field"), std::pair("WinLevel", "Cheat applied:  win level"),
        std::pair("LoseLevel", "Cheat applied:  lose level"), std::pair("AddMove", "Cheat applied:  add one move"),
        std::pair("RemoveMove", "Cheat applied:  remove one move")})
    Panel().Add(category, name, 0, [told] { log::Info(told); });
  Panel().Add(category, "MovesAmount", 0, MovesAmount);
  Panel().Add(category, "SetMoves", 0,
              [this] { log::Info("Cheat applied:  add " + std::to_string(MovesAmount) + " moves"); });
  Panel().Add(category, "AddPregameBoosters", 0, [this] { AddPregameBoosters(); });
  Panel().Add(category, "RemovePregameBoosters", 0, [this] { RemovePregameBoosters(); });
}

void PuzzleOptions::AddPregameBoosters() const {
  Items boosters;
  for (const Guid& id : PregameBoosters()) boosters.push_back({id, 1});
  if (const auto manager = Find<IItemsManager>()) manager->GrantItems(boosters, "", false);
}

void PuzzleOptions::RemovePregameBoosters() const {
  const auto inventory = Find<IInventoryManager>();
  const auto manager = Find<IItemsManager>();
  if (!inventory || !manager) return;
  Items boosters;
  for (const Guid& id : PregameBoosters())
    if (const int amount = inventory->AmountOf(id); amount > 0) boosters.push_back({id, amount});
  if (!boosters.empty()) manager->DisposeItems(boosters, "");
}

}  // namespace lumora
