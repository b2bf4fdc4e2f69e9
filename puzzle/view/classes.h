#pragma once
#include "framework/module_frame/module.h"

namespace lumora {

// Every view of the board that scenes and templates name.
void AddBoardViewClasses(ClassTable& classes);

// The same as a part of the game, with the board's signals.
ModuleLibrary BoardViewModule();

}  // namespace lumora
