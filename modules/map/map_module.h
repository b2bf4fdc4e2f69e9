#pragma once
#include "framework/module_frame/module.h"

namespace lumora {

// One screen between the levels, from which the next one starts. The story's map takes its place.
ModuleLibrary SimpleMapModule();

}  // namespace lumora
