#pragma once
#include <string>
#include <vector>

#include "framework/module_frame/module.h"

namespace lumora {

// Installs the modules of a profile on the content that Device::Current() ships, as a start of the game would, and
// compares what their code names with what is there: bundles, the configurations in them, the popups in their lists,
// and places on the HUD. Answers a line for each mistake.
std::vector<std::string> CheckProfile(const std::string& profile, ModuleLibraries modules);

}  // namespace lumora
