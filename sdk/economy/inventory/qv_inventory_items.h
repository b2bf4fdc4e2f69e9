#pragma once
#include <memory>
#include <string_view>
#include <vector>

#include "sdk/core/settings/qv_inventory_item.h"

namespace lumora {

// The catalogue of items. Before the SDK is initialised it logs an error, and has none.
struct QVInventoryItems {
  using Item = std::shared_ptr<const QVInventoryItem>;

  static std::vector<Item> GetAllAvailableItems();
  static Item GetItemById(Guid id);  // these two throw QVNotFoundValueException
  static Item GetItemByName(std::string_view name);
  static Item TryGetItemById(Guid id);  // these two answer null
  static Item TryGetItemByName(std::string_view name);
};

// The items that the game's code names.
struct QVInventoryItemsGenerated {
  static const Guid RocketPreGameBooster_Id, BombPreGameBooster_Id, LightbulbPreGameBooster_Id,
      PlusXMovesPreGameBooster_Id, Gear_Id, Crystal_Id, Coin_Id, Star_Id, ShellGame_Id, BombQuest_Id, ScarabBeetle_Id,
      PricklyPlum_Id, Glasses_Id, ZuzuFruit_Id, BoarBristle_Id, Blueblossom_Id, RedClay_Id, Truffle_Id, RainDrop_Id,
      Veggiemite_Id;

  static auto RocketPreGameBooster() { return QVInventoryItems::GetItemById(RocketPreGameBooster_Id); }
  static auto BombPreGameBooster() { return QVInventoryItems::GetItemById(BombPreGameBooster_Id); }
  static auto LightbulbPreGameBooster() { return QVInventoryItems::GetItemById(LightbulbPreGameBooster_Id); }
  static auto PlusXMovesPreGameBooster() { return QVInventoryItems::GetItemById(PlusXMovesPreGameBooster_Id); }
  static auto Gear() { return QVInventoryItems::GetItemById(Gear_Id); }
  static auto Crystal() { return QVInventoryItems::GetItemById(Crystal_Id); }
  static auto Coin() { return QVInventoryItems::GetItemById(Coin_Id); }
  static auto Star() { return QVInventoryItems::GetItemById(Star_Id); }
  static auto ShellGame() { return QVInventoryItems::GetItemById(ShellGame_Id); }
  static auto BombQuest() { return QVInventoryItems::GetItemById(BombQuest_Id); }
  static auto ScarabBeetle() { return QVInventoryItems::GetItemById(ScarabBeetle_Id); }
  static auto PricklyPlum() { return QVInventoryItems::GetItemById(PricklyPlum_Id); }
  static auto Glasses() { return QVInventoryItems::GetItemById(Glasses_Id); }
  static auto ZuzuFruit() { return QVInventoryItems::GetItemById(ZuzuFruit_Id); }
  static auto BoarBristle() { return QVInventoryItems::GetItemById(BoarBristle_Id); }
  static auto Blueblossom() { return QVInventoryItems::GetItemById(Blueblossom_Id); }
  static auto RedClay() { return QVInventoryItems::GetItemById(RedClay_Id); }
  static auto Truffle() { return QVInventoryItems::GetItemById(Truffle_Id); }
  static auto RainDrop() { return QVInventoryItems::GetItemById(RainDrop_Id); }
  static auto Veggiemite() { return QVInventoryItems::GetItemById(Veggiemite_Id); }
};

}  // namespace lumora
