#pragma once
#include "framework/module_frame/module.h"
#include "game/command_line.h"

namespace lumora {

// The game in a window, from the first word of the command line (game/command_line.h) to its end. Answers the program's
// status. There are two programs: the players', and the testers', which is made of a module more.
int RunProgram(int count, char** arguments, Audience audience, ModuleLibraries modules);

}  // namespace lumora
