#pragma once
#include "framework/module_frame/module.h"

namespace lumora {

// Knows which level the player is on, and rewards a level once.
ModuleLibrary LevelProgressModule();

}  // namespace lumora
