/*
 * Installs the game of a TestProject from resources packed in memory. Classes and resources are
 * handed to the assets before the main installer runs.
 */
#include "framework/testing.h"

namespace lumora {

Container& TestProject::Install(World& world, ModuleLibraries modules, std::vector<ZipFile> resources) {
  log::SetPrinting(false);
  resources.push_back({"ZemblaDefaultModulesConfig.json", R"({"class": "ModulesSettingsInstaller"})"});
  AddClasses(modules, world.Use<Assets>().classes);
  world.Use<Assets>().OpenResourceBytes(WriteZip(resources));
  // Put at the front of the list, ahead of the modules that a test asks for.
  modules.insert(modules.begin(), PlaceholdersModule());
  return MainInstaller::Install(world, std::move(modules));
}

}  // namespace lumora
