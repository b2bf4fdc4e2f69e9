#pragma once
#include "framework/module_frame/module.h"

namespace lumora {

struct ModulesSettings;

// The installers of all libraries that the settings leave in, in the order in which they run: by their Order, then by
// full name without regard to case (a dot before any letter), then as the libraries list them.
std::vector<const ModuleInstaller*> SortedInstallers(const ModuleLibraries& libraries, const ModulesSettings& settings);

// Runs one installer. What fails is logged, and stays bound as far as it came.
void RunInstaller(const ModuleInstaller& installer, Container& project);

// Makes all classes known that documents may name, those of libraries that are left out too.
void AddClasses(const ModuleLibraries& libraries, ClassTable& classes);

// The order of full class names.
bool ComesBefore(std::string_view name, std::string_view other);

}  // namespace lumora
