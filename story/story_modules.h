#pragma once
#include <string_view>

#include "framework/module_frame/module.h"

namespace lumora {

ModuleLibrary VarovUvazedeModule();    // the maps' services, and the engine that runs a story
ModuleLibrary BrackwaterModule();      // this game's rules for chapters and missions
ModuleLibrary VarovUvazedeUIModule();  // panels, dialogs and speech bubbles, and the nodes that show them
ModuleLibrary VignetteModule();
ModuleLibrary TextShowModule();  // titles over the map

// The names under which the project's container has their containers.
inline constexpr std::string_view VarovUvazedeModuleContainer = "VarovUvazedeModuleContainer",
                                  BrackwaterContainer = "BrackwaterContainer", StoryUiContainer = "VarovUvazedeUI";

}  // namespace lumora
