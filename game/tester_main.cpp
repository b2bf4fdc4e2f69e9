// The testers' program: the game, with a panel that changes it while it runs. Who holds the upper left corner opens it.
#include "game/game.h"
#include "game/program.h"
#include "modules/debug_options/debug_options_module.h"

int main(int count, char** arguments) {
  lumora::ModuleLibraries modules = lumora::GameModules();
  modules.push_back(lumora::DebugOptionsModule());
  return lumora::RunProgram(count, arguments, lumora::Audience::Testers, std::move(modules));
}
