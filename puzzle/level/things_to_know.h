#pragma once
#include <set>
#include <string>

#include "puzzle/core/board/level.h"

namespace lumora::puzzle {

// What a player must know to play a level: the classes of all that its cells begin with or that falls in, and of its
// goals, by their short names: "BarrelComponent". Strength, size and colour make no difference.
std::set<std::string> ThingsToKnow(const Match3Level& level);

}  // namespace lumora::puzzle
