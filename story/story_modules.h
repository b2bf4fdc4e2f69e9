#pragma once
#include <string_view>

#include "framework/module_frame/module.h"

namespace lumora {

ModuleLibrary VarovUvazedeModule();  // the maps' services, and the engine that runs a story
ModuleLibrary BrackwaterModule();    // this game's rules for chapters and missions

// The names under which the project's container has the containers of the two.
inline constexpr std::string_view VarovUvazedeModuleContainer = "VarovUvazedeModuleContainer",
                                  BrackwaterContainer = "BrackwaterContainer";

}  // namespace lumora
