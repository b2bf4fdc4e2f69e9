#pragma once

namespace lumora {

struct ModuleLibrary;

// The actions that direct people, and their behaviours.
void AddPeopleClasses(ModuleLibrary& library);

}  // namespace lumora
