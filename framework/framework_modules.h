#pragma once
#include "framework/modules/module.h"

namespace lumora {

// The framework's own modules, one library each.
ModuleLibrary PlayerProfileModule();

// All of them, with the contracts' placeholders.
ModuleLibraries FrameworkModules();

}  // namespace lumora
