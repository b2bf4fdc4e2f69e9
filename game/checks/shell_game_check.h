#pragma once
#include "base/json.h"

namespace lumora {

// Both throw a JsonError for the first mistake, at its place.
void CheckShellGame(const Json& config);    // minigames.shell_game as people write it: it must be playable
void CheckShellGamePool(const Json& pool);  // a mini-game pays nothing but items

}  // namespace lumora
