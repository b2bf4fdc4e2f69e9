#pragma once
#include "framework/module_frame/module.h"

namespace lumora {

// Behind every contract stands something, whichever modules the game runs without: these installers come first and bind
// implementations that do nothing and answer nothing. A real module rebinds its contracts later.
std::vector<ModuleInstaller> PlaceholderInstallers();

// The two halves of the list.
std::vector<ModuleInstaller> ServicePlaceholders();     // of the framework and the content services
std::vector<ModuleInstaller> GameModulePlaceholders();  // of levels, economy, story, notifications ...

// Base of these installers.
struct PlaceholderInstaller : BaseProjectInstaller {
  static constexpr int Order = -1000;
};

}  // namespace lumora
