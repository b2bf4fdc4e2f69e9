#pragma once

#include <cstdint>

namespace lumora::puzzle {

// The piece that a tapped group leaves.
enum class GroupBonus : uint8_t { None, Rocket, Bomb, ColorBomb };

// The sizes that tile-tap levels go by. Every board has its own; they may change while a level runs.
struct ZudaDerConstants {
  // How many pieces a tapped group needs to leave each bonus piece.
  int32_t RocketChipRequirement = 5;
  int32_t BombChipRequirement = 8;
  int32_t ColorBombChipRequirement = 10;
  GroupBonus BonusOf(int groupSize) const {
    return groupSize >= ColorBombChipRequirement ? GroupBonus::ColorBomb
           : groupSize >= BombChipRequirement    ? GroupBonus::Bomb
           : groupSize >= RocketChipRequirement  ? GroupBonus::Rocket
                                                 : GroupBonus::None;
  }
  // How far bonus pieces reach, in cells.
  int32_t BombExplosionSize = 2;
  int32_t DoubleBombExplosionSize = 3;
  int32_t DefaultRocketExtent = 0;
  int32_t BombPlusRocketExtent = 1;

  int32_t TotalSkinsForDropPieces = 3;  // only kept
};

}  // namespace lumora::puzzle
