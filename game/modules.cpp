#include "framework/framework_modules.h"
#include "game/game.h"
#include "game/start_configuration.h"
#include "modules/level_progress/level_progress_module.h"
#include "modules/map/map_module.h"
#include "modules/provisional_economy/provisional_economy_module.h"
#include "modules/puzzle/puzzle_module.h"
#include "puzzle/view/classes.h"
#include "ui/ui_modules.h"

namespace lumora {
namespace {

ModuleLibrary StartConfigurationModule() {
  return {"Lumora-StartConfiguration", {}, {}, [](ClassTable& classes) { classes.Add<StartConfiguration>(); }};
}

}  // namespace

ModuleLibraries GameModules() {
  ModuleLibraries modules = FrameworkModules();
  for (ModuleLibrary& library : UiModules()) modules.push_back(std::move(library));
  for (ModuleLibrary& library :
       ModuleLibraries{StartConfigurationModule(), ProvisionalEconomyModule(), SimpleMapModule(), LevelProgressModule(),
                       BoardViewModule(), PuzzleModule()})
    modules.push_back(std::move(library));
  return modules;
}

}  // namespace lumora
