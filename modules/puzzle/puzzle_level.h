#pragma once
#include <memory>

#include "puzzle/view/level_end.h"

namespace lumora {

// Null for a level of another game.
inline std::shared_ptr<ZudaDerLevelConfigEntity> PuzzleLevel(const Level& level) {
  return std::dynamic_pointer_cast<ZudaDerLevelConfigEntity>(level);
}
int LevelNumberOf(const Level& level);  // 0 for such a one

}  // namespace lumora
