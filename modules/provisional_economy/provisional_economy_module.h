#pragma once
#include "framework/module_frame/module.h"

namespace lumora {

// Enough of an economy to play levels: an inventory on this device, and rewards that always are the same. It goes as
// soon as the modules for inventory, rewards and shop are there; they take its place by themselves.
ModuleLibrary ProvisionalEconomyModule();

}  // namespace lumora
