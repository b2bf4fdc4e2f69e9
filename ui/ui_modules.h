#pragma once
#include "framework/module_frame/module.h"

namespace lumora {

// All modules of the user interface's shell.
ModuleLibraries UiModules();

// One by one.
ModuleLibrary AssetBundlesModule();
ModuleLibrary PopupModule();
ModuleLibrary PopupViewModule();
ModuleLibrary MessagePopupsModule();
ModuleLibrary AudioModule();

}  // namespace lumora
