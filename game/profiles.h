#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/module_frame/module.h"

// Some modules exclude one another. A profile is one game that can be made of them: the file profiles/NAME.json among
// the built-in resources, which names the modules that it leaves out.
namespace lumora {

class Assets;
class ModulesSettingsInstaller;

std::vector<std::string> ProfileNames(Assets& assets);

// Without a name, the one that ZemblaSettings names. Throws a text for the player when there is no such profile, or
// when it names a module that is not among these.
std::shared_ptr<ModulesSettingsInstaller> LoadProfile(Assets& assets, const std::string& name,
                                                      const ModuleLibraries& modules);

}  // namespace lumora
