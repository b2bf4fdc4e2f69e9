#pragma once
#include "base/guid.h"

namespace lumora {

// The ids of the game's inventory items.
struct QVInventoryItemsGenerated {
  static const Guid RocketPreGameBooster_Id, BombPreGameBooster_Id, LightbulbPreGameBooster_Id,
      PlusXMovesPreGameBooster_Id, Gear_Id, Crystal_Id, Coin_Id, Star_Id;
};

}  // namespace lumora
