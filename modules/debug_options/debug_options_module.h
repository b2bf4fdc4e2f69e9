#pragma once
#include "framework/module_frame/module.h"

namespace lumora {

// The panel for testers, with all that it can change. game/modules.cpp leaves it out: only the testers' program has it.
ModuleLibrary DebugOptionsModule();

}  // namespace lumora
