#pragma once
#include "engine/objects/describe.h"

namespace lumora {

// Every view of the board that scenes and templates name.
void AddBoardViewClasses(ClassTable& classes);

}  // namespace lumora
