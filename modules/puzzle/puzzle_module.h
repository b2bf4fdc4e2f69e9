#pragma once
#include "framework/module_frame/module.h"

namespace lumora {

// Plays levels on a screen of their own: their configuration, the scene, and the popups around it.
ModuleLibrary PuzzleModule();

}  // namespace lumora
