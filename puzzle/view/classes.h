#pragma once
#include "engine/objects/describe.h"

namespace lumora {

// What scenes and templates name of the board itself, without its pieces.
void AddBoardClasses(ClassTable& classes);

}  // namespace lumora
